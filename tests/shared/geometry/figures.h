// Lines, circles and ellipses, whole and in part, to cross with one another, and what their crossings must fulfil.
#pragma once

#include <random>

#include "tolerances.h"

struct Figure {
  // Cross relies on this order and on there being five kinds: its switch has cases only for pairs
  // whose first kind does not come after the second.
  enum Kind { Line, Circle, Arc, Ellipse, EllipticArc } kind;
  DPOINT a, b;  // the line's ends; or the centre, and the end of the first half axis
  // Cross reads the radius for circles and arcs only; ellipses take their size from b and ratio.
  // Start and end are directions from the centre in drawing axes, not relative to the half axis,
  // and run counterclockwise.
  double radius = 0, ratio = 1, start = 0, end = 0;
};

inline DPOINT Out(DPOINT p, double angle, double by) {
  return {p.x + by * std::cos(angle), p.y + by * std::sin(angle), 0};
}

inline Figure LineFrom(DPOINT a, DPOINT b) { return {Figure::Line, a, b}; }
inline Figure CircleAt(DPOINT centre, double radius) {
  // Putting b one radius out at direction 0 lets the measuring functions below treat a circle as
  // an ellipse of ratio 1.
  return {Figure::Circle, centre, Out(centre, 0, radius), radius};
}
inline Figure ArcAt(DPOINT centre, double radius, double start, double end) {
  return {Figure::Arc, centre, Out(centre, 0, radius), radius, 1, start, end};
}
inline Figure EllipseAt(DPOINT centre, DPOINT axisEnd, double ratio) {
  return {Figure::Ellipse, centre, axisEnd, 0, ratio};
}
inline Figure EllipticArcAt(DPOINT centre, DPOINT axisEnd, double ratio, double start, double end) {
  return {Figure::EllipticArc, centre, axisEnd, 0, ratio, start, end};
}

// ---- the functions under test, by the kinds of the figures ----

struct Crossings {
  int result = 0;
  int count = 0;
  // Position 99 marks an unused slot, so a test can see whether a function wrote past its count.
  KoCALCrossPoint points[4] = {{{}, 99}, {{}, 99}, {{}, 99}, {{}, 99}};
};

inline Crossings Cross(const Figure& f, const Figure& g) {
  Crossings c;
  KoCALCrossPoint* p = c.points;
  int* n = &c.count;
  const auto run = [&] {
    // Gives each ordered pair of kinds its own number: Circle with Ellipse is 1 * 5 + 3 = 8, while
    // the reverse, 16, has no case and ends in -2.
    switch (f.kind * 5 + g.kind) {
      case Figure::Line * 5 + Figure::Line: return KoCAL2CLL(f.a, f.b, g.a, g.b, p, n);
      case Figure::Line * 5 + Figure::Circle: return KoCAL2CLC(f.a, f.b, g.a, g.radius, p, n);
      case Figure::Line * 5 + Figure::Arc: return KoCAL2CLA(f.a, f.b, g.a, g.radius, g.start, g.end, p, n);
      case Figure::Line * 5 + Figure::Ellipse: return KoCAL2CLE(f.a, f.b, g.a, g.b, g.ratio, p, n);
      case Figure::Line * 5 + Figure::EllipticArc: return KoCAL2CLD(f.a, f.b, g.a, g.b, g.ratio, g.start, g.end, p, n);
      case Figure::Circle * 5 + Figure::Circle: return KoCAL2CCC(f.a, f.radius, g.a, g.radius, p, n);
      case Figure::Circle * 5 + Figure::Arc: return KoCAL2CCA(f.a, f.radius, g.a, g.radius, g.start, g.end, p, n);
      case Figure::Circle * 5 + Figure::Ellipse: return KoCAL2CCE(f.a, f.radius, g.a, g.b, g.ratio, p, n);
      case Figure::Circle * 5 + Figure::EllipticArc:
        return KoCAL2CCD(f.a, f.radius, g.a, g.b, g.ratio, g.start, g.end, p, n);
      case Figure::Arc * 5 + Figure::Arc:
        return KoCAL2CAA(f.a, f.radius, f.start, f.end, g.a, g.radius, g.start, g.end, p, n);
      case Figure::Arc * 5 + Figure::Ellipse: return KoCAL2CAE(f.a, f.radius, f.start, f.end, g.a, g.b, g.ratio, p, n);
      case Figure::Arc * 5 + Figure::EllipticArc:
        return KoCAL2CAD(f.a, f.radius, f.start, f.end, g.a, g.b, g.ratio, g.start, g.end, p, n);
      case Figure::Ellipse * 5 + Figure::Ellipse: return KoCAL2CEE(f.a, f.b, f.ratio, g.a, g.b, g.ratio, p, n);
      case Figure::Ellipse * 5 + Figure::EllipticArc:
        return KoCAL2CED(f.a, f.b, f.ratio, g.a, g.b, g.ratio, g.start, g.end, p, n);
      case Figure::EllipticArc * 5 + Figure::EllipticArc:
        return KoCAL2CDD(f.a, f.b, f.ratio, f.start, f.end, g.a, g.b, g.ratio, g.start, g.end, p, n);
      default: return -2;
    }
  };
  c.result = run();
  return c;
}

