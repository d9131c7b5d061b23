// Images, which are coloured, and rasters, whose black shows in one colour.
#include "lib/drawdb/db/picture.h"
#include "lib/drawdb/draw/element_drawing.h"

namespace {

struct Frame {
  DPOINT centre;
  double width, height;
  double angle;
};

// Upper left, upper right, lower right, lower left.
std::array<QPointF, 4> CornersOf(const Pass& pass, const Frame& frame) {
  const QPointF right = pass.param.zoom * frame.width / 2 * QPointF(std::cos(frame.angle), -std::sin(frame.angle));
  const QPointF up = pass.param.zoom * frame.height / 2 * QPointF(-std::sin(frame.angle), -std::cos(frame.angle));
  const QPointF centre = pass.At(frame.centre);
  return {centre - right + up, centre + right + up, centre + right - up, centre - right - up};
}

void DrawIn(Pass& pass, const std::array<QPointF, 4>& corners, const QImage& picture) {
  if (pass.param.sketch != 0) {
    pass.canvas.Polyline(std::array{corners[0], corners[1], corners[2], corners[3], corners[0]});
  } else {
    pass.canvas.Picture(picture, corners[0], corners[1], corners[3]);
  }
}

}  // namespace

void DrawImage(Pass& pass, const PX_ELEMENT& element, const Look& look) {
  const PX_IMAGE& image = element.image;
  const DPOINT& a = image.corner;
  const DPOINT& b = image.oppositeCorner;
  const std::array<QPointF, 4> corners =
      CornersOf(pass, {{(a.x + b.x) / 2, (a.y + b.y) / 2, 0}, std::abs(a.x - b.x), std::abs(a.y - b.y), image.angle});
  if (look.forced && look.colour == 0) {  // it is being wiped away
    pass.SelectColour((pass.param.background & 0xFFFFFF) != 0 ? 0xFFFFFF : 0);
    return pass.canvas.FillPolygon(corners);
  }
  if (element.picture == nullptr) return;
  QImage picture = element.picture->Image();
  if (picture.isNull()) return;
  if (image.hasClearColour != 0 || picture.depth() == 1) picture = picture.convertToFormat(QImage::Format_ARGB32);
  if (image.hasClearColour != 0) {
    const QRgb clear = 0xFF000000 | FromColourValue(image.clearColour);
    for (int y = 0; y < picture.height(); ++y) {
      auto* row = reinterpret_cast<QRgb*>(picture.scanLine(y));
      std::replace(row, row + picture.width(), clear, QRgb{0});
    }
  }
  DrawIn(pass, corners, picture);
}

void DrawRaster(Pass& pass, const PX_ELEMENT& element, const Look& look) {
  const PX_RASTER& raster = element.raster;
  const double scale = pass.db.info->scale;
  if (element.picture == nullptr || raster.scaleX == 0 || raster.scaleY == 0 || scale == 0) return;
  const drawdb::BitImage& bits = element.picture->Pixels();
  if (bits.rows == 0) return;
  // What would not be seen on its ground takes the opposite colour.
  std::uint32_t own = FromColourValue(raster.rasterColour);
  if (own == (pass.param.background & 0xFFFFFF)) own ^= 0xFFFFFF;
  pass.SelectColour(look.forced ? pass.ColourOf(look.page, look.colour) : own);
  DrawIn(pass,
         CornersOf(pass, {raster.centre, raster.width * raster.scaleX / scale, raster.height * raster.scaleY / scale,
                          raster.angle}),
         QImage(bits.bytes.data(), bits.width, bits.rows, static_cast<qsizetype>(bits.RowSize()), QImage::Format_Mono));
}
