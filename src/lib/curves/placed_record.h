// Components, the groups that disciplines draw, tell in their records how long, turned and sided they are drawn.
// Whoever places elements places these records, too. What is measured in the building (levels, nominal sizes) stays.
#pragma once

#include <array>

#include "lib/curves/placement.h"

namespace geometry {

using Record = std::array<char, 256>;

void PlaceRecord(Record& record, const Placement& placement);
void LengthenRecord(Record& record, double by);  // the lines of its group became so much longer, or shorter
// The tag of a member: mirrored, the left side of a wall is its right one.
int PlacedTag(int tag, const Record& group, const Placement& placement);
// What stands on a wire or pipe, once it was placed: ticks keep their meaning, and words can be read.
void SettleOnRun(PX_ELEMENT& member, int tag, const Record& group, const Placement& placement);

}  // namespace geometry
