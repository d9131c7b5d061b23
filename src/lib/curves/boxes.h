// Boxes around points, and around other boxes.
#pragma once

#include <cmath>

#include "lib/records/geometry_types.h"

namespace geometry {

inline constexpr DRECT kNoBox{1e300, -1e300, -1e300, 1e300};  // holds nothing yet; its middle is 0,0

inline DRECT Around(const DRECT& a, const DRECT& b) {
  return {std::fmin(a.left, b.left), std::fmax(a.top, b.top), std::fmax(a.right, b.right),
          std::fmin(a.bottom, b.bottom)};
}
inline DRECT Around(DPOINT a, DPOINT b) {  // whichever of its corners they are
  return Around(DRECT{a.x, a.y, a.x, a.y}, DRECT{b.x, b.y, b.x, b.y});
}
inline DRECT Around(const DRECT& box, DPOINT point) { return Around(box, Around(point, point)); }
inline DRECT Widened(const DRECT& box, double by) {
  return {box.left - by, box.top + by, box.right + by, box.bottom - by};
}
inline DRECT Around(DPOINT point, double reach) { return Widened(Around(point, point), reach); }
inline bool Holds(const DRECT& box, DPOINT point) {  // also on its border
  return point.x >= box.left && point.x <= box.right && point.y >= box.bottom && point.y <= box.top;
}
inline DPOINT MiddleOf(const DRECT& box) { return {(box.left + box.right) / 2, (box.top + box.bottom) / 2, 0}; }

}  // namespace geometry
