// Elements moved, turned and scaled as a whole, and what the store asks of their numbers.
#pragma once

#include "lib/records/drawing_info.h"
#include "lib/records/element.h"

namespace drawdb {

// Turns and scales about `from` and moves that point to `to`.
struct Placement {
  double scale = 1;
  double angle = 0;
  double cosine = 1;
  double sine = 0;
  DPOINT from{};
  DPOINT to{};

  DPOINT operator()(DPOINT point) const;
};

Placement PlacementOf(const PX_TRANSFORM& transform);
Placement PlacementOf(const PX_ELEMENT& symbol, const PX_NODE& figureGroup);  // of what the figure group holds
Placement Inverse(const Placement& placement);
void Place(PX_ELEMENT& element, const Placement& placement);

// Elements with a higher first point lie over the others.
double LevelOf(const PX_ELEMENT& element);
double MarkSizeOf(const PX_ELEMENT& element);  // of the larger one at its ends, 0 without any

bool HasUsableNumbers(const PX_ELEMENT& element);  // all finite, and within the limit if one is set

}  // namespace drawdb
