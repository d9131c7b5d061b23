// The outline of pipes that meet: their sides, up to the corners that they make with each other.
#pragma once

#include <vector>

#include "lib/records/element.h"

struct JointArm {
  double way = 0, half = 0;  // its direction from the joint, and half its width
  double length = 0;         // as long at least
};
// Makes the arms as long as their corners need.
std::vector<PX_ELEMENT> OutlineOf(DPOINT centre, std::vector<JointArm>& arms);
