// Marks in the line of a pipe that tell what flows in it. A pipe holds them as it holds its gaps: whoever adds or takes
// one puts the pipe back.
#pragma once

#include "lib/parts/part_drawing.h"
#include "lib/piping/pipe.h"

struct PipeMarkShape {
  std::vector<ElementTree> figure;
  DPOINT cuts[2]{};   // between them the pipe's line is left out
  double factor = 1;  // to the size that the user gives
  std::string code;   // of the master's row
};
std::optional<PipeMarkShape> MarkShape(const PartDrawing& drawing, std::string_view code);  // nothing: it has no cuts

// The size is the distance of the cuts in the drawing. Nothing: there is no room, or another mark or a gap is there.
std::optional<ElementTree> MarkAt(const Pipe& pipe, const PipeMarkShape& shape, double size, int colour, DPOINT cursor);
std::vector<DPOINT> CutsOf(const ElementTree& mark);                         // two, where it is whole
const ElementTree* FindMark(const Pipe& pipe, DPOINT cursor, double reach);  // null: none lies there
