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
    canvas.SetPen({.colour = 0xFFFF00, .dashes = {5, 5}});
    canvas.Line({-1e25, -3e24}, {1e25, 4e24});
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

TEST(Canvas, CharactersOfAnySizeShowTheirPartInside) {
  const auto litPixels = [](double height, double angle) {
    Picture picture(400, 400);
    {
      Canvas canvas(picture);
      canvas.SetPen({.colour = kWhite});
      canvas.Text({-height / 2, -height / 2}, "盤"_sj, {.name = "ＭＳ ゴシック"_sj, .height = height, .angle = angle});
    }
    int lit = 0;
    for (int y = 0; y < 400; ++y) {
      for (int x = 0; x < 400; ++x) lit += static_cast<int>(picture.IsLit(x, y));
    }
    return lit;
  };
  for (const double angle : {0.0, 0.2, -0.4}) {  // from 4000 on they are drawn as areas
    EXPECT_NEAR(litPixels(3990, angle), litPixels(4010, angle), 4000) << angle;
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

TEST(Canvas, ThinLinesPassTheirPixelsWithinHalfAPixelHoweverTheyAreClippedOrTurnedRound) {
  std::uint32_t seed = 1;
  const auto random = [&] { return ((seed = seed * 1103515245 + 12345) >> 8) % 30000 / 100.0 - 100; };
  for (int i = 0; i < 200; ++i) {
    const QPointF from(random(), random());
    const QPointF to(random(), random());
    const auto draw = [&](QPointF a, QPointF b, const QRectF& clip) {
      Picture picture(100, 100);
      Canvas canvas(picture);
      canvas.SetClip(clip);
      canvas.SetPen({.colour = kWhite});
      canvas.Line(a, b);
      return picture;
    };
    const Picture whole = draw(from, to, {0, 0, 100, 100});
    EXPECT_EQ(whole, draw(to, from, {0, 0, 100, 100}));
    const QRect part(20, 30, 40, 50);
    EXPECT_EQ(whole.copy(part), draw(from, to, part).copy(part));

    const bool flat = std::abs(to.x() - from.x()) >= std::abs(to.y() - from.y());
    const QPointF way = to - from;
    for (int along = 0; along < 100; ++along) {
      const double share = flat ? (along - from.x()) / way.x() : (along - from.y()) / way.y();
      if (share < 0 || share > 1) continue;
      const QPointF exact = from + way * share;
      const double across = flat ? exact.y() : exact.x();
      if (across < 0 || across > 99) continue;
      int lit = 0;
      for (int k = 0; k < 100; ++k) {
        if (!(flat ? whole.IsLit(along, k) : whole.IsLit(k, along))) continue;
        ++lit;
        EXPECT_LE(std::abs(k - across), 0.501) << i;
      }
      EXPECT_EQ(lit, 1) << i;
    }
  }
}

TEST(Canvas, NarrowLinesAreAsWideInAllDirectionsAndCloseTheirCorners) {
  for (const int width : {2, 3, 4}) {
    for (double angle = 0; angle < 3.2; angle += 0.1) {
      Picture picture(100, 100);
      {
        Canvas canvas(picture);
        canvas.SetPen({.colour = kWhite, .width = static_cast<double>(width)});
        const QPointF way = QPointF(std::cos(angle), std::sin(angle)) * 40;
        canvas.Line(QPointF(50, 50) - way, QPointF(50, 50) + way);
      }
      int lit = 0;
      for (int i = 0; i < 10'000; ++i) lit += picture.IsLit(i / 100, i % 100);
      EXPECT_NEAR(lit / (80.0 + width), width, 0.45) << width << ", " << angle;
    }
  }
  Picture picture(40, 40);
  {
    Canvas canvas(picture);
    canvas.SetPen({.colour = kWhite, .width = 3});
    canvas.Line({5, 10}, {30, 10});
    canvas.Line({30, 10}, {30, 35});
  }
  EXPECT_EQ(picture.Ink(), QRect(4, 9, 28, 28));
  for (int y = 9; y < 12; ++y) EXPECT_EQ(picture.Row(y, 29, 32), "###");
}

TEST(Canvas, ScannedLinesAreStillSeenWhenManyPixelsFallOnOne) {
  QImage scan(1600, 1600, QImage::Format_Mono);
  scan.fill(0);
  for (int i = 0; i < 1600; ++i) scan.setPixel(800, i, 1);
  Picture picture(100, 100);
  {
    Canvas canvas(picture);
    canvas.SetPen({.colour = 0xFF0000});
    canvas.Picture(scan, {0, 0}, {100, 0}, {0, 100});
  }
  EXPECT_GT(qRed(picture.pixel(50, 50)) + qRed(picture.pixel(49, 50)), 50);
  EXPECT_FALSE(picture.IsLit(40, 50));
}
