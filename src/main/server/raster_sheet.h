// The scanned sheets of a drawing and their pixels.
#pragma once

#include "lib/drawdb/drawdb.h"
#include "lib/records/raster_sheet.h"

template <class Use>
void ForEachRaster(PX_DB* db, Use use) {  // until it returns false
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, db); node != nullptr;) {
    PX_NODE* const raster = element.type == PX_TYPE_RASTER ? node : nullptr;
    node = PXioReadElement(node, 1, &element, db);
    if (raster != nullptr && !use(raster)) return;
  }
}

struct RasterBits {  // rows of whole 16-bit words, the highest bit of a byte is the left one
  const std::uint8_t* bytes;
  int width;
  int rows;

  static RasterBits Of(const PX_ELEMENT& element);
  static std::size_t RowSize(int width) { return (static_cast<std::size_t>(width) + 15) / 16 * 2; }
  bool At(int x, int y) const;
};

// A point of the scanned lines near this one: an end, a corner, a crossing or a dot.
std::optional<DPOINT> DetectRasterPoint(DPOINT point, PX_DB* db, int space);
