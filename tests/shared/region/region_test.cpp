/*
 * Checks what can be done with a Region once its border is known: telling inside from outside,
 * clipping elements, measuring areas, standing beside other regions and hatching. The helpers
 * build borders from frames and lone closed curves; All puts several loops into one list, where a
 * loop within another is a hole and one within the hole is an island. Expected values come from
 * plain geometry, worked out apart from the code under test.
 */
#include "lib/shared/region/region.h"

#include <random>

#include "../geometry/element.h"
#include "../geometry/tolerances.h"
#include "lib/shared/region/hatching.h"

using namespace geometry;

namespace {

using Loop = std::vector<PX_ELEMENT>;

struct Regions : WithTolerances {
  static Loop Frame(DPOINT corner, double width, double height) {
    const DPOINT a = Moved(corner, {width, 0});
    const DPOINT b = Moved(corner, {width, height});
    const DPOINT c = Moved(corner, {0, height});
    // The second side runs against the other three, so a loop's pieces need not all point the same
    // way round.
    Loop loop{LineElement(corner, a), LineElement(b, a), LineElement(b, c), LineElement(c, corner)};
    loop.front().subType = 104;
    loop.back().subType = 105;
    return loop;
  }
  static Loop Lone(PX_ELEMENT closed) {
    closed.subType = 104;
    return {closed};
  }
  static Loop All(std::initializer_list<Loop> loops) {
    Loop all;
    for (const Loop& loop : loops) all.insert(all.end(), loop.begin(), loop.end());
    return all;
  }
};

}  // namespace

// Rounded corners, an ellipse, and gaps below the tolerance. Points level with corners are the ones that go wrong.
TEST_F(Regions, KnowInsideFromOutsideLevelWithAnyCorner) {
  // The same shape is tried again a million units away, where small gaps are harder to tell from
  // rounding.
  for (const double far : {0.0, 1e6}) {
    const DPOINT o{far, -far};
    const auto at = [&](double x, double y) { return Moved(o, {x, y}); };
    const Region region(All({{LineElement(at(0, 0), at(40, 0)), ArcElement(at(40, 10), 10, 1.5 * kPi, 0.5 * kPi),
                              LineElement(at(40, 20), at(20, 20 + 5e-7)), LineElement(at(20, 20), at(0, 40)),
                              LineElement(at(0, 0), at(5e-7, 40))},
                             {EllipseElement(at(10, 10), at(16, 10), 0.5)}}));
    // The same shape as a formula: left of x = 40 a band 20 high with a slope on top, right of it
    // half a disc, less an ellipse with half-axes 6 and 3. So (10, 25) is inside, as 10 + 25 < 40,
    // and (30, 25) is not.
    const auto isInside = [](double x, double y) {
      const bool outer = x > 0 && y > 0 && (x < 40 ? y < 20 || x + y < 40 : std::hypot(x - 40, y - 10) < 10);
      const bool hole = std::hypot((x - 10) / 6, (y - 10) / 3) < 1;
      return outer && !hole;
    };
    // Steps of a half hit the heights of the corners, 0, 20 and 40, exactly, where a level line
    // through the point runs right into a corner.
    for (double y = -5.5; y < 45; y += 0.5) {
      for (double x = -5.3; x < 55; x += 0.37) {
        ASSERT_EQ(region.Find(at(x, y)) == Region::Place::kInside, isInside(x, y)) << x << ", " << y;
      }
    }
    // Corners, a side, the tip of the rounded end, two points of the hole and the middle of the
    // slope at (10, 30).
    for (const DPOINT p : {at(0, 0), at(20, 0), at(50, 10), at(10, 7), at(16, 10), at(10, 30)}) {
      EXPECT_EQ(region.Find(p), Region::Place::kBorder);
    }
  }
}

