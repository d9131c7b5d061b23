/*
 * Turns, scales, moves and mirrors single elements in place and checks the fields that should
 * change as well as those that should not. KoElemRotScl takes the base point, the turn in radians
 * and the scale; KoElemOffset shifts and the two mirror routines reflect about an axis through two
 * points. They return 1 when done and 0 when refused.
 */
#include "tolerances.h"

namespace {

struct Elements : WithTolerances {
  PX_ELEMENT element{};

  void Arc(double start, double end) {
    element.type = PX_TYPE_ARC;
    element.arc = {.centre = {1, 0, 7}, .radius = 2, .startAngle = start, .endAngle = end};
  }
};

}  // namespace

TEST_F(Elements, TurnedArcsKeepAnglesOfOneTurn) {
  struct Case {
    double start, end, turn, newStart, newEnd;
  };
  // Angles are brought back into one turn: 5.5 + 1 becomes about 0.217, and 5.5 - 5.75 becomes 2
  // pi - 0.25. A full circle keeps 0 and 2 pi, since bringing each end back by itself could leave
  // it without length.
  for (const Case& c : {Case{5.5, 6, 1, 6.5 - 2 * kPi, 7 - 2 * kPi},
                        {5.5, 6, -5.75, 2 * kPi - 0.25, 0.25},
                        {0, 2 * kPi, 1, 0, 2 * kPi},  // a full turn stays one
                        {0, 2 * kPi, 0, 0, 2 * kPi}}) {
    Arc(c.start, c.end);
    EXPECT_EQ(KoElemRotScl(&element, {0, 0}, c.turn, 3), 1);
    EXPECT_NEAR(element.arc.startAngle, c.newStart, 1e-12);
    EXPECT_NEAR(element.arc.endAngle, c.newEnd, 1e-12);
    EXPECT_DOUBLE_EQ(element.arc.radius, 6);
    // The centre (1, 0) moves to distance 3 from the base, while z, which plays no part in the
    // plane, stays 7.
    EXPECT_NEAR(element.arc.centre.x, 3 * std::cos(c.turn), 1e-12);
    EXPECT_DOUBLE_EQ(element.arc.centre.z, 7);
  }
}

TEST_F(Elements, TextsAndSymbolsGrowAndTurnAboutTheBase) {
  element.type = PX_TYPE_TEXT;
  element.text.height = 3;
  element.text.widthRatio = 0.8;
  element.text.position = {10, 0, 0};
  // A quarter turn clockwise at double size takes (10, 0) to (0, -20). The height doubles, but the
  // width is a ratio to it and must stay, and the angle is given as 1.5 pi instead of a negative
  // one.
  EXPECT_EQ(KoElemRotScl(&element, {0, 0}, -kPi / 2, 2), 1);
  EXPECT_DOUBLE_EQ(element.text.height, 6);
  EXPECT_DOUBLE_EQ(element.text.widthRatio, 0.8);
  EXPECT_DOUBLE_EQ(element.text.angle, 1.5 * kPi);
  EXPECT_DOUBLE_EQ(element.text.position.y, -20);

  element = {};
  element.type = PX_TYPE_SYMBOL;
  element.symbol = {.scale = 1, .scale2 = 1, .angle = 0, .position = {10, 0, 0}};
  // The symbol stands on the base itself, so it turns and grows without moving.
  EXPECT_EQ(KoElemRotScl(&element, {10, 0}, 1, 2), 1);
  EXPECT_DOUBLE_EQ(element.symbol.scale2, 2);
  EXPECT_DOUBLE_EQ(element.symbol.angle, 1);
  EXPECT_DOUBLE_EQ(element.symbol.position.x, 10);
}

TEST_F(Elements, MovingChangesPointsOnly) {
  Arc(1, 2 * kPi);
  EXPECT_EQ(KoElemOffset(&element, 5, 6), 1);
  EXPECT_DOUBLE_EQ(element.arc.centre.x, 6);
  EXPECT_DOUBLE_EQ(element.arc.centre.y, 6);
  // An end at 2 pi must not be brought down to 0.
  EXPECT_DOUBLE_EQ(element.arc.endAngle, 2 * kPi);
}

