// An isometric view of pipes, risers, symbols and manholes of a plan.
#pragma once

#include <span>

#include "app/piping/views/projection.h"
#include "app/piping/views/view_notes.h"
#include "lib/piping/edit.h"

struct ViewLook {
  ViewNotes notes;
  int layer = 0;  // of pipes
  int lineWidth = 0;
  CurvePieces pieces;
  double symbolScale = 1;
  double cornerRadius = 0;  // where rounded runs turn up or down to a symbol
  double flat = 0;          // radians from the upright: symbols whose way is steeper stand straight
};

class LongWork;

void DrawIsometricView(PipingEdit& edit, std::span<PX_NODE* const> plan, const Projection& projection,
                       const ViewLook& look, LongWork& work);
