/*
 * Checks two ways of making an outline: merging pieces that continue each other, and joining sides
 * picked one after another. JoinedOutline cuts or lengthens neighbouring sides to their common
 * corner, and picking the first side again closes the outline. Results are compared as text, one
 * start-end pair per piece.
 */
#include "../geometry/element.h"
#include "../geometry/tolerances.h"
#include "lib/shared/region/joined_outline.h"
#include "lib/shared/region/region.h"

namespace {

struct Outlines : WithTolerances {};

int TakeFirst(std::span<const PX_ELEMENT>) { return 1; }

TEST_F(Outlines, LoseJointsWhereNothingBends) {
  // The first and last pieces continue each other at (4, 0), so merging must also work across the
  // ends of the list.
  const PX_ELEMENT pieces[] = {LineElement({4, 0, 0}, {9, 0, 0}),    ArcElement({9, 2, 0}, 2, -kPi / 2, 0),
                               ArcElement({9, 2, 0}, 2, 0, kPi / 2), LineElement({0, 4, 0}, {9, 4, 0}),
                               LineElement({0, 0, 0}, {0, 4, 0}),    LineElement({0, 0, 0}, {4, 0, 0})};
  EXPECT_EQ(Text(Merged(pieces)), "0,0-9,0 9,0-9,4 0,4-9,4 0,0-0,4 ");
  const PX_ELEMENT halves[] = {ArcElement({}, 1, 0, kPi), ArcElement({}, 1, kPi, 0)};
  EXPECT_EQ(Merged(halves).size(), 2U);  // a whole circle has no ends to tell where it begins
}

struct Side {
  PX_ELEMENT element;
  DPOINT pick;
};

JoinedOutline::State PickAll(JoinedOutline& outline, std::span<Side> sides) {
  JoinedOutline::State state = JoinedOutline::State::kTaken;
  for (Side& side : sides) {
    // The address of the side serves as its node, so picking from the same array again means the
    // same element. The state of the last pick is the one returned.
    state = outline.Pick(reinterpret_cast<PX_NODE*>(&side), side.element, side.pick, TakeFirst);
  }
  return state;
}

TEST_F(Outlines, KeepThePickedPartsOfTheirSides) {
  JoinedOutline outline;
  // The second side ends at y = 9 and is lengthened to the corner (10, 10), while the first is cut
  // back at both ends to run from 0 to 10.
  Side sides[] = {{LineElement({-5, 0, 0}, {20, 0, 0}), {5, 0, 0}},
                  {LineElement({10, -5, 0}, {10, 9, 0}), {10, 5, 0}},
                  {LineElement({8, 10, 0}, {2, 10, 0}), {5, 10, 0}},
                  {LineElement({0, 20, 0}, {0, -20, 0}), {0, 5, 0}}};
  EXPECT_EQ(PickAll(outline, sides), JoinedOutline::State::kTaken);
  EXPECT_EQ(PickAll(outline, std::span(sides).first(1)), JoinedOutline::State::kClosed);
  EXPECT_EQ(Text(outline.Pieces()), "0,0-10,0 10,0-10,10 10,10-0,10 0,10-0,0 ");
}

TEST_F(Outlines, RefuseSidesThatMeetNowhereCrossOrHoldNothing) {
  JoinedOutline outline;
  // Both sides rise by 3 over 9, so they are parallel and have no corner.
  Side parallel[] = {{LineElement({0, 0, 0}, {9, 3, 0}), {3, 1, 0}}, {LineElement({0, 1, 0}, {9, 4, 0}), {3, 2, 0}}};
  EXPECT_EQ(PickAll(outline, parallel), JoinedOutline::State::kNotMet);
  EXPECT_EQ(PickAll(outline, std::span(parallel).first(1)), JoinedOutline::State::kNoArea);
  // One step back empties the outline, which shows that the refused side wasn't kept.
  EXPECT_TRUE(outline.StepBack());
  EXPECT_FALSE(outline.StepBack());

  // The fifth side has to run on to x = 12 to meet the sixth, and so crosses the second side at
  // (10, 5). The sixth is refused and five pieces remain.
  Side crossing[] = {
      {LineElement({0, 0, 0}, {9, 0, 0}), {5, 0, 0}},    {LineElement({10, 0, 0}, {10, 9, 0}), {10, 5, 0}},
      {LineElement({9, 10, 0}, {5, 10, 0}), {7, 10, 0}}, {LineElement({5, 9, 0}, {5, 6, 0}), {5, 7, 0}},
      {LineElement({6, 5, 0}, {12, 5, 0}), {7, 5, 0}},   {LineElement({12, 4, 0}, {12, -3, 0}), {12, 1, 0}}};
  EXPECT_EQ(PickAll(outline, crossing), JoinedOutline::State::kCrosses);
  EXPECT_EQ(outline.Pieces().size(), 5U);
}

}  // namespace
