// Elements of the kinds that tests draw with.
#pragma once

#include "lib/curves/element_figure.h"

inline PX_ELEMENT LineElement(DPOINT start, DPOINT end) {
  // The braces set all fields to zero, so a test need only fill in what it is about, and the type
  // must match the member that is filled.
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

// Angles are in radians and the arc runs anticlockwise, across 0 where the start is the larger.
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

// Where each piece starts and ends.
inline std::string Text(std::span<const PX_ELEMENT> chain) {
  std::string text;
  for (const PX_ELEMENT& element : chain) {
    const geometry::ElementFigure figure(element);
    // Rounding hides errors of calculation, and adding 0 turns a negative zero into a plain one,
    // which would otherwise print as "-0".
    const auto round = [](double value) { return std::round(value * 1e6) / 1e6 + 0; };
    char piece[100];
    std::snprintf(piece, sizeof piece, "%g,%g-%g,%g ", round(figure.At(0).x), round(figure.At(0).y),
                  round(figure.At(1).x), round(figure.At(1).y));
    // A space follows the last piece too, so expected texts must end with one.
    text += piece;
  }
  return text;
}
