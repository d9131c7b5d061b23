// What the main program tells a plug-in of elements that were moved or copied on their pages.
#pragma once

#include <vector>

#include "lib/curves/placement.h"

struct PX_NODE;

struct KO_PLACED {
  std::vector<PX_NODE*> elements;  // where they are now, without plain groups around them
  bool areCopies;
  geometry::Placement placement;
};
