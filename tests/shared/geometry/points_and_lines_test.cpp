/*
 * Tests the basic functions for points and straight lines: directions, distances, positions,
 * parallels, turning, mirroring, bisectors and arcs given by their ends. Most work on a line along
 * the x axis, so expected values can be read off. Refused calls return 0, and some of them are
 * also checked for the error code they leave in KoCALLastError.
 */
#include "tolerances.h"

namespace {

struct PointsAndLines : WithTolerances {};

}  // namespace

TEST_F(PointsAndLines, ADirectionNearAnAxisIsTheAxis) {
  struct Case {
    double tolerance;
    DPOINT to;
    double angle;
  };
  // The tolerance is a distance from the axis, not an angle. At 0.1, an end 0.05 aside snaps to pi
  // / 2, while at 1e-4 the end 5 aside over a length of 1e5 keeps its 5e-5.
  for (const Case& c : {Case{0.1, {0.05, 10}, kPi / 2},
                        {0.1, {-10, -0.05}, kPi},
                        {0.1, {1, -1}, 1.75 * kPi},
                        {1e-4, {7e-5, 7e-5}, kPi / 4},  // a short line keeps its direction,
                        {1e-4, {1e5, 5}, 5e-5}}) {      // and a long one its far end
    Use(1e-6, c.tolerance);
    for (const double far : {0.0, 1048576.0}) {
      double angle = 0;
      EXPECT_EQ(KoCAL2APP({far, far}, {far + c.to.x, far + c.to.y}, &angle), 1);
      // At 1048576 doubles lie about 2.3e-10 apart, which over a length near 1e-4 turns the
      // direction by more than 1e-9, so the short line gets a wider margin.
      EXPECT_NEAR(angle, c.angle, far == 0 || c.to.x > 1e-4 ? 1e-9 : 1e-5) << c.to.x << ' ' << c.to.y;
    }
  }
}

TEST_F(PointsAndLines, TheNearestPointOfALine) {
  struct Case {
    DPOINT p;
    // The result is 0 when the point lies on the line or its extension, otherwise 1. The flag is 1
    // when the foot falls beyond an end, which then is the nearest point: from (14, 3) to (10, 0)
    // it is 5.
    int result, flag;
    DPOINT nearest;
    double distance;
  };
  const DPOINT a{0, 0};
  const DPOINT b{10, 0};
  for (const Case& c : {Case{{4, 3}, 1, 0, {4, 0}, 3},
                        {{14, 3}, 1, 1, b, 5},
                        {{-4, -3}, 1, 1, a, 5},
                        {{4, 0}, 0, 0, {4, 0}, 0},
                        {{-4, 0}, 0, 1, a, 0},
                        {{-400, 0}, 0, 1, a, 0},
                        {{400, 0}, 0, 1, b, 0}}) {
    SCOPED_TRACE(testing::Message() << c.p.x << ' ' << c.p.y);
    double distances[2];
    DPOINT points[2];
    int flag = 0;
    EXPECT_EQ(KoCAL2DPL(c.p, a, b, distances, points, &flag), c.result);
    EXPECT_EQ(flag, c.flag);
    // The second slots hold the values for the line between its ends.
    EXPECT_EQ(points[1].x, c.nearest.x);
    EXPECT_EQ(points[1].y, c.nearest.y);
    EXPECT_EQ(distances[1], c.distance);
  }
}

