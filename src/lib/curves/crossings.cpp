// Where whole lines, circles and ellipses meet, and the point of a curve nearest to another.
#include <algorithm>
#include <span>
#include <vector>

#include "lib/curves/curves.h"

namespace geometry {

// ---- a line and an ellipse ----

int Intersect(const Line& line, const Ellipse& ellipse, double along[2]) {
  const Vector direction = ellipse.Inward(line.direction);
  const Vector start = ellipse.Inward(line.start);
  const Vector across = Left(direction);
  // Parallel lines touch the ellipse at this distance from its centre.
  const double reach = Length({ellipse.first * across.x, ellipse.second * across.y});
  const double distance = Dot(across, start);
  if (!(std::fabs(distance) <= reach + tolerances.length)) return 0;
  // The middles of all parallel chords lie on one line through the centre.
  const Vector middle = Vector{ellipse.first * ellipse.first * across.x, ellipse.second * ellipse.second * across.y} *
                        (distance / (reach * reach));
  along[0] = Dot(direction, middle + start * -1);
  if (std::fabs(distance) > reach - tolerances.length) return 1;

  double half = ellipse.first * ellipse.second / (reach * reach) * std::sqrt((reach - distance) * (reach + distance));
  const bool upright = std::fabs(direction.x) * line.length < tolerances.length;
  if ((upright ? direction.y : direction.x) < 0) half = -half;
  along[1] = along[0] - half;
  along[0] += half;
  return 2;
}

// ---- two circles ----

int IntersectCircles(DPOINT centre1, double radius1, DPOINT centre2, double radius2, DPOINT points[2]) {
  const Line line(centre1, centre2);
  const double tolerance = tolerances.length;
  const double distance = line.length;
  const double difference = radius1 - radius2;
  if (line.IsTooShort() || distance + tolerance < std::fabs(difference) || distance - tolerance > radius1 + radius2) {
    return 0;
  }
  // Where they touch, the point lies midway between both circles, so that it is as good as on each.
  const auto touch = [&](double along) {
    points[0] = line.At(along);
    return 1;
  };
  if (std::fabs(radius1 + radius2 - distance) <= tolerance) return touch((radius1 + distance - radius2) / 2);
  if (std::fabs(std::fabs(difference) - distance) <= tolerance) {
    return touch(difference > 0 ? (radius1 + distance + radius2) / 2 : (distance - radius2 - radius1) / 2);
  }
  const double along = (difference * (radius1 + radius2) / distance + distance) / 2;
  const double half = std::sqrt(std::max(0.0, (radius1 - along) * (radius1 + along)));
  const DPOINT foot = line.At(along);
  points[0] = Moved(foot, Left(line.direction) * -half);
  points[1] = Moved(foot, Left(line.direction) * half);
  return 2;
}

// ---- two ellipses ----

namespace {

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

}  // namespace

// Between two turns an ellipse crosses another once or not at all. Where it turns within the tolerance of the other, it
// touches it there, or it lies on it for a while and crosses it somewhere in between.
int Intersect(const Ellipse& a, const Ellipse& b, DPOINT points[4]) {
  const auto size = [](const Ellipse& ellipse) { return std::max(ellipse.first, ellipse.second); };
  if (Distance(a.centre, b.centre) > size(a) + size(b) + tolerances.length) return 0;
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
  if (first == turns.end()) return 0;  // they are the same
  std::ranges::rotate(turns, first);
  turns.push_back(turns.front());

  int count = 0;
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
      points[count++] = smaller.Point(parameter);
    } else if (touch != nullptr) {
      points[count++] = smaller.Point(touch->parameter);
    }
    last = turn;
    touch = nullptr;
  }
  return count;
}

// ---- a point and an ellipse ----

int FindFeet(const Ellipse& ellipse, DPOINT p, DPOINT feet[4]) {
  if (ellipse.first == ellipse.second) {
    const Line out(ellipse.centre, p);
    const Vector radius = (out.length > 0 ? out.direction : ellipse.axis) * ellipse.first;
    feet[0] = Moved(ellipse.centre, radius);
    feet[1] = Moved(ellipse.centre, radius * -1);
    return 2;
  }
  const Ellipse around(p, 1);
  const Distorted seen(around, ellipse);
  int count = 0;
  for (const double turn : seen.Turns()) feet[count++] = seen.Point(turn);
  return count;
}

}  // namespace geometry
