// The outline of pipes that meet: their sides, up to the corners that they make with each other.
#pragma once

#include <vector>

#include "lib/records/element.h"

struct JointArm {
  double way = 0, half = 0;  // its direction from the joint, and half its width
  double length = 0;         // as long at least
  double rise = 0;           // in a view: how much nearer it comes with its length
};
enum class Corners { SHARP, SOFT };  // a soft bend is round outside, and widths run into each other

// Makes the arms as long as their corners need.
std::vector<PX_ELEMENT> SidesOf(DPOINT centre, std::vector<JointArm>& arms, Corners corners);
std::vector<PX_ELEMENT> OutlineOf(DPOINT centre, std::vector<JointArm>& arms);  // with a line across at each end
