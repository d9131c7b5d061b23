// Shape masters of one kind, as their first line names it: marks of circuit numbers, doors and windows.
#pragma once

#include "lib/parts/shape_master.h"
#include "platform/data_folder.h"

struct ShapeFile {
  std::string name;  // in the folder
  ShapeMaster shape;
};
// By their names; of two with one name the user's.
std::vector<ShapeFile> FindShapes(const platform::DataFolder& folder, std::string_view extension,
                                  std::string_view kind);