TEST_F(Regions, ClipElementsWhereverTheyCrossTheBorder) {
  // The hole reaches from 3 to 7 along the middle line, which gives the cuts of the first case.
  const Region room(All({Frame({0, 0}, 10, 10), Lone(CircleElement({5, 5}, 2))}));
  struct Case {
    const char* name;
    PX_ELEMENT element;
    const char* inside;
    const char* outside;
  };
  // What lies on the border belongs to neither result: the line along a side loses its part from 2
  // to 10 both times, and the arc on the hole vanishes. A curve cut twice stays in one piece
  // across its own starting place, as the circle around a corner does from (0, 2) round to (2, 0).
  for (const Case& c : {
           Case{"across the hole", LineElement({-1, 5}, {11, 5}), "0,5-3,5 7,5-10,5 ", "-1,5-0,5 3,5-7,5 10,5-11,5 "},
           {"along a side", LineElement({2, 0}, {12, 0}), "", "10,0-12,0 "},
           {"through two corners", LineElement({-1, 11}, {1, 9}), "0,10-1,9 ", "-1,11-0,10 "},
           {"inside", LineElement({1, 1}, {2, 2}), "1,1-2,2 ", ""},
           {"touches the hole", LineElement({1, 3}, {9, 3}), "1,3-9,3 ", ""},
           {"circle inside", CircleElement({1.5, 1.5}, 1), "2.5,1.5-2.5,1.5 ", ""},
           {"circle outside", CircleElement({20, 5}, 1), "", "21,5-21,5 "},
           {"circle around a corner", CircleElement({0, 0}, 2), "2,0-0,2 ", "0,2-2,0 "},
           {"ellipse across a side", EllipseElement({10, 2}, {12, 2}, 0.5), "10,3-10,1 ", "10,1-10,3 "},
           {"arc on the hole", ArcElement({5, 5}, 2, 0, 1), "", ""},
       }) {
    EXPECT_EQ(Text(room.Clip(c.element, Region::Place::kInside)), c.inside) << c.name;
    EXPECT_EQ(Text(room.Clip(c.element, Region::Place::kOutside)), c.outside) << c.name;
  }
  // With the last argument true, parts on the border are kept as well.
  EXPECT_EQ(Text(room.Clip(LineElement({2, 0}, {12, 0}), Region::Place::kInside, true)), "2,0-10,0 ");
}

TEST_F(Regions, HaveExactAreas) {
  const Loop halfDisc{LineElement({-10, 0}, {10, 0}), ArcElement({0, 0}, 10, 0, kPi)};
  Loop bay = Frame({0, 0}, 10, 10);  // its right side bends inwards
  // The arc bulges to the left as far as (5, 5) and takes half a disc of radius 5, 12.5 pi, from
  // the square.
  bay[1] = ArcElement({10, 5}, 5, kPi / 2, 1.5 * kPi);
  Loop many;  // a regular polygon
  constexpr int kSides = 3000;
  for (int i = 0; i < kSides; ++i) {
    const auto corner = [](int n) {
      return DPOINT{100 * std::cos(2 * kPi * n / kSides), 100 * std::sin(2 * kPi * n / kSides)};
    };
    // Each side spans a triangle of 100 * 100 / 2 * sin(2 pi / 3000) with the centre, hence the
    // 5000 in the expected area.
    many.push_back(LineElement(corner(i), corner(i + 1)));
  }
  // The half-axes are 8 and 4, so the half measures 16 pi; the line that closes it runs along the
  // short axis.
  PX_ELEMENT half = EllipseElement({0, 0}, {0, 8}, 0.5);
  half.type = PX_TYPE_ELLIPTIC_ARC;
  half.ellipse.startAngle = 0;
  half.ellipse.endAngle = kPi;
  struct Case {
    const char* name;
    Loop loops;
    double area;
  };
  for (const Case& c : {
           Case{"rectangle", Frame({1e6, 1e6}, 10, 5), 50},
           {"small circle", Lone(CircleElement({3, 3}, 0.0005)), kPi * 0.0005 * 0.0005},
           {"ellipse", Lone(EllipseElement({3, 3}, {3, 7}, 0.5)), 8 * kPi},
           {"half a disc", halfDisc, 50 * kPi},
           {"half an ellipse", {half, LineElement({-4, 0}, {4, 0})}, 16 * kPi},
           {"bay", bay, 100 - 12.5 * kPi},
           {"hole and island", All({Frame({0, 0}, 30, 30), Frame({5, 5}, 20, 20), Lone(CircleElement({15, 15}, 5))}),
            900 - 400 + 25 * kPi},
           {"neighbours", All({Frame({0, 0}, 10, 10), Frame({10, 0}, 5, 10)}), 150},
           {"many sides", many, kSides * 5000 * std::sin(2 * kPi / kSides)},
       }) {
    // The error allowed grows with the area, but stays at 1e-9 for areas below 1.
    EXPECT_NEAR(AreaOfLoops(c.loops), c.area, 1e-9 * std::fmax(1, c.area)) << c.name;
  }
}

