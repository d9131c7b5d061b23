// Circles, arcs, ellipses and elliptic arcs as one kind of curve.
#pragma once

#include <numbers>

#include "lib/curves/curves.h"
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
  bool Passes(double t) const;
  bool Passes(DPOINT on) const;  // a point of the whole ellipse
  bool IsWhole() const { return sweep >= 2 * std::numbers::pi; }
  geometry::Ellipse Whole() const;
  DPOINT NearestTo(DPOINT p) const;
};

constexpr bool IsCurve(std::uint16_t type) {
  return type == PX_TYPE_CIRCLE || type == PX_TYPE_ARC || type == PX_TYPE_ELLIPSE || type == PX_TYPE_ELLIPTIC_ARC;
}
ElementCurve CurveOf(const PX_ELEMENT& element);

}  // namespace drawdb
