// Widths of lines by their layer, which the settings may take instead of those by colour: "vars_lay.ini" in the user's
// folder.
#pragma once

#include <string>
#include <vector>

struct LayerWidth {
  int layer;
  std::string name;
  double width;  // millimetres; 0 is the width that each line has
};

std::vector<LayerWidth> ReadLayerWidths();  // of the layers in use and the current one
bool WriteLayerWidths(const std::vector<LayerWidth>& widths);
void ChangeLayerWidths(std::vector<LayerWidth>& widths);  // in a window
