// The windows in which both plug-ins set up how lines and marks look on paper. Cancel changes nothing.
#pragma once

#include "lib/plot/environment.h"

namespace plot {

// Each returns whether the user agreed.
bool ChangeElementSizes(Environment& environment);
bool ChangeLineTypes(Environment& environment, const PX_STYLES& drawing);
bool ChangeLineWidths(Environment& environment, const PX_STYLES& drawing);
bool ChangeColours(Environment& environment, const PX_STYLES& drawing);

}  // namespace plot
