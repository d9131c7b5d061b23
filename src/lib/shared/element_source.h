// Where geometry finds elements, so that it can be tried without a drawing.
#pragma once

#include "lib/records/element.h"

struct ElementSource {
  std::function<std::vector<PX_NODE*>(const DRECT&)> elementsIn;  // that touch a box, also those within groups
  std::function<PX_ELEMENT(PX_NODE*)> read;
};
