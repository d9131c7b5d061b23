/*
 * Keeps angles within one turn and works out, for an ellipse, the point in a direction, how far
 * off a point lies and where it falls on an arc.
 */
#include "lib/curves/curves.h"

namespace geometry {

Tolerances tolerances{1e-8, 1e-4, 1e-4};

void SetTolerances(double length, double angle) { tolerances = {length, angle, std::sin(angle)}; }

double NormalizeAngle(double angle) {
  if (std::fabs(angle) > 10 * kFullTurn) angle = std::atan2(std::sin(angle), std::cos(angle));
  while (angle < 0) angle += kFullTurn;
  while (angle >= kFullTurn) angle -= kFullTurn;
  return angle;
}

DPOINT Ellipse::InDirection(double angle) const {
  const Vector out = Direction(angle);
  const Vector inward = Inward(out);
  return Moved(centre, out * (first * second / Length({inward.x * second, inward.y * first})));
}

double Ellipse::Aside(Vector inward) const {
  const double x = inward.x / first;
  const double y = inward.y / second;
  // The excess in the ellipse's equation over its slope, so a distance only close to the ellipse:
  // with radius 2, a point at 2.1 gives 0.0976.
  return (x * x + y * y - 1) / (2 * Length({x / first, y / second}));
}

int Arc::Position(DPOINT p) const {
  const double apart = std::fabs(end - start);
  if (apart <= tolerances.angle || apart >= kFullTurn - tolerances.angle) return 1;
  if (Distance(p, ellipse.InDirection(start)) <= tolerances.length) return 2;
  if (Distance(p, ellipse.InDirection(end)) <= tolerances.length) return 3;
  const Vector out = From(ellipse.centre, p);
  // Both turns count from the start, so an arc may pass direction 0: from 6 to 1, a point at 0.5
  // has 0.78 < 1.28 and is within.
  return NormalizeAngle(std::atan2(out.y, out.x) - start) < NormalizeAngle(end - start) ? 1 : 4;
}

}  // namespace geometry
