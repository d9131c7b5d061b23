#include "lib/drawdb/search/seen_elements.h"

#include "lib/drawdb/draw/text_box.h"

namespace drawdb {

namespace {

Corners Turned(DPOINT middle, double halfWidth, double halfHeight, double angle) {
  const geometry::Vector across = geometry::Direction(angle) * halfWidth;
  const geometry::Vector up = geometry::Left(geometry::Direction(angle)) * halfHeight;
  return {Moved(middle, across * -1 + up), Moved(middle, across * -1 + up * -1), Moved(middle, across + up * -1),
          Moved(middle, across + up)};
}

}  // namespace

Corners CornersOf(const PX_ELEMENT& element, const PX_DB& db) {
  if (element.type == PX_TYPE_TEXT) return BoxCorners(element, LayOut(element));
  if (element.type == PX_TYPE_RASTER) {
    const PX_RASTER& raster = element.raster;  // its size is the one on paper
    const double half = 0.5 / (db.info->scale > 0 ? db.info->scale : 1);
    return Turned(raster.centre, raster.width * raster.scaleX * half, raster.height * raster.scaleY * half,
                  raster.angle);
  }
  const auto& [a, b] = element.line;
  return Turned({(a.x + b.x) / 2, (a.y + b.y) / 2, 0}, std::fabs(a.x - b.x) / 2, std::fabs(a.y - b.y) / 2,
                element.type == PX_TYPE_IMAGE ? element.image.angle : 0);
}

}  // namespace drawdb
