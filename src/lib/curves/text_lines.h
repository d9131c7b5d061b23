// Texts of a group that read as one line, as "34.06", "m" and a raised "2" do. Mirrored one by one they would stand in
// their places from right to left: "2m34.06".
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "lib/curves/placement.h"
#include "lib/records/font_query.h"

namespace geometry {

// Lines and texts of dimensions, labels and balloons have subTypes of their own.
inline bool IsOfDimension(const PX_ELEMENT& member) { return member.subType >= 110 && member.subType < 200; }

using MeasureText = std::function<PX_DICPARAM(const PX_ELEMENT& text)>;  // PX_DIC_CORNERS

// How each member comes to lie where its group is placed: such texts fill the room of their line, and stay in order.
// What a dimension tells can be read, and stands above its line, also when it is only turned.
std::vector<Placement> PlacementsWithin(std::span<const PX_ELEMENT> members, const Placement& group,
                                        const MeasureText& measure);

}  // namespace geometry
