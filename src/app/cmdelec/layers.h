// The layers of electrical work.
#pragma once

#include "lib/widgets/layer_list.h"

// A layer that still has no name gets this one, and is switched on. Layers count from 0.
void NameLayer(int layer, const char* name, const char* group);
void NameElectricalLayers();

LayerList ElectricalLayers();  // as "d_layer.ini" lists them
