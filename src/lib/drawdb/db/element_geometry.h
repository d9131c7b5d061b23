// Elements moved, turned and scaled as a whole, and what the store asks of their numbers.
#pragma once

#include "lib/drawdb/drawdb.h"

namespace drawdb {

using Placement = PX_PLACEMENT;

Placement PlacementOf(const PX_TRANSFORM& transform);
Placement PlacementOf(const PX_ELEMENT& symbol, const PX_NODE& figureGroup);  // of what the figure group holds
Placement Inverse(const Placement& placement);                                // of one that scales both axes alike
void Place(PX_ELEMENT& element, const Placement& placement);

// Elements with a higher first point lie over the others.
double LevelOf(const PX_ELEMENT& element);
double MarkSizeOf(const PX_ELEMENT& element);  // of the larger one at its ends, 0 without any

bool HasUsableNumbers(const PX_ELEMENT& element);  // all finite, and within the limit if one is set

}  // namespace drawdb
