#include "lib/piping/rises.h"

#include "lib/shared/figures.h"

using namespace geometry;

namespace {

constexpr double kEquallyHigh = 1;  // what begins on a slope takes its level there in whole millimetres

struct Standing {  // what is there already: a riser, or the level of a pipe or symbol
  double bottom, top;
  const Pipe* pipe = nullptr;
  int end = -1;  // of the pipe; a riser has none there
  PX_NODE* symbol = nullptr;
};

double MostInFitting(const Standing& one, const Standing& other) {
  const bool arePipes = one.pipe != nullptr && other.pipe != nullptr;
  return arePipes ? ::MostInFitting(*one.pipe, *other.pipe) : kEquallyHigh;
}

// What leads to one pipe alone is part of that, as a branch begins at its main. Else the smaller side has it, or the
// lower one.
const Standing& OwnerAmong(std::span<const Standing> below, std::span<const Standing> above) {
  struct Side {
    const Standing* largest = nullptr;
    int size = 0, pipes = 0;
  };
  const auto sideOf = [](std::span<const Standing> standing) {
    Side side;
    for (const Standing& one : standing) {
      if (one.end < 0) continue;
      ++side.pipes;
      if (side.largest != nullptr && one.pipe->data.nominalSize <= side.size) continue;
      side.largest = &one;
      side.size = one.pipe->data.nominalSize;
    }
    return side;
  };
  const Side lower = sideOf(below), upper = sideOf(above);
  const auto rank = [](const Side& side) { return std::tuple(side.pipes == 0, side.pipes > 1, side.size); };
  return rank(upper) < rank(lower) ? *upper.largest : *lower.largest;
}

}  // namespace

double MostInFitting(const Pipe& one, const Pipe& other) {
  return std::max(AxisAboveBottom(one), AxisAboveBottom(other)) + kEquallyHigh;
}

bool IsFittedIn(std::string_view symbolCode) {
  constexpr std::string_view kGroups[] = {"4002", "4005", "4007", "4009", "4011", "4013", "4016", "4018"};
  return std::ranges::find(kGroups, symbolCode.substr(0, 4)) != std::end(kGroups);
}

double LevelOf(const Network& network, const Junction& symbol) {
  const auto data = RecordOf<piping::SymbolData>(symbol.data);
  if (data.level != 0 || !IsFittedIn(data.head.Code())) return data.level;
  const std::vector<Link> links = network.LinksOf(symbol);
  return links.empty() ? 0 : double{network.PipeOf(links[0].other).data.levels[links[0].end]};
}

bool IsLevelWith(const Network& network, const Junction& symbol, const Pipe& pipe, int end) {
  return symbol.is.kind == piping::kManhole ||
         std::fabs(LevelOf(network, symbol) - pipe.data.levels[end]) <= kEquallyHigh;
}

std::vector<Rise> RisesAt(const Network& network, PX_NODE* pipe, int end, std::span<const Link> links) {
  const bool isInManhole = std::ranges::find(links, piping::kManhole, &Link::kind) != links.end();
  if (isInManhole) return {};  // there the water falls
  std::vector<Standing> standing;
  const auto addPipe = [&](PX_NODE* node, int port) {
    const Pipe& its = network.PipeOf(node);
    const auto isThere = [&](const Standing& one) { return one.pipe == &its; };
    if (port < 0 || std::ranges::any_of(standing, isThere)) return;
    standing.push_back({its.data.levels[port], its.data.levels[port], &its, port});
  };
  const auto addRiser = [&](PX_NODE* node) {
    const Pipe& riser = network.PipeOf(node);
    const auto [bottom, top] = std::minmax({double{riser.data.levels[0]}, double{riser.data.levels[1]}});
    standing.push_back({bottom, top, &riser});
  };
  addPipe(pipe, end);
  DPOINT at = network.PipeOf(pipe).ends[end].point;
  for (const Link& link : links) {
    if (link.kind == piping::kPipe) addPipe(link.other, link.port);
    if (link.kind == piping::kRiser) addRiser(link.other);
    if ((link.kind & piping::kSymbols) != 0) {
      const double level = LevelOf(network, network.JunctionOf(link.other));
      standing.push_back({.bottom = level, .top = level, .symbol = link.other});
    }
    if ((link.kind & (piping::kJoint | piping::kProvisionalJoint)) == 0) continue;
    const Junction& joint = network.JunctionOf(link.other);
    at = joint.centre;
    for (const Link& through : network.LinksOf(joint)) addPipe(through.other, through.end);
    const Wanted risers{.kinds = piping::kRiser, .systems = joint.is.systems, .beside = pipe};
    for (PX_NODE* const riser : network.At(at, risers, 1)) addRiser(riser);
  }
  // The same for all that meet there, whichever of them asks.
  std::ranges::sort(standing, {}, [](const Standing& one) {
    return std::tuple(one.bottom, one.symbol, one.pipe != nullptr ? one.pipe->node : nullptr);
  });
  std::vector<Rise> rises;
  Standing reached = standing.front();
  for (std::size_t i = 1; i < standing.size(); ++i) {
    const Standing& next = standing[i];
    if (next.bottom > reached.top + MostInFitting(reached, next)) {
      const std::span all(standing);
      const Standing& owner = OwnerAmong(all.first(i), all.subspan(i));
      Rise rise{owner.pipe->node, owner.end, at, reached.top, next.bottom, next.symbol};
      if (rise.symbol == nullptr) rise.symbol = reached.symbol;
      // Of the same material it goes on past what joins it there.
      const bool goesOn = !rises.empty() && AreOfOneMaterial(network.PipeOf(rises.back().pipe).data, owner.pipe->data);
      if (goesOn) std::tie(rise.pipe, rise.end) = std::pair(rises.back().pipe, rises.back().end);
      rises.push_back(rise);
    }
    if (next.top > reached.top) reached = next;
  }
  return rises;
}

bool RisesSeen::TakeNew(const Rise& rise) { return seen_.emplace(rise.pipe, rise.end, rise.bottom).second; }

std::vector<Rise> RisesAmong(const Network& network, std::span<PX_NODE* const> elements) {
  RisesSeen seen;
  std::vector<Rise> all;
  for (PX_NODE* const element : elements) {
    if (Identify(element).kind != piping::kPipe) continue;
    for (const int end : {0, 1}) {
      for (const Rise& rise : RisesAt(network, element, end, network.LinksOf(network.PipeOf(element), end))) {
        if (seen.TakeNew(rise)) all.push_back(rise);
      }
    }
  }
  return all;
}
