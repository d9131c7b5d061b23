#include "lib/drawdb/db/element_geometry.h"

#include "lib/drawdb/db/store.h"
#include "lib/records/element_fields.h"

namespace drawdb {

namespace {

// An image keeps upright corners, the first one above, and turns by its angle about their middle.
void PlaceImage(PX_IMAGE& image, const Placement& placement) {
  const DPOINT a = image.corner;
  const DPOINT b = image.oppositeCorner;
  const DPOINT middle = placement({(a.x + b.x) / 2, (a.y + b.y) / 2, 0});
  const double halfWidth = std::abs(a.x - b.x) / 2 * placement.scale;
  const double halfHeight = std::abs(a.y - b.y) / 2 * placement.scaleY;
  image.corner = {middle.x - halfWidth, middle.y + halfHeight, a.z};
  image.oppositeCorner = {middle.x + halfWidth, middle.y - halfHeight, b.z};
  image.angle += placement.angle;
}

}  // namespace

Placement PlacementOf(const PX_TRANSFORM& transform) {
  Placement placement{.from = transform.origin, .to = transform.base};
  if (transform.mode <= 1 && transform.scale != 0) placement.scale = placement.scaleY = transform.scale;
  if (transform.mode == 0) {
    placement.angle = transform.angle;
    placement.cosine = transform.cosine;
    placement.sine = transform.sine;
  }
  return placement;
}

Placement PlacementOf(const PX_ELEMENT& symbol, const PX_NODE& figureGroup) {
  const PX_FIGURE_GROUP& figure = figureGroup.record.figureGroup;
  return {.scale = symbol.symbol.scale,
          .angle = symbol.symbol.angle,
          .cosine = std::cos(symbol.symbol.angle),
          .sine = std::sin(symbol.symbol.angle),
          .from = {figure.baseX, figure.baseY, 0},
          .to = symbol.symbol.position};
}

Placement Inverse(const Placement& p) {
  return {.scale = 1 / p.scale, .angle = -p.angle, .cosine = p.cosine, .sine = -p.sine, .from = p.to, .to = p.from};
}

void Place(PX_ELEMENT& element, const Placement& placement) {
  const ElementFields* fields = FieldsOf(element.type);
  if (fields == nullptr) return;
  if (element.type == PX_TYPE_IMAGE) return PlaceImage(element.image, placement);
  ChangeFields<DPOINT>(element, fields->points, placement);
  ChangeFields<double>(element, fields->lengths, [&](double length) { return length * placement.scale; });
  ChangeFields<double>(element, fields->angles, [&](double angle) { return angle + placement.angle; });
  if (element.type == PX_TYPE_RASTER) {
    element.raster.sine = std::sin(element.raster.angle);
    element.raster.cosine = std::cos(element.raster.angle);
  }
}

double LevelOf(const PX_ELEMENT& element) {
  const double level = element.type == PX_TYPE_TEXT     ? element.text.position.z
                       : element.type == PX_TYPE_SYMBOL ? element.symbol.position.z
                                                        : element.line.start.z;
  return std::isnan(level) ? 0 : level;
}

double MarkSizeOf(const PX_ELEMENT& element) {
  if (element.type != PX_TYPE_LINE && element.type != PX_TYPE_ARC && element.type != PX_TYPE_ELLIPTIC_ARC) return 0;
  const auto size = [](int mark, double factor) { return mark == 0 ? 0 : factor > 0 ? factor : 1; };
  return std::max(size(element.startMark, element.startMarkSize), size(element.endMark, element.endMarkSize));
}

bool HasUsableNumbers(const PX_ELEMENT& element) {
  const ElementFields* fields = FieldsOf(element.type);
  if (fields == nullptr) return true;
  const double limit = settings.coordinatesLimited ? settings.largestCoordinate : std::numeric_limits<double>::max();
  const auto usable = [&](double value) { return std::abs(value) <= limit; };  // false for NaN
  return AllFields<DPOINT>(element, fields->points, [&](DPOINT p) { return usable(p.x) && usable(p.y); }) &&
         AllFields<double>(element, fields->lengths, usable) && AllFields<double>(element, fields->angles, usable) &&
         AllFields<double>(element, fields->others, usable);
}

}  // namespace drawdb

int PXioPlaceElement(PX_ELEMENT* element, const PX_PLACEMENT* placement) {
  if (element == nullptr || placement == nullptr || FieldsOf(element->type) == nullptr) return 0;
  drawdb::Place(*element, *placement);
  return 1;
}
