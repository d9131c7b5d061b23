// Where the pixels of a scanned sheet lie in the drawing.
#pragma once

#include "lib/drawdb/drawdb.h"

template <class Use>
void ForEachRaster(PX_DB* db, Use use) {  // until it returns false
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, db); node != nullptr;) {
    PX_NODE* const raster = element.type == PX_TYPE_RASTER ? node : nullptr;
    node = PXioReadElement(node, 1, &element, db);
    if (raster != nullptr && !use(raster)) return;
  }
}

class RasterSheet {
 public:
  RasterSheet(const PX_ELEMENT& element, const PX_DB& db) : raster_(element.raster) {
    const double scale = db.info->scale > 0 ? db.info->scale : 1;  // its size is the one on paper
    width_ = raster_.width * raster_.scaleX / scale;
    height_ = raster_.height * raster_.scaleY / scale;
  }

  bool HasSize() const { return width_ > 0 && height_ > 0 && raster_.pixelWidth > 0 && raster_.rows > 0; }
  double Columns() const { return raster_.pixelWidth; }
  double Rows() const { return raster_.rows; }
  DPOINT ToPixel(DPOINT point) const;  // column and row
  DPOINT ToDrawing(DPOINT pixel) const;

 private:
  PX_RASTER raster_;
  double width_;  // in drawing units
  double height_;
};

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
