// The scale of the drawing in front as commands see it: that of the paper, or of the detail that is drawn in its place.
#pragma once

#include "lib/cadapi/cadapi.h"

double DrawingScale();    // 0.01 is 1/100
PX_DBHEAD DrawingHead();  // with paper, names and texts; of no drawing a blank one at 1/1

// While it lives the input scale sleeps: the command works in the drawing's own units, as what is counted must.
class InDrawingUnits {
 public:
  InDrawingUnits() { KoInputScaleModeSleep(); }
  ~InDrawingUnits() { KoInputScaleModeWakeup(); }
  InDrawingUnits(const InDrawingUnits&) = delete;
  InDrawingUnits& operator=(const InDrawingUnits&) = delete;
};
