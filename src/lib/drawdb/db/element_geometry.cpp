#include "lib/drawdb/db/element_geometry.h"

#include "lib/drawdb/db/store.h"
#include "lib/records/element_fields.h"

namespace drawdb {

geometry::Placement PlacementOf(const PX_TRANSFORM& transform) {
  geometry::Placement placement{.from = transform.origin, .to = transform.base};
  if (transform.mode <= 1 && transform.scale != 0) {
    placement.scaleX = placement.scaleY = transform.scale;
  }
  if (transform.mode == 0) {
    placement.angle = transform.angle;
    placement.cosine = transform.cosine;
    placement.sine = transform.sine;
  }
  return placement;
}

double MarkSizeOf(const PX_ELEMENT& element) {
  if (element.type == PX_TYPE_POINT) return std::max(1.0, +element.point.size) / 4;  // a cross of 2.5 mm
  if (element.type != PX_TYPE_LINE && element.type != PX_TYPE_ARC && element.type != PX_TYPE_ELLIPTIC_ARC) return 0;
  const auto size = [](int mark, double factor) { return mark == 0 ? 0 : factor > 0 ? factor : 1; };
  return std::max(size(element.startMark, element.startMarkSize), size(element.endMark, element.endMarkSize));
}

bool HasUsableNumbers(const PX_ELEMENT& element) {
  constexpr double kFarthest = 1e12;  // a double still tells a thousandth of a millimetre there
  constexpr double kLargestRatio = 1e6;
  const ElementFields* fields = FieldsOf(element.type);
  if (fields == nullptr) return true;
  const double limit = settings.coordinatesLimited ? std::min(settings.largestCoordinate, kFarthest) : kFarthest;
  const auto usable = [&](double value) { return std::abs(value) <= limit; };  // false for NaN
  return AllFields<DPOINT>(element, fields->points, [&](DPOINT p) { return usable(p.x) && usable(p.y); }) &&
         AllFields<double>(element, fields->lengths, usable) && AllFields<double>(element, fields->angles, usable) &&
         AllFields<double>(element, fields->ratios, [](double ratio) { return std::abs(ratio) <= kLargestRatio; }) &&
         AllFields<double>(element, fields->others, usable);
}

}  // namespace drawdb
