// The distance of two points as a dimension: what 平行寸法 draws.
#pragma once

#include <optional>

#include "app/cmdbase/dimension/settings_window.h"

struct ParallelSpan {
  DPOINT from;
  DPOINT to;
  double direction;  // of the dimension line

  double Length() const { return std::abs(geometry::Dot(geometry::From(from, to), geometry::Direction(direction))); }
};

struct ParallelDimension {
  ParallelSpan span;
  DPOINT line;                 // a point that the dimension line runs through
  std::optional<DPOINT> text;  // where along it the text stands; none: in the middle
  bool outside;                // the arrows come from outside
  bool continues;              // the extension line at the first point stands already

  bool Draw(DimensionFigure& figure) const;  // false: it has no length
};

extern const DimensionWindow kParallelWindow;
