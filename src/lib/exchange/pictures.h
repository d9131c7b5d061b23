// Picture files that belong to a drawing and lie beside it.
#pragma once

#include <filesystem>

#include "lib/exchange/model.h"
#include "lib/exchange/report.h"

// Loads what figures name, from where they say or from beside the drawing: nobody here has a "C:\".
void FindPictures(Model& model, const std::filesystem::path& drawing);
bool WritePictures(const Model& model, const std::filesystem::path& drawing, Report& report);
