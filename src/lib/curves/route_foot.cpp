#include "lib/curves/route_foot.h"

#include <algorithm>
#include <array>

namespace geometry {

namespace {

constexpr double kSamePlace = 1e-3;

double GapBetween(DPOINT point, const ElementFigure& figure) {
  return std::min(Distance(point, figure.At(0)), Distance(point, figure.At(1)));
}

// Whether the piece runs against the route: the one behind it begins at its end, and the last begins where the one
// before it ends.
bool IsTurned(std::span<const PX_ELEMENT> route, std::size_t piece) {
  if (route.size() < 2) return false;
  const ElementFigure figure(route[piece]);
  const bool isLast = piece + 1 == route.size();
  const ElementFigure neighbour(route[isLast ? piece - 1 : piece + 1]);
  const double start = GapBetween(figure.At(0), neighbour);
  const double end = GapBetween(figure.At(1), neighbour);
  if (std::fabs(start - end) > tolerances.length) return isLast ? end < start : start < end;
  // Two pieces that meet at both ends: the first one tells.
  return isLast && Distance(figure.At(0), neighbour.At(IsTurned(route, piece - 1) ? 0 : 1)) > tolerances.length;
}

double LengthOf(const ElementFigure& figure) {
  if (figure.IsLine()) return figure.AsLine().length;
  return figure.SpeedAt(0);  // of an arc it is the same everywhere
}

Foot FootAt(std::span<const PX_ELEMENT> route, std::size_t piece, DPOINT at) {
  const ElementFigure figure(route[piece]);
  const double place = LengthOf(figure) > 0 ? figure.PlaceOf(at) : 0;
  const Vector tangent = figure.TangentAt(place);
  const double way = std::atan2(tangent.y, tangent.x);
  const bool isTurned = IsTurned(route, piece);
  return {at, NormalizeAngle(isTurned ? way + std::numbers::pi : way), piece,
          geometry::LengthOf(route.first(piece)) + LengthOf(figure) * (isTurned ? 1 - place : place)};
}

}  // namespace

Foot NearestOn(std::span<const PX_ELEMENT> route, DPOINT point) {
  std::size_t nearest = 0;
  DPOINT at{};
  double least = std::numeric_limits<double>::infinity();
  for (std::size_t i = 0; i < route.size(); ++i) {
    const DPOINT here = ElementFigure(route[i]).NearestTo(point);
    const double distance = Distance(here, point);
    if (distance >= least) continue;
    least = distance;
    at = here;
    nearest = i;
  }
  return FootAt(route, nearest, at);
}

double LengthOf(std::span<const PX_ELEMENT> route) {
  double length = 0;
  for (const PX_ELEMENT& piece : route) length += LengthOf(ElementFigure(piece));
  return length;
}

std::pair<Foot, Foot> EndsOf(std::span<const PX_ELEMENT> route) {
  const std::size_t last = route.size() - 1;
  return {FootAt(route, 0, ElementFigure(route[0]).At(IsTurned(route, 0) ? 1 : 0)),
          FootAt(route, last, ElementFigure(route[last]).At(IsTurned(route, last) ? 0 : 1))};
}

bool LiesOn(std::span<const PX_ELEMENT> route, std::span<const PX_ELEMENT> other) {
  return std::ranges::all_of(route, [&](const PX_ELEMENT& piece) {
    return std::ranges::all_of(std::array{0.0, 0.5, 1.0}, [&](double place) {
      const DPOINT at = ElementFigure(piece).At(place);
      return Distance(NearestOn(other, at).at, at) <= kSamePlace;
    });
  });
}

bool GoTheSameWay(std::span<const PX_ELEMENT> a, std::span<const PX_ELEMENT> b) {
  return std::fabs(LengthOf(a) - LengthOf(b)) <= kSamePlace && LiesOn(a, b);
}

}  // namespace geometry
