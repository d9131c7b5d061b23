/*
 * Checks tangents and touching circles on random figures whose answer is known beforehand, then on
 * small hand-made cases. The random tests work backwards: they choose the point of touch or the
 * circle first, build the other elements around it, and ask the library to find it again. The
 * fixture makes the random elements, while ExpectTouches, Holds and Gap judge the results by
 * distance and direction.
 */
#include "lib/shared/geometry/tangents.h"

#include <random>

#include "element.h"
#include "lib/curves/element_figure.h"
#include "tolerances.h"

using namespace geometry;

namespace {

struct Tangents : WithTolerances {
  // A fixed seed gives the same figures in each run, so a failure can be repeated by its index.
  std::mt19937 random{9};
  // Far from zero, coordinates have fewer digits left for small distances, which makes the tests
  // stricter about rounding.
  DPOINT origin{1e5, -1e5};

  double Real(double from, double to) { return std::uniform_real_distribution(from, to)(random); }
  DPOINT Point() { return {origin.x + Real(0, 100), origin.y + Real(0, 100)}; }
  PX_ELEMENT Curve() {
    return random() % 2 == 0 ? CircleElement(Point(), Real(1, 50)) : EllipseElement(Point(), Point(), Real(0.2, 3));
  }

  // Something that touches a circle.
  PX_ELEMENT Beside(DPOINT centre, double radius) {
    const Vector out = Direction(Real(0, kFullTurn));
    const DPOINT touch = Moved(centre, out * radius);
    // The line runs square to the radius through the point of touch, from 1 to 50 on one side to
    // 30 on the other.
    if (random() % 2 == 0) return LineElement(Moved(touch, Left(out) * Real(1, 50)), Moved(touch, Left(out) * -30));
    const double other = Real(1, 80);
    // Outwards, the centres lie radius + other apart and the circles touch from outside; inwards
    // they lie |radius - other| apart and one touches the other from within.
    return CircleElement(Moved(touch, out * (random() % 2 == 0 ? other : -other)), other);
  }
};

void ExpectTouches(const PX_LINE& line, DPOINT at, const PX_ELEMENT& curve) {
  const ElementFigure figure(curve);
  EXPECT_LT(Distance(figure.NearestTo(at), at), 1e-6);
  const Vector along = figure.TangentAt(figure.PlaceOf(at));
  EXPECT_NEAR(Cross(along, Line(line.start, line.end).direction), 0, 1e-5);
}

bool Holds(std::span<const PX_CIRCLE> circles, DPOINT centre, double radius) {
  return std::ranges::any_of(circles, [&](const PX_CIRCLE& circle) {
    return Distance(circle.centre, centre) < 1e-4 && std::fabs(circle.radius - radius) < 1e-4;
  });
}

double Gap(const PX_CIRCLE& circle, const PX_ELEMENT& element) {  // 0 where they touch
  if (element.type == PX_TYPE_LINE) {
    return std::fabs(Line(element.line.start, element.line.end).Aside(circle.centre)) - circle.radius;
  }
  const double distance = Distance(circle.centre, element.circle.centre);
  // Two circles touch from outside when their centres are the sum of the radii apart, and from
  // within when they are the difference apart. The nearer of the two cases counts.
  return std::fmin(std::fabs(distance - circle.radius - element.circle.radius),
                   std::fabs(distance - std::fabs(circle.radius - element.circle.radius)));
}

}  // namespace

TEST_F(Tangents, FromAPointTouchTheCurveNearThePick) {
  for (int i = 0; i < 1000; ++i) {
    const PX_ELEMENT curve = Curve();
    const ElementFigure figure(curve);
    const double place = Real(0, 1);
    const DPOINT touch = figure.At(place);
    // This point lies on the tangent at touch, so touch is a known answer. Two tangents lead from
    // here to the curve, and the pick at touch selects this one.
    const DPOINT from = Moved(touch, figure.TangentAt(place) * Real(1, 50));
    const std::optional<DPOINT> found = TangentFromPoint(from, curve, touch);
    ASSERT_TRUE(found);
    ASSERT_LT(Distance(*found, touch), 1e-6);
    // From a point on the curve itself the tangent would have no length, so none is given.
    EXPECT_FALSE(TangentFromPoint(touch, curve, touch));
  }
}

TEST_F(Tangents, OfTwoCurvesTouchBoth) {
  int found = 0;
  for (int i = 0; i < 2000; ++i) {
    const PX_ELEMENT a = Curve();
    const PX_ELEMENT b = Curve();
    const std::optional<PX_LINE> tangent = CommonTangent(a, Point(), b, Point());
    // Random curves may lie one within the other and have no common tangent.
    if (!tangent) continue;
    ++found;
    ExpectTouches(*tangent, tangent->start, a);
    ExpectTouches(*tangent, tangent->end, b);
    if (a.type == PX_TYPE_CIRCLE && b.type == PX_TYPE_CIRCLE) continue;
    // Where an ellipse takes part, picking the ends just found must lead to the same tangent
    // again.
    const std::optional<PX_LINE> again = CommonTangent(a, tangent->start, b, tangent->end);
    ASSERT_TRUE(again);
    EXPECT_LT(Distance(again->start, tangent->start), 1e-6);
  }
  // Without this, the test would pass even if no tangent were ever found.
  EXPECT_GT(found, 1000);
}

