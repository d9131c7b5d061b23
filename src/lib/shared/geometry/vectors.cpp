/*
 * Vector arithmetic in which x and y decide lengths, angles and projections while z is carried
 * along. The Make functions build new values and the other operations rest on them; lines and arcs
 * are first reduced to vectors. Results of the Make functions count as valid even if their input
 * did not, so validity has to be tested before computing. Angles are radians inside GeoVector,
 * except for Rotate, which takes degrees as the arc functions do.
 */
#include "lib/shared/geometry/vectors.h"

#include <limits>

#include "lib/shared/geometry/kernel.h"

namespace {

constexpr double kNextToNothing = 1e-6;

double Radians(double degrees) { return degrees * std::numbers::pi / 180; }

double DotInPlan(const GeoVector& a, const GeoVector& b) { return a.x * b.x + a.y * b.y; }

}  // namespace

GeoVector GeoVector::MakeSum(const GeoVector& a, const GeoVector& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
GeoVector GeoVector::MakeDifference(const GeoVector& a, const GeoVector& b) {
  return {a.x - b.x, a.y - b.y, a.z - b.z};
}
GeoVector GeoVector::MakeScaled(const GeoVector& v, double factor) {
  return {v.x * factor, v.y * factor, v.z * factor};
}
GeoVector GeoVector::MakeDivided(const GeoVector& v, double divisor) {
  return {v.x / divisor, v.y / divisor, v.z / divisor};
}
// The height is dropped: the normal has z = 0.
GeoVector GeoVector::MakeLeftNormal(const GeoVector& v) { return {-v.y, v.x}; }
GeoVector GeoVector::MakeRightNormal(const GeoVector& v) { return {v.y, -v.x}; }

double GeoVector::GetLength() const { return valid ? std::hypot(x, y) : 0; }

double GeoVector::GetAngle() const { return GetLength() > kNextToNothing ? KoCALNormalizeAngle(std::atan2(y, x)) : 0; }

GeoVector GeoVector::GetUnit() const {
  const double length = GetLength();
  // The height is divided by the length in plan as well, so (3, 4, 10) becomes (0.6, 0.8, 2).
  return MakeDivided(*this, length < kNextToNothing ? 1 : length);
}

void GeoVector::SetAngle(double radians) {
  // The length has to be read before x changes, as it is computed from x and y.
  const double length = GetLength();
  x = length * std::cos(radians);
  y = length * std::sin(radians);
}

const GeoVector& GeoVector::Rotate(double degrees) {
  SetAngle(GetAngle() + Radians(degrees));
  return *this;
}

double GeoVectorDistance(const GeoVector& a, const GeoVector& b) {
  // An invalid point thus loses every search for the nearest one against valid points at ordinary
  // distances.
  if (!a.valid || !b.valid) return std::numeric_limits<double>::max();
  return GeoVector::MakeDifference(a, b).GetLength();
}

GeoVector GeoProjectVector(const GeoVector& vector, const GeoVector& onto) {
  const double square = DotInPlan(onto, onto);
  // Projecting onto a vector without length in plan gives the zero vector instead of dividing by
  // 0.
  return GeoVector::MakeScaled(onto, square > 0 ? DotInPlan(vector, onto) / square : 0);
}

GeoVector GeoProjectPointOnLine(const GeoVector& point, const GeoLine& line) {
  const GeoVector out = GeoVector::MakeDifference(point, line.start);
  // The line runs on beyond its ends, and the height follows its slope: for (4, 3) on the line
  // from (0, 0, 0) to (10, 0, 5) the share is 40 / 100, giving (4, 0, 2).
  return GeoVector::MakeSum(line.start, GeoProjectVector(out, GeoLineDirection(line)));
}

GeoVector GeoRotatePoint(GeoVector& point, const GeoVector& centre, double degrees) {
  GeoVector out = GeoVector::MakeDifference(point, centre);
  // The caller's point is changed as well as returned; its height stays.
  return point = GeoVector::MakeSum(centre, out.Rotate(degrees));
}

GeoLine GeoLineFromCoords(double x1, double y1, double x2, double y2) { return {{x1, y1}, {x2, y2}}; }

GeoVector GeoLineDirection(const GeoLine& line) { return GeoVector::MakeDifference(line.end, line.start); }

GeoVector GeoArcPointAt(const GeoArc& arc, double degrees) {
  GeoVector out(arc.radius, 0);
  out.SetAngle(Radians(degrees));
  return GeoVector::MakeSum(arc.centre, out);
}

GeoVector GeoArcStartPoint(const GeoArc& arc) { return GeoArcPointAt(arc, arc.startAngle); }
GeoVector GeoArcEndPoint(const GeoArc& arc) { return GeoArcPointAt(arc, arc.endAngle); }
