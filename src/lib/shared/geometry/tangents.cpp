/*
 * Finds lines and circles that touch given curves. Tangents from a point are solved on the unit
 * circle an ellipse becomes when scaled by its half axes; two circles have a direct formula for
 * their common tangent, while other pairs are searched by direction for the zeros of a difference
 * of reaches. Circles of a given radius have their centres where offset elements cross. Circles
 * through a point come from two linear conditions and a quadratic one. Without a solution the
 * result is 0, nullopt or an empty list.
 */
#include "lib/shared/geometry/tangents.h"

#include "lib/curves/element_figure.h"
#include "lib/shared/geometry/offsets.h"

using namespace geometry;

namespace {

Ellipse WholeOf(const PX_ELEMENT& curve) { return CurveOf(curve).Whole(); }
bool IsCircular(const PX_ELEMENT& element) { return element.type == PX_TYPE_CIRCLE || element.type == PX_TYPE_ARC; }

}  // namespace

// ---- from a point ----

int TangentsFromPoint(DPOINT from, const PX_ELEMENT& curve, DPOINT touches[2]) {
  const Ellipse ellipse = WholeOf(curve);
  if (ellipse.IsTooShort() || ellipse.IsFlat()) return 0;
  const Vector inward = ellipse.Inward(from);
  // Written with a negation so that a NaN distance is refused too. Past this check the scaled
  // point lies outside the unit circle, which keeps 1 / Length(out) below 1 for the arc cosine.
  if (!(ellipse.Aside(inward) > tolerances.length)) return 0;
  const Vector out{inward.x / ellipse.first, inward.y / ellipse.second};  // the ellipse is the unit circle
  // The radius to a touching point and the line to the outside point enclose this angle: at scaled
  // distance 2 it is acos(1/2) = 60°, so the touches lie 60° to either side of the point's own
  // direction.
  const double half = std::acos(1 / Length(out));
  const double middle = std::atan2(out.y, out.x);
  for (int i = 0; i < 2; ++i) {
    const Vector touch = Direction(i == 0 ? middle + half : middle - half);
    touches[i] = ellipse.Outward({ellipse.first * touch.x, ellipse.second * touch.y});
  }
  return 2;
}

std::optional<DPOINT> TangentFromPoint(DPOINT from, const PX_ELEMENT& curve, DPOINT pick) {
  DPOINT touches[2];
  if (TangentsFromPoint(from, curve, touches) == 0) return std::nullopt;
  // If both are equally near, the first one is taken.
  return Distance(touches[1], pick) < Distance(touches[0], pick) ? touches[1] : touches[0];
}

// ---- of two curves ----

