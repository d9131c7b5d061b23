#include "lib/shared/geometry/kernel.h"

using namespace geometry;

namespace {

constexpr int kMostPoints = 8191;

}  // namespace

// ---- two points ----

double geometry::AngleOf(Vector v, double hardly) {
  if (std::fabs(v.x) <= hardly) return (v.y > 0 ? 0.5 : 1.5) * std::numbers::pi;
  if (std::fabs(v.y) <= hardly) return v.x > 0 ? 0 : std::numbers::pi;
  return KoCALNormalizeAngle(std::atan2(v.y, v.x));
}

int KoCAL2DPP(DPOINT p1, DPOINT p2, double* distance) {
  *distance = 0;
  if (!IsReady("KoCAL2DPP", kNotReady)) return 0;
  const double length = Distance(p1, p2);
  if (!(length > tolerances.length)) return Fail("KoCAL2DPP", 101, "指定された２点が同一である！"_sj);
  *distance = length;
  return 1;
}

int KoCAL2APP(DPOINT p1, DPOINT p2, double* angle) {
  *angle = 0;
  if (!IsReady("KoCAL2APP", kNotReady)) return 0;
  const Line line(p1, p2);
  if (line.IsTooShort()) return Fail("KoCAL2APP", 101, "線分の長さがＥＰＳ以下である！"_sj);
  // A line that hardly leaves an axis lies on it: hardly as an angle, and also as a length, or its far end would move.
  *angle = AngleOf(From(p1, p2), tolerances.angle * std::min(1.0, line.length));
  return 1;
}

int KoCAL2DVL(DPOINT p1, DPOINT p2, double direction[2], double* length) {
  direction[0] = direction[1] = *length = 0;
  if (!IsReady("KoCAL2DVL", kNotReady)) return 0;
  const Line line(p1, p2);
  if (line.IsTooShort()) return Fail("KoCAL2DVL", 101, "線分の長さがＥＰＳ以下である！"_sj);
  direction[0] = line.direction.x;
  direction[1] = line.direction.y;
  *length = line.length;
  return 1;
}

int KoCAL2MLN(DPOINT p1, DPOINT p2, double middle[2]) {
  middle[0] = middle[1] = 0;
  if (!IsReady("KoCAL2MLN", kNotReadyYet)) return 0;
  double length = 0;
  if (!KoCAL2DPP(p1, p2, &length)) return FailAsWell("KoCAL2MLN", 101);
  if (length / 2 <= tolerances.length) return Fail("KoCAL2MLN", 102, "始点,中点が同一である！"_sj);
  Put(middle, Moved(p1, From(p1, p2) * 0.5));
  return 1;
}

int KoCAL2PTL(DPOINT start, double angle, double length, double middle[2], double end[2]) {
  middle[0] = middle[1] = end[0] = end[1] = 0;
  if (!IsReady("KoCAL2PTL", kNotReadyYet)) return 0;
  if (!(length > tolerances.length)) return Fail("KoCAL2PTL", 101, "入力した線分の長さがEPS以下である! "_sj);
  if (length / 2 <= tolerances.length) return Fail("KoCAL2PTL", 102, "始点,中点が同一である!"_sj);
  Put(middle, Moved(start, Direction(angle) * (length / 2)));
  Put(end, Moved(start, Direction(angle) * length));
  return 1;
}

int KoCAL2AAR(DPOINT centre, DPOINT start, DPOINT end, double* radius, double angles[2]) {
  *radius = angles[0] = angles[1] = 0;
  if (!IsReady("KoCAL2AAR", kNotReady)) return 0;
  constexpr double kSameRadius = 0.001;
  double toStart = 0;
  double toEnd = 0;
  if (!KoCAL2DPP(centre, start, &toStart)) {
    return Fail("KoCAL2AAR", 101, "円弧の中心から始点までの距離がＥＰＳ以下である！"_sj);
  }
  if (!KoCAL2DPP(centre, end, &toEnd)) {
    return Fail("KoCAL2AAR", 102, "円弧の中心から終点までの距離がＥＰＳ以下である！"_sj);
  }
  if (std::fabs(toStart - toEnd) > kSameRadius) {
    return Fail("KoCAL2AAR", 103, "始点・終点が同一円周上にない！"_sj);
  }
  const double from = AngleOf(From(centre, start), tolerances.length);
  const double to = AngleOf(From(centre, end), tolerances.length);
  const double span = to > from ? to - from : to - from + kFullTurn;
  if (span <= tolerances.angle) {
    return Fail("KoCAL2AAR", 106, "円弧の始角と終角のなす角がＥＰＳ以下である！"_sj);
  }
  *radius = toStart;
  angles[0] = from;
  angles[1] = to;
  return 1;
}

