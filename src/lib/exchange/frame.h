// Where figures stand in each other: any mix of moving, turning and stretching, also by another factor along each axis.
// The same going in and out.
#pragma once

#include "lib/curves/curves.h"
#include "lib/shared/element_tree.h"

struct Frame {
  geometry::Vector across{1, 0};  // what one unit along each axis of the figure becomes
  geometry::Vector up{0, 1};
  DPOINT origin{};

  DPOINT operator()(DPOINT p) const { return geometry::Moved(origin, across * p.x + up * p.y); }
  geometry::Vector operator()(geometry::Vector v) const { return across * v.x + up * v.y; }
  Frame Within(const Frame& inner) const;  // of a figure that stands in this one
  Frame Inverse() const;

  bool IsMirror() const { return geometry::Cross(across, up) < 0; }
  bool IsAlike() const;     // it stretches alike both ways: a circle stays one
  bool IsUsable() const;    // it leaves something to be seen
  bool IsStraight() const;  // nothing changes
};

Frame FrameOf(DPOINT at, double degrees, double ratioX, double ratioY);  // stretched, then turned, then moved
Frame FrameOf(const geometry::Placement& placement);

namespace geometry {
void Place(PX_ELEMENT& element, const Frame& frame);  // a circle may become an ellipse
void Place(ElementTree& tree, const Frame& frame);
}  // namespace geometry