namespace {

std::optional<PX_LINE> TangentOfCircles(const Ellipse& a, DPOINT pick1, const Ellipse& b, DPOINT pick2) {
  const Line centres(a.centre, b.centre);
  // A circle inside the other, or touching it from inside, has no tangent that could be used here.
  if (!(centres.length > std::fabs(a.first - b.first) + tolerances.length)) return std::nullopt;
  const double side1 = centres.Aside(pick1);
  const double side2 = centres.Aside(pick2);
  // Circles that overlap have no tangent between them, so picks on different sides then still give
  // an outer one, on the side of the first pick.
  const bool crossesOver = side1 * side2 < 0 && centres.length >= a.first + b.first;
  // A first pick exactly on the line of centres leaves the choice to the second; if both lie on
  // it, the left side is taken.
  const bool isLeft = side1 != 0 ? side1 > 0 : side2 >= 0;
  // A negative radius puts the second touching point on the opposite side of its centre, so one
  // formula serves both kinds of tangent. With radii 3 and 1 and centres 8 apart, the outer
  // tangent has its radii turned by acos(2/8) ≈ 75.5°, the crossing one by acos(4/8) = 60°.
  const double second = crossesOver ? -b.first : b.first;
  const double turn = std::acos(std::clamp((a.first - second) / centres.length, -1.0, 1.0));
  const Vector out = Turned(centres.direction, isLeft ? turn : -turn);
  return PX_LINE{Moved(a.centre, out * a.first), Moved(b.centre, out * second)};
}

// How far an ellipse reaches from its centre in a direction, and where.
double Reach(const Ellipse& ellipse, Vector direction) {
  // With half axes 4 and 3 and the direction (0.6, 0.8) along them, the reach is the length of
  // (2.4, 2.4), about 3.39.
  const Vector inward = ellipse.Inward(direction);
  return Length({ellipse.first * inward.x, ellipse.second * inward.y});
}
// The tangent at the point returned is at right angles to the direction. The reach is a divisor
// here, which is why CommonTangent turns away short and flat ellipses first.
DPOINT Farthest(const Ellipse& ellipse, Vector direction) {
  const Vector inward = ellipse.Inward(direction);
  const double reach = Reach(ellipse, direction);
  return ellipse.Outward(
      {ellipse.first * ellipse.first * inward.x / reach, ellipse.second * ellipse.second * inward.y / reach});
}

// The angles at which a periodic function is 0, also where it hardly gets there.
template <class Function>
std::vector<double> Zeros(Function f) {
  constexpr int kSteps = 360;
  constexpr int kHalvings = 60;
  constexpr double kStep = kFullTurn / kSteps;
  std::vector<double> angles{0};
  for (int i = 1; i <= kSteps; ++i) {
    const double angle = i * kStep;
    const double here = f(angle);
    const double sign = here > 0 ? 1 : -1;
    // A sample nearer to 0 than both neighbours may hide two zeros between samples. The lowest
    // point of the dip is searched by thirds and added as a sample of its own, so that a sign
    // change shows on either side of it.
    if (f(angle - kStep) * sign > here * sign && f(angle + kStep) * sign > here * sign) {
      double from = angle - kStep;
      double to = angle + kStep;
      for (int n = 0; n < kHalvings; ++n) {
        const double third = (to - from) / 3;
        const bool isBeyond = f(from + third) * sign > f(to - third) * sign;
        (isBeyond ? from : to) += isBeyond ? third : -third;
      }
      angles.push_back(from);
    }
    angles.push_back(angle);
  }
  // A dip's lowest point can lie before or after the sample that revealed it, so the angles are
  // not yet in order.
  std::ranges::sort(angles);
  std::vector<double> zeros;
  for (std::size_t i = 0; i + 1 < angles.size(); ++i) {
    double from = angles[i];
    double to = angles[i + 1];
    const bool isPositive = f(from) > 0;
    // Only a change of sign counts, and exactly 0 counts as not positive. Halving then keeps the
    // sign of f(from) unchanged, so the zero stays between the two ends.
    if ((f(to) > 0) == isPositive) continue;
    for (int n = 0; n < kHalvings; ++n) {
      const double middle = (from + to) / 2;
      ((f(middle) > 0) == isPositive ? from : to) = middle;
    }
    zeros.push_back(from);
  }
  return zeros;
}

}  // namespace

std::optional<PX_LINE> CommonTangent(const PX_ELEMENT& curve1, DPOINT pick1, const PX_ELEMENT& curve2, DPOINT pick2) {
  const Ellipse a = WholeOf(curve1);
  const Ellipse b = WholeOf(curve2);
  if (a.IsTooShort() || a.IsFlat() || b.IsTooShort() || b.IsFlat()) return std::nullopt;
  const auto hasLength = [](const PX_LINE& line) { return !Line(line.start, line.end).IsTooShort(); };
  if (IsCircular(curve1) && IsCircular(curve2)) {
    const std::optional<PX_LINE> tangent = TangentOfCircles(a, pick1, b, pick2);
    // Circles that touch from outside give the same point twice for the crossing tangent; such a
    // line has no direction and is dropped.
    return tangent && hasLength(*tangent) ? tangent : std::nullopt;
  }
  // Both curves reach equally far across it, on the same side of it or on either side.
  std::optional<PX_LINE> best;
  const auto distance = [&](const PX_LINE& line) { return Distance(line.start, pick1) + Distance(line.end, pick2); };
  const Vector apart = From(a.centre, b.centre);
  // With side 1 both curves lie on the same side of the tangent, with -1 it runs between them.
  // Each zero is a direction across the tangent, from which Farthest gives the touching point on
  // either curve.
  for (const double side : {1.0, -1.0}) {
    const auto difference = [&](double angle) {
      const Vector across = Direction(angle);
      return Dot(across, apart) + side * Reach(b, across) - Reach(a, across);
    };
    for (const double angle : Zeros(difference)) {
      const Vector across = Direction(angle);
      const PX_LINE tangent{Farthest(a, across), Farthest(b, across * side)};
      if (hasLength(tangent) && (!best || distance(tangent) < distance(*best))) best = tangent;
    }
  }
  return best;
}

