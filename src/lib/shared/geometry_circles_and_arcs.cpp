/*
 * Tells where a point lies on an arc, finds an arc's end points, and builds circles from points
 * they pass through. The KoCAL routines first set their outputs to a fixed value, then check
 * readiness and input, and only then compute; a failure returns 0 and leaves those values behind.
 * Angles are in radians and arcs run counterclockwise from start to end, also across 0.
 */
#include "lib/shared/geometry_kernel.h"

using namespace geometry;

// ---- looking at arcs ----

int geometry::PositionOnArc(DPOINT centre, double radius, double start, double end, DPOINT p) {
  // Expects p on the circle already, as KoCALChkCircle makes sure. The result is 1 within the arc,
  // 2 at its start, 3 at its end and 4 on the rest of the circle.
  const double apart = std::fabs(end - start);
  if (apart <= tolerances.angle || apart >= kFullTurn - tolerances.angle) return 1;  // a full circle
  if (Distance(p, Moved(centre, Direction(start) * radius)) <= tolerances.length) return 2;
  if (Distance(p, Moved(centre, Direction(end) * radius)) <= tolerances.length) return 3;
  const Vector out = From(centre, p);
  // Counting from the start lets an arc pass over 0: from 350° to 20°, a point at 10° is 20° along
  // and within the 30°, one at 180° is 190° along and not.
  return KoCALNormalizeAngle(std::atan2(out.y, out.x) - start) < KoCALNormalizeAngle(end - start) ? 1 : 4;
}

int KoCALChkCircle(DPOINT centre, double radius, double start, double end, DPOINT p, int* position) {
  *position = 99;
  if (!IsReady("KoCALChkCircle", kNotReady)) return 0;
  if (!(radius > tolerances.length)) return Fail("KoCALChkCircle", 101, "指定された半径がない！"_sj);
  const bool onCircle = std::fabs(Distance(centre, p) - radius) <= tolerances.length;
  *position = onCircle ? PositionOnArc(centre, radius, start, end, p) : 0;
  return 1;
}

int KoCAL2PAR(DPOINT centre, double radius, double start, double end, double startPoint[2], double endPoint[2]) {
  startPoint[0] = startPoint[1] = endPoint[0] = endPoint[1] = 0;
  if (!IsReady("KoCAL2PAR", kNotReady)) return 0;
  if (!(radius > tolerances.length)) return Fail("KoCAL2PAR", 101, "円弧の半径がＥＰＳ以下である！"_sj);
  const auto inRange = [](double a) { return a >= -tolerances.angle && a <= kFullTurn + tolerances.angle; };
  if (!inRange(start) || !inRange(end)) {
    return Fail("KoCAL2PAR", 102, "円弧の始終角が範囲(0<=RAD<=2PAI)外である！"_sj);
  }
  // Only a start not beyond the end can be too close to it; a start beyond the end means that the
  // arc passes over 0.
  if (start <= end && end - start <= tolerances.angle) {
    return Fail("KoCAL2PAR", 103, "円弧の始角と終角のなす角がＥＰＳ以下である！"_sj);
  }
  Put(startPoint, Moved(centre, Direction(start) * radius));
  Put(endPoint, Moved(centre, Direction(end) * radius));
  return 1;
}

// ---- circles from what they touch ----

int KoCAL2CTP(DPOINT p1, DPOINT p2, DPOINT p3, double centre[2], double* radius) {
  centre[0] = centre[1] = *radius = 0;
  if (!IsReady("KoCAL2CTP", kNotReadyForCircle)) return 0;
  // Only the success of KoCAL2MLN matters here; the middle itself is not used.
  double middle[2];
  if (!KoCAL2MLN(p1, p2, middle)) return Fail("KoCAL2CTP", 101, " １点目と２点目が近過ぎる! "_sj);
  if (!KoCAL2MLN(p2, p3, middle)) return Fail("KoCAL2CTP", 102, " ２点目と３点目が近過ぎる! "_sj);
  const Vector a = From(p2, p1);
  const Vector b = From(p2, p3);
  const double area = Cross(a, b);
  // The absolute value folds the angle so that chords running back on each other count as straight
  // too. The test for 0 stands apart because the angle tolerance may itself be 0, and area is a
  // divisor below.
  if (area == 0 || std::fabs(std::atan2(area, std::fabs(Dot(a, b)))) < tolerances.angle) {
    return Fail("KoCAL2CTP", 105, " 円の中心を検索出来ません!(KoCAL2CLL使用) "_sj);
  }
  // The point as far from both ends as from p2.
  const double aa = Dot(a, a);
  const double bb = Dot(b, b);
  // For chords (4,0) and (0,2) from p2, area is 8 and this gives (2,1), at distance √5 from all
  // three points.
  const Vector out{(aa * b.y - bb * a.y) / (2 * area), (bb * a.x - aa * b.x) / (2 * area)};
  Put(centre, Moved(p2, out));
  *radius = Length(out);
  return 1;
}

int KoCAL2CTR(DPOINT p1, DPOINT p2, double radius, DPOINT side, double centre[2]) {
  centre[0] = centre[1] = 0;
  if (!IsReady("KoCAL2CTR", kNotReadyForCircle)) return 0;
  double middle[2];
  if (!KoCAL2MLN(p1, p2, middle)) return Fail("KoCAL2CTR", 101, " １点目と２点目が近過ぎる! "_sj);
  const Line chord(p1, p2);
  const double half = chord.length / 2;
  if (!(half <= radius + tolerances.length)) return Fail("KoCAL2CTR", 101, "半径がちいさすぎる! "_sj);
  // For radius 5 and a chord of 8 this is √(1 * 9) = 3. A radius short of half the chord by no
  // more than the tolerance would make the product negative, so it counts as 0.
  const double height = std::sqrt(std::max(0.0, (radius - half) * (radius + half)));
  // A side point on the chord's line, or within the tolerance of it, chooses the left.
  const bool right = chord.Aside(side) < -tolerances.length;
  Put(centre, Moved(chord.At(half), Left(chord.direction) * (right ? -height : height)));
  return 1;
}
