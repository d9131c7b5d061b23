// An option file lets 平行寸法 draw on a layer of its own, with settings of its own and only some layers to be seen.
#pragma once

#include <optional>

#include "lib/cadapi/cadapi.h"
#include "lib/shared/settings_file.h"

// What stands behind the command's name: "/1" or "/2", "/SET3" and "/OPT:name", in this order.
struct ParallelOptions {
  explicit ParallelOptions(std::string_view arguments);

  int mode = -1;  // to begin with; -1: the last one
  std::string section = "PDIM_HVF";
  std::string file;  // none: the settings of all dimensions
};

// The layers of an option file; when it goes, they are as they were.
class OptionLayers {
 public:
  explicit OptionLayers(const SettingsFile& file);
  ~OptionLayers();
  OptionLayers(const OptionLayers&) = delete;
  OptionLayers& operator=(const OptionLayers&) = delete;

 private:
  void Use(const PX_LAYERINFO& layers, int layer) const;

  PX_DB* drawing_ = KoGET_NOWDB();
  platform::WindowId view_ = KoGetActiveCadWnd();
  PX_LAYERINFO layersBefore_;
  int layerBefore_ = -1;
};
