// Figures of every kind, and where their points are: what searches are compared with.
#pragma once

#include <numbers>

#include "../db/draughtsman.h"

inline DPOINT Out(DPOINT from, double angle, double by) {
  return {from.x + by * std::cos(angle), from.y + by * std::sin(angle), 0};
}

inline PX_ELEMENT Circle(DPOINT centre, double radius) {
  PX_ELEMENT circle = Empty(PX_TYPE_CIRCLE);
  circle.circle = {centre, radius, {}};
  return circle;
}

inline PX_ELEMENT Arc(DPOINT centre, double radius, double start, double end, bool reversed = false) {
  PX_ELEMENT arc = Empty(PX_TYPE_ARC);
  arc.arc = {centre, radius, start, end, reversed, {}, 0};
  return arc;
}

inline PX_ELEMENT Ellipse(DPOINT centre, DPOINT majorEnd, double ratio) {
  PX_ELEMENT ellipse = Empty(PX_TYPE_ELLIPSE);
  ellipse.ellipse.centre = centre;
  ellipse.ellipse.majorEnd = majorEnd;
  ellipse.ellipse.ratio = ratio;
  return ellipse;
}

inline PX_ELEMENT EllipticArc(DPOINT centre, DPOINT majorEnd, double ratio, double start, double end) {
  PX_ELEMENT arc = Ellipse(centre, majorEnd, ratio);
  arc.type = PX_TYPE_ELLIPTIC_ARC;
  arc.ellipse.startAngle = start;
  arc.ellipse.endAngle = end;
  return arc;
}

// A search that wants everything.
inline PX_SEARCH Everything() { return SearchFor(0xFFFFFFFF); }

// Points that lie closely along an element, at most `kStep` apart; of a text also those within it.
inline constexpr double kStep = 0.25;

inline std::vector<DPOINT> PointsOf(const PX_ELEMENT& element) {
  std::vector<DPOINT> points;
  const auto along = [&](double length, auto at) {
    const int steps = static_cast<int>(std::ceil(length / kStep)) + 1;
    for (int i = 0; i <= steps; ++i) points.push_back(at(static_cast<double>(i) / steps));
  };
  switch (element.type) {
    case PX_TYPE_LINE: {
      const auto [a, b] = element.line;
      along(std::hypot(b.x - a.x, b.y - a.y), [&](double t) {
        return DPOINT{a.x + t * (b.x - a.x), a.y + t * (b.y - a.y)};
      });
      break;
    }
    case PX_TYPE_POINT: points.push_back(element.point.position); break;
    case PX_TYPE_TEXT: {
      DRECT r;
      PXioElementRect(&element, &r);
      for (double y = r.bottom; y < r.top + kStep; y += kStep) {
        along(r.right - r.left, [&](double t) { return DPOINT{r.left + t * (r.right - r.left), std::fmin(y, r.top)}; });
      }
      break;
    }
    default: {
      const bool isCircle = element.type == PX_TYPE_CIRCLE || element.type == PX_TYPE_ARC;
      const DPOINT centre = element.ellipse.centre;
      const DPOINT major = element.ellipse.majorEnd;
      const double tilt = isCircle ? 0 : std::atan2(major.y - centre.y, major.x - centre.x);
      const double a = isCircle ? element.circle.radius : std::hypot(major.x - centre.x, major.y - centre.y);
      const double b = isCircle ? a : a * element.ellipse.ratio;
      double start = 0;
      double end = 2 * std::numbers::pi;
      if (element.type == PX_TYPE_ARC) {
        start = element.arc.startAngle;
        end = element.arc.endAngle;
        if (element.arc.reversed == 1) std::swap(start, end);
      } else if (element.type == PX_TYPE_ELLIPTIC_ARC) {
        start = element.ellipse.startAngle;
        end = element.ellipse.endAngle;
      }
      while (end <= start) end += 2 * std::numbers::pi;
      along((end - start) * a * a / b, [&](double t) {
        const double seen = start + (end - start) * t;
        return Out(centre, seen, a * b / std::hypot(b * std::cos(seen - tilt), a * std::sin(seen - tilt)));
      });
    }
  }
  return points;
}

// Draws figures of every kind.
class FigureDraughtsman : public Draughtsman {
 public:
  using Draughtsman::Draughtsman;

  double Angle() { return Below(628) / 100.0; }
  DPOINT Place() { return {Below(1000) / 10.0, Below(1000) / 10.0, 0}; }

  PX_ELEMENT AnyFigure(const char* words) override {
    const DPOINT centre = Place();
    const double size = 1 + Below(20);
    switch (Below(7)) {
      case 0: return Circle(centre, size);
      case 1: return Arc(centre, size, Angle(), Angle(), Below(2) == 1);
      case 2: return Ellipse(centre, Out(centre, Angle(), size), 0.3 + Below(10) / 10.0);
      case 3: return EllipticArc(centre, Out(centre, Angle(), size), 0.3 + Below(10) / 10.0, Angle(), Angle());
      case 4: {
        PX_ELEMENT point = Empty(PX_TYPE_POINT);
        point.colour = 1;
        point.point.position = centre;
        return point;
      }
      default: return Draughtsman::AnyFigure(words);
    }
  }
};
