#include "lib/curves/route_foot.h"

namespace geometry {

namespace {

double GapBetween(const ElementFigure& a, double place, const ElementFigure& b) {
  const DPOINT end = a.At(place);
  return std::fmin(Distance(end, b.At(0)), Distance(end, b.At(1)));
}

// Arcs run anticlockwise, whichever way the route takes them.
bool RunsBackwards(std::span<const PX_ELEMENT> route, std::size_t piece) {
  const ElementFigure figure(route[piece]);
  if (piece > 0) {
    const ElementFigure before(route[piece - 1]);
    return GapBetween(figure, 1, before) < GapBetween(figure, 0, before);
  }
  if (route.size() == 1) return false;
  const ElementFigure behind(route[1]);
  return GapBetween(figure, 0, behind) < GapBetween(figure, 1, behind);
}

Foot FootAt(std::span<const PX_ELEMENT> route, std::size_t piece, DPOINT at, double place) {
  Vector way = ElementFigure(route[piece]).TangentAt(place);
  if (RunsBackwards(route, piece)) way = way * -1;
  return {at, NormalizeAngle(std::atan2(way.y, way.x)), piece};
}

}  // namespace

Foot NearestOn(std::span<const PX_ELEMENT> route, DPOINT point) {
  std::size_t nearest = 0;
  DPOINT at{};
  double distance = HUGE_VAL;
  for (std::size_t i = 0; i < route.size(); ++i) {
    const DPOINT foot = ElementFigure(route[i]).NearestTo(point);
    if (!(Distance(foot, point) < distance)) continue;
    nearest = i;
    at = foot;
    distance = Distance(foot, point);
  }
  return route.empty() ? Foot{point} : FootAt(route, nearest, at, ElementFigure(route[nearest]).PlaceOf(at));
}

std::pair<Foot, Foot> EndsOf(std::span<const PX_ELEMENT> route) {
  if (route.empty()) return {};
  const auto end = [&](std::size_t piece, bool isLast) {
    const double place = RunsBackwards(route, piece) != isLast ? 1 : 0;
    return FootAt(route, piece, ElementFigure(route[piece]).At(place), place);
  };
  return {end(0, false), end(route.size() - 1, true)};
}

}  // namespace geometry
