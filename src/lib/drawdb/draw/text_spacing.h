// The cells that the characters of a text stand in, and the gaps between them.
#pragma once

#include "lib/drawdb/draw/vector_dictionaries.h"
#include "lib/records/element.h"

enum CellKind {
  kOwnCells = 0,   // as wide as the dictionaries of the text's font say
  kHalfCells = 1,  // characters of one byte take half a cell
  kFullCells = 2,
};

CellKind CellKindOf(const PX_TEXT& text);

class TextSpacing {
 public:
  explicit TextSpacing(const PX_TEXT& text);
  TextSpacing(const PX_TEXT& text, int kind, const VectorFont& font);

  // Codes are one byte, or the first byte × 256 + the second; 0 follows the last character.
  DPOINT Cell(int code) const;  // width and height
  DPOINT Gap(int code, int next) const;

  bool IsVertical() const { return vertical_; }
  bool IsTurned() const { return turned_; }  // the cells of a vertical face lie on their side
  bool IsNarrow(int code) const { return kind_ == kHalfCells && code < 0x100; }

 private:
  const PX_TEXT& text_;
  int kind_;
  VectorFont font_;
  bool vertical_;
  bool turned_;
};
