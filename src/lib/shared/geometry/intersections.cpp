// Where lines, circles and arcs meet. A crossing's position tells on which of the two pieces it lies.
#include "lib/shared/geometry/kernel.h"

using namespace geometry;

namespace {

// On both pieces; the same plus 1 is off one of them.
constexpr int kCrossing = 0;
constexpr int kTouching = 2;

bool IsOnBoth(const KoCALCrossPoint& crossing) {
  return crossing.position == kCrossing || crossing.position == kTouching;
}

}  // namespace

void geometry::Clear(std::span<KoCALCrossPoint> crossings, int* count) {
  constexpr int kEmpty = 99;
  std::ranges::fill(crossings, KoCALCrossPoint{{}, kEmpty});
  *count = 0;
}

int geometry::KeepOnArc(std::span<KoCALCrossPoint> crossings, const Arc& arc) {
  for (KoCALCrossPoint& crossing : crossings) {
    if (IsOnBoth(crossing) && arc.Position(crossing.point) == 4) ++crossing.position;
  }
  std::ranges::stable_partition(crossings, IsOnBoth);
  return static_cast<int>(std::ranges::count_if(crossings, IsOnBoth));
}

// The most called of all. So it compares squares, because roots and angles would take most of its time, and it takes
// its points by reference; a caller may have them in the record that it fills, which is written last.
int KoCAL2CLL(const DPOINT& p1, const DPOINT& p2, const DPOINT& p3, const DPOINT& p4, KoCALCrossPoint* crossing,
              int* count) {
  const auto fail = [&](int code, const char* message, int result) {
    Clear({crossing, 1}, count);
    return Fail("KoCAL2CLL", code, message, result);
  };
  if (!tolerancesGiven) return fail(100, kNotReady, -1);
  const auto square = [](double value) { return value * value; };
  const Vector first = From(p1, p2);
  const Vector second = From(p3, p4);
  const double firstSquare = Dot(first, first);
  const double secondSquare = Dot(second, second);
  const double shortSquare = square(tolerances.length);
  if (!(firstSquare > shortSquare)) return fail(101, "第１線分の長さがEPS以下である! "_sj, -1);
  if (!(secondSquare > shortSquare)) return fail(102, "第２線分の長さがEPS以下である! "_sj, -1);
  const double area = Cross(first, second);
  if (square(area) <= square(tolerances.sine) * firstSquare * secondSquare) {
    return fail(103, "２線分が平行である! "_sj, 0);
  }
  const Vector between = From(p1, p3);
  const double share = 1 / area;
  const double alongFirst = Cross(between, second) * share;  // 0 at a line's start, 1 at its end
  const double alongSecond = Cross(between, first) * share;
  const auto isOff = [&](double along, double lineSquare) {
    const double inside = std::min(along, 1 - along);  // from the nearer end; negative beyond it
    return inside * std::fabs(inside) * lineSquare < -shortSquare;
  };
  const int position = 2 * isOff(alongFirst, firstSquare) + isOff(alongSecond, secondSquare);
  *crossing = {Moved(p1, first * alongFirst), position};
  *count = 1;
  return position == 0;
}

int KoCAL2CLC(DPOINT p1, DPOINT p2, DPOINT centre, double radius, KoCALCrossPoint* crossings, int* count) {
  Clear({crossings, 2}, count);
  if (!IsReady("KoCAL2CLC", kNotReady)) return -1;
  const Line line(p1, p2);
  if (line.IsTooShort()) return Fail("KoCAL2CLC", 101, "線分の長さがＥＰＳ以下である！"_sj, -1);
  if (!(radius > tolerances.length)) return Fail("KoCAL2CLC", 102, "円の半径がＥＰＳ以下である！"_sj, -1);
  const double distance = std::fabs(line.Aside(centre));
  const double middle = line.Along(centre);
  if (distance > radius + tolerances.length) return Fail("KoCAL2CLC", 105, "線分と円の交点なし！"_sj);
  if (distance > radius - tolerances.length) {
    crossings[0] = {line.At(middle), line.Holds(middle) ? kTouching : kTouching + 1};
    *count = 1;
    return line.Holds(middle);
  }
  const double half = std::sqrt((radius - distance) * (radius + distance));
  double near = middle - half;
  double far = middle + half;
  if (std::fabs(far) < std::fabs(near)) std::swap(near, far);
  if (!line.Holds(near) && line.Holds(far)) std::swap(near, far);
  crossings[0] = {line.At(near), line.Holds(near) ? kCrossing : kCrossing + 1};
  crossings[1] = {line.At(far), line.Holds(far) ? kCrossing : kCrossing + 1};
  *count = 2;
  return line.Holds(near) + line.Holds(far);
}

