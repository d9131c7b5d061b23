/*
 * Checks how a direction becomes a point on an ellipse and how a point is placed on an elliptic
 * arc. Hand-worked cases come first, then random arcs from Pairs send the point found by the one
 * function through the other. The last test covers how infinite and undefined values are
 * recognised.
 */
#include "figures.h"

#include <limits>

namespace {

struct Ellipses : WithTolerances {};

constexpr double kInfinite = std::numeric_limits<double>::infinity();
constexpr double kUndefined = std::numeric_limits<double>::quiet_NaN();

}  // namespace

TEST_F(Ellipses, APointIsFoundByItsDirection) {
  // The angle is the true direction from the centre, not the ellipse's parameter: at pi / 4 on
  // half axes 10 and 5, x equals y, and 20 / 100 + 20 / 25 = 1 gives the root of 20.
  const double diagonal = std::sqrt(20);
  struct Case {
    double angle;
    DPOINT point;
  };
  for (const Case& c : {Case{0, {10, 0}}, {kPi / 2, {0, 5}}, {kPi / 4, {diagonal, diagonal}}, {kPi, {-10, 0}}}) {
    DPOINT point{};
    EXPECT_EQ(KoCALEllAngPoint2({0, 0}, {10, 0}, 0.5, c.angle, &point), 1);
    EXPECT_NEAR(point.x, c.point.x, 1e-12);
    EXPECT_NEAR(point.y, c.point.y, 1e-12);
    EXPECT_EQ(KoCALEllAngPoint2({0, 0}, 5, 2, kPi / 2, c.angle, &point), 1);  // the same, by its other axis
    EXPECT_NEAR(point.x, c.point.x, 1e-12);
    EXPECT_NEAR(point.y, c.point.y, 1e-12);
  }
  for (const double ratio : {0.0, kUndefined}) {
    // A refused ratio must leave the output as it was, hence the sevens.
    DPOINT point{7, 7, 7};
    EXPECT_EQ(KoCALEllAngPoint2({0, 0}, {10, 0}, ratio, 1, &point), 0);
    EXPECT_EQ(point.x, 7);
  }
}

TEST_F(Ellipses, WhereAPointLiesOnAnArc) {
  struct Case {
    double start, end;
    DPOINT p;
    // 0 is off the ellipse, 1 within the arc, 2 its start, 3 its end, and 4 on the ellipse but
    // outside the arc. Equal start and end mean the whole ellipse.
    int position;
  };
  for (const double far : {0.0, 1e6}) {
    for (const Case& c : {Case{0, kPi / 2, {10, 0}, 2},
                          {0, kPi / 2, {0, 5}, 3},
                          {0, kPi / 2, {std::sqrt(20), std::sqrt(20)}, 1},
                          {0, kPi / 2, {-10, 0}, 4},
                          {0, kPi / 2, {0, 0}, 0},
                          {0, kPi / 2, {0, 4.9}, 0},
                          {1.5 * kPi, kPi / 2, {10, 0}, 1},
                          {1, 1, {-10, 0}, 1},
                          {0, 2 * kPi, {0, -5}, 1}}) {
      int position = 0;
      EXPECT_EQ(
          KoCALChkEllipse({far, far}, {far + 10, far}, 0.5, c.start, c.end, {far + c.p.x, far + c.p.y}, &position), 1);
      EXPECT_EQ(position, c.position) << c.start << ' ' << c.end << ' ' << c.p.x << ' ' << c.p.y;
    }
  }
}

TEST_F(Ellipses, EveryPointInADirectionLiesOnTheEllipse) {
  Pairs some{.origin = {1e6, -1e6, 0}};
  int checked = 0;
  for (int i = 0; i < 5000; ++i) {
    const Figure f = some.Any();
    // About a fifth of the figures are elliptic arcs, some 1000 of 5000, so the floor of 500 below
    // shows that the loop did its work.
    if (f.kind != Figure::EllipticArc) continue;
    DPOINT point{};
    const double angle = some.Real(f.start, f.end);
    ASSERT_EQ(KoCALEllAngPoint2(f.a, f.b, f.ratio, angle, &point), 1);
    ASSERT_NEAR(DistanceFrom(f, point), 0, 1e-8);
    int position = 0;
    KoCALChkEllipse(f.a, f.b, f.ratio, f.start, f.end, point, &position);
    ASSERT_EQ(position, 1) << i;
    ++checked;
  }
  EXPECT_GT(checked, 500);
}

TEST_F(Ellipses, InfiniteAndUndefinedValuesAreInvalid) {
  for (const double value : {kInfinite, -kInfinite, kUndefined, -kUndefined}) EXPECT_TRUE(IsInvalidDouble(value));
  for (const double value : {0.0, 1e308, -1.8e231}) EXPECT_FALSE(IsInvalidDouble(value));
  // std::atan2 gives pi for a positive zero over a negative one; here it has to be 0.
  EXPECT_EQ(SafeAtan2(0, -0.0), 0);
  EXPECT_EQ(SafeAtan2(0, -1), kPi);
  EXPECT_EQ(SafeAtan2(kUndefined, 1), 0);
}
