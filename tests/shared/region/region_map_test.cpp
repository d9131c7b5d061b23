/*
 * Checks that RegionMap finds the closed outline around a point among loose elements, and that
 * OutlineTrace can follow one step by step. A Sheet owns the elements and hands the map two
 * functions, one to list the nodes near a box and one to read a node. Random sheets are tested by
 * properties that hold for whatever was drawn, since no expected outline is known; two fixed
 * sheets then check order, direction, area and the choices at branches.
 */
#include "lib/shared/region/region_map.h"

#include <random>
#include <set>

#include "../geometry/element.h"
#include "../geometry/tolerances.h"
#include "lib/shared/region/outline_trace.h"
#include "lib/shared/region/region.h"

using namespace geometry;

namespace {

constexpr double kTolerance = 1e-6;

struct Sheet {
  std::vector<PX_ELEMENT> elements;

  // A node is just the address of an element in the vector, so it is valid only until the vector
  // grows and moves.
  PX_NODE* Node(std::size_t i) { return reinterpret_cast<PX_NODE*>(&elements[i]); }
  // The map's functions hold this sheet's address, so the sheet must outlive the map and stay
  // where it is.
  RegionMap Map() {
    return {{.elementsIn =
                 [this](const DRECT& box) {
                   std::vector<PX_NODE*> found;
                   for (std::size_t i = 0; i < elements.size(); ++i) {
                     if (MayTouch(elements[i], box)) found.push_back(Node(i));
                   }
                   return found;
                 },
             .read = [](PX_NODE* node) { return *reinterpret_cast<const PX_ELEMENT*>(node); }},
            kTolerance};
  }
  static bool MayTouch(const PX_ELEMENT& element, const DRECT& box) {
    const ElementFigure figure(element);
    const DPOINT a = figure.At(0);
    const DPOINT b = figure.At(1);
    // A curve can reach beyond its two ends, and a full circle has both ends in one place, so the
    // box is widened. It may come out too large, which is harmless: the list may name too many
    // elements but must not miss one.
    const double bulge = figure.IsLine() ? 0 : 2 * std::fmax(figure.Whole().first, figure.Whole().second);
    return std::fmin(a.x, b.x) - bulge <= box.right && std::fmax(a.x, b.x) + bulge >= box.left &&
           std::fmin(a.y, b.y) - bulge <= box.top && std::fmax(a.y, b.y) + bulge >= box.bottom;
  }
  void AddFrame(DPOINT corner, double width, double height) {
    // The sides come in the order lower, right, upper, left, and the tests below rely on these
    // indices.
    const DPOINT corners[] = {corner, Moved(corner, {width, 0}), Moved(corner, {width, height}),
                              Moved(corner, {0, height}), corner};
    for (int i = 0; i < 4; ++i) elements.push_back(LineElement(corners[i], corners[i + 1]));
  }
};

// The middles of all pieces, seen from a corner: equal for equal loops.
std::multiset<std::pair<double, double>> Shape(std::span<const PX_ELEMENT> loop, DPOINT corner) {
  std::multiset<std::pair<double, double>> shape;
  for (const PX_ELEMENT& piece : loop) {
    const Vector v = From(corner, ElementFigure(piece).At(0.5));
    // Rounding to thousandths lets the middles be compared exactly despite small errors. As a set
    // has no order, loops that begin at different pieces are equal too.
    shape.insert({std::round(v.x * 1e3) / 1e3 + 0, std::round(v.y * 1e3) / 1e3 + 0});
  }
  return shape;
}

double AreaOf(std::span<const PX_ELEMENT> loop) { return AreaOfLoops(loop); }

// Lines and arcs in a frame: some end on others, lie on them, touch them, or stand alone.
struct RandomSheet : Sheet {
  std::mt19937 random;
  DPOINT corner;

  RandomSheet(unsigned seed, DPOINT corner) : random(seed), corner(corner) {
    // The frame comes first: it gives Any something to choose from and puts a closed border around
    // the points that are tested.
    AddFrame(corner, 100, 100);
    const int count = 5 + static_cast<int>(random() % 25);
    for (int i = 0; i < count; ++i) Add();
  }
  double Real(double from, double to) { return std::uniform_real_distribution(from, to)(random); }
  DPOINT Point(double margin = 0) { return Moved(corner, {Real(margin, 100 - margin), Real(margin, 100 - margin)}); }
  // The reference is lost when the vector grows, so callers must be done with it before they add
  // an element.
  const PX_ELEMENT& Any() { return elements[random() % elements.size()]; }

