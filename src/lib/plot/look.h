// What the settings make of a drawing on paper.
#pragma once

#include "lib/drawdb/drawdb.h"
#include "lib/plot/environment.h"

namespace plot {

// `styles` must outlive the drawing.
PX_DRAWPARAM LookOf(Environment& environment, const PX_STYLES& drawing, PX_STYLES& styles);

}  // namespace plot
