/*
 * Checks the plane vector helpers: heights are carried along but left out of lengths and angles,
 * and input of no length gives finite results.
 */
#include "lib/shared/geometry/vectors.h"

#include <limits>

#include "tolerances.h"

TEST(Vectors, HeightsNeverGetIntoLengthsAndAngles) {
  const GeoVector v(3, 4, 100);
  EXPECT_EQ(v.GetLength(), 5);
  EXPECT_EQ(GeoVectorDistance({0, 0, -100}, v), 5);
  GeoVector turned = v;
  turned.Rotate(90);
  EXPECT_NEAR(turned.x, -4, 1e-12);
  EXPECT_NEAR(turned.y, 3, 1e-12);
  EXPECT_EQ(turned.z, 100);
  // The line rises 50 over a length of 10, so it is 15 high at x = 3.
  const GeoVector foot = GeoProjectPointOnLine({3, 4, 0}, {{0, 0, 0}, {10, 0, 50}});
  EXPECT_DOUBLE_EQ(foot.x, 3);
  EXPECT_DOUBLE_EQ(foot.z, 15);  // as high as the line is there
}

TEST(Vectors, AnglesAreOfOneTurn) {
  struct Case {
    GeoVector v;
    double angle;
  };
  for (const Case& c : {Case{{0, -1}, 1.5 * kPi}, {{-1, 0}, kPi}, {{0, 0}, 0}, {{0, 0, 5}, 0}, {{1, 1}, kPi / 4}}) {
    EXPECT_DOUBLE_EQ(c.v.GetAngle(), c.angle) << c.v.x << ' ' << c.v.y;
  }
}

TEST(Vectors, NextToNothingStaysFinite) {
  // Too short to be scaled to length 1, the vector comes back as it was.
  EXPECT_EQ(GeoVector(1e-7, 0).GetUnit().x, 1e-7);
  EXPECT_EQ(GeoProjectPointOnLine({3, 4}, {{1, 2}, {1, 2}}).x, 1);
  GeoVector invalid;
  invalid.valid = false;
  EXPECT_EQ(GeoVectorDistance(invalid, {1, 1}), std::numeric_limits<double>::max());
}

TEST(Vectors, AnArcsEndsAreFoundByDegrees) {
  // The angles are start and end, not start and sweep: 180 degrees puts the end at (5, 10).
  const GeoArc arc{{10, 10, 3}, 5, 90, 180};
  EXPECT_DOUBLE_EQ(GeoArcStartPoint(arc).y, 15);
  EXPECT_DOUBLE_EQ(GeoArcEndPoint(arc).x, 5);
  GeoVector point(15, 10);
  // The point is turned in place and also returned.
  EXPECT_DOUBLE_EQ(GeoRotatePoint(point, arc.centre, 90).y, 15);
  EXPECT_DOUBLE_EQ(point.x, 10);
}