int KoCAL2CCC(DPOINT centre1, double radius1, DPOINT centre2, double radius2, KoCALCrossPoint* crossings, int* count) {
  Clear({crossings, 2}, count);
  if (!IsReady("KoCAL2CCC", kNotReadyYet)) return -1;
  const double tolerance = tolerances.length;
  if (!(radius1 > tolerance && radius2 > tolerance)) {
    return Fail("KoCAL2CCC", 101, "入力した半径がEPS以下である! "_sj, -1);
  }
  DPOINT points[2];
  *count = IntersectCircles(centre1, radius1, centre2, radius2, points);
  if (*count == 0) return Fail("KoCAL2CCC", 102, "２円が同一の場合を含み交点がない! "_sj);
  for (int i = 0; i < *count; ++i) crossings[i] = {points[i], *count == 1 ? kTouching : kCrossing};
  return *count;
}

// ---- with arcs ----

int KoCAL2CLA(DPOINT p1, DPOINT p2, DPOINT centre, double radius, double start, double end, KoCALCrossPoint* crossings,
              int* count) {
  Clear({crossings, 2}, count);
  if (!IsReady("KoCAL2CLA", kNotReadyYet)) return -1;
  double ends[2][2];
  if (!KoCAL2PAR(centre, radius, start, end, ends[0], ends[1])) return FailAsWell("KoCAL2CLA", 101, -1);
  if (KoCAL2CLC(p1, p2, centre, radius, crossings, count) < 0) return FailAsWell("KoCAL2CLA", 102, -1);
  return KeepOnArc({crossings, 2}, {{centre, radius}, start, end});
}

int KoCAL2CCA(DPOINT centre1, double radius1, DPOINT centre2, double radius2, double start, double end,
              KoCALCrossPoint* crossings, int* count) {
  Clear({crossings, 2}, count);
  if (!IsReady("KoCAL2CCA", kNotReadyYet)) return -1;
  double ends[2][2];
  if (!KoCAL2PAR(centre2, radius2, start, end, ends[0], ends[1])) return FailAsWell("KoCAL2CCA", 101, -1);
  if (KoCAL2CCC(centre1, radius1, centre2, radius2, crossings, count) < 0) {
    return Fail("KoCAL2CCA", 102, "円交点パラメータ異常! "_sj, -1);
  }
  return KeepOnArc({crossings, 2}, {{centre2, radius2}, start, end});
}

int KoCAL2CAA(DPOINT centre1, double radius1, double start1, double end1, DPOINT centre2, double radius2, double start2,
              double end2, KoCALCrossPoint* crossings, int* count) {
  Clear({crossings, 2}, count);
  if (!IsReady("KoCAL2CAA", kNotReadyYet)) return -1;
  double ends[2][2];
  if (!KoCAL2PAR(centre1, radius1, start1, end1, ends[0], ends[1])) return FailAsWell("KoCAL2CAA", 101, -1);
  if (KoCAL2CCA(centre1, radius1, centre2, radius2, start2, end2, crossings, count) < 0) {
    return Fail("KoCAL2CAA", 101, "円計算パラメータ異常! "_sj, -1);
  }
  return KeepOnArc({crossings, 2}, {{centre1, radius1}, start1, end1});
}
