// The rectangle around an element, exact also for arcs and ellipses.
#include <numbers>

#include "lib/drawdb/drawdb.h"

namespace {

constexpr double kPi = std::numbers::pi;

DRECT Around(DPOINT a, DPOINT b) {
  return {std::fmin(a.x, b.x), std::fmax(a.y, b.y), std::fmax(a.x, b.x), std::fmin(a.y, b.y)};
}

// A point of the curve is centre + cos t * a + sin t * b. `sweep` runs from `start`, anticlockwise for positive values.
struct Curve {
  DPOINT centre;
  DPOINT a, b;
  double start = 0;
  double sweep = 2 * kPi;

  DPOINT At(double t) const {
    return {centre.x + std::cos(t) * a.x + std::sin(t) * b.x, centre.y + std::cos(t) * a.y + std::sin(t) * b.y, 0};
  }
  bool Passes(double t) const {
    const double way = std::fmod(t - start, 2 * kPi);
    return (way < 0 ? way + 2 * kPi : way) <= sweep;
  }
};

DRECT Around(const Curve& curve) {
  DRECT r = Around(curve.At(curve.start), curve.At(curve.start + curve.sweep));
  const double rightmost = std::atan2(curve.b.x, curve.a.x);
  const double topmost = std::atan2(curve.b.y, curve.a.y);
  const double halfWidth = std::hypot(curve.a.x, curve.b.x);
  const double halfHeight = std::hypot(curve.a.y, curve.b.y);
  if (curve.Passes(rightmost)) r.right = curve.centre.x + halfWidth;
  if (curve.Passes(rightmost + kPi)) r.left = curve.centre.x - halfWidth;
  if (curve.Passes(topmost)) r.top = curve.centre.y + halfHeight;
  if (curve.Passes(topmost + kPi)) r.bottom = curve.centre.y - halfHeight;
  return r;
}

void Bound(Curve& curve, double start, double end, bool reversed) {
  if (reversed) std::swap(start, end);
  curve.start = start;
  curve.sweep = end - start;
  if (curve.sweep < 0) curve.sweep = std::fmod(curve.sweep, 2 * kPi) + 2 * kPi;
  curve.sweep = std::min(curve.sweep, 2 * kPi);
}

Curve CircleOf(DPOINT centre, double radius) { return {centre, {radius, 0, 0}, {0, radius, 0}}; }

Curve EllipseOf(const PX_ELLIPSE& ellipse) {
  const DPOINT a{ellipse.majorEnd.x - ellipse.centre.x, ellipse.majorEnd.y - ellipse.centre.y, 0};
  return {ellipse.centre, a, {-a.y * ellipse.ratio, a.x * ellipse.ratio, 0}};
}

// From a direction as seen from the centre to the curve's own angle.
double AngleOnEllipse(const PX_ELLIPSE& ellipse, double direction) {
  const double turned =
      direction - std::atan2(ellipse.majorEnd.y - ellipse.centre.y, ellipse.majorEnd.x - ellipse.centre.x);
  return std::atan2(std::sin(turned), std::cos(turned) * ellipse.ratio);
}

}  // namespace

int PXioElementRect(const PX_ELEMENT* element, DRECT* rectangle) {
  if (rectangle == nullptr) return 0;
  *rectangle = {};
  if (element == nullptr) return 0;
  switch (element->type) {
    case PX_TYPE_LINE:
    case PX_TYPE_IMAGE:
    case PX_TYPE_VIEWPORT: *rectangle = Around(element->line.start, element->line.end); return 1;
    case PX_TYPE_POINT: *rectangle = Around(element->point.position, element->point.position); return 1;
    case PX_TYPE_CIRCLE: *rectangle = Around(CircleOf(element->circle.centre, element->circle.radius)); return 1;
    case PX_TYPE_ELLIPSE: *rectangle = Around(EllipseOf(element->ellipse)); return 1;
    case PX_TYPE_ARC: {
      Curve curve = CircleOf(element->arc.centre, element->arc.radius);
      Bound(curve, element->arc.startAngle, element->arc.endAngle, element->arc.reversed != 0);
      *rectangle = Around(curve);
      return 1;
    }
    case PX_TYPE_ELLIPTIC_ARC: {
      const PX_ELLIPSE& ellipse = element->ellipse;
      Curve curve = EllipseOf(ellipse);
      Bound(curve, AngleOnEllipse(ellipse, ellipse.startAngle), AngleOnEllipse(ellipse, ellipse.endAngle),
            ellipse.reversed != 0);
      *rectangle = Around(curve);
      return 1;
    }
    default: return 0;
  }
}
