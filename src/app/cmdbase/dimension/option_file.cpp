/*
 * Reads the arguments of the command and applies the layers of an option file for as long as an
 * object lives. ParallelOptions splits the arguments into mode, settings section and file name.
 * OptionLayers saves the layer states and the current layer before it changes them, and its
 * destructor puts them back in the same drawing, even if another one is active by then.
 */
#include "app/cmdbase/dimension/option_file.h"

#include <filesystem>

#include "lib/cadapi/cadapi.h"
#include "lib/shared/message_boxes.h"
#include "platform/files.h"
#include "platform/text.h"

ParallelOptions::ParallelOptions(std::string_view arguments) {
  constexpr std::string_view kSet = "/SET";
  constexpr std::string_view kFile = "/OPT:";
  const std::size_t end = std::min(arguments.find(kFile), arguments.size());
  const std::string_view switches = arguments.substr(0, end);
  for (const int digit : {1, 2}) {
    // Where both digits occur, 2 wins, being tested last.
    if (switches.find("/" + std::to_string(digit)) != std::string_view::npos) mode = digit;
  }
  if (const std::size_t set = switches.find(kSet); set != std::string_view::npos) {
    // atoi stops at the first character that is no digit, so "/SET3 /OPT:a" gives the section
    // PDIM_HVF_3.
    section += platform::Format("_%d", std::atoi(std::string(switches.substr(set + kSet.size())).c_str()));
  }
  if (end == arguments.size()) return;
  file = platform::Trimmed(arguments.substr(end + kFile.size()));
  const std::filesystem::path path = platform::PathOf(file);
  // A bare name is accepted. One with a directory is refused, and the command goes on as if no
  // file had been given.
  if (path.has_filename() && path == path.filename() && path != "..") return;
  Warn("設定ファイルは名前だけで指定してください。\n"_sj + file, "平行寸法"_sj);
  file.clear();
}

OptionLayers::OptionLayers(const SettingsFile& file) {
  constexpr const char* kSection = "PDIMLAY";
  constexpr int kBits = 16;  // of each key
  const int layer = std::atoi(file.Get(kSection, "INPUTLAY").c_str()) - 1;
  // INPUTLAY counts from 1. Without a usable number layerBefore_ stays -1, which tells the
  // destructor that nothing was changed.
  if (layer < 0 || layer >= kLayers) return;
  const std::string name = file.Get(kSection, "LAYNAME");
  const std::string group = file.Get(kSection, "GLAYNAME");
  const char* const own = KoLayNamePtr(layer);
  if (!name.empty() && !group.empty() && (own == nullptr || *own == '\0')) {
    KoSetLayName(layer, name.c_str(), group.c_str());
  }

  KO_SYS_ATR attributes{};
  KoGET_SYS_ATR(&attributes);
  KoGET_DB_LAY(&layersBefore_);
  layerBefore_ = attributes.layer;
  PX_LAYERINFO layers = layersBefore_;
  for (int first = 0; first < kLayers; first += kBits) {
    // LAY01 holds layers 0 to 15, LAY02 layers 16 to 31, and so on, with one character for each
    // layer.
    const std::string key = platform::Format("LAY%02d", first / kBits + 1);
    const std::string shown = file.Get(kSection, key.c_str(), std::string(kBits, '1'));
    if (shown.size() != kBits) {  // incomplete: all stay as they are
      layers = layersBefore_;
      break;
    }
    for (int i = 0; i < kBits; ++i) layers.display.Set(first + i, shown[static_cast<std::size_t>(i)] == '1');
  }
  // The input layer must be visible and unlocked to be drawn on, whatever the keys say.
  layers.display.Set(layer);
  layers.detect.Set(layer);
  layers.lock.Set(layer, false);
  Use(layers, layer);
}

OptionLayers::~OptionLayers() {
  if (layerBefore_ < 0) return;
  const platform::WindowId inFront = KoGetActiveCadWnd();
  // The saved state belongs to drawing_, so its window has to be active before Use() runs.
  if (KoGET_NOWDB() != drawing_ && KoSetActiveCadWnd(view_) == 0) return;  // it was closed meanwhile
  Use(layersBefore_, layerBefore_);
  if (KoGetActiveCadWnd() != inFront) KoSetActiveCadWnd(inFront);
}

void OptionLayers::Use(const PX_LAYERINFO& layers, int layer) const {
  KO_SYS_ATR attributes{};
  // Read first, so that the other attributes keep their present values.
  KoGET_SYS_ATR(&attributes);
  attributes.layer = static_cast<std::uint16_t>(layer);
  KoSET_DB_LAY(&layers);
  KoSET_SYS_ATR(&attributes);
}
