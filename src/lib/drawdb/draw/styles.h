// The styles of this process: new drawings take a copy of the tables, the switches hold for all drawings.
#pragma once

#include <array>

#include "lib/records/drawing_info.h"

struct PX_DB;

const PX_STYLES& CurrentStyles();
double WidestPenOf(const PX_DB& db);  // that the drawing or one of its pages has, in millimetres

struct DrawSettings {
  bool flatEnds = false;     // of wide lines
  bool rimmedAreas = false;  // filled areas have a thin line around them
  int marginLineType = 0;
  int lockedLayerColour = 8;
  bool showColourlessPoints = true;  // points of colour 0
  int colourlessPointColour = 2;
  double colourlessPointSize = 2.5;  // drawing units, so that they do not crowd a sheet
  int faces = 0;                     // listed for texts: 0 those of fixed pitch, 1 also others, 2 all, sorted
  bool verticalFaces = true;         // listed too
  std::array<double, 3> displayWidths = {0.5, 1.2,
                                         2.0};  // from here on a line is 2, 3 and 4 pixels wide on the display
};

const DrawSettings& CurrentDrawSettings();
