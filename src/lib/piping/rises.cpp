#include "lib/piping/rises.h"

#include "lib/shared/figures.h"

using namespace geometry;

namespace {

struct Standing {  // what is there already: a riser, or the level of a pipe
  double bottom, top;
};

void AddRiser(const Network& network, PX_NODE* riser, std::vector<Standing>& all) {
  const auto& [a, b] = network.PipeOf(riser).data.levels;
  all.push_back({std::min(a, b), std::max(a, b)});
}

}  // namespace

std::vector<Rise> RisesAt(const Network& network, PX_NODE* pipe, int end) {
  const Pipe& its = network.PipeOf(pipe);
  const double level = its.data.levels[end];
  DPOINT at = its.ends[end].point;
  std::vector<Standing> standing{{level, level}};
  bool isLowest = true;
  const auto addPipe = [&](PX_NODE* other, int port) {
    if (other == pipe || port < 0) return;
    const double itsLevel = network.PipeOf(other).data.levels[port];
    isLowest &= itsLevel >= level - tolerances.length;
    standing.push_back({itsLevel, itsLevel});
  };
  for (const Link& link : network.LinksOf(its, end)) {
    if (link.kind == piping::kPipe) addPipe(link.other, link.port);
    if (link.kind == piping::kRiser) AddRiser(network, link.other, standing);
    if ((link.kind & (piping::kJoint | piping::kProvisionalJoint)) == 0) continue;
    const Junction& joint = network.JunctionOf(link.other);
    at = joint.centre;
    for (const Link& through : network.LinksOf(joint)) addPipe(through.other, through.end);
    for (PX_NODE* const riser : network.At(at, {.kinds = piping::kRiser, .systems = joint.is.systems}, 1)) {
      AddRiser(network, riser, standing);
    }
  }
  std::vector<Rise> rises;
  if (!isLowest) return rises;
  std::ranges::sort(standing, {}, &Standing::bottom);
  double reached = standing.front().top;
  for (const Standing& next : standing) {
    if (next.bottom > reached + tolerances.length) rises.push_back({at, reached, next.bottom});
    reached = std::max(reached, next.top);
  }
  return rises;
}
