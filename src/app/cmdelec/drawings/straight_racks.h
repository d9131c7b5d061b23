// Racks and ducts that run straight from one point to the next: they are drawn by their width, and counted in metres.
#pragma once

#include <string_view>

#include "lib/shared/element_tree.h"

namespace straight_racks {

enum Filling { NONE, RUNGS, MIDDLE, THIRDS, DIAGONAL };

const Filling* FillingOf(std::string_view kind);  // null: a fitting

std::vector<PX_ELEMENT> Draw(Filling filling, DPOINT from, DPOINT to, double width, double rungs);
// What of its way the lines along it still cover. Nothing: its name in the drawing is that of a fitting.
std::optional<double> LengthOf(PX_NODE* rack, std::string_view name);

}  // namespace straight_racks
