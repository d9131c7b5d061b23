#include "lib/parts/placing_steps.h"

#include <gmock/gmock.h>

#include <numbers>

#include "lib/shared/figures.h"

using testing::DoubleNear;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr double kRight = std::numbers::pi / 2;

testing::Matcher<PlacedSpot> Spot(double x, double y, double angle) {
  const auto near = [](double value) { return DoubleNear(value, 1e-9); };
  return testing::AllOf(testing::Field(&PlacedSpot::at, testing::AllOf(testing::Field(&DPOINT::x, near(x)),
                                                                       testing::Field(&DPOINT::y, near(y)))),
                        testing::Field(&PlacedSpot::angle, near(angle)));
}

}  // namespace

TEST(PlacingSteps, LookFromAWallToTheClickedSide) {
  PlacingSteps steps;
  steps.method = PlacingSteps::ON_WALL;
  EXPECT_EQ(steps.Now(), PlacingSteps::BASE);
  EXPECT_THAT(steps.Spots({5, 5, 0}), IsEmpty());
  steps.Stand({MakeLine({0, 0, 0}, {100, 0, 0})});
  EXPECT_TRUE(steps.Take({30, 8, 0}));
  EXPECT_THAT(steps.Spots({30, 8, 0}), ElementsAre(Spot(30, 0, 0)));
  EXPECT_THAT(steps.Spots({40, -8, 0}), ElementsAre(Spot(40, 0, 2 * kRight)));
  steps.Stand({MakeCircle({0, 0, 0}, 10)});
  EXPECT_THAT(steps.Spots({0, 15, 0}), ElementsAre(Spot(0, 10, 0)));
  EXPECT_THAT(steps.Spots({15, 0, 0}), ElementsAre(Spot(10, 0, 3 * kRight)));
  EXPECT_THAT(steps.Spots({5, 0, 0}), ElementsAre(Spot(10, 0, kRight)));
}

TEST(PlacingSteps, MeasureAnOffsetAlongTheWall) {
  PlacingSteps steps;
  steps.method = PlacingSteps::ON_WALL;
  steps.isOffset = 1;
  steps.offset = 5;
  steps.Stand({MakeLine({0, 0, 0}, {100, 0, 0})});
  EXPECT_EQ(steps.Now(), PlacingSteps::REFERENCE);
  steps.Measure({{20, 0, 0}});
  EXPECT_THAT(steps.Spots({90, 1, 0}), ElementsAre(Spot(25, 0, 0)));
  EXPECT_THAT(steps.Spots({0, 1, 0}), ElementsAre(Spot(15, 0, 0)));

  steps.Stand({MakeCircle({0, 0, 0}, 10)});  // along the circle: half a radian to either side
  steps.Measure({{10, 0, 0}, {-10, 0, 0}});
  const double x = 10 * std::cos(0.5);
  const double y = 10 * std::sin(0.5);
  EXPECT_THAT(steps.Spots({20, 5, 0}), ElementsAre(Spot(x, y, 0.5 + 3 * kRight)));
  EXPECT_THAT(steps.Spots({-20, -5, 0}), ElementsAre(Spot(-x, -y, 0.5 + kRight)));
}

TEST(PlacingSteps, FillAFrameRowByRow) {
  PlacingSteps steps;
  steps.method = PlacingSteps::FIELDS;
  steps.across = 2;
  steps.down = 2;
  EXPECT_FALSE(steps.Take({10, 10, 0}));
  EXPECT_TRUE(steps.Take({-10, -10, 0}));
  EXPECT_THAT(steps.Spots({-10, -10, 0}), ElementsAre(Spot(-5, -5, 0), Spot(5, -5, 0), Spot(-5, 5, 0), Spot(5, 5, 0)));
  steps.turning = PlacingSteps::SHOWN;
  EXPECT_FALSE(steps.Take({-10, -10, 0}));
  EXPECT_TRUE(steps.Take({0, 7, 0}));
  EXPECT_THAT(steps.Spots({0, 7, 0}), testing::Each(testing::Field(&PlacedSpot::angle, DoubleNear(kRight, 1e-9))));
  steps.StepBack();
  EXPECT_EQ(steps.Now(), PlacingSteps::OPPOSITE);
}

TEST(PlacingSteps, LayNothingTwiceOnOnePlaceOfANarrowFrame) {
  PlacingSteps steps;
  steps.method = PlacingSteps::FIELDS;
  steps.across = 2;
  steps.down = 2;
  EXPECT_FALSE(steps.Take({10, 10, 0}));
  EXPECT_FALSE(steps.Take({10, 10, 0}));
  EXPECT_EQ(steps.Now(), PlacingSteps::OPPOSITE);
  EXPECT_TRUE(steps.Take({-10, 10, 0}));
  EXPECT_THAT(steps.Spots({-10, 10, 0}), ElementsAre(Spot(-5, 10, 0), Spot(5, 10, 0)));
}

TEST(PlacingSteps, EndOfAPipeLooksOutOfIt) {
  PlacingSteps steps;
  steps.method = PlacingSteps::AT_END;
  steps.Stand({MakeLine({0, 0, 0}, {100, 0, 0})});
  EXPECT_THAT(steps.Spots({10, 3, 0}), ElementsAre(Spot(0, 0, 2 * kRight)));
  EXPECT_THAT(steps.Spots({80, 3, 0}), ElementsAre(Spot(100, 0, 0)));
  steps.isOffset = 1;
  steps.offset = 20;
  EXPECT_FALSE(steps.Take({80, 3, 0}));
  EXPECT_EQ(steps.Now(), PlacingSteps::WAY);
  EXPECT_THAT(steps.Spots({101, 50, 0}), ElementsAre(Spot(100, 20, 0)));
}
