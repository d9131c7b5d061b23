// Lines and patterns that fill a region. Each piece is handed over as soon as it is made. All end early, with false,
// when `isStopped` says so.
#pragma once

#include "lib/shared/region/region.h"

struct HatchOutput {
  std::function<void(const PX_ELEMENT&)> take;
  std::function<bool()> isStopped;  // asked before each line and each cell
};

// Parallel lines, one of them along the given one. They have its attributes.
bool HatchWithLines(const Region& region, const PX_ELEMENT& line, double pitch, const HatchOutput& output);

struct HatchPattern {
  std::vector<PX_ELEMENT> elements;
  DRECT cell;                // repeated without gaps; in the elements' own coordinates
  bool coversBorder = true;  // with what runs along it
};

// The pattern's origin comes to lie on the base point. Cells that cross the border are cut there; points and texts
// stand only in whole cells.
bool HatchWithPattern(const Region& region, HatchPattern pattern, DPOINT base, double angle, const HatchOutput& output);