// ---- circles of a given radius ----

namespace {

PX_ELEMENT CircleAt(DPOINT centre, double radius) {
  PX_ELEMENT circle{};
  circle.type = PX_TYPE_CIRCLE;
  circle.circle = {centre, radius, {}};
  return circle;
}

// Where the centres of all circles of this radius lie that touch an element.
std::vector<ElementFigure> CentresBeside(const PX_ELEMENT& element, double radius) {
  std::vector<ElementFigure> centres;
  for (const OffsetSide side : {OffsetSide::kInner, OffsetSide::kOuter}) {
    if (element.type == PX_TYPE_LINE) {
      centres.emplace_back(*OffsetElement(element, side, radius));
    } else {
      const PX_CIRCLE& circle = element.circle;
      // Around a circle of radius 5, circles of radius 2 have their centres at distance 7 outside
      // or 3 inside. For radius 8 it is 13 or, with the wanted circle around the given one, again
      // 3.
      const double distance = side == OffsetSide::kOuter ? circle.radius + radius : std::fabs(circle.radius - radius);
      centres.emplace_back(CircleAt(circle.centre, distance));
    }
  }
  return centres;
}

std::vector<PX_CIRCLE> CirclesAtCrossings(std::span<const ElementFigure> first, std::span<const ElementFigure> second,
                                          double radius) {
  std::vector<PX_CIRCLE> circles;
  for (const ElementFigure& a : first) {
    for (const ElementFigure& b : second) {
      DPOINT centres[4];
      const int count = a.IsUsable() && b.IsUsable() ? CrossWhole(a, b, centres) : 0;
      for (int i = 0; i < count; ++i) circles.push_back({centres[i], radius, {}});
    }
  }
  return circles;
}

}  // namespace

std::vector<PX_CIRCLE> CirclesTouching(const PX_ELEMENT& first, const PX_ELEMENT& second, double radius) {
  if (first.type == PX_TYPE_LINE && second.type == PX_TYPE_LINE) {
    const Line line(first.line.start, first.line.end);
    const Line other(second.line.start, second.line.end);
    constexpr double kParallel = 1e-9;
    if (std::fabs(Cross(line.direction, other.direction)) <= kParallel) {  // anywhere between: beside their ends
      const Vector half = Left(line.direction) * (line.Aside(other.start) / 2);
      if (std::fabs(Length(half) - radius) > tolerances.length) return {};
      return {{Moved(first.line.start, half), radius, {}},
              {Moved(first.line.end, half), radius, {}},
              {Moved(second.line.start, half * -1), radius, {}},
              {Moved(second.line.end, half * -1), radius, {}}};
    }
  }
  return CirclesAtCrossings(CentresBeside(first, radius), CentresBeside(second, radius), radius);
}

std::vector<PX_CIRCLE> CirclesTouching(const PX_ELEMENT& element, DPOINT through, double radius) {
  // A circle passes through a point exactly when its centre lies at the radius from it, so the
  // point contributes a circle of centres.
  const ElementFigure around(CircleAt(through, radius));
  return CirclesAtCrossings(CentresBeside(element, radius), {&around, 1}, radius);
}

// ---- circles through a point ----
// Seen from the point, a circle is a triple of its centre's x and y and its radius, with x² + y² = r². Whatever else it
// touches gives a linear condition, once this one is taken away.

namespace {

struct Triple {
  double x, y, r;
};
Triple operator+(Triple a, Triple b) { return {a.x + b.x, a.y + b.y, a.r + b.r}; }
Triple operator*(Triple a, double factor) { return {a.x * factor, a.y * factor, a.r * factor}; }
Triple Across(Triple a, Triple b) { return {a.y * b.r - a.r * b.y, a.r * b.x - a.x * b.r, a.x * b.y - a.y * b.x}; }
double Square(Triple a) { return a.x * a.x + a.y * a.y + a.r * a.r; }
double Off(Triple a, Triple b) { return a.x * b.x + a.y * b.y - a.r * b.r; }  // of a circle by itself: 0

struct Condition {  // the circle's product with the factors is the value
  Triple factors;
  double value;

