/*
 * Checks the KoCAL routines for circles, arcs and fillets with small figures worked out by hand
 * and with many generated ones, near the origin and 1e6 away from it. The routines return 1 or 0
 * and write their results through pointers; after a 0, KoCALLastError tells the reason. Arcs run
 * anticlockwise from start to end, across angle 0 where the start is the larger.
 */
#include "figures.h"

namespace {

struct CirclesAndArcs : WithTolerances {};

}  // namespace

TEST_F(CirclesAndArcs, WhereAPointLiesOnAnArc) {
  struct Case {
    double start, end;
    DPOINT p;
    int position;
  };
  // The position is 0 off the circle, 1 on the arc, 2 at its start, 3 at its end and 4 on the
  // circle but outside the arc. A full turn has no ends, so (10, 0) gives 1 there, and equal
  // angles count as a full turn too.
  for (const Case& c : {Case{0, kPi, {0, 10}, 1},
                        {0, kPi, {0, -10}, 4},
                        {0, kPi, {10, 0}, 2},
                        {0, kPi, {-10, 0}, 3},
                        {0, kPi, {0, 9}, 0},
                        {0, 2 * kPi, {10, 0}, 1},
                        {1.5 * kPi, kPi / 2, {10, 0}, 1},
                        {1, 1, {-10, 0}, 1}}) {
    int position = 0;
    EXPECT_EQ(KoCALChkCircle({0, 0}, 10, c.start, c.end, c.p, &position), 1);
    EXPECT_EQ(position, c.position) << c.start << ' ' << c.end << ' ' << c.p.x << ' ' << c.p.y;
  }
}

TEST_F(CirclesAndArcs, ArcEndsNeedAnglesOfOneTurn) {
  struct Case {
    double start, end;
    int result;
  };
  // Angles may overstep 0 and a full turn by less than 1e-4, and an arc must be longer than that:
  // 1 to 1.00005 is refused. A start of 2 and an end of 1 is a valid arc across 0.
  for (const Case& c : {Case{-0.5e-4, 2 * kPi + 0.5e-4, 1}, {-2e-4, 1, 0}, {1, 1.00005, 0}, {2, 1, 1}}) {
    double start[2];
    double end[2];
    EXPECT_EQ(KoCAL2PAR({0, 0}, 10, c.start, c.end, start, end), c.result) << c.start << ' ' << c.end;
  }
}

TEST_F(CirclesAndArcs, ACircleGoesThroughItsThreePoints) {
  double centre[2];
  double radius = 0;
  EXPECT_EQ(KoCAL2CTP({0, 0}, {1, 1}, {2, 0}, centre, &radius), 1);
  EXPECT_DOUBLE_EQ(centre[0], 1);
  EXPECT_DOUBLE_EQ(centre[1], 0);
  EXPECT_DOUBLE_EQ(radius, 1);
  EXPECT_EQ(KoCAL2CTP({0, 0}, {1, 1}, {2, 2}, centre, &radius), 0);
  EXPECT_EQ(KoCALLastError().code, 105);
  // A failed call clears the radius of 1 left by the call before.
  EXPECT_EQ(radius, 0);
  // The arc rises 1 over a chord of 100, so its radius is (2500 + 1) / 2 = 1250.5. Doubles near
  // the square of 1e6 lie about 1e-4 apart, so a formula that squared the plain coordinates could
  // not come within 1e-8.
  const DPOINT points[] = {{1e6, 1e6}, {1e6 + 50, 1e6 + 1}, {1e6 + 100, 1e6}};  // a flat arc, far out
  EXPECT_EQ(KoCAL2CTP(points[0], points[1], points[2], centre, &radius), 1);
  for (const DPOINT& p : points) EXPECT_NEAR(std::hypot(p.x - centre[0], p.y - centre[1]), radius, 1e-8);
}

