// Where ellipses meet lines, circles and one another. Circles are ellipses here, and a whole ellipse is an arc that
// ends where it starts.
#include "lib/shared/geometry_kernel.h"

using namespace geometry;

namespace {

constexpr int kMostCrossings = 4;

// ---- a line and an ellipse ----

void FindCrossings(const Line& line, const Ellipse& ellipse, KoCALCrossPoint* crossings, int* count) {
  const auto put = [&](double along, int position) {
    crossings[(*count)++] = {line.At(along), line.Holds(along) ? position : position + 1};
  };
  const Vector direction = ellipse.Inward(line.direction);
  const Vector start = ellipse.Inward(line.start);
  const Vector across = Left(direction);
  // Parallel lines touch the ellipse at this distance from its centre.
  const double reach = Length({ellipse.first * across.x, ellipse.second * across.y});
  const double distance = Dot(across, start);
  if (std::fabs(distance) > reach + tolerances.length) return;
  // The middles of all parallel chords lie on one line through the centre.
  const Vector middle = Vector{ellipse.first * ellipse.first * across.x, ellipse.second * ellipse.second * across.y} *
                        (distance / (reach * reach));
  const double along = Dot(direction, middle + start * -1);
  if (std::fabs(distance) > reach - tolerances.length) return put(along, 2);

  double half = ellipse.first * ellipse.second / (reach * reach) * std::sqrt((reach - distance) * (reach + distance));
  // First comes the point further along the ellipse's first axis, or above it.
  const bool upright = std::fabs(direction.x) * line.length < tolerances.length;
  if ((upright ? direction.y : direction.x) < 0) half = -half;
  put(along + half, 0);
  put(along - half, 0);
}

int CrossLine(const char* routine, const Line& line, const Arc& arc, KoCALCrossPoint* crossings, int* count) {
  Clear({crossings, 2}, count);
  if (!IsReady(routine, kNotReady)) return -1;
  if (line.IsTooShort()) return Fail(routine, 101, "線分の長さがＥＰＳ以下である！"_sj, -1);
  if (arc.ellipse.IsTooShort()) return Fail(routine, 101, "楕円弧半径の長さがＥＰＳ以下である！"_sj, -1);
  if (!arc.ellipse.IsFlat()) FindCrossings(line, arc.ellipse, crossings, count);
  return KeepOnArc({crossings, 2}, arc);
}

// ---- two ellipses ----

// The number between `from` and `to` up to which `holds` holds.
template <class Condition>
double HoldsUpTo(double from, double to, Condition holds) {
  constexpr int kHalvings = 54;  // what a double can tell apart
  for (int i = 0; i < kHalvings; ++i) {
    const double middle = (from + to) / 2;
    (holds(middle) ? from : to) = middle;
  }
  return from;
}

// An ellipse as it looks where another one is the circle of radius 1 around the origin: again an ellipse. A parameter
// runs around it once in a full turn.
class Distorted {
 public:
  Distorted(const Ellipse& circle, const Ellipse& ellipse)
      : circle_(circle),
        centre_(Shrunk(circle.Inward(ellipse.centre))),
        first_(Shrunk(circle.Inward(ellipse.axis * ellipse.first))),
        second_(Shrunk(circle.Inward(Left(ellipse.axis) * ellipse.second))) {
    // Any two conjugate half axes describe it; take those at right angles, the longer first, towards the centre's side.
    const double turn = std::atan2(2 * Dot(first_, second_), Dot(first_, first_) - Dot(second_, second_)) / 2;
    const Vector d = Direction(turn);
    const Vector longer = first_ * d.x + second_ * d.y;
    const Vector shorter = second_ * d.x + first_ * -d.y;
    first_ = longer * std::copysign(1, Dot(centre_, longer));
    second_ = shorter * std::copysign(1, Dot(centre_, shorter));
  }

  DPOINT Point(double parameter) const { return circle_.Outward(Inward(parameter)); }
  double Aside(double parameter) const { return circle_.Aside(Inward(parameter)); }