TEST_F(PointsAndLines, WhereAPointLies) {
  struct Case {
    DPOINT p;
    // Side is 0 on the left, 1 on the right and 2 on the line. Position is 0 off the line, 1
    // between the ends, 2 at the start, 3 at the end and 4 on the extension.
    int side, position;
  };
  for (const Case& c : {Case{{5, 1}, 0, 0},
                        {{5, -1}, 1, 0},
                        {{5, 1e-7}, 2, 1},
                        {{0, 0}, 2, 2},
                        {{10, 0}, 2, 3},
                        {{11, 0}, 2, 4},
                        {{-1, 0}, 2, 4}}) {
    SCOPED_TRACE(testing::Message() << c.p.x << ' ' << c.p.y);
    int side = 0;
    int position = 0;
    EXPECT_EQ(KoCAL2JPL({0, 0}, {10, 0}, c.p, &side), 1);
    EXPECT_EQ(side, c.side);
    EXPECT_EQ(KoCALChkLine({0, 0}, {10, 0}, c.p, &position), 1);
    EXPECT_EQ(position, c.position);
  }
}

TEST_F(PointsAndLines, HowTwoLinesStandToEachOther) {
  struct Case {
    DPOINT c, d;
    // Relation is 10 where the second line stops short of the first, and 99 where both lie on one
    // straight line but apart. Crossing, overlapping and parallel lines give 0, so the result has
    // to be read with it.
    int result, relation;
    // Runs from the first direction to the second within one turn; the end at -1e-15 has to give
    // 0, not almost 2 * pi.
    double angle;
  };
  for (const Case& c : {Case{{5, -5}, {5, 5}, 1, 0, kPi / 2},
                        {{5, 5}, {5, -5}, 1, 0, 1.5 * kPi},
                        {{5, 1}, {5, 5}, 0, 10, kPi / 2},
                        {{11, 0}, {15, 0}, 0, 99, 0},
                        {{5, 0}, {15, 0}, 1, 0, 0},
                        {{-5, 0}, {15, 0}, 1, 0, 0},  // one covers the other
                        {{5, 0}, {15, -1e-15}, 1, 0, 0},
                        {{0, 1}, {10, 1}, 0, 0, 0}}) {
    SCOPED_TRACE(testing::Message() << c.c.x << ' ' << c.c.y);
    double angle = 0;
    int relation = 0;
    EXPECT_EQ(KoCAL2ALL({0, 0}, {10, 0}, c.c, c.d, &angle, &relation), c.result);
    EXPECT_EQ(relation, c.relation);
    EXPECT_DOUBLE_EQ(angle, c.angle);
  }
}

TEST_F(PointsAndLines, ALineTurnsToTheNearestStep) {
  struct Case {
    double angle, step, turned;
  };
  // A step of pi / 12 is about 0.262, so 0.14 is 0.53 steps and goes up, 0.12 is 0.46 and goes
  // down. 6.2 reaches step 24, a full turn, and comes back as 0. A step of 0 leaves the angle
  // alone.
  for (const Case& c : {Case{0.14, kPi / 12, kPi / 12}, {0.12, kPi / 12, 0}, {6.2, kPi / 12, 0}, {1, 0, 1}}) {
    DPOINT end{};
    double angle = 0;
    double length = 0;
    EXPECT_EQ(KoCALLineAngleStep({1, 1}, {1 + 10 * std::cos(c.angle), 1 + 10 * std::sin(c.angle)}, c.step, &end, &angle,
                                 &length),
              1);
    EXPECT_NEAR(angle, c.turned, 1e-12);
    // The new end is the foot of the old one on the turned direction, so the line shortens by the
    // cosine.
    const double shorter = 10 * std::cos(c.angle - c.turned);
    EXPECT_NEAR(length, shorter, 1e-12);
    EXPECT_NEAR(end.x, 1 + shorter * std::cos(c.turned), 1e-12);
    EXPECT_NEAR(end.y, 1 + shorter * std::sin(c.turned), 1e-12);
  }
}

