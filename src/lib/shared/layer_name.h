// The layers that commands draw on: their names, and that one sees them.
#pragma once

// A layer that still has no name gets this one, and is switched on; a locked one stays locked. Layers count from 0.
void NameLayer(int layer, const char* name, const char* group);

void ShowLayer(int layer);  // a hidden one comes back
