// New elements by their geometry; they have no attributes yet.
#pragma once

#include "lib/records/element.h"

inline PX_ELEMENT MakeLine(DPOINT start, DPOINT end) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.line = {start, end};
  return line;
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
