// New elements by their geometry; they have no attributes yet.
#pragma once

#include <vector>

#include "lib/records/element.h"

inline PX_ELEMENT MakeLine(DPOINT start, DPOINT end) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.line = {start, end};
  return line;
}

// Its four sides, in turn.
inline std::vector<PX_ELEMENT> MakeFrame(DPOINT corner, DPOINT opposite) {
  const DPOINT corners[] = {corner, {opposite.x, corner.y, 0}, opposite, {corner.x, opposite.y, 0}, corner};
  std::vector<PX_ELEMENT> sides;
  for (std::size_t i = 0; i < 4; ++i) sides.push_back(MakeLine(corners[i], corners[i + 1]));
  return sides;
}

inline PX_ELEMENT MakePoint(DPOINT position) {
  PX_ELEMENT point{};
  point.type = PX_TYPE_POINT;
  point.point.position = position;
  return point;
}

inline PX_ELEMENT MakeCircle(DPOINT centre, double radius) {
  PX_ELEMENT circle{};
  circle.type = PX_TYPE_CIRCLE;
  circle.circle.centre = centre;
  circle.circle.radius = radius;
  return circle;
}

// Between two directions, anticlockwise.
inline PX_ELEMENT MakeArc(DPOINT centre, double radius, double start, double end) {
  PX_ELEMENT arc{};
  arc.type = PX_TYPE_ARC;
  arc.arc.centre = centre;
  arc.arc.radius = radius;
  arc.arc.startAngle = start;
  arc.arc.endAngle = end;
  return arc;
}