// ---- turning, scaling, mirroring; the results may stand where the points stood ----

int KoCAL2ROT(const DPOINT* points, int count, DPOINT centre, double angle, DPOINT* rotated) {
  if (!IsReady("KoCAL2ROT", kNotReady)) return 0;
  if (count < 1 || count > kMostPoints) return Fail("KoCAL2ROT", 101, "点列数異常!"_sj);
  for (int i = 0; i < count; ++i) Put(&rotated[i], Moved(centre, Turned(From(centre, points[i]), angle)));
  return 1;
}

int KoCAL2MIR(DPOINT axisA, DPOINT axisB, const DPOINT* points, int count, DPOINT* mirrored) {
  if (!IsReady("KoCAL2MIR", kNotReady)) return 0;
  const Line axis(axisA, axisB);
  if (axis.IsTooShort()) return Fail("KoCAL2MIR", 101, "反転対称軸の長さがＥＰＳ以下である！"_sj);
  if (count < 1 || count > kMostPoints) return Fail("KoCAL2MIR", 102, "点列数異常!"_sj);
  for (int i = 0; i < count; ++i) {
    const double aside = axis.Aside(points[i]);
    const bool onAxis = std::fabs(aside) <= tolerances.length;
    Put(&mirrored[i], onAxis ? points[i] : Moved(points[i], Left(axis.direction) * (-2 * aside)));
  }
  return 1;
}

int KoPointRotScl(DPOINT* point, DPOINT base, double angle, double factor) {
  if (!IsReady("KoPointRotScl", kNotReady)) return 0;
  if (!(factor > tolerances.length)) return Fail("KoPointRotScl", 101, "指定された倍率が０である！"_sj);
  Put(point, Moved(base, Turned(From(base, *point), angle) * factor));
  return 1;
}

// ---- a point and a line ----

int KoCAL2DPL(DPOINT p, DPOINT a, DPOINT b, double distances[2], DPOINT points[2], int* flag) {
  distances[0] = distances[1] = 0;
  points[0] = points[1] = {};
  *flag = 99;
  if (!IsReady("KoCAL2DPL", kNotReadyYet)) return 0;
  double direction[2];
  double length = 0;
  if (!KoCAL2DVL(a, b, direction, &length)) return FailAsWell("KoCAL2DPL", 101);
  const Line line(a, b);
  const double along = line.Along(p);
  const bool onLine = std::fabs(line.Aside(p)) <= tolerances.length;
  const DPOINT foot = onLine ? p : line.At(along);
  const DPOINT nearest = line.Holds(along) ? foot : along < 0 ? a : b;
  Put(&points[0], foot);
  Put(&points[1], nearest);
  *flag = line.Holds(along) ? 0 : 1;
  if (onLine) return Fail("KoCAL2DPL", 103, "指定された２点が同一である！"_sj);
  distances[0] = std::fabs(line.Aside(p));
  distances[1] = Distance(p, nearest);
  return 1;
}

int KoCAL2JPL(DPOINT a, DPOINT b, DPOINT p, int* side) {
  *side = -1;
  if (!IsReady("KoCAL2JPL", kNotReady)) return 0;
  const Line line(a, b);
  if (line.IsTooShort()) return Fail("KoCAL2JPL", 101, "基準線の長さがＥＰＳ以下である！"_sj);
  const double aside = line.Aside(p);
  *side = std::fabs(aside) <= tolerances.length ? 2 : aside > 0 ? 0 : 1;
  return 1;
}

int KoCALChkLine(DPOINT a, DPOINT b, DPOINT p, int* position) {
  *position = 99;
  if (!IsReady("KoCALChkLine", kNotReady)) return 0;
  const Line line(a, b);
  if (line.IsTooShort()) return Fail("KoCALChkLine", 101, "指定された２点が同一である！"_sj);
  if (std::fabs(line.Aside(p)) > tolerances.length) {
    *position = 0;
  } else if (Distance(a, p) <= tolerances.length) {
    *position = 2;
  } else if (Distance(b, p) <= tolerances.length) {
    *position = 3;
  } else {
    *position = line.Holds(line.Along(p)) ? 1 : 4;
  }
  return 1;
}

// ---- two lines ----

