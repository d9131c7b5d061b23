// Picture files that belong to a drawing and lie beside it.
#pragma once

#include <filesystem>

#include "lib/exchange/model.h"
#include "lib/exchange/report.h"

// Loads what figures name, from where they say or from beside the drawing: nobody here has a "C:\".
void FindPictures(Model& model, const std::filesystem::path& drawing);
// Asks before another file of such a name goes; without a question it goes.
bool WritePictures(const Model& model, const std::filesystem::path& drawing, Report& report,
                   const std::function<bool(const std::string& name)>& mayReplace = {});
