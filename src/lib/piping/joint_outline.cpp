#include "lib/piping/joint_outline.h"

#include <numeric>

#include "lib/curves/curves.h"
#include "lib/shared/figures.h"

using namespace geometry;

std::vector<PX_ELEMENT> OutlineOf(DPOINT centre, std::vector<JointArm>& arms) {
  constexpr double kInLine = 0.01;
  std::vector<std::size_t> around(arms.size());
  std::iota(around.begin(), around.end(), 0);
  std::ranges::sort(around, {}, [&](std::size_t i) { return NormalizeAngle(arms[i].way); });

  struct Corner {  // between the left side of one arm and the right side of the next
    std::size_t one, next;
    bool isReal;
    double along[2];
  };
  std::vector<Corner> corners;
  for (std::size_t i = 0; i < around.size(); ++i) {
    Corner corner{around[i], around[(i + 1) % around.size()], false, {0, 0}};
    JointArm &one = arms[corner.one], &next = arms[corner.next];
    const Vector ways[] = {Direction(one.way), Direction(next.way)};
    const double sine = Cross(ways[0], ways[1]);
    if (std::fabs(sine) > kInLine) {
      const Vector gap = Left(ways[1]) * -next.half + Left(ways[0]) * -one.half;  // from one side line to the other
      corner.isReal = true;
      corner.along[0] = Cross(gap, ways[1]) / sine;
      corner.along[1] = Cross(gap, ways[0]) / sine;
    }
    one.length = std::max(one.length, corner.along[0]);
    next.length = std::max(next.length, corner.along[1]);
    corners.push_back(corner);
  }

  std::vector<PX_ELEMENT> lines;
  const auto at = [&](const JointArm& arm, double along, double aside) {
    const Vector way = Direction(arm.way);
    return Moved(centre, way * along + Left(way) * aside);
  };
  const auto add = [&](DPOINT start, DPOINT end) {
    if (Distance(start, end) > tolerances.length) lines.push_back(MakeLine(start, end));
  };
  for (const Corner& corner : corners) {
    const JointArm &one = arms[corner.one], &next = arms[corner.next];
    const DPOINT turns[] = {at(one, corner.along[0], one.half), at(next, corner.along[1], -next.half)};
    add(at(one, one.length, one.half), turns[0]);
    if (!corner.isReal) add(turns[0], turns[1]);  // a step where the widths differ
    add(turns[1], at(next, next.length, -next.half));
  }
  for (const JointArm& arm : arms) add(at(arm, arm.length, arm.half), at(arm, arm.length, -arm.half));
  return lines;
}