  // Where its distance from the circle's centre stops growing or shrinking: once in the first quarter of a turn, never
  // or twice in the second, and once in the third.
  std::vector<double> Turns() const {
    constexpr double kQuarter = std::numbers::pi / 2;
    const double x = Dot(centre_, first_);
    const double y = Dot(centre_, second_);
    const double longer = (Length(first_) - Length(second_)) * (Length(first_) + Length(second_));
    const auto grows = [&](double parameter) {
      const Vector d = Direction(parameter);
      return longer * d.x * d.y + x * d.y - y * d.x < 0;
    };
    const auto shrinks = [&](double parameter) { return !grows(parameter); };

    std::vector<double> turns{HoldsUpTo(0, kQuarter, grows)};
    const double rootX = std::cbrt(x);
    const double rootY = std::cbrt(y);
    if (std::pow(longer, 2.0 / 3) > rootX * rootX + rootY * rootY) {
      const double between = std::atan2(rootY, -rootX);
      turns.push_back(HoldsUpTo(kQuarter, between, shrinks));
      turns.push_back(HoldsUpTo(between, 2 * kQuarter, grows));
    }
    turns.push_back(HoldsUpTo(2 * kQuarter, 3 * kQuarter, shrinks));
    return turns;
  }

 private:
  Vector Shrunk(Vector v) const { return {v.x / circle_.first, v.y / circle_.second}; }
  Vector Inward(double parameter) const {
    const Vector d = Direction(parameter);
    const Vector v = centre_ + first_ * d.x + second_ * d.y;
    return {v.x * circle_.first, v.y * circle_.second};
  }

  const Ellipse& circle_;
  Vector centre_;
  Vector first_;
  Vector second_;
};

// Between two turns an ellipse crosses another once or not at all. Where it turns within the tolerance of the other, it
// touches it there, or it lies on it for a while and crosses it somewhere in between.
void FindCrossings(const Ellipse& a, const Ellipse& b, KoCALCrossPoint* crossings, int* count) {
  const auto size = [](const Ellipse& ellipse) { return std::max(ellipse.first, ellipse.second); };
  if (Distance(a.centre, b.centre) > size(a) + size(b) + tolerances.length) return;
  const bool aIsLarger = size(a) >= size(b);
  const Distorted smaller(aIsLarger ? a : b, aIsLarger ? b : a);

  constexpr double kRounding = 1e-9;
  const double near = std::max(tolerances.length, kRounding);
  struct Turn {
    double parameter;
    double aside;
  };
  std::vector<Turn> turns;
  for (const double parameter : smaller.Turns()) turns.push_back({parameter, smaller.Aside(parameter)});
  const auto isOff = [&](const Turn& turn) { return std::fabs(turn.aside) > near; };
  const auto first = std::ranges::find_if(turns, isOff);
  if (first == turns.end()) return;  // they are the same
  std::ranges::rotate(turns, first);
  turns.push_back(turns.front());

  Turn last = turns.front();
  const Turn* touch = nullptr;
  for (const Turn& turn : std::span(turns).subspan(1)) {
    const bool outside = last.aside > 0;
    if (!isOff(turn)) {
      if (touch == nullptr || (turn.aside < touch->aside) == outside) touch = &turn;
      continue;
    }
    if (outside != (turn.aside > 0)) {
      const double end = turn.parameter > last.parameter ? turn.parameter : turn.parameter + kFullTurn;
      const double parameter =
          HoldsUpTo(last.parameter, end, [&](double p) { return (smaller.Aside(p) > 0) == outside; });
      crossings[(*count)++] = {smaller.Point(parameter), 0};
    } else if (touch != nullptr) {
      crossings[(*count)++] = {smaller.Point(touch->parameter), 0};
    }
    last = turn;
    touch = nullptr;
  }
}

int Cross(const char* routine, const Arc& a, const Arc& b, KoCALCrossPoint* crossings, int* count) {
  const std::span all(crossings, kMostCrossings);
  Clear(all, count);
  if (!IsReady(routine, kNotReady)) return -1;
  if (a.ellipse.IsTooShort() || b.ellipse.IsTooShort()) {
    return Fail(routine, 101, "線分の長さがＥＰＳ以下である！"_sj, -1);
  }
  if (!a.ellipse.IsFlat() && !b.ellipse.IsFlat()) FindCrossings(a.ellipse, b.ellipse, crossings, count);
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
