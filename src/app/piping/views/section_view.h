// Pipes, risers, symbols and manholes of a plan as they are seen from one side.
#pragma once

#include <span>

#include "lib/piping/edit.h"

struct SectionView {
  std::vector<ElementTree> groups;
  DRECT extent{};
};

// In their own size, x and height from 0 on. `form` tells the side: piping::kFrontView to kRightView.
SectionView SeenFromSide(const Network& network, std::span<PX_NODE* const> plan, int form,
                         const PipingSettings& settings);
