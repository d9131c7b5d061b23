// The rectangle around an element, exact also for arcs and ellipses.
#include <numbers>

#include "lib/drawdb/db/element_curve.h"
#include "lib/drawdb/draw/text_box.h"
#include "lib/drawdb/drawdb.h"

namespace {

constexpr double kPi = std::numbers::pi;

DRECT Around(std::initializer_list<DPOINT> points) {
  DRECT r{points.begin()->x, points.begin()->y, points.begin()->x, points.begin()->y};
  for (const DPOINT& point : points) {
    r = {std::fmin(r.left, point.x), std::fmax(r.top, point.y), std::fmax(r.right, point.x),
         std::fmin(r.bottom, point.y)};
  }
  return r;
}

DRECT Around(const drawdb::ElementCurve& curve) {
  const auto passes = [&](double t) {
    const double way = std::fmod(t - curve.start, 2 * kPi);
    return (way < 0 ? way + 2 * kPi : way) <= curve.sweep;
  };
  DRECT r = Around({curve.At(curve.start), curve.At(curve.start + curve.sweep)});
  const double rightmost = std::atan2(curve.b.x, curve.a.x);
  const double topmost = std::atan2(curve.b.y, curve.a.y);
  const double halfWidth = std::hypot(curve.a.x, curve.b.x);
  const double halfHeight = std::hypot(curve.a.y, curve.b.y);
  if (passes(rightmost)) r.right = curve.centre.x + halfWidth;
  if (passes(rightmost + kPi)) r.left = curve.centre.x - halfWidth;
  if (passes(topmost)) r.top = curve.centre.y + halfHeight;
  if (passes(topmost + kPi)) r.bottom = curve.centre.y - halfHeight;
  return r;
}

}  // namespace

int PXioElementRect(const PX_ELEMENT* element, DRECT* rectangle) {
  if (rectangle == nullptr) return 0;
  *rectangle = {};
  if (element == nullptr) return 0;
  switch (element->type) {
    case PX_TYPE_LINE:
    case PX_TYPE_IMAGE:
    case PX_TYPE_VIEWPORT: *rectangle = Around({element->line.start, element->line.end}); return 1;
    case PX_TYPE_POINT: *rectangle = Around({element->point.position}); return 1;
    case PX_TYPE_CIRCLE:
    case PX_TYPE_ARC:
    case PX_TYPE_ELLIPSE:
    case PX_TYPE_ELLIPTIC_ARC: *rectangle = Around(drawdb::CurveOf(*element)); return 1;
    case PX_TYPE_TEXT: {
      const std::array<DPOINT, 4> box = BoxCorners(*element, LayOut(*element));
      *rectangle = Around({box[0], box[1], box[2], box[3]});
      return 1;
    }
    default: return 0;
  }
}
