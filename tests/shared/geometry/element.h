// Elements of the kinds that tests draw with.
#pragma once

#include "lib/records/element.h"

inline PX_ELEMENT LineElement(DPOINT start, DPOINT end) {
  PX_ELEMENT element{};
  element.type = PX_TYPE_LINE;
  element.line = {start, end};
  return element;
}

inline PX_ELEMENT CircleElement(DPOINT centre, double radius) {
  PX_ELEMENT element{};
  element.type = PX_TYPE_CIRCLE;
  element.circle = {centre, radius, {}};
  return element;
}

inline PX_ELEMENT ArcElement(DPOINT centre, double radius, double start, double end) {
  PX_ELEMENT element{};
  element.type = PX_TYPE_ARC;
  element.arc = {.centre = centre, .radius = radius, .startAngle = start, .endAngle = end};
  return element;
}

inline PX_ELEMENT EllipseElement(DPOINT centre, DPOINT axisEnd, double ratio) {
  PX_ELEMENT element{};
  element.type = PX_TYPE_ELLIPSE;
  element.ellipse.centre = centre;
  element.ellipse.majorEnd = axisEnd;
  element.ellipse.ratio = ratio;
  return element;
}
