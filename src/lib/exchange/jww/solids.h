// Filled shapes as the lines and arcs around them.
#pragma once

#include "lib/exchange/features.h"
#include "lib/exchange/jww/records.h"

namespace jww {

struct SolidShape {  // nothing in it: the solid cannot be seen
  std::vector<Feature> outer, hole;
  bool isOutline = false;  // it is drawn, not filled
};
SolidShape ShapeOf(const Solid& solid, double scale);

}  // namespace jww
