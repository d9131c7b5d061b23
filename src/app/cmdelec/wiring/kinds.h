// What runs are made of, as panels and windows ask for it.
#pragma once

#include "app/cmdelec/wiring/lists.h"
#include "app/cmdelec/wiring/style.h"

enum KindPart {  // of the panels that draw and edit
  HAS_WIRE = 3,
  WIRE,
  WIRE_SIZE_CAPTION,
  WIRE_SIZE,
  WIRES = 8,
  EARTHS_CAPTION,
  EARTHS,
  HAS_CONDUIT,
  CONDUIT,
  CONDUIT_SIZE_CAPTION,
  CONDUIT_SIZE,
  NOTE_CAPTION = 19,
  CHOOSE_NOTE,
  NOTE,
  HAS_EARTH,
  EARTH,
};

std::vector<std::string> EntriesOf(int part, const WireLists& lists, const WireKind& kind);
// After the user worked a part: those that change with it, and their new values.
std::vector<std::pair<int, int>> Follow(int part, WireStyle& style);
bool TakeCountFromSize(WireKind& kind, const WireStyle& style);  // false: it tells none, or the user wants his own

// One at least is drawn, and none draws what is nothing.
void Complete(std::array<WireSet, 10>& sets, const WireLists& lists);