int KoCAL2ALL(DPOINT a, DPOINT b, DPOINT c, DPOINT d, double* angle, int* relation) {
  *angle = 0;
  *relation = 0;
  if (!IsReady("KoCAL2ALL", kNotReadyYet)) return 0;
  double first = 0;
  double second = 0;
  if (!KoCAL2APP(a, b, &first)) return Fail("KoCAL2ALL", 101, "第１線分の長さがEPS以下である! "_sj);
  if (!KoCAL2APP(c, d, &second)) return Fail("KoCAL2ALL", 102, "第２線分の長さがEPS以下である! "_sj);
  double between = second < first ? second - first + kFullTurn : second - first;
  if (kFullTurn - between <= tolerances.angle) between = 0;  // the same direction but for rounding

  KoCALCrossPoint crossing;
  int count = 0;
  const bool cross = KoCAL2CLL(a, b, c, d, &crossing, &count) == 1;
  if (count == 1) {
    *angle = between;
    *relation = cross ? 0 : 10;
    return cross;
  }
  const Line line(a, b);
  if (std::fabs(line.Aside(c)) > tolerances.length) {
    return Fail("KoCAL2ALL", 103, "２線分が平行で、同一直線上にない! "_sj);
  }
  const auto [from, to] = std::minmax({line.Along(c), line.Along(d)});
  const bool overlap = to >= -tolerances.length && from <= line.length + tolerances.length;
  *angle = between;
  *relation = overlap ? 0 : 99;
  return overlap;
}

// ---- from lines ----

int KoCALLineAngleStep(DPOINT p1, DPOINT p2, double step, DPOINT* end, double* angle, double* length) {
  Put(end, p2);
  *angle = *length = 0;
  if (!IsReady("KoCALLineAngleStep", kNotReady)) return 0;
  const Line line(p1, p2);
  const double given = line.IsTooShort() ? 0 : KoCALNormalizeAngle(std::atan2(line.direction.y, line.direction.x));
  *length = line.IsTooShort() ? 0 : line.length;
  *angle = given;
  if (step <= tolerances.length) return 1;

  constexpr double kRounding = 1e-9;  // 24 steps of 15 degrees are a full turn
  const double steps = std::floor(given / step + 0.5);
  *angle = steps * step < kFullTurn - kRounding ? steps * step : 0;
  const double along = line.IsTooShort() ? 0 : Dot(Direction(*angle), From(p1, p2));
  *length = std::fabs(along);
  Put(end, Moved(p1, Direction(*angle) * along));
  return 1;
}

int KoCAL2OFL(DPOINT p1, DPOINT p2, DPOINT side, double distance, DPOINT line[2]) {
  line[0] = line[1] = {};
  if (!IsReady("KoCAL2OFL", kNotReadyYet)) return 0;
  const Line given(p1, p2);
  Put(&line[0], p1);
  Put(&line[1], p2);
  if (!(distance > tolerances.length)) return Fail("KoCAL2OFL", 101, "移動距離がEPS以下である! "_sj);
  if (given.IsTooShort()) return Fail("KoCAL2OFL", 102, "線分の長さがEPS以下である! "_sj);
  const double aside = given.Aside(side);
  if (std::fabs(aside) <= tolerances.length) {
    line[0] = line[1] = {};
    return Fail("KoCAL2OFL", 104, "方向を示す点が線分上にある! "_sj);
  }
  const Vector shift = Left(given.direction) * std::copysign(distance, aside);
  Put(&line[0], Moved(p1, shift));
  Put(&line[1], Moved(p2, shift));
  return 1;
}

int KoCAL2MLL(DPOINT p1, DPOINT p2, DPOINT p3, DPOINT p4, double crossing[2], double onBisector[2]) {
  crossing[0] = crossing[1] = onBisector[0] = onBisector[1] = 0;
  if (!IsReady("KoCAL2MLL", kNotReadyYet)) return 0;
  double directions[2][2];
  double length = 0;
  if (!KoCAL2DVL(p1, p2, directions[0], &length) || !KoCAL2DVL(p3, p4, directions[1], &length)) {
    return FailAsWell("KoCAL2MLL", 101);
  }
  KoCALCrossPoint corner;
  int count = 0;
  KoCAL2CLL(p1, p2, p3, p4, &corner, &count);
  if (count == 0) return FailAsWell("KoCAL2MLL", 102);
  constexpr double kFarEnough = 100;
  Put(crossing, corner.point);
  Put(onBisector, Moved(corner.point, (Line(p1, p2).direction + Line(p3, p4).direction) * kFarEnough));
  return 1;
}

int KoCAL2PRP(DPOINT p1, DPOINT p2, DPOINT p, double moved[2]) {
  moved[0] = moved[1] = 0;
  if (!IsReady("KoCAL2PRP", kNotReady)) return 0;
  if (Line(p1, p2).IsTooShort()) return Fail("KoCAL2PRP", 101, "指定された２点が同一である！"_sj);
  Put(moved, Moved(p, Left(From(p2, p1))));
  return 1;
}
