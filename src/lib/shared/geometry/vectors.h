// Points and directions that commands compute with. A height travels along, but lengths and angles are those in plan.
#pragma once

#include "lib/records/geometry_types.h"

struct GeoVector {
  double x = 0;
  double y = 0;
  double z = 0;
  bool valid = true;

  GeoVector() = default;
  GeoVector(double x, double y, double z = 0) : x(x), y(y), z(z) {}
  explicit GeoVector(DPOINT point) : x(point.x), y(point.y) {}

  static GeoVector MakeSum(const GeoVector& a, const GeoVector& b);
  static GeoVector MakeDifference(const GeoVector& a, const GeoVector& b);
  static GeoVector MakeScaled(const GeoVector& vector, double factor);
  static GeoVector MakeDivided(const GeoVector& vector, double divisor);
  static GeoVector MakeLeftNormal(const GeoVector& vector);
  static GeoVector MakeRightNormal(const GeoVector& vector);

  double GetLength() const;
  double GetAngle() const;        // in [0, 2π)
  GeoVector GetUnit() const;      // one that is next to nothing stays as it is
  void SetAngle(double radians);  // keeps the length
  const GeoVector& Rotate(double degrees);
};

struct GeoLine {
  GeoVector start;
  GeoVector end;
};

struct GeoArc {
  GeoVector centre;
  double radius;
  double startAngle;  // degrees
  double endAngle;
};

double GeoVectorDistance(const GeoVector& a, const GeoVector& b);  // the largest number if one is invalid
GeoVector GeoProjectVector(const GeoVector& vector, const GeoVector& onto);
GeoVector GeoProjectPointOnLine(const GeoVector& point, const GeoLine& line);
GeoVector GeoRotatePoint(GeoVector& point, const GeoVector& centre, double degrees);

GeoLine GeoLineFromCoords(double x1, double y1, double x2, double y2);
GeoVector GeoLineDirection(const GeoLine& line);
GeoVector GeoArcPointAt(const GeoArc& arc, double degrees);
GeoVector GeoArcStartPoint(const GeoArc& arc);
GeoVector GeoArcEndPoint(const GeoArc& arc);