  void Add() {
    switch (random() % 8) {
      case 0:
      case 1: elements.push_back(LineElement(Point(), Point())); break;
      case 2: elements.push_back(LineElement(Point(), ElementFigure(Any()).At(Real(0, 1)))); break;  // T-joint
      case 3: {  // on another one, in part beyond it
        const PX_ELEMENT part = PartOf(Any(), Real(0.1, 0.4), Real(0.5, 1));
        elements.push_back(part);
        break;
      }
      // Centres keep 30 away from the frame and radii stay below 30, so the circle remains within
      // it.
      case 4: elements.push_back(CircleElement(Point(30), Real(1, 30))); break;
      case 5: elements.push_back(ArcElement(Point(30), Real(1, 30), Real(0, 6), Real(0, 6))); break;
      case 6: {  // touches another one
        const ElementFigure figure(Any());
        const double place = Real(0, 1);
        const double radius = Real(1, 10);
        // With its centre one radius to the left of the tangent, the circle meets the other
        // element at that place without crossing it there.
        elements.push_back(CircleElement(Moved(figure.At(place), Left(figure.TangentAt(place)) * radius), radius));
        break;
      }
      default: {
        PX_ELEMENT ellipse = EllipseElement(Point(30), Point(30), Real(0.3, 1));
        elements.push_back(ellipse);
      }
    }
  }
  bool IsFree(DPOINT p, double by) {
    return std::ranges::none_of(
        elements, [&](const PX_ELEMENT& element) { return Distance(ElementFigure(element).NearestTo(p), p) < by; });
  }
  bool Sees(DPOINT a, DPOINT b) {
    const ElementFigure sight(LineElement(a, b));
    return std::ranges::none_of(elements, [&](const PX_ELEMENT& element) {
      return std::ranges::any_of(CrossElements(sight, ElementFigure(element)), &ElementCrossing::IsOnBoth);
    });
  }
};

struct RegionMaps : WithTolerances {};

}  // namespace

TEST_F(RegionMaps, FindTheRoomAroundAPointAmongAnything) {
  for (unsigned seed = 0; seed < 150; ++seed) {
    // Every other sheet lies a million units to the right, where coordinates are coarser.
    RandomSheet sheet(seed, {seed % 2 == 0 ? 0.0 : 1e6, 0});
    RegionMap map = sheet.Map();
    for (int i = 0; i < 5; ++i) {
      const DPOINT p = sheet.Point(0.01);
      // So close to an element, it could be unclear which room the point belongs to.
      if (!sheet.IsFree(p, 0.01)) continue;
      const std::vector<PX_ELEMENT> loop = map.LoopAround(p);
      const std::string where =
          "sheet " + std::to_string(seed) + " at " + std::to_string(p.x - sheet.corner.x) + ", " + std::to_string(p.y);
      const Region room(loop);
      ASSERT_EQ(room.Find(p), Region::Place::kInside) << where;

      // Whoever walks about in the room stays in it.
      DPOINT q = p;
      // The walk moves on only where the straight way meets no element, so it can't leave the
      // room. If it ends outside the loop, the loop was too small.
      for (int step = 0; step < 100; ++step) {
        const DPOINT next = sheet.Point();
        if (sheet.IsFree(next, 0.01) && sheet.Sees(q, next)) q = next;
      }
      ASSERT_EQ(room.Find(q), Region::Place::kInside) << where;

      // Beside each piece of its border there is the same room.
      const auto shape = Shape(loop, sheet.corner);
      for (const PX_ELEMENT& piece : loop) {
        const ElementFigure figure(piece);
        // Both sides are tried because a piece may run either way round the room; the side that
        // isn't inside is skipped below.
        for (const double side : {1e-3, -1e-3}) {
          const Vector away = Left(figure.TangentAt(0.5)) * side;
          const DPOINT beside = Moved(figure.At(0.5), away);
          // The piece itself is 1e-3 away, so the limit of 9e-4 lets it pass but drops points with
          // another element closer by.
          if (room.Find(beside) != Region::Place::kInside || !sheet.IsFree(beside, 9e-4)) continue;
          // The sight starts a hundredth of the way out, as it would otherwise meet the piece
          // itself. An element in between means that the point is in another room.
          if (!sheet.Sees(Moved(figure.At(0.5), away * 0.01), beside)) continue;
          ASSERT_EQ(Shape(map.LoopAround(beside), sheet.corner), shape) << where;
        }
      }
    }
  }
}

