#include "lib/shared/geometry/kernel.h"

using namespace geometry;

namespace {

void PutAngles(DPOINT centre, std::span<const KoCALCrossPoint> crossings, double* angles) {
  std::ranges::transform(crossings, angles, [&](const KoCALCrossPoint& crossing) {
    const Vector out = From(centre, crossing.point);
    return KoCALNormalizeAngle(std::atan2(out.y, out.x));
  });
}

// ---- in order along the element to be cut ----

struct CutPoint {
  DPOINT point;
  double angle;
  double key;
};

void Sort(std::vector<CutPoint>& points) { std::ranges::stable_sort(points, {}, &CutPoint::key); }

int SortOnArc(const Arc& arc, bool whole, DPOINT* points, double* angles, int count) {
  std::vector<CutPoint> kept;
  for (int i = 0; i < count; ++i) {
    const int position = whole ? 1 : arc.Position(points[i]);
    if (position == 1) kept.push_back({points[i], angles[i], KoCALNormalizeAngle(angles[i] - arc.start)});
    if (position == 2) kept.push_back({points[i], angles[i], 0});
  }
  Sort(kept);
  for (const CutPoint& cut : kept) {
    Put(points++, cut.point);
    *angles++ = cut.angle;
  }
  return static_cast<int>(kept.size());
}

}  // namespace

int CutPointsLineLine(const PX_ELEMENT& line1, const PX_ELEMENT& line2, KoCALCrossPoint* crossing, int* count) {
  return KoCAL2CLL(line1.line.start, line1.line.end, line2.line.start, line2.line.end, crossing, count);
}

int CutPointsLineCircle(const PX_ELEMENT& circle, const PX_ELEMENT& line, KoCALCrossPoint* crossings, int* count,
                        double* angles) {
  const PX_CIRCLE& c = circle.circle;
  const int result = KoCAL2CLC(line.line.start, line.line.end, c.centre, c.radius, crossings, count);
  PutAngles(c.centre, std::span(crossings, *count), angles);
  return result;
}

int CutPointsLineEllipse(const PX_ELEMENT& ellipse, const PX_ELEMENT& line, KoCALCrossPoint* crossings, int* count,
                         double* angles) {
  const PX_ELLIPSE& e = ellipse.ellipse;
  const int result = KoCAL2CLE(line.line.start, line.line.end, e.centre, e.majorEnd, e.ratio, crossings, count);
  PutAngles(e.centre, std::span(crossings, *count), angles);
  return result;
}

int CutPointsCircleCircle(const PX_ELEMENT& circle1, const PX_ELEMENT& circle2, KoCALCrossPoint* crossings, int* count,
                          double* angles1, double* angles2) {
  const PX_CIRCLE& a = circle1.circle;
  const PX_CIRCLE& b = circle2.circle;
  const int result = KoCAL2CCC(a.centre, a.radius, b.centre, b.radius, crossings, count);
  PutAngles(a.centre, std::span(crossings, *count), angles1);
  PutAngles(b.centre, std::span(crossings, *count), angles2);
  return result;
}

int CutPointsCircleEllipse(const PX_ELEMENT& circle, const PX_ELEMENT& ellipse, KoCALCrossPoint* crossings, int* count,
                           double* circleAngles, double* ellipseAngles) {
  const PX_CIRCLE& c = circle.circle;
  const PX_ELLIPSE& e = ellipse.ellipse;
  const int result = KoCAL2CCE(c.centre, c.radius, e.centre, e.majorEnd, e.ratio, crossings, count);
  PutAngles(c.centre, std::span(crossings, *count), circleAngles);
  PutAngles(e.centre, std::span(crossings, *count), ellipseAngles);
  return result;
}

int CutPointsEllipseEllipse(const PX_ELEMENT& ellipse1, const PX_ELEMENT& ellipse2, KoCALCrossPoint* crossings,
                            int* count, double* angles1, double* angles2) {
  const PX_ELLIPSE& a = ellipse1.ellipse;
  const PX_ELLIPSE& b = ellipse2.ellipse;
  const int result = KoCAL2CEE(a.centre, a.majorEnd, a.ratio, b.centre, b.majorEnd, b.ratio, crossings, count);
  PutAngles(a.centre, std::span(crossings, *count), angles1);
  PutAngles(b.centre, std::span(crossings, *count), angles2);
  return result;
}

int SortCutPointsOnLine(const PX_ELEMENT& line, DPOINT* points, int count) {
  const Line cut(line.line.start, line.line.end);
  std::vector<CutPoint> kept;
  for (const DPOINT& point : std::span(points, count)) {
    const double along = cut.Along(point);
    if (along > tolerances.length && along < cut.length - tolerances.length) kept.push_back({point, 0, along});
  }
  Sort(kept);
  for (const CutPoint& cutPoint : kept) Put(points++, cutPoint.point);
  return static_cast<int>(kept.size());
}

int SortCutPointsOnArc(const PX_ELEMENT& arc, DPOINT* points, double* angles, int count) {
  const PX_ARC& a = arc.arc;
  if (arc.type == PX_TYPE_CIRCLE) return SortOnArc({{a.centre, a.radius}}, true, points, angles, count);
  return SortOnArc({{a.centre, a.radius}, a.startAngle, a.endAngle}, false, points, angles, count);
}

int SortCutPointsOnEllipse(const PX_ELEMENT& arc, DPOINT* points, double* angles, int count) {
  const PX_ELLIPSE& e = arc.ellipse;
  const Ellipse ellipse(e.centre, e.majorEnd, e.ratio);
  if (arc.type == PX_TYPE_ELLIPSE) return SortOnArc({ellipse}, true, points, angles, count);
  return SortOnArc({ellipse, e.startAngle, e.endAngle}, false, points, angles, count);
}
