// Where the sheet of a drawing lies, in drawing units: the origin is its lower left corner or its middle. What is seen
// larger than the drawing's scale, through a viewport, has a smaller sheet around it.
#pragma once

#include "lib/records/drawing_info.h"

inline DRECT SheetOf(const PX_DBHEAD& drawing, double seenScale = 1) {
  const double width = drawing.drawingWidth / seenScale;
  const double height = drawing.drawingHeight / seenScale;
  const double left = drawing.originAtCorner != 0 ? 0 : -width / 2;
  const double bottom = drawing.originAtCorner != 0 ? 0 : -height / 2;
  return {left, bottom + height, left + width, bottom};
}