TEST_F(PointsAndLines, AParallelLineLiesOnTheSideOfThePoint) {
  DPOINT line[2];
  EXPECT_EQ(KoCAL2OFL({0, 0}, {10, 0}, {3, 8}, 2, line), 1);
  EXPECT_EQ(line[1].y, 2);
  EXPECT_EQ(KoCAL2OFL({0, 0}, {10, 0}, {3, -8}, 2, line), 1);
  EXPECT_EQ(line[1].y, -2);
  // A point on the line itself picks no side, so the call is refused.
  EXPECT_EQ(KoCAL2OFL({0, 0}, {10, 0}, {3, 0}, 2, line), 0);
  EXPECT_EQ(KoCALLastError().code, 104);
  EXPECT_EQ(line[1].x, 0);
}

TEST_F(PointsAndLines, TurningAndMirroringBackGivesThePointsAgain) {
  std::vector<DPOINT> points(8192, DPOINT{1e6 + 3, 1e6 + 4, 0});
  // 8192 points are one too many and 0 too few. Input and output are the same array throughout, so
  // turning in place has to work.
  EXPECT_EQ(KoCAL2ROT(points.data(), 8192, {}, 1, points.data()), 0);
  EXPECT_EQ(KoCAL2ROT(points.data(), 0, {}, 1, points.data()), 0);
  const DPOINT centre{1e6, 1e6};
  const DPOINT axis{1e6 + 2, 1e6 + 1};
  EXPECT_EQ(KoCAL2ROT(points.data(), 8191, centre, kPi / 2, points.data()), 1);
  EXPECT_NEAR(points[8190].x, 1e6 - 4, 1e-9);
  EXPECT_EQ(KoCAL2ROT(points.data(), 8191, centre, -kPi / 2, points.data()), 1);
  // Needs the points turned back first. From the centre they are at (3, 4), and mirrored in the
  // direction (2, 1) they come to (5, 0).
  EXPECT_EQ(KoCAL2MIR(centre, axis, points.data(), 8191, points.data()), 1);
  EXPECT_NEAR(points[8190].x, 1e6 + 5, 1e-9);
  EXPECT_NEAR(points[8190].y, 1e6, 1e-9);
}

TEST_F(PointsAndLines, AnArcIsKnownByItsCentreAndEnds) {
  double radius = 0;
  double angles[2];
  // The radius comes from the first end; the second may miss it by 0.0009 but not by 0.0011.
  EXPECT_EQ(KoCAL2AAR({0, 0}, {10, 0}, {0, 10.0009}, &radius, angles), 1);
  EXPECT_EQ(radius, 10);
  EXPECT_DOUBLE_EQ(angles[1], kPi / 2);
  EXPECT_EQ(KoCAL2AAR({0, 0}, {10, 0}, {0, 10.0011}, &radius, angles), 0);
  EXPECT_EQ(KoCALLastError().code, 103);
  EXPECT_EQ(KoCAL2AAR({0, 0}, {10, 0}, {10, 0}, &radius, angles), 1);  // a full circle
}

TEST_F(PointsAndLines, ABisectorRunsBetweenTheLinesDirections) {
  double corner[2];
  double beyond[2];
  // Extended, the lines meet at (0, 0). Their directions are (1, 0) and (0, 1), so the second
  // point lies on the diagonal between them; parallel lines have no corner and are refused.
  EXPECT_EQ(KoCAL2MLL({-5, 0}, {-3, 0}, {0, 2}, {0, 9}, corner, beyond), 1);
  EXPECT_THAT(corner, testing::ElementsAre(0, 0));
  EXPECT_THAT(beyond, testing::ElementsAre(100, 100));
  EXPECT_EQ(KoCAL2MLL({0, 0}, {5, 0}, {0, 2}, {5, 2}, corner, beyond), 0);
  EXPECT_EQ(KoCALLastError().code, 102);
}

TEST_F(PointsAndLines, APointMovesToTheRightByTheLinesLength) {
  double moved[2];
  // The line runs upwards for 3, so right of it is +x and 10 becomes 13.
  EXPECT_EQ(KoCAL2PRP({1, 1}, {1, 4}, {10, 20}, moved), 1);
  EXPECT_THAT(moved, testing::ElementsAre(13, 20));
}
