#include "lib/piping/joint_outline.h"

#include <numeric>

#include "lib/curves/angles.h"
#include "lib/shared/figures.h"

using namespace geometry;

namespace {

struct Corner {  // between the left side of one arm and the right side of the next
  const JointArm &one, &next;
  bool isReal;  // their sides meet, so far along each arm
  double along[2];

  bool IsOuter() const { return isReal && along[0] < 0 && along[1] < 0; }
};

// Half as large as the wider arm; less where the sides are too short for that.
double RadiusIn(const Corner& corner, double tangent) {
  constexpr double kLeast = 1;
  const double shorter = std::min(corner.one.length - corner.along[0], corner.next.length - corner.along[1]);
  const double radius = std::min(std::max(corner.one.half, corner.next.half) / 2, tangent * shorter - kLeast);
  return radius < kLeast ? 0 : radius;
}

}  // namespace

std::vector<PX_ELEMENT> SidesOf(DPOINT centre, std::vector<JointArm>& arms, Corners shape) {
  constexpr double kInLine = 0.01;
  std::vector<std::size_t> around(arms.size());
  std::iota(around.begin(), around.end(), 0);
  std::ranges::sort(around, {}, [&](std::size_t i) { return NormalizeAngle(arms[i].way); });

  std::vector<Corner> corners;
  for (std::size_t i = 0; i < around.size(); ++i) {
    JointArm &one = arms[around[i]], &next = arms[around[(i + 1) % around.size()]];
    Corner corner{one, next, false, {0, 0}};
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
    DPOINT point = Moved(centre, way * along + Left(way) * aside);
    point.z = centre.z + arm.rise * along;
    return point;
  };
  const auto add = [&](DPOINT start, DPOINT end) {
    if (Distance(start, end) > tolerances.length) lines.push_back(MakeLine(start, end));
  };
  for (const Corner& corner : corners) {
    const auto& [one, next, isReal, along] = corner;
    DPOINT turns[] = {at(one, along[0], one.half), at(next, along[1], -next.half)};
    if (shape == Corners::SOFT && corner.IsOuter()) {
      const double tangent = std::tan(TurnBetween(one.way, next.way) / 2);
      if (const double radius = RadiusIn(corner, tangent); radius > 0) {
        turns[0] = at(one, along[0] + radius / tangent, one.half);
        turns[1] = at(next, along[1] + radius / tangent, -next.half);
        lines.push_back(MakeArc(at(one, along[0] + radius / tangent, one.half - radius), radius,
                                NormalizeAngle(one.way + std::numbers::pi / 2),
                                NormalizeAngle(next.way - std::numbers::pi / 2)));
      }
    } else if (!isReal && shape == Corners::SOFT && &one != &next) {
      turns[0] = turns[1] = at(one, 0, (one.half + next.half) / 2);
    } else if (!isReal) {
      add(turns[0], turns[1]);  // a step where the widths differ
    }
    add(at(one, one.length, one.half), turns[0]);
    add(turns[1], at(next, next.length, -next.half));
  }
  return lines;
}

std::vector<PX_ELEMENT> OutlineOf(DPOINT centre, std::vector<JointArm>& arms) {
  std::vector<PX_ELEMENT> lines = SidesOf(centre, arms, Corners::SHARP);
  for (const JointArm& arm : arms) {
    const Vector way = Direction(arm.way);
    const auto at = [&](double aside) { return Moved(centre, way * arm.length + Left(way) * aside); };
    if (arm.half > 0) lines.push_back(MakeLine(at(arm.half), at(-arm.half)));
  }
  return lines;
}
