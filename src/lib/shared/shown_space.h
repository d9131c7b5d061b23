// Which space of a drawing is to be seen. One that has no window, as where many are converted, shows its model,
// whatever the drawing in front does.
#pragma once

#include "lib/cadapi/cadapi.h"

inline int ShownSpace(const PX_DB& drawing) { return &drawing == KoGET_NOWDB() ? KoGetSpace() : 0; }