TEST_F(Elements, WhatCannotBeTransformedStaysAsItIs) {
  Arc(1, 2);
  const PX_ELEMENT arc = element;
  EXPECT_EQ(KoElemRotScl(&element, {0, 0}, 1, -1), 0);
  // Comparing all bytes shows that a refused call has not changed some fields before it gave up.
  EXPECT_EQ(std::memcmp(&element, &arc, sizeof arc), 0);
  element.type = PX_TYPE_FIGURE_GROUP;
  const PX_ELEMENT group = element;
  EXPECT_EQ(KoElemOffset(&element, 1, 1), 0);
  EXPECT_EQ(KoElemRotScl(&element, {0, 0}, 1, 1), 0);
  EXPECT_EQ(KoCALLastError().code, 101);
  EXPECT_EQ(std::memcmp(&element, &group, sizeof group), 0);
}

TEST_F(Elements, MirroredArcsStayAnticlockwise) {
  Arc(0, kPi / 2);
  element.arc.centre = {5, 0, 0};
  EXPECT_EQ(MirrorElem(&element, {0, 0}, {0, 1}), 1);
  EXPECT_DOUBLE_EQ(element.arc.centre.x, -5);
  // Mirroring turns the sense round, so start and end change places: the image of the old end, pi
  // / 2, becomes the new start and the image of 0 becomes the end, pi.
  EXPECT_NEAR(element.arc.startAngle, kPi / 2, 1e-12);
  EXPECT_NEAR(element.arc.endAngle, kPi, 1e-12);
  element.type = PX_TYPE_ELLIPSE;
  EXPECT_EQ(MirrorElem(&element, {0, 0}, {0, 1}), 0);
  EXPECT_EQ(MirrorElemReadable(&element, {0, 0}, {0, 0}), 0);
}

TEST_F(Elements, MirroredTextsHaveTheRoomOfTheirImage) {
  struct Case {
    double angle;
    int alignment;
    double axis;
    double mirrored;  // degrees
    int mirroredAlignment;
    double readable;
    int readableAlignment;
  };
  // The mirrored angle is twice the axis less the old angle: 30 about 60 gives 90. Alignments 1
  // and 3, or 4 and 6, swap, while 2 and 5 stay. Where the result would be 180 or 270 degrees, the
  // readable form turns it by half a turn and takes 10 less the alignment, so 3 becomes 7 and the
  // text fills the same room.
  for (const Case& c : {Case{0, 1, 90, 180, 3, 0, 7},
                        {0, 1, 0, 0, 3, 0, 3},
                        {90, 2, 0, 270, 2, 90, 8},
                        {90, 6, 90, 90, 4, 90, 4},
                        {180, 1, 90, 0, 3, 0, 3},
                        {30, 5, 60, 90, 5, 90, 5}}) {
    const DPOINT end{std::cos(c.axis * kPi / 180), std::sin(c.axis * kPi / 180), 0};
    for (const bool readable : {false, true}) {
      element = {};
      element.type = PX_TYPE_TEXT;
      element.text.angle = c.angle * kPi / 180;
      element.text.alignment = static_cast<std::uint8_t>(c.alignment);
      EXPECT_EQ((readable ? MirrorElemReadable : MirrorElem)(&element, {0, 0}, end), 1);
      const double off = element.text.angle - (readable ? c.readable : c.mirrored) * kPi / 180;
      // The remainder makes angles a full turn apart equal, such as -90 and 270.
      EXPECT_NEAR(std::remainder(off, 2 * kPi), 0, 1e-9) << c.angle << " about " << c.axis;
      // The plus sign widens the small integer to an int, so that a failure prints a number and
      // not a character.
      EXPECT_EQ(+element.text.alignment, readable ? c.readableAlignment : c.mirroredAlignment)
          << c.angle << " about " << c.axis;
    }
  }
}
