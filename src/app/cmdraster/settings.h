// How lines look when they become pixels, and how fine these are: "tolm.ini" in the user's folder.
#pragma once

#include "lib/plot/environment.h"

plot::Environment ReadSettings(const PX_DBHEAD& drawing);
// The resolution is that of the raster at hand; with 0 the user chooses one.
void ChangeSettings(const PX_DBHEAD& drawing, double resolution);
