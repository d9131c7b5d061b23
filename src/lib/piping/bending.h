// 変形 takes some ends and corners of a pipe elsewhere, or a label, and the rest follows.
#pragma once

#include "lib/piping/edit.h"

// A pipe, or the label of a joint or manhole. `place`: where a point comes to lie.
void Bend(PipingEdit& edit, PX_NODE* group, const std::function<DPOINT(DPOINT)>& place);
