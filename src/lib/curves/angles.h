// Directions as angles, in radians.
#pragma once

#include <algorithm>

#include "lib/curves/curves.h"

namespace geometry {

inline constexpr double kDegree = std::numbers::pi / 180;

inline double AngleOf(Vector way) { return std::atan2(way.y, way.x); }  // from -π to π
inline double AngleOf(DPOINT from, DPOINT to) { return AngleOf(From(from, to)); }
inline double TurnBetween(double a, double b) {  // up to half a turn
  const double turn = NormalizeAngle(a - b);
  return std::min(turn, kFullTurn - turn);
}

}  // namespace geometry
