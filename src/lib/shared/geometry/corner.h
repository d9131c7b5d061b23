// The corner in which two lines meet, or would if they ran on, and what stays of each line.
#pragma once

#include "lib/curves/curves.h"
#include "lib/records/element.h"

namespace geometry {

struct Corner {
  struct Side {
    bool keepsStart;   // else the line's end stays
    Vector direction;  // from the corner towards the end that stays, of length 1
    double length;     // up to that end, endless where the line runs on
  };
  DPOINT point;
  Side sides[2];

  DPOINT At(int side, double distance) const { return Moved(point, sides[side].direction * distance); }
  double HalfAngle() const;  // between the sides

  // An arc that touches both sides at this distance from the corner, anticlockwise; no attributes yet. It has no place
  // where the distance reaches past a side.
  bool HasRoomFor(double distance) const {
    return distance <= std::fmin(sides[0].length, sides[1].length) + tolerances.length;
  }
  double DistanceOf(double radius) const { return radius / std::tan(HalfAngle()); }
  double DistanceBeside(DPOINT p) const;  // of the foot of p on the side that it lies nearer to
  PX_ELEMENT Rounded(double distance) const;
};

// Of a line that reaches across the corner the picked part stays, of others the end farther from the corner. Nothing
// for parallel lines.
std::optional<Corner> FindCorner(const PX_ELEMENT& line1, DPOINT pick1, const PX_ELEMENT& line2, DPOINT pick2);

// The line with its other end moved to this distance from the corner.
PX_ELEMENT CutAtCorner(const PX_ELEMENT& line, const Corner& corner, int side, double distance = 0);

}  // namespace geometry