  // Bringing the factors to length 1 lets AddCircles judge by a fixed bound whether two conditions
  // are parallel. Factors that are all 0 stay so, which happens when both points of ThroughPoint
  // are equal; AddCircles then finds nothing.
  Condition(Triple factors, double value) : factors(factors), value(value) {
    const double length = std::sqrt(Square(factors));
    if (length > 0) *this = Condition(factors, value, 1 / length);
  }

 private:
  Condition(Triple factors, double value, double scale) : factors(factors * scale), value(value * scale) {}
};

Condition ThroughPoint(DPOINT origin, DPOINT p) {
  const Vector out = From(origin, p);
  // The centre is as far from p as from the origin. For p at (4,0) this says 4x = 8, so the centre
  // has x = 2.
  return {{out.x, out.y, 0}, Dot(out, out) / 2};
}

// On either side of a line, around a circle or beside it.
std::array<Condition, 2> Touching(DPOINT origin, const PX_ELEMENT& element) {
  const auto condition = [&](double side) -> Condition {
    if (element.type == PX_TYPE_LINE) {
      const Line line(element.line.start, element.line.end);
      const Vector left = Left(line.direction);
      // The centre's signed distance from the line must be side times the radius.
      return {{left.x, left.y, -side}, -line.Aside(origin)};
    }
    const PX_CIRCLE& circle = element.circle;
    const Vector out = From(origin, circle.centre);
    const double distance = Length(out);
    // Side 1 stands for a distance between centres equal to the sum of the radii, side -1 for
    // their difference. The product is distance² - radius² without the loss of digits when both
    // are nearly equal: for 5 and 3 it is 2 * 8 / 2 = 8.
    return {{out.x, out.y, side * circle.radius}, (distance - circle.radius) * (distance + circle.radius) / 2};
  };
  return {condition(1), condition(-1)};
}

void AddCircles(DPOINT origin, const Condition& a, const Condition& b, std::vector<PX_CIRCLE>& circles) {
  constexpr double kRounding = 1e-12;
  Triple along = Across(a.factors, b.factors);
  const double size = Square(along);
  if (!(size > kRounding * kRounding)) return;
  // Each condition is a plane in the space of triples and the two meet in a line. This is its
  // point nearest to the origin, from which t runs along the line.
  const Triple base = (Across(b.factors, along) * a.value + Across(along, a.factors) * b.value) * (1 / size);
  along = along * (1 / std::sqrt(size));
  // base + t * along is a circle where t² * square + 2 * t * half + rest = 0.
  const double square = Off(along, along);
  const double half = Off(base, along);
  const double rest = Off(base, base);
  double under = half * half - square * rest;
  const double scale = Square(base) * kRounding;
  if (under < -scale) return;
  // Rounding can push a double solution slightly below 0; within this margin it counts as 0 and
  // yields one circle.
  if (under < scale) under = 0;
  const auto add = [&](double t) {
    const Triple circle = base + along * t;
    // A negative radius describes the same circle with the sides of its conditions swapped. The
    // callers try both sides, so the circle turns up there with a positive radius.
    if (circle.r > tolerances.length) circles.push_back({Moved(origin, {circle.x, circle.y}), circle.r, {}});
  };
  // Adding the root with the sign of half avoids subtracting nearly equal numbers. The second
  // solution follows from the product of both, rest / square: for t² - 5t + 4, half is -2.5, sum
  // is 4, and the solutions are 4 / 1 and 4 / 4.
  const double sum = -half - std::copysign(std::sqrt(under), half);
  const bool isLinear = std::fabs(square) <= kRounding;
  if (!isLinear) add(sum / square);
  // A double solution is not added again. Where square vanishes, this is the only solution there
  // is.
  if ((under > 0 || isLinear) && sum != 0) add(rest / sum);
}

}  // namespace

std::vector<PX_CIRCLE> CirclesTouching(const PX_ELEMENT& first, const PX_ELEMENT& second, DPOINT through) {
  std::vector<PX_CIRCLE> circles;
  for (const Condition& a : Touching(through, first)) {
    for (const Condition& b : Touching(through, second)) AddCircles(through, a, b, circles);
  }
  return circles;
}

std::vector<PX_CIRCLE> CirclesTouching(const PX_ELEMENT& element, DPOINT through1, DPOINT through2) {
  std::vector<PX_CIRCLE> circles;
  for (const Condition& a : Touching(through1, element)) {
    AddCircles(through1, a, ThroughPoint(through1, through2), circles);
  }
  return circles;
}