TEST_F(RegionMaps, GiveTheLoopInOrderFromThePieceAbove) {
  Sheet sheet;
  sheet.AddFrame({0, 0}, 100, 50);
  // Turned round, this side runs from left to right, against the way the others go round the
  // frame.
  std::swap(sheet.elements[2].line.start, sheet.elements[2].line.end);  // the upper side
  sheet.elements[1].colour = 5;
  sheet.elements.push_back(LineElement({40, -10}, {40, 60}));  // divides the room
  sheet.elements.push_back(LineElement({60, 0}, {60, 30}));    // a dead end
  sheet.elements.push_back(CircleElement({75, 30}, 5));        // an island above the point
  RegionMap map = sheet.Map();
  // The four points share one room but are awkward in different ways: 60 is right above the dead
  // end, 75 is below the middle of the island, and 80 is level with the island's edge.
  for (const double x : {70.0, 60.0, 75.0, 80.0}) {
    const std::vector<PX_ELEMENT> loop = map.LoopAround({x, x == 60 ? 40.0 : 10.0});
    // The lower side counts twice, as the dead end divides it at x = 60; the dead end and the
    // island are left out.
    ASSERT_EQ(loop.size(), 5U) << x;
    // The plus sign passes the field's value to the macro instead of a reference to the field.
    EXPECT_EQ(+loop[0].line.start.x, 40);  // it keeps its direction
    EXPECT_EQ(+loop[0].line.end.x, 100);
    EXPECT_EQ(+loop[1].colour, 5);
    EXPECT_NEAR(AreaOf(loop), 60 * 50, 1e-9);
  }
  // From within the island, the circle itself is the border.
  EXPECT_NEAR(AreaOf(map.LoopAround({75, 30})), 25 * kPi, 1e-9);
  EXPECT_TRUE(map.LoopAround({-5, 5}).empty());
  // A stop function that returns true ends the search without a loop.
  EXPECT_TRUE(map.LoopAround({70, 10}, [] { return true; }).empty());
}

TEST_F(RegionMaps, LetAnOutlineBeFollowedByHand) {
  using State = OutlineTrace::State;
  Sheet sheet;
  sheet.AddFrame({0, 0}, 100, 50);
  sheet.elements.push_back(LineElement({40, 0}, {40, 50}));
  sheet.elements.push_back(LineElement({70, 50}, {70, 80}));  // leads away
  sheet.elements.push_back(CircleElement({20, 20}, 5));
  RegionMap map = sheet.Map();
  OutlineTrace trace(map);
  // The line that leads away has a free end, so no outline can come back to it.
  EXPECT_EQ(trace.Begin(sheet.Node(5), {70, 60}), State::kCannotClose);
  EXPECT_EQ(trace.Begin(sheet.Node(6), {25, 20}), State::kClosed);
  EXPECT_EQ(trace.Outline()[0].type, PX_TYPE_CIRCLE);

  // From the lower side rightwards, round to where one line leads away.
  EXPECT_EQ(trace.Begin(sheet.Node(0), {60, 1}), State::kAtBranch);
  // The lower side from x = 40, the right side, and the upper side back to x = 70, where the first
  // choice is due.
  EXPECT_EQ(trace.Pieces().size(), 3U);
  // A way that leads nowhere is refused, and both ways remain open to choose from.
  EXPECT_EQ(trace.Choose({70, 70}), State::kLedNowhere);
  EXPECT_EQ(trace.Ways().size(), 2U);
  // This adds the upper side from 70 to 40, where the dividing line makes the next branch.
  EXPECT_EQ(trace.Choose({50, 50}), State::kAtBranch);
  EXPECT_EQ(trace.Pieces().size(), 4U);
  EXPECT_TRUE(trace.StepBack());
  EXPECT_EQ(trace.Pieces().size(), 3U);
  EXPECT_EQ(trace.Choose({50, 50}), State::kAtBranch);
  // Down the dividing line the trace returns to (40, 0), where it began, and encloses 60 by 50.
  EXPECT_EQ(trace.Choose({40, 25}), State::kClosed);
  EXPECT_NEAR(AreaOf(trace.Outline()), 60 * 50, 1e-9);

  EXPECT_EQ(trace.Begin(sheet.Node(0), {60, 1}), State::kAtBranch);
  // No choice has been made yet, so stepping back takes away the beginning itself and leaves
  // nothing for a second step.
  EXPECT_TRUE(trace.StepBack());
  EXPECT_FALSE(trace.StepBack());
  EXPECT_TRUE(trace.Pieces().empty());
}
