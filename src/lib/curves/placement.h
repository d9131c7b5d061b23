// Elements moved, turned, scaled and mirrored as a whole: copies and what hangs on the cursor, pages, symbols.
#pragma once

#include <span>
#include <vector>

#include "lib/curves/curves.h"
#include "lib/records/element.h"

namespace geometry {

// Turns about `from`, then stretches along each axis, and moves that point to `to`. A factor below 0 mirrors.
struct Placement {
  double scaleX = 1;
  double scaleY = 1;
  double angle = 0;
  double cosine = 1;  // of the angle
  double sine = 0;
  DPOINT from{};
  DPOINT to{};

  DPOINT operator()(DPOINT point) const;
  double Turned(double angle) const;
  double Size() const { return std::fabs(scaleX); }  // what lengths grow by: a circle stays one
  bool IsMirror() const { return (scaleX < 0) != (scaleY < 0); }
};

Placement Moving(DPOINT from, DPOINT to, double angle = 0, double scale = 1);
Placement MovingBoth(DPOINT a, DPOINT b, DPOINT toA, DPOINT toB);  // turns and scales what stands on them
Placement Mirroring(DPOINT a, DPOINT b);                           // at the line through both
Placement PlacementOf(const PX_ELEMENT& symbol, const PX_ELEMENT_RECORD& figureGroup);  // of what the group holds
Placement Inverse(const Placement& placement);  // of one with the same scale for both axes

void Place(PX_ELEMENT& element, const Placement& placement);
std::vector<PX_ELEMENT> Placed(std::span<const PX_ELEMENT> elements, const Placement& placement);
void TurnUpright(PX_TEXT& text);  // one that stands on its head; it stays in its place

}  // namespace geometry
