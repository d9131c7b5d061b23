// Texts as commands write them.
#pragma once

#include <string>

#include "lib/records/element.h"
#include "lib/shared/drawing_scale.h"

struct TextStyle {  // sizes are millimetres on the paper
  double height = 3;
  double pitch = 0;
  double widthRatio = 0.8;
  double angle = 0;
  int alignment = 3;  // 1 to 9 by column, from the upper left; 10 and 11: "先" and "末"
  int vertical = 0;
  int italic = 0;
  double slant = 0;  // of italic texts
  std::string font;
};

// On the current page, in the current colour and layer. The characters stay the caller's.
PX_ELEMENT NewText(const TextStyle& style, DPOINT position, const char* characters);
