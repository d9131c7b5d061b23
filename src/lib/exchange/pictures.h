// Picture files that belong to a drawing and lie beside it.
#pragma once

#include <filesystem>

#include "lib/exchange/model.h"
#include "lib/exchange/report.h"

// Loads what figures name, from where they say or from beside the drawing: nobody here has a "C:\".
void FindPictures(Model& model, const std::filesystem::path& drawing);
void WritePictures(const Model& model, const std::filesystem::path& drawing, Report& report);

// The picture's own name, unless another file beside the drawing has it and may not go; then the next that is free.
std::string NameBeside(const std::filesystem::path& drawing, const std::string& name, std::string_view bytes,
                       const std::function<bool()>& mayReplace);
