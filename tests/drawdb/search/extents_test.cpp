#include <numbers>
#include <random>

#include "../db/drawing.h"

namespace {

// Goes along the curve in small steps, by the directions in which its points are seen from the centre.
DRECT Sampled(const PX_ELEMENT& element) {
  const bool isCircle = element.type == PX_TYPE_ARC;
  const DPOINT centre = element.arc.centre;
  const DPOINT major = element.ellipse.majorEnd;
  const double tilt = isCircle ? 0 : std::atan2(major.y - centre.y, major.x - centre.x);
  const double a = isCircle ? element.arc.radius : std::hypot(major.x - centre.x, major.y - centre.y);
  const double b = isCircle ? a : a * element.ellipse.ratio;
  double start = isCircle ? element.arc.startAngle : element.ellipse.startAngle;
  double end = isCircle ? element.arc.endAngle : element.ellipse.endAngle;
  if ((isCircle ? element.arc.reversed : element.ellipse.reversed) != 0) std::swap(start, end);
  while (end < start) end += 2 * std::numbers::pi;
  DRECT r{1e9, -1e9, -1e9, 1e9};
  for (int i = 0; i <= 20000; ++i) {
    const double seen = start + (end - start) * i / 20000;
    const double distance = a * b / std::hypot(b * std::cos(seen - tilt), a * std::sin(seen - tilt));
    const double x = centre.x + distance * std::cos(seen);
    const double y = centre.y + distance * std::sin(seen);
    r = {std::fmin(r.left, x), std::fmax(r.top, y), std::fmax(r.right, x), std::fmin(r.bottom, y)};
  }
  return r;
}

TEST(ElementRect, TouchesArcsAndEllipsesOnAllSides) {
  std::mt19937 random(3);
  std::uniform_real_distribution<double> angle(-7, 7);
  std::uniform_real_distribution<double> size(0.2, 10);
  for (int i = 0; i < 300; ++i) {
    PX_ELEMENT element = Empty(i % 2 == 0 ? PX_TYPE_ARC : PX_TYPE_ELLIPTIC_ARC);
    const double start = angle(random);
    const double end = start + std::fmod(angle(random), 6.2);
    const auto reversed = static_cast<std::uint16_t>(random() % 2);
    if (i % 2 == 0) {
      element.arc = {{size(random), size(random), 0}, size(random), start, end, reversed, {}, 0};
    } else {
      element.ellipse.centre = {size(random), size(random), 0};
      element.ellipse.majorEnd = {-size(random), size(random), 0};
      element.ellipse.ratio = size(random) / 10;
      element.ellipse.startAngle = start;
      element.ellipse.endAngle = end;
      element.ellipse.reversed = reversed;
    }
    DRECT exact;
    ASSERT_EQ(PXioElementRect(&element, &exact), 1);
    const DRECT sampled = Sampled(element);
    SCOPED_TRACE(i);
    ASSERT_NEAR(+exact.left, +sampled.left, 1e-4);
    ASSERT_NEAR(+exact.top, +sampled.top, 1e-4);
    ASSERT_NEAR(+exact.right, +sampled.right, 1e-4);
    ASSERT_NEAR(+exact.bottom, +sampled.bottom, 1e-4);
  }
}

TEST(ElementRect, IsExactWhereItMeetsTheAxes) {
  PX_ELEMENT circle = Empty(PX_TYPE_CIRCLE);
  circle.circle = {{10, 20, 0}, 5, {}};
  DRECT r;
  PXioElementRect(&circle, &r);
  EXPECT_EQ(+r.left, 5);
  EXPECT_EQ(+r.top, 25);
  EXPECT_EQ(+r.right, 15);
  EXPECT_EQ(+r.bottom, 15);
}

std::array<double, 4> RectOf(const PX_NODE* node, const PX_DB& db) {
  DRECT r{9, 9, 9, 9};
  EXPECT_EQ(PXioCalcElemRect(&r, node, &db), 1);
  const auto rounded = [](double value) { return std::round(value * 1e9) / 1e9 + 0.0; };
  return {rounded(r.left), rounded(r.top), rounded(r.right), rounded(r.bottom)};
}

TEST(ElementRect, HoldsAllOfAGroupAndWhatASymbolShows) {
  Drawing db;
  EXPECT_THAT(RectOf(nullptr, db), testing::ElementsAre(0, 0, 0, 0));
  const PX_ELEMENT lines[] = {Line(0, 0, 10, 0), Line(10, 0, 10, 2), Line(20, 5, 21, 6)};
  const PX_ELEMENT record = Empty(PX_TYPE_GROUP);
  PX_NODE* group = PXioAppendElement(&record, &db);
  EXPECT_THAT(RectOf(group, db), testing::ElementsAre(0, 0, 0, 0));
  PXioAppendMemberElement(group, &lines[0], &db);
  PXioAppendMemberElement(PXioAppendMemberElement(group, &record, &db), &lines[2], &db);
  EXPECT_THAT(RectOf(group, db), testing::ElementsAre(0, 6, 21, 0));

  const PX_ELEMENT head = Empty(PX_TYPE_FIGURE_GROUP);
  PX_NODE* figure = PXioCreateFgroupHead(&head, &db);
  PXioAppendMemberElement(figure, &lines[0], &db);
  PXioAppendMemberElement(figure, &lines[1], &db);
  PX_ELEMENT symbol = Symbol(0, 0);
  symbol.symbol.angle = std::numbers::pi / 2;
  EXPECT_THAT(RectOf(PXioAppendFgroup(figure, &symbol, &db), db), testing::ElementsAre(-2, 10, 0, 0));
}

}  // namespace
