/*
 * Replaces an ellipse, or a part of one, with circular arcs that meet without a kink. Two radii
 * are worked out so that the circles at the ends of the axes touch, and the four arcs are laid
 * round the middle by direction. For a part, each arc is cut to the wanted range and empty ones
 * are dropped. All this happens with the ellipse untilted at the zero point; tilt and centre come
 * in as an arc is stored.
 */
#include "lib/exchange/jww/four_arcs.h"

#include <cmath>
#include <numbers>

#include "lib/curves/angles.h"

namespace jww {

namespace {

using geometry::kDegree;
constexpr double kTurn = 2 * std::numbers::pi;

// Where a ray from the middle of the ellipse meets the circle: its direction from the circle's centre.
double OnCircle(double direction, DPOINT centre, double radius) {
  const geometry::Vector ray = geometry::Direction(direction);
  const geometry::Vector to{centre.x, centre.y};
  const double along = geometry::Dot(ray, to), aside = geometry::Cross(ray, to);
  // The farther of the two crossings, where the ray leaves the circle. Rounding can push the
  // root's argument just below 0 for a ray that barely touches, hence the max.
  const double way = along + std::sqrt(std::max(radius * radius - aside * aside, 0.0));
  return std::atan2(ray.y * way - centre.y, ray.x * way - centre.x);
}

}  // namespace

std::vector<feature::Arc> FourArcs(const feature::EllipseArc& ellipse) {
  const double a = ellipse.radiusX, b = ellipse.radiusY;
  const double p = (a + b) * (a + b), q = (a - b) * std::sqrt(a * a + 6 * a * b + b * b);
  const double r1 = (p - q) / (4 * a);
  // Follows from the centres lying |r2 - r1| apart, which makes the circles touch. Radii 2 and 1
  // give r1 of about 0.610 and r2 of about 3.281. Equal radii would give 0 / 0, so a and b must
  // differ.
  const double r2 = (2 * a * r1 - a * a - b * b) / (2 * r1 - 2 * b);
  const double way = r2 < r1 ? -1 : 1;  // it is taller than wide, or wider than tall
  // The touching point lies on the line through both centres. Its common divisor r2 - r1 is left
  // out except for its sign, which is way. Radii 2 and 1 give about 17 degrees.
  const double junction = std::atan2(-way * r1 * (b - r2), way * r2 * (a - r1));  // as seen from the middle
  const DPOINT right{a - r1, 0, 0}, top{0, b - r2, 0};

  // Both ends as directions from the middle; the second lies behind the first.
  const auto seen = [&](double parameter) {
    // A parameter isn't a direction: with radii 2 and 1, 45 degrees is seen at about 26.6.
    return std::atan2(b * std::sin(parameter * kDegree), a * std::cos(parameter * kDegree));
  };
  const bool isWhole = ellipse.end - ellipse.start >= 360;
  const double from = geometry::NormalizeAngle(seen(ellipse.start));
  double to = isWhole ? from + kTurn : geometry::NormalizeAngle(seen(ellipse.end));
  if (to <= from) to += kTurn;

  const geometry::Vector along = geometry::Direction(ellipse.tilt * kDegree);
  std::vector<feature::Arc> arcs;
  const auto add = [&](double start, double end, DPOINT centre, double radius) {
    start = isWhole ? start : std::max(start, from);
    end = isWhole ? end : std::min(end, to);
    // Drops arcs outside the wanted range, where end falls before start, and slivers left by
    // rounding.
    if (end - start <= 1e-9) return;
    const DPOINT at = geometry::Moved(ellipse.centre, along * centre.x + geometry::Left(along) * centre.y);
    const auto turned = [&](double direction) {
      // The tilt is added last, because OnCircle works with the untilted centre.
      return geometry::NormalizeAngle(OnCircle(direction, centre, radius) + ellipse.tilt * kDegree) / kDegree;
    };
    arcs.push_back({ellipse.style, at, radius, 0, turned(start), turned(end)});
  };
  // A part may start late in the first turn and end in the second, so both are laid out and cut.
  for (int turn = 0; turn < (isWhole ? 1 : 2); ++turn) {
    const double base = turn * kTurn;
    add(base - junction, base + junction, right, r1);
    add(base + junction, base + std::numbers::pi - junction, top, r2);
    add(base + std::numbers::pi - junction, base + std::numbers::pi + junction, {-right.x, 0, 0}, r1);
    add(base + std::numbers::pi + junction, base + kTurn - junction, {0, -top.y, 0}, r2);
  }
  // The second turn stops short of its end by junction. A part from 355 to 354 degrees ends at
  // 714, past 703 for a junction of 17, and needs this last piece.
  if (!isWhole) add(2 * kTurn - junction, 2 * kTurn + junction, right, r1);
  return arcs;
}

}  // namespace jww
