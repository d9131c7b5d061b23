#include "app/cmdelec/wiring/kinds.h"

#include <algorithm>

namespace {

bool IsNothing(const WireKind& kind) { return kind.hasWire == 0 && kind.hasConduit == 0 && kind.hasEarth == 0; }

void TakeFirst(const std::vector<std::string>& entries, std::string& chosen) {  // where none is chosen
  if (chosen.empty() && !entries.empty()) chosen = entries[0];
}

}  // namespace

std::vector<std::string> EntriesOf(int part, const WireLists& lists, const WireKind& kind) {
  switch (part) {
    case WIRE: return NamesOf(lists.wires);
    case WIRE_SIZE: return SizesOf(lists.wires, kind.wire);
    case CONDUIT: return NamesOf(lists.conduits);
    case CONDUIT_SIZE: return SizesOf(lists.conduits, kind.conduit);
    default: return lists.earths;
  }
}

bool TakeCountFromSize(WireKind& kind, const WireStyle& style) {
  constexpr int kMostWires = 10;
  const int count = style.takesCountFromSize != 0 ? CountInSize(kind.wireSize) : 0;
  if (count > 0) kind.wires = std::min(count, kMostWires);
  return count > 0;
}

std::vector<std::pair<int, int>> Follow(int part, WireStyle& style) {
  WireKind& kind = style.kind;
  if (part == WIRE_SIZE && TakeCountFromSize(kind, style)) return {{WIRES, kind.wires}};
  if (IsNothing(kind)) {  // one of them stays
    if (part == HAS_WIRE) return {{part, kind.hasWire = 1}};
    if (part == HAS_CONDUIT) return {{part, kind.hasConduit = 1}};
    if (part == HAS_EARTH) return {{part, kind.hasEarth = 1}};
  }
  return {};
}

void Complete(std::array<WireSet, 10>& sets, const WireLists& lists) {
  for (WireSet& set : sets) {
    if (IsNothing(set)) set.hasWire = 1;
    TakeFirst(NamesOf(lists.wires), set.wire);
    TakeFirst(SizesOf(lists.wires, set.wire), set.wireSize);
    TakeFirst(NamesOf(lists.conduits), set.conduit);
    TakeFirst(SizesOf(lists.conduits, set.conduit), set.conduitSize);
    TakeFirst(lists.earths, set.earth);
  }
  if (std::ranges::none_of(sets, [](const WireSet& set) { return set.on != 0; })) sets[0].on = 1;
}
