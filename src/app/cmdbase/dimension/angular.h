// A dimension whose line is an arc, and a note about such a thing: what 角度寸法 and 円弧長寸法 draw.
#pragma once

#include "app/cmdbase/dimension/settings_window.h"
#include "lib/records/roles.h"

struct AngularDimension {
  struct Side {  // where what is measured begins and ends on it, from the centre
    double near;
    double far;
  };
  enum Text { WHERE_IT_IS, MIDDLE };

  DPOINT centre;
  double start;  // of the angle, which opens anticlockwise
  double sweep;
  Side sides[2];
  DPOINT position;  // the dimension arc runs through it
  Text text;
  bool outside;  // the arrows come from outside

  bool Draw(DimensionFigure& figure) const;  // false: there is nothing to draw
};

// A leader with a level line under the text, to the right or to the left.
void DrawNote(DPOINT from, DPOINT bend, bool rightwards, DimensionFigure& figure);
bool NoteRunsRight(DPOINT from, DPOINT bend, DPOINT towards);

enum AngularShape { ANGULAR_USUAL, ANGULAR_NOTE, ANGULAR_OUTSIDE };
constexpr PX_DIMENSION KindOf(int shape) { return shape == ANGULAR_NOTE ? PX_DIMENSION_LABEL : PX_DIMENSION_ANGULAR; }

extern const DimensionWindow kAngleWindow;
extern const DimensionWindow kArcLengthWindow;
