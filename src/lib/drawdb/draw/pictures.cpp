// Images, which are coloured, and rasters, whose black shows in one colour.
#include "lib/drawdb/db/picture.h"
#include "lib/drawdb/draw/element_drawing.h"
#include "lib/drawdb/search/seen_elements.h"

namespace {

// Upper left, lower left, lower right, upper right.
std::array<QPointF, 4> CornersOf(const Pass& pass, const PX_ELEMENT& element) {
  const drawdb::Corners corners = drawdb::CornersOf(element, pass.db);
  return {pass.At(corners[0]), pass.At(corners[1]), pass.At(corners[2]), pass.At(corners[3])};
}

void DrawIn(Pass& pass, const std::array<QPointF, 4>& corners, const QImage& picture) {
  if (pass.param.sketch != 0) {
    pass.canvas.Polyline(std::array{corners[0], corners[1], corners[2], corners[3], corners[0]});
  } else {
    pass.canvas.Picture(picture, corners[0], corners[3], corners[1]);
  }
}

}  // namespace

void DrawImage(Pass& pass, const PX_ELEMENT& element, const Look& look) {
  const PX_IMAGE& image = element.image;
  const std::array<QPointF, 4> corners = CornersOf(pass, element);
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
  if (element.picture == nullptr || pass.param.leaveOutRasters != 0) return;
  const drawdb::BitImage& bits = element.picture->Pixels();
  if (bits.rows == 0) return;
  // What would not be seen on its ground takes the opposite colour.
  std::uint32_t own = pass.param.rasterColour >= 0 ? static_cast<std::uint32_t>(pass.param.rasterColour)
                                                   : FromColourValue(raster.rasterColour);
  if (own == (pass.param.background & 0xFFFFFF)) own ^= 0xFFFFFF;
  pass.SelectColour(look.forced ? pass.ColourOf(look.page, look.colour) : own);
  DrawIn(pass, CornersOf(pass, element),
         QImage(bits.bytes.data(), bits.width, bits.rows, static_cast<qsizetype>(bits.RowSize()), QImage::Format_Mono));
}
