// The room that a text takes: one cell for each character, and the box around them. What is drawn, found and measured
// uses the same numbers.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "lib/records/element.h"

struct TextCell {
  char16_t character;  // as it is shown: in its full-width form where the text has no half-width cells
  int code;            // as the text has it: one byte, or the first byte × 256 + the second
  bool narrow;         // half a cell wide
  double x, y;         // upper left corner, from the upper left corner of the box; the text's own directions
  double width, height;
};

struct TextLayout {
  std::vector<TextCell> cells;
  double width = 0;
  double height = 0;
  double faceHeight = 0;  // of the face that fills the cells, and its width to the face's own
  double faceRatio = 1;
};

char16_t FullWidth(char16_t character);

TextLayout LayOut(const PX_ELEMENT& text);

// The alignment point of a code, from the lower left corner of the box.
DPOINT AlignmentPoint(int code, const PX_TEXT& text, const TextLayout& layout);

// Upper left, lower left, lower right, upper right.
std::array<DPOINT, 4> BoxCorners(const PX_ELEMENT& text, const TextLayout& layout);
