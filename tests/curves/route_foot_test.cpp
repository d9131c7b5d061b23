#include "lib/curves/route_foot.h"

#include <gmock/gmock.h>

#include <numbers>

namespace {

constexpr double kRight = std::numbers::pi / 2;

// From the left to 10,0, round a corner of radius 10 downwards, and on to 20,-30.
std::vector<PX_ELEMENT> Corner() {
  std::vector<PX_ELEMENT> route(3);
  route[0].type = route[2].type = PX_TYPE_LINE;
  route[0].line = {{0, 0, 0}, {10, 0, 0}};
  route[1].type = PX_TYPE_ARC;  // anticlockwise: against the route
  route[1].arc = {.centre = {10, -10, 0}, .radius = 10, .startAngle = 0, .endAngle = kRight};
  route[2].line = {{20, -10, 0}, {20, -30, 0}};
  return route;
}

}  // namespace

TEST(RouteFoot, TellsWhereTheRouteRunsAlsoOnArcs) {
  const struct {
    DPOINT point, at;
    double way;
    std::size_t piece;
  } cases[] = {{{4, 3, 0}, {4, 0, 0}, 0, 0},
               {{30, 10, 0}, {10 + 10 * std::sqrt(0.5), -10 + 10 * std::sqrt(0.5), 0}, 3.5 * kRight, 1},
               {{15, -20, 0}, {20, -20, 0}, 3 * kRight, 2}};
  const std::vector<PX_ELEMENT> route = Corner();
  for (const auto& [point, at, way, piece] : cases) {
    const geometry::Foot foot = geometry::NearestOn(route, point);
    EXPECT_NEAR(foot.at.x, at.x, 1e-9);
    EXPECT_NEAR(foot.at.y, at.y, 1e-9);
    EXPECT_NEAR(foot.way, way, 1e-9);
    EXPECT_EQ(foot.piece, piece);
  }
}

TEST(RouteFoot, KnowsTheEndsOfARouteThatBeginsWithAnArc) {
  std::vector<PX_ELEMENT> route = Corner();
  route.erase(route.begin());
  const auto [start, end] = geometry::EndsOf(route);
  EXPECT_NEAR(start.at.x, 10, 1e-9);
  EXPECT_NEAR(start.at.y, 0, 1e-9);
  EXPECT_NEAR(std::sin(start.way), 0, 1e-9);
  EXPECT_NEAR(std::cos(start.way), 1, 1e-9);
  EXPECT_EQ(end.at.y, -30);
  EXPECT_NEAR(end.way, 3 * kRight, 1e-9);
}
