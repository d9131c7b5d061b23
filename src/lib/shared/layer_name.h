// Names for the layers that commands draw on.
#pragma once

// A layer that still has no name gets this one, and is switched on; a locked one stays locked. Layers count from 0.
void NameLayer(int layer, const char* name, const char* group);
