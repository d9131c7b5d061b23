/*
 * Sets what Place does to a whole element against what its Placement does to single points. The
 * first test draws random lines and curves, places a copy of each and compares points of the
 * figure before and after, so element and point mapping check each other. The other two work out
 * by hand what a mirror makes of an arc's marks and of a text's angle and alignment.
 */
#include "lib/curves/placement.h"

#include "random_elements.h"

using namespace geometry;

TEST(Place, TakesEveryPointOfAnElementAlong) {
  RandomElements elements;
  for (const double far : {0.0, 1e6}) {
    elements.origin = {far, -far};
    for (int i = 0; i < 2000; ++i) {
      const PX_ELEMENT element = elements.Next();
      const DPOINT about = Moved(elements.origin, {elements.Real(-50, 50), elements.Real(-50, 50)});
      const DPOINT other = Moved(about, Direction(elements.Real(-4, 4)) * 10);
      const bool mirrors = i % 2 == 1;
      const Placement placement =
          mirrors ? Mirroring(about, other) : Moving(about, other, elements.Real(-4, 4), elements.Real(0.1, 10));
      PX_ELEMENT placed = element;
      Place(placed, placement);
      const ElementFigure before(element);
      const ElementFigure after(placed);
      for (const double place : {0.0, 0.3, 1.0}) {
        const DPOINT on = before.At(place);
        const double there = mirrors && !before.IsLine() ? 1 - place : place;  // curves run anticlockwise
        // A closed figure is compared by its nearest point only, so it does not matter where its
        // round begins; an open one must agree place for place.
        const DPOINT found = before.IsClosed() ? after.NearestTo(placement(on)) : after.At(there);
        ASSERT_LT(Distance(found, placement(on)), 1e-6) << element.type;
        ASSERT_LT(Distance(Inverse(placement)(placement(on)), on), 1e-6);
      }
    }
  }
}

TEST(Place, KeepsMarksAtTheirEndsInAMirror) {
  PX_ELEMENT arc{};
  arc.type = PX_TYPE_ARC;
  arc.startMark = 3;
  arc.startMarkSize = 2;
  arc.arc = {.centre = {5, 0, 0}, .radius = 1, .startAngle = 0, .endAngle = std::numbers::pi / 2};
  // The axis is x = 0, so an angle a becomes pi - a: the old start at 0 now lies at pi, which is
  // the arc's end, and mark 3 must move there with it.
  Place(arc, Mirroring({0, 0, 0}, {0, 1, 0}));
  EXPECT_NEAR(arc.arc.centre.x, -5, 1e-12);
  EXPECT_NEAR(arc.arc.startAngle, std::numbers::pi / 2, 1e-12);
  EXPECT_NEAR(arc.arc.endAngle, std::numbers::pi, 1e-12);
  EXPECT_EQ(arc.startMark, 0);
  EXPECT_EQ(arc.endMark, 3);
  EXPECT_EQ(+arc.endMarkSize, 2);
}

TEST(Place, LetsAMirroredTextCoverTheMirroredPlace) {
  PX_ELEMENT text{};
  text.type = PX_TYPE_TEXT;
  text.text.alignment = 1;
  text.text.height = 5;
  Place(text, Mirroring({0, 0, 0}, {0, 1, 0}));
  EXPECT_NEAR(std::cos(text.text.angle), -1, 1e-12);
  EXPECT_EQ(text.text.alignment, 3);
  EXPECT_EQ(+text.text.height, 5);
}
