// What stands on an auxiliary line follows it.
#pragma once

#include "app/cmdarch/structure/structure_edit.h"

// Columns and straight walls along the line, with the openings of these walls.
std::vector<PX_NODE*> StandingOn(const PX_LINE& line, DrawingPage page);

// Moves them, and stretches the walls that end in them to the line at its new place. What is locked there stays.
void MoveAlong(StructureEdit& edit, std::span<PX_NODE* const> members, const PX_LINE& from, const PX_LINE& to,
               DrawingPage page);
