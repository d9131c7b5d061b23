// 立上下: what leads to the floor above or below, and what passes a fire wall.
#pragma once

#include "app/cmdelec/wiring/style.h"

// Towards a point; both the same: the way that is usual. One group, with what it is made of.
ElementTree MakeRiser(int mode, DPOINT place, DPOINT towards, const WireStyle& style);
