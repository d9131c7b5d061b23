#include "lib/drawdb/db/element_curve.h"

namespace drawdb {

namespace {

constexpr double kFullTurn = 2 * std::numbers::pi;

ElementCurve CircleOf(DPOINT centre, double radius) { return {centre, {radius, 0, 0}, {0, radius, 0}}; }

ElementCurve EllipseOf(const PX_ELLIPSE& ellipse) {
  const DPOINT a{ellipse.majorEnd.x - ellipse.centre.x, ellipse.majorEnd.y - ellipse.centre.y, 0};
  return {ellipse.centre, a, {-a.y * ellipse.ratio, a.x * ellipse.ratio, 0}};
}

// A record names directions from the centre; the curve runs by its own angle.
double AngleOnEllipse(const PX_ELLIPSE& ellipse, const DPOINT& axis, double direction) {
  const double turned = direction - std::atan2(axis.y, axis.x);
  return std::atan2(std::sin(turned), std::cos(turned) * ellipse.ratio);
}

void Bound(ElementCurve& curve, double start, double end, bool reversed) {
  if (reversed) std::swap(start, end);
  curve.start = start;
  curve.sweep = std::remainder(end - start, kFullTurn);
  if (curve.sweep < 1e-8) curve.sweep += kFullTurn;  // equal ends are a full turn
}

}  // namespace

ElementCurve CurveOf(const PX_ELEMENT& element) {
  switch (element.type) {
    case PX_TYPE_CIRCLE: return CircleOf(element.circle.centre, element.circle.radius);
    case PX_TYPE_ARC: {
      ElementCurve curve = CircleOf(element.arc.centre, element.arc.radius);
      Bound(curve, element.arc.startAngle, element.arc.endAngle, element.arc.reversed == 1);
      return curve;
    }
    case PX_TYPE_ELLIPSE: return EllipseOf(element.ellipse);
    case PX_TYPE_ELLIPTIC_ARC: {
      const PX_ELLIPSE& ellipse = element.ellipse;
      ElementCurve curve = EllipseOf(ellipse);
      Bound(curve, AngleOnEllipse(ellipse, curve.a, ellipse.startAngle),
            AngleOnEllipse(ellipse, curve.a, ellipse.endAngle), ellipse.reversed == 1);
      return curve;
    }
  }
  return {};
}

}  // namespace drawdb
