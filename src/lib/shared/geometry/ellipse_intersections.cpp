// Where ellipses meet lines, circles and one another. Circles are ellipses here, and a whole ellipse is an arc that
// ends where it starts.
#include "lib/shared/geometry/kernel.h"

using namespace geometry;

namespace {

constexpr int kMostCrossings = 4;

// ---- a line and an ellipse ----

int CrossLine(const char* routine, const Line& line, const Arc& arc, KoCALCrossPoint* crossings, int* count) {
  Clear({crossings, 2}, count);
  if (!IsReady(routine, kNotReady)) return -1;
  if (line.IsTooShort()) return Fail(routine, 101, "線分の長さがＥＰＳ以下である！"_sj, -1);
  if (arc.ellipse.IsTooShort()) return Fail(routine, 101, "楕円弧半径の長さがＥＰＳ以下である！"_sj, -1);
  double along[2];
  if (!arc.ellipse.IsFlat()) *count = Intersect(line, arc.ellipse, along);
  const int position = *count == 1 ? 2 : 0;  // it touches
  for (int i = 0; i < *count; ++i) {
    crossings[i] = {line.At(along[i]), line.Holds(along[i]) ? position : position + 1};
  }
  return KeepOnArc({crossings, 2}, arc);
}

// ---- two ellipses ----

int Cross(const char* routine, const Arc& a, const Arc& b, KoCALCrossPoint* crossings, int* count) {
  const std::span all(crossings, kMostCrossings);
  Clear(all, count);
  if (!IsReady(routine, kNotReady)) return -1;
  if (a.ellipse.IsTooShort() || b.ellipse.IsTooShort()) {
    return Fail(routine, 101, "線分の長さがＥＰＳ以下である！"_sj, -1);
  }
  DPOINT points[kMostCrossings];
  if (!a.ellipse.IsFlat() && !b.ellipse.IsFlat()) *count = Intersect(a.ellipse, b.ellipse, points);
  for (int i = 0; i < *count; ++i) crossings[i] = {points[i], 0};
  KeepOnArc(all, a);
  return KeepOnArc(all, b);
}

}  // namespace

int KoCAL2CLE(DPOINT p1, DPOINT p2, DPOINT centre, DPOINT axisEnd, double ratio, KoCALCrossPoint* crossings,
              int* count) {
  return CrossLine("KoCAL2CLE", {p1, p2}, {{centre, axisEnd, ratio}}, crossings, count);
}

int KoCAL2CLD(DPOINT p1, DPOINT p2, DPOINT centre, DPOINT axisEnd, double ratio, double start, double end,
              KoCALCrossPoint* crossings, int* count) {
  return CrossLine("KoCAL2CLD", {p1, p2}, {{centre, axisEnd, ratio}, start, end}, crossings, count);
}

int KoCAL2CEE(DPOINT centre1, DPOINT axisEnd1, double ratio1, DPOINT centre2, DPOINT axisEnd2, double ratio2,
              KoCALCrossPoint* crossings, int* count) {
  return Cross("KoCAL2CEE", {{centre1, axisEnd1, ratio1}}, {{centre2, axisEnd2, ratio2}}, crossings, count);
}

int KoCAL2CED(DPOINT centre1, DPOINT axisEnd1, double ratio1, DPOINT centre2, DPOINT axisEnd2, double ratio2,
              double start2, double end2, KoCALCrossPoint* crossings, int* count) {
  return Cross("KoCAL2CED", {{centre1, axisEnd1, ratio1}}, {{centre2, axisEnd2, ratio2}, start2, end2}, crossings,
               count);
}

int KoCAL2CDD(DPOINT centre1, DPOINT axisEnd1, double ratio1, double start1, double end1, DPOINT centre2,
              DPOINT axisEnd2, double ratio2, double start2, double end2, KoCALCrossPoint* crossings, int* count) {
  return Cross("KoCAL2CDD", {{centre1, axisEnd1, ratio1}, start1, end1}, {{centre2, axisEnd2, ratio2}, start2, end2},
               crossings, count);
}

int KoCAL2CCE(DPOINT centre, double radius, DPOINT centre2, DPOINT axisEnd2, double ratio2, KoCALCrossPoint* crossings,
              int* count) {
  Clear({crossings, kMostCrossings}, count);
  if (!IsReady("KoCAL2CCE", kNotReady)) return -1;
  const Ellipse circle(centre, radius);
  const Ellipse ellipse(centre2, axisEnd2, ratio2);
  if (ellipse.IsTooShort()) return Fail("KoCAL2CCE", 101, "楕円の半径の長さがＥＰＳ以下である！"_sj, -1);
  if (circle.IsTooShort()) return Fail("KoCAL2CCE", 101, "円の半径の長さがＥＰＳ以下である！"_sj, -1);
  return Cross("KoCAL2CCE", {circle}, {ellipse}, crossings, count);
}

int KoCAL2CCD(DPOINT centre, double radius, DPOINT centre2, DPOINT axisEnd2, double ratio2, double start2, double end2,
              KoCALCrossPoint* crossings, int* count) {
  return Cross("KoCAL2CCD", {{centre, radius}}, {{centre2, axisEnd2, ratio2}, start2, end2}, crossings, count);
}

int KoCAL2CAE(DPOINT centre, double radius, double start, double end, DPOINT centre2, DPOINT axisEnd2, double ratio2,
              KoCALCrossPoint* crossings, int* count) {
  return Cross("KoCAL2CAE", {{centre, radius}, start, end}, {{centre2, axisEnd2, ratio2}}, crossings, count);
}

int KoCAL2CAD(DPOINT centre, double radius, double start, double end, DPOINT centre2, DPOINT axisEnd2, double ratio2,
              double start2, double end2, KoCALCrossPoint* crossings, int* count) {
  return Cross("KoCAL2CAD", {{centre, radius}, start, end}, {{centre2, axisEnd2, ratio2}, start2, end2}, crossings,
               count);
}
