// Circles, arcs, ellipses and elliptic arcs as one kind of curve.
#pragma once

#include "lib/curves/curves.h"
#include "lib/records/element.h"

namespace geometry {

// Its points are centre + cos t * a + sin t * b, for t from `start` over `sweep`, anticlockwise.
struct ElementCurve {
  DPOINT centre;
  DPOINT a, b;  // at right angles
  double start = 0;
  double sweep = kFullTurn;

  DPOINT At(double t) const {
    return {centre.x + std::cos(t) * a.x + std::sin(t) * b.x, centre.y + std::cos(t) * a.y + std::sin(t) * b.y, 0};
  }
  Vector Slope(double t) const {  // where At runs, and how fast
    return {std::cos(t) * b.x - std::sin(t) * a.x, std::cos(t) * b.y - std::sin(t) * a.y};
  }
  double AngleOf(DPOINT on) const;  // the t of a point of the whole ellipse
  bool Passes(double t) const;
  bool Passes(DPOINT on) const { return Passes(AngleOf(on)); }
  bool IsWhole() const { return sweep >= kFullTurn; }
  Ellipse Whole() const;
  DPOINT NearestTo(DPOINT p) const;
};

constexpr bool IsCurve(std::uint16_t type) {
  return type == PX_TYPE_CIRCLE || type == PX_TYPE_ARC || type == PX_TYPE_ELLIPSE || type == PX_TYPE_ELLIPTIC_ARC;
}
ElementCurve CurveOf(const PX_ELEMENT& element);

}  // namespace geometry