// ---- measured in more digits than the functions have ----

using Exact = long double;

struct ExactPoint {
  Exact x, y;
};

// Seen from the figure's first point, with x along its axis.
inline ExactPoint Inward(const Figure& figure, DPOINT p) {
  // Widening one operand first makes the subtraction itself run in long double.
  const Exact ax = Exact(figure.b.x) - figure.a.x;
  const Exact ay = Exact(figure.b.y) - figure.a.y;
  const Exact x = Exact(p.x) - figure.a.x;
  const Exact y = Exact(p.y) - figure.a.y;
  const Exact length = std::hypot(ax, ay);
  // Dot and cross product over the axis length: with an axis from (0, 0) to (0, 10), the point
  // (-3, 4) becomes 4 along and 3 to the left. The figure's two points must differ, or this
  // divides by zero.
  return {(ax * x + ay * y) / length, (ax * y - ay * x) / length};
}

inline Exact AxisLength(const Figure& figure) {
  return std::hypot(Exact(figure.b.x) - figure.a.x, Exact(figure.b.y) - figure.a.y);
}

// Positive to the left of a line and outside a curve.
inline double DistanceFrom(const Figure& figure, DPOINT p) {
  const ExactPoint v = Inward(figure, p);
  if (figure.kind == Figure::Line) return static_cast<double>(v.y);
  const Exact a = AxisLength(figure);
  const Exact b = a * figure.ratio;
  Exact t = std::atan2(v.y / b, v.x / a);
  // Both lambdas hold t by reference, so they give the offset from the curve at the current t,
  // also after the loop.
  const auto x = [&] { return v.x - a * std::cos(t); };
  const auto y = [&] { return v.y - b * std::sin(t); };
  for (int i = 0; i < 4; ++i) {  // towards the nearest point of the curve
    const Exact dx = -a * std::sin(t);
    const Exact dy = b * std::cos(t);
    // A Gauss-Newton step: the offset's share along the tangent, divided by the tangent's squared
    // length. On a circle the first guess is already the nearest point, so the step is nil.
    t += (x() * dx + y() * dy) / (dx * dx + dy * dy);
  }
  const bool outside = v.x * v.x / (a * a) + v.y * v.y / (b * b) > 1;
  return static_cast<double>(outside ? std::hypot(x(), y()) : -std::hypot(x(), y()));
}

// Runs from 0 to 1 along a line and once around a curve.
inline double ParameterOf(const Figure& figure, DPOINT p) {
  const ExactPoint v = Inward(figure, p);
  const Exact a = AxisLength(figure);
  if (figure.kind == Figure::Line) return static_cast<double>(v.x / a);
  // Dividing by the ratio stretches the ellipse to a circle, which gives its parameter rather than
  // a direction. On half axes 10 and 5, (0, -5) yields atan2(-10, 0), so -0.25 of a turn, and the
  // next line makes it 0.75.
  const double turn = static_cast<double>(std::atan2(v.y / figure.ratio, v.x)) / (2 * kPi);
  return turn < 0 ? turn + 1 : turn;
}

// Undoes ParameterOf, and covers the whole curve whatever start and end say. Values outside 0 to 1
// extend a line and go round a curve again.
inline DPOINT PointAt(const Figure& figure, double parameter) {
  const double dx = figure.b.x - figure.a.x;
  const double dy = figure.b.y - figure.a.y;
  if (figure.kind == Figure::Line) return {figure.a.x + dx * parameter, figure.a.y + dy * parameter, 0};
  const double x = std::cos(2 * kPi * parameter);
  const double y = std::sin(2 * kPi * parameter) * figure.ratio;
  return {figure.a.x + dx * x - dy * y, figure.a.y + dy * x + dx * y, 0};
}

// Of a point on the whole line or curve.
inline bool IsOnPiece(const Figure& figure, DPOINT p) {
  if (figure.kind == Figure::Line) return ParameterOf(figure, p) >= 0 && ParameterOf(figure, p) <= 1;
  if (figure.kind == Figure::Circle || figure.kind == Figure::Ellipse) return true;
  const double angle = std::atan2(p.y - figure.a.y, p.x - figure.a.x);
  // Measuring from start spares arcs that pass direction 0 a special case: on one from 1.5 * pi to
  // pi / 2, direction 0 is a quarter turn on, less than the arc's half turn.
  return KoCALNormalizeAngle(angle - figure.start) < KoCALNormalizeAngle(figure.end - figure.start);
}

// The angles have to turn along with the points because they are directions in drawing axes;
// radius and ratio stay.
inline Figure Turned(const Figure& figure, DPOINT about, double angle) {
  Figure turned = figure;
  KoCAL2ROT(&figure.a, 1, about, angle, &turned.a);
  KoCAL2ROT(&figure.b, 1, about, angle, &turned.b);
  turned.start = KoCALNormalizeAngle(figure.start + angle);
  turned.end = KoCALNormalizeAngle(figure.end + angle);
  return turned;
}

