// The layers of electrical work.
#pragma once

#include "lib/widgets/layer_list.h"

void NameElectricalLayers();

LayerList ElectricalLayers();  // as "d_layer.ini" lists them
