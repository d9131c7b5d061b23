#include "platform/canvas.h"

#include <gtest/gtest.h>

#include "../picture.h"

using namespace platform;

namespace {

constexpr std::uint32_t kWhite = 0xFFFFFF;

}  // namespace

TEST(Canvas, DashesKeepTheirRhythmHoweverFarAwayTheLineBegins) {
  for (const double start : {0.0, -40.0, -1e9}) {
    for (const double width : {1.0, 3.0}) {
      Picture picture(60, 20);
      {
        Canvas canvas(picture);
        canvas.SetPen({.colour = kWhite, .width = width, .dashes = {6, 4, 2, 8}});
        canvas.Line({start, 10}, {1e9, 10});
      }
      EXPECT_EQ(picture.Row(10, 0, 40), "######....##........######....##........") << start << ", " << width;
    }
  }
}

TEST(Canvas, DashesRunOnRoundCornersAndAlongCurves) {
  Picture picture(200, 200);
  {
    Canvas canvas(picture);
    canvas.SetPen({.colour = kWhite, .dashes = {10, 10}});
    canvas.Polyline(std::array{QPointF(5, 5), QPointF(20, 5), QPointF(20, 40)});  // 15 across: the gap ends at 10 below
    canvas.Draw({.centre = {100, 100}, .radius = 200 / std::numbers::pi});        // 40 long, so 20 dashes
  }
  EXPECT_FALSE(picture.IsLit(20, 8));
  EXPECT_TRUE(picture.IsLit(20, 11));
  int dashes = 0;
  bool before = false;
  for (int i = 0; i < 3600; ++i) {
    const double angle = (i - 45) * std::numbers::pi / 1800;
    const bool lit = picture.IsLitNear(100 + 63.7 * std::cos(angle), 100 - 63.7 * std::sin(angle));
    dashes += lit && !before;
    before = lit;
  }
  EXPECT_EQ(dashes, 20);
}

TEST(Canvas, WhatIsHugeArrivesWhereItPasses) {
  Picture picture(100, 100);
  {
    Canvas canvas(picture);
    canvas.SetPen({.colour = 0xFF0000});
    canvas.Line({-1e12, -1e12}, {1e12, 1e12});
    canvas.SetPen({.colour = 0x00FF00});
    canvas.Draw({.centre = {1e10, 50}, .radius = 1e10 - 70});
    canvas.Draw({.centre = {0, 0}, .radius = 1e300, .radiusAcross = 0});  // nowhere, and at once, like the next two
    canvas.Draw({.centre = {0, 0}, .radius = 1e14, .start = 1e12});
    canvas.Line({0, 0}, {std::numeric_limits<double>::infinity(), 5});
    canvas.SetPen({.colour = 0x0000FF});
    canvas.FillPolygon(std::array{QPointF(80, -1e12), QPointF(1e12, -1e12), QPointF(1e12, 1e12), QPointF(80, 1e12)});
  }
  for (int i = 0; i < 60; ++i) EXPECT_EQ(picture.At(i, i), 0xFF0000U) << i;
  for (int y = 0; y < 100; ++y) {
    EXPECT_EQ(picture.At(70, y), 0x00FF00U) << y;
    EXPECT_EQ(picture.At(90, y), 0x0000FFU) << y;
  }
}

TEST(Canvas, CharactersFillTheirCellsAtAnyAngle) {
  struct Case {
    double ratio, angle;
    QRect cell;  // of a character of 40 pixels at (100, 100)
  };
  const double right = std::numbers::pi / 2;
  for (const Case& c : {Case{1, 0, {100, 100, 40, 40}}, Case{0.5, 0, {100, 100, 20, 40}},
                        Case{0.5, right, {100, 80, 40, 20}}, Case{2, -right, {60, 100, 40, 80}}}) {
    Picture picture(200, 200);
    {
      Canvas canvas(picture);
      canvas.SetPen({.colour = kWhite});
      canvas.Text({100, 100}, "■"_sj,
                  {.name = "ＭＳ ゴシック"_sj, .height = 40, .widthRatio = c.ratio, .angle = c.angle});
    }
    const QRect ink = picture.Ink();
    EXPECT_TRUE(c.cell.adjusted(-1, -1, 1, 1).contains(ink)) << c.ratio << ", " << c.angle;
    EXPECT_GT(ink.width(), c.cell.width() * 0.7);
    EXPECT_GT(ink.height(), c.cell.height() * 0.7);
  }
}

TEST(Canvas, TouchesNothingOutsideItsClip) {
  Picture picture(40, 40);
  {
    Canvas canvas(picture);
    canvas.SetClip({10, 10, 20, 20});
    canvas.SetPen({.colour = kWhite, .width = 9});
    canvas.Line({0, 9}, {40, 9});
    canvas.Fill(0xFF);
  }
  EXPECT_EQ(picture.Ink(), QRect(10, 10, 20, 20));
}
