// A symbol as it comes to lie in the drawing: one group, for what hovers and for what is stored.
#pragma once

#include "lib/parts/part_drawing.h"
#include "lib/parts/placing_steps.h"
#include "lib/records/electrical.h"

struct SymbolShape {
  SymbolShape() = default;
  explicit SymbolShape(PartDrawing part);

  PartDrawing drawing;
  std::vector<DPOINT> basePoints{DPOINT{}};  // its middle, and up to four others
};

struct SymbolSize {
  double scale = 1;
  int basePoint = 0;
};

ElementTree SymbolAt(const SymbolShape& shape, const SymbolSize& size, const PartLook& look, const PlacedSpot& spot,
                     const electrical::SymbolData& data);