TEST_F(CirclesAndArcs, ACentreOfGivenRadiusLiesOnTheSideOfThePoint) {
  struct Case {
    double radius;
    DPOINT side;
    int result;
    double y;
  };
  // Half the distance between the points is 4, so radius 5 puts the centre at 3 or -3, as 25 - 16
  // = 9. A side point in line with both takes the upper one, and 3.9 cannot reach.
  for (const Case& c :
       {Case{5, {0, 9}, 1, 3}, {5, {0, -9}, 1, -3}, {5, {9, 0}, 1, 3}, {4, {0, 9}, 1, 0}, {3.9, {0, 9}, 0, 0}}) {
    double centre[2];
    EXPECT_EQ(KoCAL2CTR({-4, 0}, {4, 0}, c.radius, c.side, centre), c.result) << c.radius;
    EXPECT_NEAR(centre[1], c.y, 1e-12) << c.radius << ' ' << c.side.y;
  }
}

TEST_F(CirclesAndArcs, AnArcThroughThreePointsRunsFromEndToEnd) {
  for (const double far : {0.0, 1e6}) {
    Pairs some{.origin = {far, far, 0}};
    for (int i = 0; i < 1000; ++i) {
      const DPOINT points[] = {some.Near(some.origin, 100), some.Near(some.origin, 100), some.Near(some.origin, 100)};
      double centre[2];
      double radius = 0;
      double start = 0;
      double end = 0;
      ASSERT_EQ(KoCAL2ATP(points[0], points[1], points[2], centre, &radius, &start, &end), 1);
      // The points are checked against a computed circle, which needs a looser length tolerance
      // than making the arc; the old one must be back before the next round.
      Use(1e-5, 1e-4);
      int positions[3];
      for (int k = 0; k < 3; ++k) {
        KoCALChkCircle({centre[0], centre[1]}, radius, start, end, points[k], &positions[k]);
      }
      // Which of the first two points is the start depends on the side of the third, because the
      // arc must run anticlockwise.
      EXPECT_EQ(positions[0] + positions[1], 2 + 3) << i;
      EXPECT_EQ(positions[2], 1) << i;
      Use(1e-6, 1e-4);
    }
  }
  double centre[2];
  double radius = 0;
  double start = 0;
  double end = 0;
  EXPECT_EQ(KoCAL2ATP({1, 0}, {-1, 0}, {0, -1}, centre, &radius, &start, &end), 1);
  EXPECT_DOUBLE_EQ(start, kPi);
  EXPECT_EQ(end, 0);
  EXPECT_EQ(KoCAL2ATP({1, 0}, {-1, 0}, {0, 0}, centre, &radius, &start, &end), 0);
  EXPECT_EQ(KoCALLastError().code, 101);
}

TEST_F(CirclesAndArcs, OfFourArcsOfARadiusTheOneNearThePointIsTaken) {
  struct Case {
    double radius;
    DPOINT near;
    int result;
    DPOINT centre;
    bool fromFirst;
  };
  // Radius 5 allows centres at 3 and -3, whose arcs have their middles at 8 and -2, and at 2 and
  // -8. The middle nearest the given point decides: -2 takes the lower arc about 3. That arc
  // starts at the first point, since anticlockwise from the left leads below.
  for (const Case& c : {Case{5, {0, 9}, 1, {0, 3}, false},
                        {5, {0, 2}, 1, {0, -3}, false},
                        {5, {0, -2}, 1, {0, 3}, true},
                        {5, {0, -9}, 1, {0, -3}, true},
                        {4 - 5e-7, {0, -9}, 1, {0, 0}, true},
                        {3.9, {0, -9}, 0, {0, 0}, true},
                        {1e6, {0, 0}, 0, {0, 0}, true}}) {  // next to no arc
    SCOPED_TRACE(testing::Message() << c.radius << ' ' << c.near.y);
    double centre[2];
    double start = 0;
    double end = 0;
    ASSERT_EQ(KoCAL2ATR({-4, 0}, {4, 0}, c.radius, c.near, centre, &start, &end), c.result);
    EXPECT_NEAR(centre[1], c.centre.y, 1e-12);
    if (c.result == 0) continue;
    EXPECT_EQ(std::cos(start) < 0, c.fromFirst);
    double middle[2];
    // A radius short of 4 by less than the tolerance counts as a half circle, so the larger value
    // is used here.
    ASSERT_EQ(KoCAL2MAR({centre[0], centre[1]}, std::max(c.radius, 4.0), start, end, middle), 1);
    EXPECT_NEAR(middle[1], c.centre.y + std::copysign(std::max(c.radius, 4.0), c.fromFirst ? -1 : 1), 1e-6);
  }
}

