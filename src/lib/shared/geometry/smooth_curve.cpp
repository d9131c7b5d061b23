/*
 * Turns given points into cubic Bézier pieces, then into a chain of points close enough to draw or
 * measure. ControlPolygon places two handles around each inner point and treats the ends by
 * CurveEnds, giving 3n + 1 control points for n pieces. PointsOnCurve relies on that layout: it
 * steps three entries at a time, so each piece starts on the point where the one before ended.
 */
#include "lib/shared/geometry/smooth_curve.h"

#include "lib/curves/curves.h"

using namespace geometry;

namespace {

DPOINT Between(DPOINT a, DPOINT b, double share) { return Moved(a, From(a, b) * share); }

struct Handles {
  DPOINT in;
  DPOINT out;
};

Handles HandlesAt(DPOINT before, DPOINT p, DPOINT after) {
  const DPOINT in = Between(p, before, 1.0 / 3);
  const DPOINT out = Between(p, after, 1.0 / 3);
  // Moving both handles by the same shift makes p their midpoint and keeps their distance from
  // each other. For (0,0), (3,0), (3,6) the raw handles (2,0) and (3,2) have their middle at
  // (2.5,1), so they become (2.5,-1) and (3.5,1).
  const Vector shift = From(Between(in, out, 0.5), p);  // the curve runs straight through the point
  return {Moved(in, shift), Moved(out, shift)};
}

}  // namespace

std::vector<DPOINT> ControlPolygon(std::span<const DPOINT> points, CurveEnds ends) {
  const std::size_t count = points.size();
  if (count < 2) return {points.begin(), points.end()};
  const DPOINT first = points.front();
  const DPOINT last = points.back();
  if (count == 2) return {first, Between(first, last, 1.0 / 3), Between(first, last, 2.0 / 3), last};

  // The second entry only holds the place of the first handle, which depends on the handles of the
  // next point and is set further down.
  std::vector<DPOINT> polygon{first, first};
  for (std::size_t i = 1; i + 1 < count; ++i) {
    const Handles handles = HandlesAt(points[i - 1], points[i], points[i + 1]);
    polygon.insert(polygon.end(), {handles.in, points[i], handles.out});
  }
  if (ends == CurveEnds::kClosed) {
    const Handles atLast = HandlesAt(points[count - 2], last, first);
    const Handles atFirst = HandlesAt(last, first, points[1]);
    polygon[1] = atFirst.out;
    polygon.insert(polygon.end(), {atLast.in, last, atLast.out, atFirst.in, first});
    return polygon;
  }
  const DPOINT in = polygon[2];
  const DPOINT out = polygon.back();
  if (ends == CurveEnds::kParallel) {
    polygon[1] = Moved(first, From(in, points[1]));
    polygon.push_back(Moved(last, From(out, points[count - 2])));
  } else {
    // A handle halfway to the neighbour's handle makes the second derivative 0 here, so the curve
    // starts without bending.
    polygon[1] = Between(first, in, 0.5);
    polygon.push_back(Between(out, last, 0.5));
  }
  polygon.push_back(last);
  return polygon;
}

std::vector<DPOINT> PointsOnCurve(std::span<const DPOINT> polygon, int steps) {
  std::vector<DPOINT> points;
  const auto add = [&](DPOINT point, bool isLast) {
    if (points.empty() || Distance(points.back(), point) > tolerances.length) {
      points.push_back(point);
    } else if (isLast) {
      points.back() = point;
    }
  };
  if (!polygon.empty()) add(polygon[0], false);
  for (std::size_t i = 0; i + 3 < polygon.size(); i += 3) {
    const DPOINT start = polygon[i];
    for (int step = 1; step < steps; ++step) {
      const double t = static_cast<double>(step) / steps;
      const double u = 1 - t;
      // The four weights add up to 1, so start needs no term once the others are measured from it.
      // At t = 1/2 they are 3/8, 3/8 and 1/8.
      add(Moved(start, From(start, polygon[i + 1]) * (3 * t * u * u) + From(start, polygon[i + 2]) * (3 * t * t * u) +
                           From(start, polygon[i + 3]) * (t * t * t)),
          false);
    }
    add(polygon[i + 3], i + 4 == polygon.size());
  }
  return points;
}
