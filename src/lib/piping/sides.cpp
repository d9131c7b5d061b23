#include "lib/piping/sides.h"

#include <algorithm>

using namespace geometry;

const Side& SideOf(int form) {
  static constexpr Side kSides[] = {{{1, 0}, {0, -1}}, {{-1, 0}, {0, 1}}, {{0, -1}, {-1, 0}}, {{0, 1}, {1, 0}}};
  return kSides[std::clamp<int>(form, piping::kFrontView, piping::kRightView) - piping::kFrontView];
}

DPOINT SeenFrom(const Side& side, Vector way, double height) {
  return {Dot(side.across, way), height, Dot(side.towards, way)};
}

std::optional<SideOfPart> SideSeen(int form, const Placement& part) {
  constexpr double kSquare = 0.995;  // within 0.1 radian
  const auto inPart = [&](Vector way) {
    const DPOINT seen = Inverse(part)(Moved(part.to, way));
    const Vector back = From(part.from, seen);
    return back * (1 / Length(back));
  };
  const Side& side = SideOf(form);
  for (int own = piping::kFrontView; own <= piping::kRightView; ++own) {
    if (Dot(SideOf(own).towards, inPart(side.towards)) < kSquare) continue;
    return SideOfPart{own, Dot(SideOf(own).across, inPart(side.across)) < 0};
  }
  return {};
}
