// The shapes of doors, windows, tiles and decorations as members of a group.
#pragma once

#include "app/cmdarch/look.h"
#include "lib/parts/shape_files.h"
#include "lib/shared/element_tree.h"

platform::DataFolder ArchitectureShapes();

// In the look where the shape leaves it open; its rows' numbers become tags. Texts keep the shape alive.
std::vector<ElementTree> MembersOf(const ShapeMaster& shape, const ShapeParameters& parameters, const Look& look);
