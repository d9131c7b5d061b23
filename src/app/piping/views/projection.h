// How views are seen: a point of the plan and its height come to a point of the sheet.
#pragma once

#include "lib/curves/curves.h"
#include "lib/parts/part_drawing.h"
#include "lib/shared/element_tree.h"

struct CurvePieces {
  int circle = 16, arc = 16, ellipse = 16, ellipticArc = 16;
  int Of(std::uint16_t type) const;  // 3 to 128
};

struct Projection {
  DPOINT base{}, place{};                           // the one comes to the other
  geometry::Vector x{1, 0}, y{0, 1}, height{0, 0};  // where a step along each of them leads

  DPOINT operator()(DPOINT point, double level = 0) const;
  double Way(double angle) const;  // of what has this direction in the plan

  // Curves come in pieces; texts as their line lies. Other kinds give nothing.
  std::vector<PX_ELEMENT> Seen(const PX_ELEMENT& element, double level, const CurvePieces& pieces) const;
  std::vector<ElementTree> Seen(const ElementTree& tree, double level,
                                const CurvePieces& pieces) const;  // with all that it holds
};

struct Isometry {                // as the panel shows it
  double angles[2] = {30, 150};  // degrees, of the plan's x and y
  double ratios[3] = {1, 1, 1};  // x, y, height; the others count that of x
  double scale = 1;
  Projection At(DPOINT base, DPOINT place) const;
};
Projection SideView(int form, DPOINT base, DPOINT place, double scale);  // piping::kFrontView to kRightView

geometry::Vector SizeOf(const PartDrawing& shape);  // as it shows
// So much of a pipe to the sides of its middle hides what stands there; nothing, if it only stands on the pipe.
struct CoveredPipe {
  double left = 0, right = 0;
  double ToBothSides() const { return std::min(left, right); }
};
CoveredPipe CoversOfPipe(const PartDrawing& upright, const CurvePieces& pieces = {});