TEST_F(Tangents, OfTwoCirclesGoByTheSidesOfThePicks) {
  const PX_ELEMENT left = CircleElement({0, 0}, 3);
  const PX_ELEMENT right = CircleElement({10, 0}, 3);
  struct Case {
    DPOINT pick1, pick2;
    double startY, endY;  // their signs
  };
  // Picks on the same side ask for an outer tangent, picks on opposite sides for one that crosses
  // between the circles.
  for (const Case& c : {Case{{0, 3}, {10, 3}, 1, 1},
                        {{0, -3}, {10, -3}, -1, -1},
                        {{0, 3}, {10, -3}, 1, -1},
                        {{0, -3}, {10, 3}, -1, 1}}) {
    const std::optional<PX_LINE> tangent = CommonTangent(left, c.pick1, right, c.pick2);
    ASSERT_TRUE(tangent);
    EXPECT_GT(tangent->start.y * c.startY, 0);
    EXPECT_GT(tangent->end.y * c.endY, 0);
  }
  const PX_ELEMENT overlapping = CircleElement({4, 0}, 3);
  // Centres 4 apart with radii of 3 overlap, so no tangent can cross between them; the outer one
  // at y = 3 comes instead, although the second pick is below.
  EXPECT_NEAR(CommonTangent(left, {0, 3}, overlapping, {4, -3})->end.y, 3, 1e-9);
  // The centres are 6 apart, the sum of the radii, so the crossing tangent shrinks to the point
  // (3, 0).
  EXPECT_FALSE(CommonTangent(left, {0, 3}, CircleElement({6, 0}, 3), {6, -3}));  // without length
  // The small circle lies wholly within the large one, as 1 + 1 < 3, and they share no tangent.
  EXPECT_FALSE(CommonTangent(left, {0, 3}, CircleElement({1, 0}, 1), {1, 1}));
}

TEST_F(Tangents, CirclesAreAllThatTouch) {
  for (int i = 0; i < 3000; ++i) {
    const DPOINT centre = Point();
    const double radius = Real(2, 40);
    const PX_ELEMENT a = Beside(centre, radius);
    const PX_ELEMENT b = Beside(centre, radius);
    const DPOINT p = Moved(centre, Direction(Real(0, kFullTurn)) * radius);
    const DPOINT q = Moved(centre, Direction(Real(0, kFullTurn)) * radius);
    // The chosen circle touches a and b and runs through p and q, so it answers all four
    // questions; the index in the messages tells which one failed.
    const std::vector<PX_CIRCLE> found[] = {CirclesTouching(a, b, radius), CirclesTouching(a, p, radius),
                                            CirclesTouching(a, b, p), CirclesTouching(a, p, q)};
    for (const std::vector<PX_CIRCLE>& circles : found) {
      EXPECT_TRUE(Holds(circles, centre, radius)) << &circles - found << " in " << i;
      for (const PX_CIRCLE& circle : circles) {
        // At such a radius the gap is a small difference of large numbers and can't be held to
        // 1e-4.
        if (circle.radius > 1e4) continue;
        EXPECT_NEAR(Gap(circle, a), 0, 1e-4) << &circles - found << " in " << i;
      }
    }
  }
}

TEST_F(Tangents, CirclesBetweenParallelLines) {
  const PX_ELEMENT lines[] = {LineElement({0, 0}, {10, 0}), LineElement({2, 6}, {9, 6})};
  // The lines are 6 apart, so a radius of 3 just fills the space between them, while the radius of
  // 2 below can't reach both.
  EXPECT_EQ(CirclesTouching(lines[0], lines[1], 3).size(), 4U);
  EXPECT_TRUE(CirclesTouching(lines[0], lines[1], 2).empty());
  // Halfway between the lines the centres are at (2, 3) and (8, 3), both 3 from the point. From
  // (5, 7), beyond the upper line, no circle can touch both.
  EXPECT_EQ(CirclesTouching(lines[0], lines[1], DPOINT{5, 3}).size(), 2U);
  EXPECT_TRUE(CirclesTouching(lines[0], lines[1], DPOINT{5, 7}).empty());
  const std::vector<PX_CIRCLE> atPoint = CirclesTouching(lines[0], DPOINT{5, 0}, 2.0);  // one on each side
  ASSERT_EQ(atPoint.size(), 2U);
  EXPECT_NEAR(atPoint[0].centre.y + atPoint[1].centre.y, 0, 1e-9);
  // A circle that touches a line stays on one side of it, so it can't pass through points on both.
  EXPECT_TRUE(CirclesTouching(lines[0], DPOINT{5, 1}, DPOINT{5, -1}).empty());
  // The circle must touch the line at (5, 0) itself, which leaves the centre (5, 1.25).
  EXPECT_EQ(CirclesTouching(lines[0], DPOINT{5, 0}, DPOINT{6, 2}).size(), 1U);
}
