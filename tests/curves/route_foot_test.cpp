/*
 * Checks where the foot of a point falls on a route of several pieces, which way the route runs
 * there and how far along it lies. NearestOn answers for a point and EndsOf for both ends, and
 * neither may depend on the direction in which a single piece is stored.
 */
#include "lib/curves/route_foot.h"

#include <gtest/gtest.h>

using namespace geometry;

namespace {

// A half turn in radians, so kHalf / 2 is a quarter.
constexpr double kHalf = std::numbers::pi;

PX_ELEMENT LineOf(DPOINT start, DPOINT end) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.line = {start, end};
  return line;
}

PX_ELEMENT ArcOf(DPOINT centre, double radius, double start, double end) {
  PX_ELEMENT arc{};
  arc.type = PX_TYPE_ARC;
  arc.arc = {.centre = centre, .radius = radius, .startAngle = start, .endAngle = end};
  return arc;
}

}  // namespace

// To the right, round a corner, which the arc itself runs the other way, and down along a line that runs up.
TEST(RouteFoot, TellsWhereARouteRunsWhicheverWayItsPiecesDo) {
  for (const double far : {0.0, 1e6}) {
    const auto at = [&](double x, double y) { return DPOINT{far + x, far + y, 0}; };
    const PX_ELEMENT route[] = {LineOf(at(0, 0), at(800, 0)), ArcOf(at(800, -200), 200, 0, kHalf / 2),
                                LineOf(at(1000, -1000), at(1000, -200))};
    struct Case {
      DPOINT point, foot;
      double way;
      std::size_t piece;
      double along;
    };
    const double diagonal = 200 * std::sqrt(0.5);
    // The third point lies on the diagonal from the arc's centre, so its foot is halfway round the
    // corner: 800 along the line plus an eighth of a turn at radius 200, which is 50 pi. The
    // fourth has the whole corner behind it, 100 pi, and 500 of the way down: 800 + 500 + 100 pi.
    const Case cases[] = {
        {at(300, 50), at(300, 0), 0, 0, 300},
        {at(-50, 10), at(0, 0), 0, 0, 0},
        {at(1100, 100), at(800 + diagonal, -200 + diagonal), 1.75 * kHalf, 1, 800 + 50 * kHalf},
        {at(1010, -700), at(1000, -700), 1.5 * kHalf, 2, 1300 + 100 * kHalf},
    };
    for (const Case& one : cases) {
      const Foot foot = NearestOn(route, one.point);
      EXPECT_LT(Distance(foot.at, one.foot), 1e-6);
      EXPECT_NEAR(foot.way, one.way, 1e-9);
      EXPECT_EQ(foot.piece, one.piece);
      EXPECT_NEAR(foot.along, one.along, 1e-6);
    }
    const auto [start, end] = EndsOf(route);
    EXPECT_LT(Distance(start.at, at(0, 0)), 1e-6);
    EXPECT_LT(Distance(end.at, at(1000, -1000)), 1e-6);
    EXPECT_NEAR(end.way, 1.5 * kHalf, 1e-9);
    EXPECT_NEAR(end.along, LengthOf(route), 1e-6);
  }
}

TEST(RouteFoot, FollowsTwoPiecesThatCloseARing) {
  // Each half touches the other at both ends, so touching alone does not tell the direction; the
  // ring is expected to run anticlockwise, to the left at the top and to the right at the bottom.
  const PX_ELEMENT ring[] = {ArcOf({}, 10, 0, kHalf), ArcOf({}, 10, kHalf, 2 * kHalf)};
  EXPECT_NEAR(NearestOn(ring, {0, 20, 0}).way, kHalf, 1e-9);
  EXPECT_NEAR(NearestOn(ring, {0, -20, 0}).way, 0, 1e-9);
  EXPECT_LT(Distance(EndsOf(ring).second.at, {10, 0, 0}), 1e-9);
}
