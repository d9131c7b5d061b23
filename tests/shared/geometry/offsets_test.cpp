/*
 * Tests offsets of single elements and of chains of them. A point first decides the side, then a
 * single curve grows or shrinks by a width, and at last whole chains are shifted, with neighbours
 * trimmed or extended until they meet. Chains are compared as text, so order and direction of the
 * results count too.
 */
#include "lib/shared/geometry/offsets.h"

#include "element.h"
#include "lib/curves/element_figure.h"
#include "tolerances.h"

using namespace geometry;

namespace {

struct Offsets : WithTolerances {
  // Joins each corner to the next, so n corners give n - 1 lines and a closed shape repeats its
  // first corner. At least one corner is needed, or the loop runs past the end.
  static std::vector<PX_ELEMENT> Polygon(std::initializer_list<DPOINT> corners) {
    std::vector<PX_ELEMENT> lines;
    for (const DPOINT* corner = corners.begin(); corner + 1 != corners.end(); ++corner) {
      lines.push_back(LineElement(corner[0], corner[1]));
    }
    return lines;
  }
};

}  // namespace

TEST_F(Offsets, TakeTheSideOfThePoint) {
  struct Case {
    PX_ELEMENT element;
    DPOINT point;
    OffsetSide side;
  };
  const PX_ELEMENT line = LineElement({0, 0}, {10, 0});
  const PX_ELEMENT quarter = ArcElement({0, 0}, 10, 0, kPi / 2);
  const PX_ELEMENT ellipse = EllipseElement({0, 0}, {10, 0}, 0.5);
  // Left of a line is inner, and a point on it counts as outer. Beyond the sweep of the quarter,
  // distance from the centre does not settle it alone: (-20, 0) is inner although 20 exceeds the
  // radius.
  for (const Case& c : {Case{line, {5, 1}, OffsetSide::kInner},
                        {line, {5, 0}, OffsetSide::kOuter},
                        {quarter, {8, 8}, OffsetSide::kOuter},
                        {quarter, {0, 0}, OffsetSide::kInner},
                        {quarter, {-20, 0}, OffsetSide::kInner},
                        {quarter, {-0.1, 12}, OffsetSide::kOuter},  // just past its end
                        {ellipse, {0, 4.9}, OffsetSide::kInner},
                        {ellipse, {0, 5.1}, OffsetSide::kOuter}}) {
    EXPECT_EQ(SideOf(c.element, c.point), c.side) << c.element.type << " from " << c.point.x << ", " << c.point.y;
  }
}

TEST_F(Offsets, ChangeCurvesUntilTheyShrinkAway) {
  const PX_ELEMENT ellipse = EllipseElement({0, 0}, {10, 0}, 0.5);
  // EXPECT_EQ takes its arguments by reference; the unary plus hands it a copy of the field.
  EXPECT_EQ(+OffsetElement(CircleElement({}, 1), OffsetSide::kOuter, 2)->circle.radius, 3);
  EXPECT_FALSE(OffsetElement(CircleElement({}, 1), OffsetSide::kInner, 2));
  // The shorter half axis is 10 * 0.5 = 5, so nothing of it would be left.
  EXPECT_FALSE(OffsetElement(ellipse, OffsetSide::kInner, 5));
  const std::optional<PX_ELEMENT> larger = OffsetElement(ellipse, OffsetSide::kOuter, 1);
  EXPECT_DOUBLE_EQ(larger->ellipse.majorEnd.x, 11);
  // Both half axes grow by 1, to 11 and 6, so the ratio changes as well.
  EXPECT_DOUBLE_EQ(larger->ellipse.ratio, 6.0 / 11);
}

TEST_F(Offsets, NeighboursInAChainMeet) {
  const std::vector<PX_ELEMENT> square = Polygon({{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}});
  std::vector<PX_ELEMENT> mixed = square;  // two of its lines run the other way
  // The result must keep each line's own direction, as the swapped pairs in the expected text
  // show.
  for (const std::size_t i : {1U, 2U}) std::swap(mixed[i].line.start, mixed[i].line.end);
  // Inwards by 3, the outer lines become y = 3 and x = 7 and meet at (7, 3). The shifted cut would
  // reach y = 3 only at x = 7.76, beyond that corner, so it drops out.
  const std::vector<PX_ELEMENT> cut = Polygon({{0, 0}, {9, 0}, {10, 1}, {10, 10}});  // a corner cut off
  const std::vector<PX_ELEMENT> bent{LineElement({-10, 5}, {0, 5}), ArcElement({0, 0}, 5, 0, kPi / 2),
                                     LineElement({5, 0}, {20, 0})};
  // Both arcs run between (4, 0) and (-4, 0). Shrunk to radius 4 about centres 3 off the axis,
  // they meet at the root of 16 - 9, 2.64575.
  const std::vector<PX_ELEMENT> lens{ArcElement({0, -3}, 5, std::atan2(3, 4), std::atan2(3, -4)),
                                     ArcElement({0, 3}, 5, std::atan2(-3, -4), std::atan2(-3, 4))};
  struct Case {
    const char* name;
    std::span<const PX_ELEMENT> chain;
    bool isClosed;
    // The side of this element on which the point lies sets the side for the entire chain.
    std::size_t picked;
    DPOINT point;
    double width;
    const char* result;
  };
  for (const Case& c : {
           Case{"corner, inwards", {square.data(), 2}, false, 0, {5, 1}, 1, "0,1-9,1 9,1-9,10 "},
           {"square, inwards", square, true, 2, {5, 5}, 1, "1,1-9,1 9,1-9,9 9,9-1,9 1,9-1,1 "},
           {"square, outwards", mixed, true, 1, {15, 5}, 1, "-1,-1-11,-1 11,11-11,-1 -1,11-11,11 -1,11--1,-1 "},
           {"square, without room", square, true, 0, {5, 5}, 6, ""},
           {"a cut corner vanishes", cut, false, 0, {5, 5}, 3, "0,3-7,3 7,3-7,10 "},
           {"line, arc, line", bent, false, 1, {6, 6}, 1, "-10,6-0,6 5.91608,1-0,6 5.91608,1-20,1 "},
           {"two arcs", lens, true, 0, {0, 0}, 1, "2.64575,0--2.64575,0 -2.64575,0-2.64575,0 "},
       }) {
    EXPECT_EQ(Text(OffsetChain(c.chain, c.isClosed, c.picked, c.point, c.width)), c.result) << c.name;
  }
}
