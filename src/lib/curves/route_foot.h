// The place on a route that is nearest to a point: on a wall, a wire, or the middle of a pipe.
#pragma once

#include <span>
#include <utility>

#include "lib/curves/element_figure.h"

namespace geometry {

struct Foot {
  DPOINT at{};
  double way = 0;         // where the route runs there
  std::size_t piece = 0;  // of the route
};
// A route is lines and arcs, end to end, whichever way each of them runs itself. It has one at least.
Foot NearestOn(std::span<const PX_ELEMENT> route, DPOINT point);
std::pair<Foot, Foot> EndsOf(std::span<const PX_ELEMENT> route);

}  // namespace geometry
