// From a model to a drawing, and back.
#pragma once

#include "lib/exchange/profile.h"
#include "lib/exchange/report.h"

// A new drawing gets the sheet, its styles and layers, and all that lies on it.
void PutIntoDrawing(const Model& model, Profile& profile, PX_DB& drawing, Report& report);

// What lies in the space: 0 model, 1 paper. None: it is empty, or the user has stopped the work.
std::optional<Model> TakeFromDrawing(PX_DB& drawing, int space, Profile& profile, Report& report);
