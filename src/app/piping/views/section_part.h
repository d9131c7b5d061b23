// What a section shows of one element, beside its pipes.
#pragma once

#include "lib/piping/barrels.h"
#include "lib/shared/element_tree.h"

struct SectionPart {
  ElementTree group;            // z of its lines: how near they are
  std::vector<Barrel> barrels;  // with what it hides
};

inline void SetNearness(ElementTree& tree, double z) {
  SetNearness(tree.element, z);
  for (ElementTree& member : tree.members) SetNearness(member, z);
}
