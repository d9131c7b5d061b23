// Labels as members of the group that they tell of. Private to the library.
#pragma once

#include <span>

#include "lib/piping/pipe.h"

// Moved to the middle of the way, unless its place there is still on it.
PipeLabel KeptOn(std::span<const PX_ELEMENT> way, PipeLabel label);
// The texts stay, and a leader that would cross them comes to their other end.
void LeadFromOwnSide(PipeLabel& label, double drawingScale);
std::vector<ElementTree> DrawnLabel(const PipeLabel& label, double drawingScale);
