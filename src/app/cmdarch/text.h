// Texts of architectural elements.
#pragma once

#include "lib/shared/element_tree.h"

struct TextLook {
  std::string font = "VectorFont";
  double height = 0;  // in the drawing, as the pitch
  double ratio = 1;   // of width to height
  double pitch = 0;
};

// Anchors count as the alignments of texts do, from the upper left one down and to the right.
enum class Anchor : std::uint8_t { kUpperLeft = 1, kMiddle = 5 };

ElementTree MakeText(const std::string& text, DPOINT at, Anchor anchor, double angle, const TextLook& look);
