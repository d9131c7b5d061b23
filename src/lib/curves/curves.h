// Lines, circles, ellipses and their arcs: the plane geometry that the drawing database and the commands share.
// Everything is computed relative to a point of the figure itself, so that it is as exact a kilometre from the origin
// as beside it.
#pragma once

#include <cmath>
#include <numbers>

#include "lib/records/geometry_types.h"

namespace geometry {

inline constexpr double kFullTurn = 2 * std::numbers::pi;

struct Tolerances {
  double length;
  double angle;
  double sine;  // of the angle
};
extern Tolerances tolerances;  // each library and plug-in has its own
void SetTolerances(double length, double angle);

double NormalizeAngle(double angle);  // to [0, 2π)

// ---- vectors ----

struct Vector {
  double x;
  double y;
};

inline Vector operator+(Vector a, Vector b) { return {a.x + b.x, a.y + b.y}; }
inline Vector operator*(Vector v, double factor) { return {v.x * factor, v.y * factor}; }
inline Vector From(DPOINT a, DPOINT b) { return {b.x - a.x, b.y - a.y}; }
inline double Dot(Vector a, Vector b) { return a.x * b.x + a.y * b.y; }
inline double Cross(Vector a, Vector b) { return a.x * b.y - a.y * b.x; }  // positive when b lies to the left of a
inline double Length(Vector v) { return std::hypot(v.x, v.y); }
inline Vector Left(Vector v) { return {-v.y, v.x}; }
inline Vector Direction(double angle) { return {std::cos(angle), std::sin(angle)}; }
inline Vector Turned(Vector v, double angle) {
  const Vector d = Direction(angle);
  return {v.x * d.x - v.y * d.y, v.x * d.y + v.y * d.x};
}

inline DPOINT Moved(DPOINT point, Vector by) { return {point.x + by.x, point.y + by.y, 0}; }
inline double Distance(DPOINT a, DPOINT b) { return Length(From(a, b)); }

// ---- lines ----

struct Line {
  DPOINT start;
  Vector direction;  // of length 1
  double length;

  Line(DPOINT a, DPOINT b) : start(a), direction(From(a, b)), length(Length(direction)) {
    if (length > 0) direction = direction * (1 / length);
  }
  bool IsTooShort() const { return !(length > tolerances.length); }

  double Along(DPOINT p) const { return Dot(direction, From(start, p)); }    // from its start
  double Aside(DPOINT p) const { return Cross(direction, From(start, p)); }  // positive to its left
  DPOINT At(double along) const { return Moved(start, direction * along); }
  bool Holds(double along) const { return along >= -tolerances.length && along <= length + tolerances.length; }
};

// ---- circles, ellipses and their arcs ----

struct Ellipse {  // also a circle
  DPOINT centre;
  Vector axis;    // the direction of its first half axis
  double first;   // the length of that half axis
  double second;  // and of the one to its left

  Ellipse(DPOINT centre, double radius) : centre(centre), axis{1, 0}, first(radius), second(radius) {}
  Ellipse(const Line& axis, double ratio)
      : centre(axis.start), axis(axis.direction), first(axis.length), second(first * ratio) {}
  Ellipse(DPOINT centre, DPOINT axisEnd, double ratio) : Ellipse(Line(centre, axisEnd), ratio) {}
  bool IsTooShort() const { return !(first > tolerances.length); }
  bool IsFlat() const { return !(second > tolerances.length); }

  // In its own frame the centre is the origin and x runs along its first axis.
  Vector Inward(Vector v) const { return {Dot(axis, v), Cross(axis, v)}; }
  Vector Inward(DPOINT p) const { return Inward(From(centre, p)); }
  DPOINT Outward(Vector v) const { return Moved(centre, axis * v.x + Left(axis) * v.y); }

  DPOINT InDirection(double angle) const;  // as seen from its centre
  double Aside(Vector inward) const;       // how far outside it a point near it lies; negative inside
};

struct Arc {  // from one direction to another, anticlockwise; the whole where both are the same
  Ellipse ellipse;
  double start = 0;
  double end = 0;

  // Where a point of the ellipse lies: 1 within the arc, 2 at its start, 3 at its end, 4 outside.
  int Position(DPOINT p) const;
};

// ---- where whole lines, circles and ellipses meet ----
// The result is the number of points: one where they touch.

int Intersect(const Line& line, const Ellipse& ellipse, double along[2]);  // first the one further along the first axis
int IntersectCircles(DPOINT centre1, double radius1, DPOINT centre2, double radius2, DPOINT points[2]);
int Intersect(const Ellipse& a, const Ellipse& b, DPOINT points[4]);

// The points of the ellipse that lie square to p: the nearest, the farthest and up to two between them.
int FindFeet(const Ellipse& ellipse, DPOINT p, DPOINT feet[4]);

}  // namespace geometry