// ---- pairs that cross, miss, touch or run nearly alike, somewhere around `origin` ----

struct Pairs {
  // The fixed seed repeats the same figures on each run, so the index in a failure message leads
  // back to its pair. One more draw anywhere shifts all that follow.
  std::mt19937 random{7};
  DPOINT origin;

  double Real(double from, double to) { return std::uniform_real_distribution(from, to)(random); }
  bool Toss() { return random() % 2 == 0; }
  DPOINT Near(DPOINT p, double by) { return {p.x + Real(-by, by), p.y + Real(-by, by), 0}; }

  Figure Any() {
    const DPOINT p = Near(origin, 1000);
    const DPOINT axisEnd = Out(p, Real(0, 2 * kPi), Real(1, 1000));
    const double ratio = std::pow(10, Real(-2, 0.5));
    const double start = Real(0, 3);
    // Start is below 3 and end at least 3.1, so these arcs do not pass direction 0.
    const double end = Real(3.1, 6.2);
    switch (random() % 5) {
      case 0: return LineFrom(p, Near(origin, 1000));
      case 1: return CircleAt(p, Real(1, 1000));
      case 2: return ArcAt(p, Real(1, 1000), start, end);
      case 3: return EllipseAt(p, axisEnd, ratio);
      default: return EllipticArcAt(p, axisEnd, ratio, start, end);
    }
  }

  // The same kind of figure on a coarse grid, so that centres and axes coincide.
  Figure Tidy(const Figure& figure) {
    const double size = 100.0 * static_cast<double>(1 + random() % 3);
    const DPOINT p{origin.x + 100.0 * static_cast<double>(random() % 3), origin.y, 0};
    const DPOINT end = Toss() ? DPOINT{p.x + size, p.y, 0} : DPOINT{p.x, p.y - size, 0};
    // With these sizes and ratios one ellipse can come about in two ways: 200 to the right at 0.5
    // equals 100 downwards at 2.
    const double ratio = std::array{0.5, 1.0, 2.0}[random() % 3];
    Figure tidy{figure.kind, p, end, size, ratio, figure.start, figure.end};
    // Cross reads the radius but DistanceFrom reads b and ratio, so they must describe the same
    // circle.
    if (figure.kind == Figure::Circle || figure.kind == Figure::Arc) {
      tidy.ratio = 1;
      tidy.b = {p.x + size, p.y, 0};
    }
    return tidy;
  }

  std::pair<Figure, Figure> Next() {
    Figure f = Any();
    Figure g = Any();
    switch (random() % 4) {
      case 0: break;
      case 1:
        f = Tidy(f);
        g = Tidy(g);
        break;
      default: PutTogether(f, g);
    }
    // Cross has cases only for this order of kinds.
    return f.kind <= g.kind ? std::pair{f, g} : std::pair{g, f};
  }

 private:
  // The point of a curve that lies farthest in a direction.
  static DPOINT Farthest(const Figure& curve, double angle) {
    // The reach of PointAt in the given direction is x * cos(t) + y * sin(t), which is largest at
    // t = atan2(y, x). PointAt repeats with each turn, so a negative parameter does no harm.
    const double dx = curve.b.x - curve.a.x;
    const double dy = curve.b.y - curve.a.y;
    const double x = std::cos(angle) * dx + std::sin(angle) * dy;
    const double y = (std::sin(angle) * dx - std::cos(angle) * dy) * curve.ratio;
    return PointAt(curve, std::atan2(y, x) / (2 * kPi));
  }

  void PutTogether(Figure& f, Figure& g) {
    const double gap = std::pow(10, Real(-9, -2)) * (Toss() ? 1 : -1);  // around the tolerance
    const double angle = Real(0, 2 * kPi);
    if (f.kind == Figure::Line && g.kind == Figure::Line) {
      g = LineFrom(Near(f.a, 1e-2), Near(f.b, 1));
    } else if (f.kind == Figure::Line || g.kind == Figure::Line) {
      // A line square to the angle at this foot misses the curve by a positive gap and cuts it
      // with a negative one. It may start up to 100 past the foot, which leaves the touch off the
      // piece.
      const DPOINT foot = Out(Farthest(f.kind == Figure::Line ? g : f, angle), angle, gap);
      (f.kind == Figure::Line ? f : g) =
          LineFrom(Out(foot, angle + kPi / 2, Real(-500, 100)), Out(foot, angle + kPi / 2, Real(200, 500)));
    } else {
      const DPOINT to = Out(Farthest(f, angle), angle, gap);
      // With the same direction the curves touch from within, with the opposite one from outside.
      const DPOINT from = Farthest(g, Toss() ? angle : angle + kPi);
      for (DPOINT* p : {&g.a, &g.b}) *p = {p->x + to.x - from.x, p->y + to.y - from.y, 0};
    }
  }
};