TEST_F(CirclesAndArcs, TheMiddleOfAnArc) {
  struct Case {
    double start, end;
    DPOINT middle;
  };
  // From 1.5 pi to pi / 2 the arc crosses 0, so its middle is at angle 0; the plain mean of both
  // angles would give the opposite point.
  for (const Case& c : {Case{0, kPi, {0, 10}}, {1.5 * kPi, kPi / 2, {10, 0}}, {0, 2 * kPi, {-10, 0}}}) {
    double middle[2];
    EXPECT_EQ(KoCAL2MAR({0, 0}, 10, c.start, c.end, middle), 1);
    EXPECT_NEAR(middle[0], c.middle.x, 1e-12);
    EXPECT_NEAR(middle[1], c.middle.y, 1e-12);
  }
  double middle[2];
  EXPECT_EQ(KoCAL2MAR({0, 0}, 10, -1, 1, middle), 0);
  EXPECT_STREQ(KoCALLastError().routine, "KoCAL2MAR");
}

TEST_F(CirclesAndArcs, AFilletTouchesBothLinesInItsCorner) {
  for (const double far : {0.0, 1e6}) {
    Pairs some{.origin = {far, far, 0}};
    for (int i = 0; i < 4000; ++i) {
      const DPOINT corner = some.Near(some.origin, 1000);
      const double angle = some.Real(0, 2 * kPi);
      const double between = some.Real(0.01, kPi - 0.01) * (some.Toss() ? 1 : -1);
      const Figure a = LineFrom(corner, Out(corner, angle, 100));
      const Figure b = LineFrom(corner, Out(corner, angle + between, 100));
      const double radius = some.Real(0.1, 100);
      // The kinds go round the four quarters at the corner: 0 takes both lines forward, 1 turns b
      // back, 2 turns both back and 3 turns a back.
      const int kind = i % 4;
      KoCALFilletArc fillet;
      ASSERT_EQ(KoCAL2SLA(a.a, a.b, b.a, b.b, radius, kind, &fillet), 1);
      const DPOINT centre{fillet.centre[0], fillet.centre[1]};
      ASSERT_NEAR(std::fabs(DistanceFrom(a, centre)), radius, 1e-6) << i;
      ASSERT_NEAR(std::fabs(DistanceFrom(b, centre)), radius, 1e-6) << i;
      // The half lines that the corner takes.
      const double aSign = kind == 2 || kind == 3 ? -1 : 1;
      const double bSign = kind == 1 || kind == 2 ? -1 : 1;
      // The centre must lie on the same side of a as the half of b that is taken, and the other
      // way about.
      EXPECT_GT(DistanceFrom(a, centre) * DistanceFrom(a, Out(corner, angle + between, bSign)), 0) << i;
      EXPECT_GT(DistanceFrom(b, centre) * DistanceFrom(b, Out(corner, angle, aSign)), 0) << i;
      EXPECT_LT(KoCALNormalizeAngle(fillet.end - fillet.start), kPi) << i;
      for (const auto& [end, point] : {std::pair{fillet.start, fillet.startPoint}, {fillet.end, fillet.endPoint}}) {
        const DPOINT touch{point[0], point[1]};
        // Either line may hold the start of the arc, so the test asks only that one of the two
        // distances is nothing.
        EXPECT_NEAR(DistanceFrom(a, touch) * DistanceFrom(b, touch), 0, 1e-4) << i;
        EXPECT_NEAR(Out(centre, end, radius).x, touch.x, 2e-6) << i;
        EXPECT_NEAR(Out(centre, end, radius).y, touch.y, 2e-6) << i;
      }
    }
  }
  struct Case {
    DPOINT p4;
    double radius;
    int code;
  };
  // With the first line from (0, 0) to (5, 0), the second one lies along it, has no length, or is
  // sound but gets a radius of 0.
  for (const Case& c : {Case{{5, 0}, 1, 103}, {{0, 0}, 1, 102}, {{0, 5}, 0, 104}}) {
    KoCALFilletArc fillet;
    EXPECT_EQ(KoCAL2SLA({0, 0}, {5, 0}, {0, 0}, c.p4, c.radius, 0, &fillet), 0);
    EXPECT_EQ(KoCALLastError().code, c.code);
  }
}
