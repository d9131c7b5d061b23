// Elements of every kind that draws a line or a curve, some running the other way round.
#pragma once

#include <gmock/gmock.h>

#include <random>

#include "lib/curves/element_figure.h"

// The seed is fixed, so each run draws the same elements and a failure comes back. Tests may move
// origin between calls to get the same kinds of figures far from zero.
struct RandomElements {
  std::mt19937 random{3};
  DPOINT origin{};
  double size = 100;

  double Real(double from, double to) { return std::uniform_real_distribution(from, to)(random); }
  DPOINT Point() { return {origin.x + Real(0, size), origin.y + Real(0, size), 0}; }

  PX_ELEMENT Next() {
    constexpr PX_TYPE kTypes[] = {PX_TYPE_LINE, PX_TYPE_CIRCLE, PX_TYPE_ARC, PX_TYPE_ELLIPSE, PX_TYPE_ELLIPTIC_ARC};
    return Next(kTypes[random() % 5]);
  }
  PX_ELEMENT Next(PX_TYPE type) {
    PX_ELEMENT element{};
    element.type = type;
    const DPOINT p = Point();
    const double start = Real(0, geometry::kFullTurn);
    // Drawn without regard to start, so arcs whose end angle is the smaller one come up as well.
    const double end = Real(0, geometry::kFullTurn);
    const std::uint16_t reversed = random() % 2;
    switch (type) {
      case PX_TYPE_LINE: element.line = {p, Point()}; break;
      // With size 100 the radius lies between 5 and 50, so no circle shrinks to a point.
      case PX_TYPE_CIRCLE: element.circle = {p, Real(size / 20, size / 2), {}}; break;
      case PX_TYPE_ARC: element.arc = {p, Real(size / 20, size / 2), start, end, reversed, {}, 0}; break;
      default:
        element.ellipse.centre = p;
        element.ellipse.majorEnd = Point();
        element.ellipse.ratio = Real(0.1, 2);
        // A full ellipse keeps the zero angles from the initialisation above.
        if (type == PX_TYPE_ELLIPSE) break;
        element.ellipse.startAngle = start;
        element.ellipse.endAngle = end;
        element.ellipse.reversed = reversed;
    }
    return element;
  }
};
