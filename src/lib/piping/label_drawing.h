// Labels as members of the group that they tell of. Private to the library.
#pragma once

#include <span>

#include "lib/piping/pipe.h"

// Moved to the middle of the way, unless its place there is still on it.
PipeLabel KeptOn(std::span<const PX_ELEMENT> way, PipeLabel label);
std::vector<ElementTree> DrawnLabel(const PipeLabel& label, double drawingScale);
