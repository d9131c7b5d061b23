// Where the sheet of a drawing lies, in drawing units: the origin is its lower left corner or its middle.
#pragma once

#include "lib/records/drawing_info.h"

inline DRECT SheetOf(const PX_DBHEAD& drawing) {
  const double left = drawing.originAtCorner != 0 ? 0 : -drawing.drawingWidth / 2;
  const double bottom = drawing.originAtCorner != 0 ? 0 : -drawing.drawingHeight / 2;
  return {left, bottom + drawing.drawingHeight, left + drawing.drawingWidth, bottom};
}
