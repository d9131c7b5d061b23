// The grid: points at equal distances over the whole drawing. While it is shown it catches what the user points at.
#pragma once

#include "main/view/view.h"

bool IsGridShown();
void ShowGrid(bool shown);
void SetGridBase(DPOINT base);  // a grid point lies there
bool GridCatchesPoints();
DPOINT SnapToGrid(DPOINT point);  // in the current window; as it is while the grid catches nothing

void DrawGrid(const PX_DB& drawing, const PX_DRAWPARAM& pass, platform::Canvas& canvas);  // as far as it is shown
