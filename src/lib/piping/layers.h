// The layers that piping lies on have names of their own.
#pragma once

#include "lib/widgets/layer_list.h"

LayerList WithPipeLayers();      // those of the drawing in front, and those that piping may use
void SetUpPipeLayer(int layer);  // from 1 on: shows it, and gives it its name where it has none, on all pages
