// Where the lines of a pipe are left out: below others that cross it, and at its marks. Private to the library.
#pragma once

#include <span>
#include <vector>

#include "lib/curves/element_figure.h"

class HiddenPart {
 public:
  // Between two places on the middle of a pipe of this width, cut off at an angle each.
  HiddenPart(DPOINT start, DPOINT end, double startAngle, double endAngle, double width, bool isDotted);

  bool IsDotted() const { return isDotted_; }
  bool Holds(DPOINT point) const;
  void FindCrossings(const geometry::ElementFigure& figure, std::vector<double>& places) const;

 private:
  DPOINT corners_[4];  // in turn
  bool isDotted_;
};

struct VisiblePart {
  PX_ELEMENT element;
  bool isDotted = false;  // what would be hidden, but shows as a dotted line
};
std::vector<VisiblePart> VisibleParts(const PX_ELEMENT& element, std::span<const HiddenPart> hidden);
