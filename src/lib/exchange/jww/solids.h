// Filled shapes as the lines and arcs around them, and the other way round.
#pragma once

#include <numbers>
#include <span>

#include "lib/curves/angles.h"
#include "lib/exchange/jww/records.h"
#include "lib/exchange/model.h"

namespace jww {

struct SolidShape {  // nothing in it: the solid cannot be seen
  std::vector<Feature> outer, hole;
  bool isOutline = false;  // it is drawn, not filled
};
SolidShape ShapeOf(const Solid& solid, double scale);
std::vector<Solid> SolidsWithin(std::span<const Items* const> outlines);  // without their heads' pens

double SweepOf(const auto& arc) {  // in radians, anticlockwise
  using geometry::kDegree;
  constexpr double kTurn = 2 * std::numbers::pi;
  const double start = arc.start * kDegree, end = arc.end * kDegree;
  if (arc.isClockwise != 0) return -(start >= end ? start - end : start + kTurn - end);
  return start < end ? end - start : end + kTurn - start;
}

}  // namespace jww
