// What the settings make of a drawing on paper.
#pragma once

#include <span>

#include "lib/drawdb/drawdb.h"
#include "lib/plot/environment.h"

namespace plot {

// What a colour of the drawing comes out as. The black pen is black, whatever colour the drawing has under its number;
// only that colour itself keeps its own, unless all pens are black.
bool IsMonochrome(std::span<const int> pens);  // one for each colour; the first is none
PX_COLOUR Printed(const PX_STYLES& drawing, int colour, int pen, bool isMonochrome);

// `styles` must outlive the drawing.
PX_DRAWPARAM LookOf(Environment& environment, const PX_STYLES& drawing, PX_STYLES& styles);

}  // namespace plot
