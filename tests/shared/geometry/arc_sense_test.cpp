/*
 * Feeds cursor angles to an ArcSense one by one and checks the sense it ends with: 1
 * anticlockwise, -1 clockwise and 0 before a move. The order of the angles matters, since the
 * sense depends on the path and not on the last angle alone.
 */
#include "lib/shared/geometry/arc_sense.h"
#include "lib/curves/angles.h"

#include <gmock/gmock.h>

TEST(ArcSense, TurnsRoundWhereTheCursorPassesTheStart) {
  struct Case {
    const char* name;
    double start;
    std::vector<double> cursor;  // degrees
    int sense;
  };
  using geometry::kDegree;
  // In the last case the cursor passes the start at 15 after a full turn without a change of
  // sense; only going back over 10 to 5 turns it round.
  for (const Case& c : {Case{"not moved", 10, {10}, 0},
                        {"left", 10, {20, 100, 190, 300, 350}, 1},
                        {"left, and back to just before the start", 10, {100, 200, 100, 11}, 1},
                        {"left, back and past the start", 10, {100, 20, 5}, -1},
                        {"right across 0", 10, {5, 355, 200, 30}, -1},
                        {"right, and on past the start", 10, {300, 180, 90, 12, 8}, -1},
                        {"all round to the left, then back past the start", 10, {90, 180, 270, 5, 15, 5}, -1}}) {
    ArcSense sense(c.start * kDegree);
    for (const double cursor : c.cursor) sense.Follow(cursor * kDegree);
    EXPECT_EQ(sense.Get(), c.sense) << c.name;
  }

  ArcSense clockwise(10 * kDegree, 350 * kDegree, -1);  // an arc that is there already
  // Going from 350 to 20 passes the start at 10, so the arc now runs anticlockwise from 10 to 20.
  EXPECT_EQ(clockwise.Follow(20 * kDegree), 1);
  EXPECT_NEAR(clockwise.StartAngle(), 10 * kDegree, 1e-12);
  EXPECT_NEAR(clockwise.EndAngle(), 20 * kDegree, 1e-12);
}
