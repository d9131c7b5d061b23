// Symbols and manholes in the drawing, and the pipes there.
#pragma once

#include "lib/piping/edit.h"

// In place of a symbol that stood there. Pipes through its middle are divided, and all that end there end on its edge.
PX_NODE* PutSymbol(PipingEdit& edit, const ElementTree& symbol);
