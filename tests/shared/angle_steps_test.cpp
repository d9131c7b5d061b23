/*
 * Snaps angles and cursor points to the directions allowed from a base angle, first with a table
 * in degrees and then with points far from the origin.
 */
#include "lib/shared/angle_steps.h"
#include "lib/curves/angles.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {
using geometry::kDegree;
}

TEST(AngleSteps, SnapToTheNearestDirectionFromTheBase) {
  struct Case {
    AngleSteps steps;
    double base, angle, nearest;
  };
  // The default directions are the multiples of 30 and of 45 degrees, counted from the base: from
  // base 10, 84 is 74 on, which goes to 60 and so to 70. With the steps off the angle comes back
  // as it was.
  for (const auto& [steps, base, angle, nearest] : {
           Case{{}, 0, 37, 30},    // the sixteen lie 15 and 30 degrees apart
           Case{{}, 0, 38, 45},    //
           Case{{}, 0, 74, 60},    //
           Case{{}, 0, 350, 0},    //
           Case{{}, 10, 84, 70},   //
           Case{{}, 350, 3, 350},  //
           Case{{1, 45}, 0, 337, 315},
           Case{{1, 45}, 0, 338, 0},
           Case{{1, 90}, 20, 60, 20},
           Case{{0}, 20, 61, 61},
       }) {
    const AngleSteps inRadians{steps.on, steps.step * kDegree};
    EXPECT_NEAR(inRadians.Nearest(base * kDegree, angle * kDegree) / kDegree, nearest, 1e-9) << base << " " << angle;
  }
}

TEST(AngleSteps, KeepTheDistanceOfTheCursor) {
  // The cursor is 50 away at about 53.1 degrees, past the middle of 45 and 60, so it moves to 60
  // degrees at the same distance.
  const DPOINT snapped = AngleSteps{}.Snapped({1e6, 1e6}, 0, {1e6 + 30, 1e6 + 40});
  EXPECT_NEAR(snapped.x, 1e6 + 25, 1e-6);
  EXPECT_NEAR(snapped.y, 1e6 + 25 * std::sqrt(3), 1e-6);
  const DPOINT cursor = AngleSteps{}.Snapped({5, 5}, 0, {5, 5});
  EXPECT_EQ(cursor.x, 5);
}
