// A symbol as it comes to lie in the drawing: one group, for what hovers and for what is stored.
#pragma once

#include "lib/parts/part_drawing.h"
#include "lib/parts/placing_steps.h"
#include "lib/records/electrical.h"

std::vector<DPOINT> BasePointsOf(const PartDrawing& shape);  // its middle, and up to four others

ElementTree SymbolAt(const PartDrawing& shape, DPOINT held, double scale, const PartLook& look, const PlacedSpot& spot,
                     const electrical::SymbolData& data);
