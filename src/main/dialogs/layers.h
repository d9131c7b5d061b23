// What the windows about layers share.
#pragma once

#include <string>

#include "lib/widgets/layer_list.h"
#include "main/dialogs/layer_patterns.h"

// Asks for a layer as the user names it. With `page` it must be new there.
struct LayerInput {
  int number = 0;
  std::string group;
  std::string name;
};
enum class LayerWish { Add, Change, Regroup };
bool AskForLayer(const LayerPage& page, LayerWish wish, LayerInput& layer);

// Lets the user keep these layers as a pattern, or take others over from one; then it is true.
bool ChooseLayerPattern(LayerPattern& layers);

void ShowLayersChanged();  // in all that shows the drawing in front, which has to be saved
