// Circles, arcs, ellipses and elliptic arcs as one kind of curve.
#pragma once

#include <numbers>

#include "lib/records/element.h"

namespace drawdb {

// Its points are centre + cos t * a + sin t * b, for t from `start` over `sweep`, anticlockwise.
struct ElementCurve {
  DPOINT centre;
  DPOINT a, b;  // at right angles
  double start = 0;
  double sweep = 2 * std::numbers::pi;

  DPOINT At(double t) const {
    return {centre.x + std::cos(t) * a.x + std::sin(t) * b.x, centre.y + std::cos(t) * a.y + std::sin(t) * b.y, 0};
  }
};

ElementCurve CurveOf(const PX_ELEMENT& element);

}  // namespace drawdb
