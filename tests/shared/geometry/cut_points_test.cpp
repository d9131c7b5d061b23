/*
 * Finds where figures cut each other and sorts such points along a line, an arc or an ellipse. The
 * cut routines treat an arc as a whole circle; the sort routines then drop what is off the
 * element, reorder the points in place and return how many are left at the front. Angles are
 * sorted together with their points.
 */
#include "tolerances.h"

namespace {

struct CutPoints : WithTolerances {
  static PX_ELEMENT Line(DPOINT a, DPOINT b) {
    PX_ELEMENT element{};
    element.type = PX_TYPE_LINE;
    element.line = {a, b};
    return element;
  }
  static PX_ELEMENT Arc(PX_TYPE type, double start, double end) {
    PX_ELEMENT element{};
    element.type = type;
    element.arc = {.centre = {}, .radius = 10, .startAngle = start, .endAngle = end};
    return element;
  }
  static PX_ELEMENT Ellipse(DPOINT majorEnd) {
    PX_ELEMENT element{};
    element.type = PX_TYPE_ELLIPSE;
    element.ellipse.majorEnd = majorEnd;
    element.ellipse.ratio = 0.5;
    return element;
  }
};

}  // namespace

TEST_F(CutPoints, ComeInOrderAlongALineWithoutItsEnds) {
  // The points at 10 and within 1e-9 of 0 count as the ends of the line and 12 lies beyond it, so
  // 3 and 7 remain.
  DPOINT points[] = {{7, 0}, {10, 0}, {3, 0}, {0, 1e-9}, {12, 0}};
  EXPECT_EQ(SortCutPointsOnLine(Line({0, 0}, {10, 0}), points, 5), 2);
  EXPECT_EQ(points[0].x, 3);
  EXPECT_EQ(points[1].x, 7);
}

TEST_F(CutPoints, ComeInOrderAlongAnArcFromItsStart) {
  struct Case {
    PX_TYPE type;
    double start, end;
    std::vector<double> kept;
  };
  const double given[] = {kPi / 4, kPi, 1.75 * kPi, 1.5 * kPi, kPi / 2};
  // Order follows the arc and not the size of the angle: from 1.5 pi across 0 comes 1.75 pi and
  // then pi / 4. Unlike on a line, a point at the start stays, while the one at the end, pi / 2,
  // goes.
  for (const Case& c : {Case{PX_TYPE_ARC, 1.5 * kPi, kPi / 2, {1.5 * kPi, 1.75 * kPi, kPi / 4}},
                        {PX_TYPE_CIRCLE, 0, 0, {kPi / 4, kPi / 2, kPi, 1.5 * kPi, 1.75 * kPi}},
                        {PX_TYPE_ARC, 3.5, 4, {}}}) {
    std::vector<double> angles(std::begin(given), std::end(given));
    std::vector<DPOINT> points;
    for (const double angle : angles) points.push_back({10 * std::cos(angle), 10 * std::sin(angle), 0});
    const int count = SortCutPointsOnArc(Arc(c.type, c.start, c.end), points.data(), angles.data(), 5);
    angles.resize(count);
    EXPECT_EQ(angles, c.kept);
    for (int i = 0; i < count; ++i) EXPECT_DOUBLE_EQ(points[i].x, 10 * std::cos(angles[i]));
  }
}

TEST_F(CutPoints, OfTwoEllipsesHaveAnglesFromBothCentresAndKeepToTheArc) {
  KoCALCrossPoint crossings[4];
  int count = 0;
  double angles[2][4];
  PX_ELEMENT ellipse = Ellipse({10, 0});
  // The ellipses have half axes of 10 and 5 and stand crosswise, so they meet where x and y are
  // both the root of 20 in size. The angles are directions from the centre, odd multiples of 45
  // degrees.
  EXPECT_EQ(CutPointsEllipseEllipse(ellipse, Ellipse({0, 10}), crossings, &count, angles[0], angles[1]), 4);
  ASSERT_EQ(count, 4);
  DPOINT points[4];
  std::ranges::transform(crossings, points, &KoCALCrossPoint::point);
  ellipse.type = PX_TYPE_ELLIPTIC_ARC;
  ellipse.ellipse.startAngle = kPi;
  ellipse.ellipse.endAngle = kPi / 2;
  // The arc from pi across 0 to pi / 2 leaves out the crossing at 0.75 pi; the others come as
  // 1.25, 1.75 and 0.25 pi.
  EXPECT_EQ(SortCutPointsOnEllipse(ellipse, points, angles[0], 4), 3);
  for (int i = 0; i < 3; ++i) {
    EXPECT_NEAR(angles[0][i], std::fmod(1.25 + 0.5 * i, 2) * kPi, 1e-12);
    EXPECT_NEAR(points[i].x, std::sqrt(20) * (i == 0 ? -1 : 1), 1e-12);
  }
}

TEST_F(CutPoints, OfALineTakeAnArcAsAWholeCircle) {
  KoCALCrossPoint crossings[2];
  int count = 0;
  double angles[2];
  const PX_ELEMENT line = Line({0, -20}, {0, 20});
  EXPECT_EQ(CutPointsLineCircle(Arc(PX_TYPE_ARC, 0, kPi), line, crossings, &count, angles), 2);
  // The crossing at 1.5 pi is reported although the arc covers only the upper half.
  EXPECT_THAT(angles, testing::UnorderedElementsAre(testing::DoubleEq(kPi / 2), testing::DoubleEq(1.5 * kPi)));
  // A line without length gives -1, not 0, and resets the count.
  EXPECT_EQ(CutPointsLineCircle(Arc(PX_TYPE_ARC, 0, kPi), Line({0, 0}, {0, 0}), crossings, &count, angles), -1);
  EXPECT_EQ(count, 0);
}