TEST_F(Regions, StandBesideOthersWithoutCrossingThem) {
  const std::vector<Loop> older{Frame({0, 0}, 10, 10), Frame({10, 0}, 10, 10)};
  struct Case {
    const char* name;
    Loop border;
    bool mayStand;
  };
  // Shared sides and nesting are allowed, even an outline that surrounds both older ones exactly.
  // Refused are a repeated outline and borders that cross, such as the flat ellipse that leaves
  // its square on the left and the right.
  for (const Case& c : {Case{"apart", Frame({50, 0}, 5, 5), true},
                        {"within one", Frame({2, 2}, 5, 5), true},
                        {"around both", Frame({-5, -5}, 40, 40), true},
                        {"beside one", Frame({20, 0}, 5, 10), true},
                        {"the outline of both", Frame({0, 0}, 20, 10), true},
                        {"the same", Frame({10, 0}, 10, 10), false},
                        {"across one", Frame({5, 5}, 30, 2), false},
                        {"across a corner", Lone(CircleElement({0, 0}, 1)), false},
                        {"crossing several times", Lone(EllipseElement({5, 5}, {11, 5}, 0.2)), false}}) {
    EXPECT_EQ(MayStandBeside(c.border, older), c.mayStand) << c.name;
  }
  EXPECT_TRUE(MayStandBeside(older[0], {}));
}

TEST_F(Regions, AreHatchedThroughTheBasePoint) {
  const Region room(Frame({0, 0}, 10, 4));
  std::vector<PX_ELEMENT> pieces;
  const HatchOutput output{[&](const PX_ELEMENT& piece) { pieces.push_back(piece); }, {}};
  // The base line is far outside the room, and still sets where the lines fall: from 1001 in steps
  // of 2 they reach the odd heights, 1 and 3 in this room.
  PX_ELEMENT base = LineElement({1000, 1001}, {1001, 1001});
  EXPECT_TRUE(HatchWithLines(room, base, 2, output));
  EXPECT_EQ(Text(pieces), "0,1-10,1 0,3-10,3 ");
  pieces.clear();
  // A distance of 0 draws nothing and still counts as success, unlike a stop by the user's
  // function, which gives false.
  EXPECT_TRUE(HatchWithLines(room, base, 0, output));
  EXPECT_FALSE(HatchWithLines(room, base, 2, {output.take, [] { return true; }}));
  EXPECT_TRUE(pieces.empty());
}

TEST_F(Regions, AreFilledWithWholeAndCutCells) {
  PX_ELEMENT dot{};
  dot.type = PX_TYPE_POINT;
  dot.point.position = {1, 1};
  // The cell is 2 wide and 1 high, with a line across its full width and one dot.
  const HatchPattern pattern{{LineElement({0, 0}, {2, 0}), dot}, {0, 1, 2, 0}};
  for (const double angle : {0.0, 0.5, 2.0, 4.0}) {
    const Region disc(Lone(CircleElement({100, 100}, 20)));
    double length = 0;
    int dots = 0;
    const HatchOutput output{[&](const PX_ELEMENT& piece) {
                               dots += piece.type == PX_TYPE_POINT;
                               if (piece.type != PX_TYPE_LINE) return;
                               length += Distance(piece.line.start, piece.line.end);
                               // The middle of a piece is tested because its ends lie on the
                               // border when the piece was cut; a piece may also touch the border,
                               // so just outside is excluded.
                               EXPECT_NE(disc.Find(ElementFigure(piece).At(0.5)), Region::Place::kOutside);
                             },
                             {}};
    EXPECT_TRUE(HatchWithPattern(disc, pattern, {3, 4}, angle, output));
    // The lines are 1 apart, so their total length comes close to the area, 400 pi or about 1257.
    // The dots, one per cell of area 2, number about 628.
    EXPECT_NEAR(length, kPi * 400, 10);  // one line in each unit of height
    EXPECT_GT(dots, 400);
    HatchPattern flat = pattern;
    flat.cell.top = 0;
    // A cell without height can't cover the disc however often it is repeated, yet the call must
    // come to an end and report success.
    EXPECT_TRUE(HatchWithPattern(disc, flat, {}, angle, output));
  }
}
