/*
 * Turns circle, arc and ellipse records into one form of curve with a start and an anticlockwise
 * sweep. CurveOf sets the axes first and then bounds the arcs, because the ends of an elliptic arc
 * are converted relative to its axis. NearestTo searches the whole ellipse and drops the points
 * that the sweep doesn't pass.
 */
#include "lib/curves/element_curve.h"

#include <span>
#include <utility>

namespace geometry {

namespace {

ElementCurve CircleOf(DPOINT centre, double radius) { return {centre, {radius, 0, 0}, {0, radius, 0}}; }

ElementCurve EllipseOf(const PX_ELLIPSE& ellipse) {
  const DPOINT a{ellipse.majorEnd.x - ellipse.centre.x, ellipse.majorEnd.y - ellipse.centre.y, 0};
  return {ellipse.centre, a, {-a.y * ellipse.ratio, a.x * ellipse.ratio, 0}};
}

// A record names directions from the centre; the curve runs by its own angle.
double AngleOnEllipse(const PX_ELLIPSE& ellipse, const DPOINT& axis, double direction) {
  // With ratio 0.5, a direction 45° from the axis gives atan2(0.707, 0.354), about 63.4°. There
  // cos t and half of sin t are both 0.447, which is seen at 45° again.
  const double turned = direction - std::atan2(axis.y, axis.x);
  return std::atan2(std::sin(turned), std::cos(turned) * ellipse.ratio);
}

void Bound(ElementCurve& curve, double start, double end, bool reversed) {
  if (reversed) std::swap(start, end);
  curve.start = start;
  // The remainder lies within half a turn either way, and the next step makes it positive: from 0
  // to 4.71 it is first -1.57, then 4.71.
  curve.sweep = std::remainder(end - start, kFullTurn);
  if (curve.sweep < 1e-8) curve.sweep += kFullTurn;  // equal ends are a full turn
}

}  // namespace

bool ElementCurve::Passes(double t) const {
  constexpr double kRounding = 1e-12;
  // A point a rounding error before the start comes out as almost a full turn, hence the second
  // comparison.
  const double way = NormalizeAngle(t - start);
  return way <= sweep + kRounding || way >= kFullTurn - kRounding;
}

double ElementCurve::AngleOf(DPOINT on) const {
  const Vector out = From(centre, on);
  const Vector first{a.x, a.y};
  const Vector second{b.x, b.y};
  // Dividing by the squared lengths leaves sin t and cos t, so neither axis may have length 0.
  return std::atan2(Dot(out, second) / Dot(second, second), Dot(out, first) / Dot(first, first));
}

Ellipse ElementCurve::Whole() const {
  Ellipse whole(centre, std::hypot(a.x, a.y));
  if (whole.first > 0) whole.axis = {a.x / whole.first, a.y / whole.first};
  whole.second = std::hypot(b.x, b.y);
  return whole;
}

DPOINT ElementCurve::NearestTo(DPOINT p) const {
  DPOINT nearest = At(start);
  const auto consider = [&](DPOINT point) {
    if (Distance(point, p) < Distance(nearest, p)) nearest = point;
  };
  // The ends must compete as well, since every foot may lie off the arc.
  consider(At(start + sweep));
  DPOINT feet[4];
  for (const DPOINT& foot : std::span(feet, static_cast<std::size_t>(FindFeet(Whole(), p, feet)))) {
    if (Passes(foot)) consider(foot);
  }
  return nearest;
}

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

}  // namespace geometry
