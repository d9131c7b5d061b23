/*
 * Checks that KoCAL_INIT refuses tolerances out of range, that routines then fail with cleared
 * results, and how errors and angles are reported.
 */
#include "tolerances.h"

TEST(Tolerances, AreNeededAndMustBeSmall) {
  // Both limits are allowed: 0 and 0.1 pass, while a little above 0.1 or below 0 is refused.
  const double good[] = {0, 0.1};
  const double badLength[] = {0.1000001, 0};
  const double badAngle[] = {0, -0.000001};
  double distance = 7;
  EXPECT_EQ(KoCAL_INIT(badLength), 0);
  EXPECT_EQ(KoCALLastError().code, 101);
  EXPECT_EQ(KoCAL2DPP({0, 0}, {3, 4}, &distance), 0);
  EXPECT_EQ(distance, 0);
  EXPECT_EQ(KoCALLastError().code, 100);
  EXPECT_EQ(KoCAL_INIT(badAngle), 0);
  EXPECT_EQ(KoCALLastError().code, 102);
  KoCALCrossPoint crossings[2];
  int count = 7;
  EXPECT_EQ(KoCAL2CCC({0, 0}, 2, {1, 0}, 2, crossings, &count), -1);
  EXPECT_EQ(count, 0);
  // Unfilled crossings are marked with position 99.
  EXPECT_EQ(crossings[0].position, 99);
  EXPECT_EQ(crossings[1].position, 99);
  EXPECT_EQ(KoCAL_INIT(good), 1);
  EXPECT_EQ(KoCAL2DPP({0, 0}, {3, 4}, &distance), 1);
  EXPECT_EQ(distance, 5);
}

TEST_F(WithTolerances, ErrorsNameTheirRoutine) {
  DPOINT point{1, 1};
  EXPECT_EQ(KoPointRotScl(&point, {0, 0}, 0, -1), 0);
  // The routine's name is cut to nine characters.
  EXPECT_STREQ(KoCALLastError().routine, "KoPointRo");
  EXPECT_EQ(KoCALLastError().code, 101);
  EXPECT_EQ(point.x, 1);
}

TEST(Angles, AreBroughtIntoOneTurn) {
  struct Case {
    double angle, result;
  };
  // For example, 100 less 15 turns is 5.752220. A tiny negative angle must give 0, not a full
  // turn.
  for (const Case& c : {Case{2 * kPi, 0}, {-kPi / 2, 1.5 * kPi}, {-2 * kPi, 0}, {100, 5.752220}, {-1e-20, 0}}) {
    EXPECT_NEAR(KoCALNormalizeAngle(c.angle), c.result, 1e-6) << c.angle;
  }
}
