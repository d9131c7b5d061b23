#include "lib/shared/geometry/kernel.h"

using namespace geometry;

// ---- looking at arcs ----

int KoCALChkCircle(DPOINT centre, double radius, double start, double end, DPOINT p, int* position) {
  *position = 99;
  if (!IsReady("KoCALChkCircle", kNotReady)) return 0;
  if (!(radius > tolerances.length)) return Fail("KoCALChkCircle", 101, "指定された半径がない！"_sj);
  const bool onCircle = std::fabs(Distance(centre, p) - radius) <= tolerances.length;
  *position = onCircle ? Arc{{centre, radius}, start, end}.Position(p) : 0;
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
  double middle[2];
  if (!KoCAL2MLN(p1, p2, middle)) return Fail("KoCAL2CTP", 101, " １点目と２点目が近過ぎる! "_sj);
  if (!KoCAL2MLN(p2, p3, middle)) return Fail("KoCAL2CTP", 102, " ２点目と３点目が近過ぎる! "_sj);
  const Vector a = From(p2, p1);
  const Vector b = From(p2, p3);
  const double area = Cross(a, b);
  if (area == 0 || std::fabs(std::atan2(area, std::fabs(Dot(a, b)))) < tolerances.angle) {
    return Fail("KoCAL2CTP", 105, " 円の中心を検索出来ません!(KoCAL2CLL使用) "_sj);
  }
  // The point as far from both ends as from p2.
  const double aa = Dot(a, a);
  const double bb = Dot(b, b);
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
  const double height = std::sqrt(std::max(0.0, (radius - half) * (radius + half)));
  const bool right = chord.Aside(side) < -tolerances.length;
  Put(centre, Moved(chord.At(half), Left(chord.direction) * (right ? -height : height)));
  return 1;
}

// ---- arcs from what they touch ----

int KoCAL2ATP(DPOINT p1, DPOINT p2, DPOINT onArc, double centre[2], double* radius, double* start, double* end) {
  centre[0] = centre[1] = *radius = *start = *end = 0;
  if (!IsReady("KoCAL2ATP", kNotReadyForCircle)) return 0;
  double middle[2];
  double size = 0;
  if (!KoCAL2CTP(p1, p2, onArc, middle, &size)) {
    return Fail("KoCAL2ATP", 101, " 円弧の中心と半径が求まらない!(KoCAL2CTP使用) "_sj);
  }
  const double aside = Line(p1, p2).Aside(onArc);
  if (std::fabs(aside) <= tolerances.length) return Fail("KoCAL2ATP", 104, " ３点が同一直線上にある! "_sj);
  const DPOINT c{middle[0], middle[1]};
  *start = AngleOf(From(c, p1), tolerances.length);
  *end = AngleOf(From(c, p2), tolerances.length);
  if (aside > 0) std::swap(*start, *end);
  Put(centre, c);
  *radius = size;
  return 1;
}

int KoCAL2ATR(DPOINT p1, DPOINT p2, double radius, DPOINT nearMiddle, double centre[2], double* start, double* end) {
  centre[0] = centre[1] = *start = *end = 0;
  if (!IsReady("KoCAL2ATR", kNotReadyForCircle)) return 0;
  double middle[2];
  if (!KoCAL2MLN(p1, p2, middle)) return Fail("KoCAL2ATR", 101, " １点目と２点目が近過ぎる! "_sj);
  const Line chord(p1, p2);
  const double half = chord.length / 2;
  if (!(half - tolerances.length <= radius)) return Fail("KoCAL2ATR", 101, "半径がちいさすぎる! "_sj);
  radius = std::max(radius, half);
  const double height = std::sqrt((radius - half) * (radius + half));
  const Vector right = Left(chord.direction) * -1;

  // Two circles go through both points, and each point may be the start. The arc's middle is to the right of its chord.
  struct Candidate {
    DPOINT centre;
    bool fromFirst;
    double distance;
  };
  std::optional<Candidate> best;
  for (const double side : {height, -height}) {
    const DPOINT c = Moved(chord.At(half), right * side);
    for (const bool fromFirst : {true, false}) {
      const double distance = Distance(nearMiddle, Moved(c, right * (fromFirst ? radius : -radius)));
      if (!best || distance + tolerances.length < best->distance) best = {c, fromFirst, distance};
    }
  }
  double angles[2];
  if (!KoCAL2AAR(best->centre, best->fromFirst ? p1 : p2, best->fromFirst ? p2 : p1, &radius, angles)) {
    return FailAsWell("KoCAL2ATR", 103);
  }
  Put(centre, best->centre);
  *start = angles[0];
  *end = angles[1];
  return 1;
}

int KoCAL2MAR(DPOINT centre, double radius, double start, double end, double middle[2]) {
  middle[0] = middle[1] = 0;
  if (!IsReady("KoCAL2MAR", kNotReadyYet)) return 0;
  double ends[2][2];
  if (!KoCAL2PAR(centre, radius, start, end, ends[0], ends[1])) return FailAsWell("KoCAL2MAR", 101);
  const double span = start > end ? end + kFullTurn - start : end - start;
  Put(middle, Moved(centre, Direction(start + span / 2) * radius));
  return 1;
}

int KoCAL2SLA(DPOINT p1, DPOINT p2, DPOINT p3, DPOINT p4, double radius, int corner, KoCALFilletArc* fillet) {
  *fillet = {};
  if (!IsReady("KoCAL2SLA", "図形演共通エリアが初期化されていない! "_sj)) return 0;
  const Line first(p1, p2);
  const Line second(p3, p4);
  if (first.IsTooShort()) return Fail("KoCAL2SLA", 101, "第１線分がEPS以下である! "_sj);
  if (second.IsTooShort()) return Fail("KoCAL2SLA", 102, "第２線分がEPS以下である! "_sj);
  KoCALCrossPoint crossing;
  int count = 0;
  KoCAL2CLL(p1, p2, p3, p4, &crossing, &count);
  if (count == 0) return Fail("KoCAL2SLA", 103, "２線分が平行または同一直線上にある! "_sj);
  if (!(radius > tolerances.length)) return Fail("KoCAL2SLA", 104, "半径がEPS以下である! "_sj);

  const Vector a = first.direction * (corner == 2 || corner == 3 ? -1 : 1);
  const Vector b = second.direction * (corner == 1 || corner == 2 ? -1 : 1);
  const double turn = std::atan2(Cross(a, b), Dot(a, b));  // from a to b
  const double along = radius / std::tan(std::fabs(turn) / 2);
  DPOINT onFirst = Moved(crossing.point, a * along);
  DPOINT onSecond = Moved(crossing.point, b * along);
  const DPOINT centre = Moved(onFirst, Left(a) * std::copysign(radius, turn));
  if (turn > 0) std::swap(onFirst, onSecond);  // seen from the centre, the arc turns the other way
  Put(fillet->centre, centre);
  Put(fillet->startPoint, onFirst);
  Put(fillet->endPoint, onSecond);
  fillet->start = AngleOf(From(centre, onFirst), tolerances.length);
  fillet->end = AngleOf(From(centre, onSecond), tolerances.length);
  return 1;
}
