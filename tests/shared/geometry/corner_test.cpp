/*
 * Finds the corner of two lines, cuts the lines there and rounds the corner with an arc.
 * FindCorner takes each line with the point where it was picked and settles which part stays;
 * CutAtCorner and Rounded then work from that result, given the same distance so that the cut ends
 * and the arc meet.
 */
#include "lib/shared/geometry/corner.h"

#include "element.h"
#include "tolerances.h"

using namespace geometry;

namespace {

struct Corners : WithTolerances {};

PX_ELEMENT EndlessLine(DPOINT start, DPOINT end) {
  PX_ELEMENT line = LineElement(start, end);
  line.startMark = line.endMark = kEndless;
  return line;
}

std::string Text(const PX_ELEMENT& line) {
  char text[80];
  std::snprintf(text, sizeof text, "%g,%g-%g,%g", line.line.start.x, line.line.start.y, line.line.end.x,
                line.line.end.y);
  return text;
}

}  // namespace

TEST_F(Corners, KeepThePickedPartOrTheFartherEnd) {
  const PX_ELEMENT upright = LineElement({10, -5}, {10, 20});
  struct Case {
    PX_ELEMENT line;
    double pick;  // x on it
    const char* cut;
  };
  // The upright line crosses at x = 10, and the picked side of it stays. A line from 0 to 8 is
  // lengthened to 10, and one that already ends at 10 is kept whole. An endless line kept beyond
  // the corner needs a second point, which is set its old length of 2 further on: 10 to 12.
  for (const Case& c : {Case{LineElement({0, 0}, {20, 0}), 3, "0,0-10,0"},
                        {LineElement({0, 0}, {20, 0}), 17, "10,0-20,0"},
                        {LineElement({20, 0}, {0, 0}), 17, "20,0-10,0"},  // it keeps its direction
                        {LineElement({0, 0}, {8, 0}), 8, "0,0-10,0"},
                        {LineElement({12, 0}, {30, 0}), 12, "10,0-30,0"},
                        {LineElement({0, 0}, {10, 0}), 10, "0,0-10,0"},
                        {LineElement({10, 0}, {0, 0}), 10, "10,0-0,0"},
                        {EndlessLine({0, 0}, {2, 0}), 3, "0,0-10,0"},
                        {EndlessLine({0, 0}, {2, 0}), 17, "10,0-12,0"}}) {
    const std::optional<Corner> corner = FindCorner(c.line, {c.pick, 1}, upright, {10, 15});
    ASSERT_TRUE(corner);
    const PX_ELEMENT cut = CutAtCorner(c.line, *corner, 0);
    EXPECT_EQ(Text(cut), c.cut);
    // An endless line loses the mark at the corner and keeps the other, while an ordinary line has
    // none before or after.
    EXPECT_EQ(cut.startMark + cut.endMark, c.line.startMark);  // it runs on at one end only
    EXPECT_EQ(Text(CutAtCorner(upright, *corner, 1)), "10,0-10,20");
  }
  // Parallel lines have no corner.
  EXPECT_FALSE(FindCorner(upright, {}, LineElement({0, 0}, {0, 1}), {}));
}

TEST_F(Corners, AreRoundedByAnArcThatTouchesBothLines) {
  for (const double far : {0.0, 1e6}) {
    for (double turn = 0.3; turn < 2 * kPi; turn += 0.37) {
      const DPOINT corner{far, far};
      // The second line runs towards the corner and stops 5 short of it, so both drawing
      // directions and a gap are covered.
      const PX_ELEMENT lines[] = {LineElement(corner, Moved(corner, {100, 0})),
                                  LineElement(Moved(corner, Direction(turn) * 80), Moved(corner, Direction(turn) * 5))};
      const std::optional<Corner> found = FindCorner(lines[0], lines[0].line.end, lines[1], lines[1].line.start);
      ASSERT_TRUE(found);
      // This is how far from the corner an arc of radius 4 touches the lines, 4 / tan(half the
      // angle between them): about 26.5 for the first turn of 0.3.
      const double distance = found->DistanceOf(4);
      const PX_ELEMENT arc = found->Rounded(distance);
      EXPECT_NEAR(arc.arc.radius, 4, 1e-9);
      EXPECT_LT(NormalizeAngle(arc.arc.endAngle - arc.arc.startAngle), kPi);
      for (int side = 0; side < 2; ++side) {
        const PX_ELEMENT cut = CutAtCorner(lines[side], *found, side, distance);
        const DPOINT end = found->sides[side].keepsStart ? cut.line.end : cut.line.start;
        // The arc runs anticlockwise, so its start may touch either line and the nearer end is
        // taken.
        const double toStart = Distance(end, Moved(arc.arc.centre, Direction(arc.arc.startAngle) * 4));
        const double toEnd = Distance(end, Moved(arc.arc.centre, Direction(arc.arc.endAngle) * 4));
        EXPECT_LT(std::fmin(toStart, toEnd), 1e-8);
        // At the point of touch the radius stands square to the line.
        EXPECT_NEAR(Dot(From(end, arc.arc.centre), found->sides[side].direction), 0, 1e-8);
      }
      // The shorter line reaches 80 from the corner. At the last turn, 6.22, the lines are only
      // 0.063 radians apart and the distance is about 127, so there is no room.
      EXPECT_EQ(found->HasRoomFor(distance), distance <= 80);
      EXPECT_NEAR(found->DistanceBeside(Moved(found->At(1, 7), {1e-3, 1e-3})), 7, 0.01);
    }
  }
}
