// Where something comes that hangs on the cursor: a point, then the way to a second one tells its angle, unless that is
// fixed. What hovers lies where a click puts it.
#pragma once

#include "lib/curves/curves.h"
#include "lib/shared/parameter_panel.h"

// From one point to another; 0 where they are one.
inline double AngleTo(DPOINT from, DPOINT to) {
  constexpr double kSamePoint = 1e-3;
  const geometry::Vector way = geometry::From(from, to);
  return geometry::Length(way) < kSamePoint ? 0 : geometry::NormalizeAngle(std::atan2(way.y, way.x));
}

struct Placing {
  FixedValue angle;
  std::optional<DPOINT> point{};  // once it was given

  DPOINT PointFor(DPOINT cursor) const { return point.value_or(cursor); }
  double AngleFor(DPOINT cursor) const { return angle.Or(point ? AngleTo(*point, cursor) : 0); }
};
