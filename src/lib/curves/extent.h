// Extents, with their sides along the axes.
#pragma once

#include <cmath>

#include "lib/records/geometry_types.h"

namespace geometry {

inline constexpr DRECT kNowhere{HUGE_VAL, -HUGE_VAL, -HUGE_VAL, HUGE_VAL};  // for Around to begin with

inline DRECT Around(const DRECT& a, const DRECT& b) {
  return {std::fmin(a.left, b.left), std::fmax(a.top, b.top), std::fmax(a.right, b.right),
          std::fmin(a.bottom, b.bottom)};
}
inline DRECT Around(const DRECT& a, DPOINT p) { return Around(a, DRECT{p.x, p.y, p.x, p.y}); }
inline DRECT Around(DPOINT middle, double reach) {
  return {middle.x - reach, middle.y + reach, middle.x + reach, middle.y - reach};
}

}  // namespace geometry
