/*
 * Lays curves through four fixed points and checks that they hit the points and have no corner
 * there. ControlPolygon turns points into control points, and PointsOnCurve turns those into
 * points to draw. The last test feeds PointsOnCurve a hand-made polygon instead.
 */
#include "lib/shared/geometry/smooth_curve.h"

#include "lib/curves/curves.h"
#include "tolerances.h"

using namespace geometry;

namespace {

struct SmoothCurve : WithTolerances {
  const std::vector<DPOINT> points{{0, 0}, {30, 10}, {50, -20}, {60, 40}};
};

void ExpectStraight(DPOINT in, DPOINT point, DPOINT out) {
  // A zero cross product alone would also accept a path that doubles back on itself; the positive
  // dot product rules that out.
  EXPECT_NEAR(Cross(From(in, point), From(point, out)), 0, 1e-9);
  EXPECT_GT(Dot(From(in, point), From(point, out)), 0);
}

}  // namespace

TEST_F(SmoothCurve, RunsThroughItsPointsWithoutABend) {
  for (const CurveEnds ends : {CurveEnds::kRelaxed, CurveEnds::kParallel, CurveEnds::kClosed}) {
    const std::vector<DPOINT> polygon = ControlPolygon(points, ends);
    // A closed curve has one more piece, from the last point back to the first: four pieces and 13
    // control points here, against three and 10 for an open one.
    const std::size_t pieces = ends == CurveEnds::kClosed ? points.size() : points.size() - 1;
    ASSERT_EQ(polygon.size(), 3 * pieces + 1);
    for (std::size_t i = 0; i < points.size(); ++i) {
      EXPECT_EQ(Distance(polygon[3 * i], points[i]), 0);
      if (i > 0 && i < pieces) ExpectStraight(polygon[3 * i - 1], points[i], polygon[3 * i + 1]);
    }
    // The loop above can't reach this joint, as its neighbours lie at opposite ends of the
    // polygon.
    if (ends == CurveEnds::kClosed) ExpectStraight(polygon[polygon.size() - 2], points[0], polygon[1]);
    if (ends == CurveEnds::kParallel) {
      EXPECT_NEAR(Cross(From(points[0], polygon[1]), From(polygon[2], points[1])), 0, 1e-9);
    }
    const std::vector<DPOINT> drawn = PointsOnCurve(polygon, 10);
    EXPECT_EQ(drawn.size(), 10 * pieces + 1);
    EXPECT_EQ(Distance(drawn.back(), polygon.back()), 0);
  }
}

TEST_F(SmoothCurve, OfTwoPointsIsALine) {
  const std::vector<DPOINT> drawn = PointsOnCurve(ControlPolygon({points.data(), 2}, CurveEnds::kRelaxed), 3);
  ASSERT_EQ(drawn.size(), 4U);
  EXPECT_NEAR(drawn[1].x, 10, 1e-9);
  EXPECT_NEAR(drawn[2].y, 20.0 / 3, 1e-9);
}

TEST_F(SmoothCurve, EndsAtItsLastPointHoweverNearTheOthersLie) {
  const DPOINT last{1e-7, 0};
  // The whole line is 1e-7 long, less than the length tolerance of 1e-6, so ten steps shrink to
  // one point, which must be the last.
  const DPOINT line[] = {{0, 0}, {0, 0}, {0, 0}, last};
  const std::vector<DPOINT> drawn = PointsOnCurve(line, 10);
  ASSERT_EQ(drawn.size(), 1U);
  EXPECT_EQ(drawn[0].x, last.x);
}
