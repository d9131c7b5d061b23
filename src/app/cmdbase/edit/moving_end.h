// A line or an arc with one end that follows a point, on the line or circle that it lies on.
#pragma once

#include "lib/curves/element_figure.h"
#include "lib/shared/geometry/arc_sense.h"

class MovingEnd {
 public:
  // The end nearer to the pick moves. A whole circle or ellipse opens there.
  MovingEnd(const PX_ELEMENT& element, DPOINT pick);

  std::optional<PX_ELEMENT> Follow(DPOINT point);  // nothing would be left of a line, or the point is an arc's centre

  const geometry::ElementFigure& Figure() const { return figure_; }
  DPOINT Place() const { return figure_.At(startMoves_ ? 0 : 1); }  // where the end was

 private:
  PX_ELEMENT element_;
  geometry::ElementFigure figure_;
  bool startMoves_;
  ArcSense sense_;
};
