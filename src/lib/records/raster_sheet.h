// The pixels of a scanned sheet: a bit each, 1 is black; rows run from top to bottom, each padded to 16 bits.
#pragma once

#include <cmath>

#include "lib/records/element.h"

constexpr std::size_t PixelRowSize(int columns) { return (static_cast<std::size_t>(columns) + 15) / 16 * 2; }

// Where they lie in the drawing.
class RasterSheet {
 public:
  RasterSheet(const PX_RASTER& raster, double drawingScale)
      : centre_(raster.centre),
        cosine_(std::cos(raster.angle)),
        sine_(std::sin(raster.angle)),
        columns_(raster.pixelWidth),
        rows_(raster.rows) {
    const double scale = drawingScale > 0 ? drawingScale : 1;  // its size is the one on paper
    width_ = raster.width * raster.scaleX / scale;
    height_ = raster.height * raster.scaleY / scale;
  }

  bool HasSize() const { return width_ > 0 && height_ > 0 && columns_ > 0 && rows_ > 0; }
  double Columns() const { return columns_; }
  double Rows() const { return rows_; }
  double Width() const { return width_; }  // in drawing units
  double Height() const { return height_; }

  DPOINT ToPixel(DPOINT p) const {  // column and row
    const double x = p.x - centre_.x;
    const double y = p.y - centre_.y;
    return {((x * cosine_ + y * sine_) / width_ + 0.5) * columns_, (0.5 - (y * cosine_ - x * sine_) / height_) * rows_,
            p.z};
  }

  DPOINT ToDrawing(DPOINT pixel) const {
    const double x = (pixel.x / columns_ - 0.5) * width_;
    const double y = (0.5 - pixel.y / rows_) * height_;
    return {centre_.x + x * cosine_ - y * sine_, centre_.y + x * sine_ + y * cosine_, pixel.z};
  }

 private:
  DPOINT centre_;
  double cosine_;
  double sine_;
  double columns_;
  double rows_;
  double width_;
  double height_;
};
