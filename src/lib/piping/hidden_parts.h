// Where lines are left out: of a pipe below others that cross it and at its marks, of a view behind what is nearer.
// Private to the library.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "lib/curves/element_figure.h"

struct HiddenPart {
  std::vector<PX_ELEMENT> outline;
  std::function<bool(DPOINT)> holds;  // a point of a line, with the height that this has there
  bool isDotted = false;
};
// Between two places on the middle of a pipe of this width, cut off at an angle each.
HiddenPart HiddenAcross(DPOINT start, DPOINT end, double startAngle, double endAngle, double width, bool isDotted);

struct VisiblePart {
  PX_ELEMENT element;
  bool isDotted = false;  // what would be hidden, but shows as a dotted line
};
std::vector<VisiblePart> VisibleParts(const PX_ELEMENT& element, std::span<const HiddenPart> hidden);
