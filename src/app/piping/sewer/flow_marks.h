// Triangles at the ends of all drains tell which way they flow; those of which nobody has told it yet light up.
#pragma once

#include "lib/piping/sewer.h"

enum class Flow { KNOWN, UNKNOWN_IN_PART, TOO_MANY_MANHOLES };
Flow ShowFlow(double length, bool marksUnknown);  // until VtTempDBDestroy()
