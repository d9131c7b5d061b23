#include "tolerances.h"

namespace {

struct CirclesAndArcs : WithTolerances {};

}  // namespace

TEST_F(CirclesAndArcs, WhereAPointLiesOnAnArc) {
  struct Case {
    double start, end;
    DPOINT p;
    int position;
  };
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
  EXPECT_EQ(radius, 0);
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
  for (const Case& c :
       {Case{5, {0, 9}, 1, 3}, {5, {0, -9}, 1, -3}, {5, {9, 0}, 1, 3}, {4, {0, 9}, 1, 0}, {3.9, {0, 9}, 0, 0}}) {
    double centre[2];
    EXPECT_EQ(KoCAL2CTR({-4, 0}, {4, 0}, c.radius, c.side, centre), c.result) << c.radius;
    EXPECT_NEAR(centre[1], c.y, 1e-12) << c.radius << ' ' << c.side.y;
  }
}
