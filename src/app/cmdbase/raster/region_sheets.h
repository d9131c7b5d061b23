// What regions do to scanned sheets.
#pragma once

#include "lib/drawdb/drawdb.h"
#include "lib/shared/region/sheet_pixels.h"
#include "lib/shared/replacement.h"

// Where the drawing shows them, which may be through a frame on its paper.
void AddSources(std::span<PX_NODE* const> sheets, const geometry::Placement& view, const std::optional<DRECT>& frame,
                std::vector<SheetRegion::Source>& sources);

// What is put into a Replacement together with pictures, which it needs until it is committed. Without the memory for
// them std::bad_alloc is thrown.
class SheetChange {
 public:
  explicit SheetChange(Replacement& change) : change_(change) {}

  void Erase(std::span<PX_NODE* const> sheets, std::span<const PX_ELEMENT> border);
  // A new sheet, as large as the region, shows what the sources do at the places from which it comes. False when
  // `isStopped` said so.
  bool Draw(std::span<const PX_ELEMENT> border, std::span<const SheetRegion::Source> sources,
            const geometry::Placement& toSource, const std::function<bool()>& isStopped);

 private:
  PX_PICTURE* Keep(const PX_RASTER& raster, std::vector<std::uint8_t> pixels);

  Replacement& change_;
  std::vector<HeldPicture> pictures_;
};
