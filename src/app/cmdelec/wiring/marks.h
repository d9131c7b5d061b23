// What tells on the drawing of what a run is made: ticks across the wire, and notes beside it or at a leader.
#pragma once

#include "app/cmdelec/wiring/style.h"

// Ticks for wires and earths, or the mark of an empty conduit; none where the style leaves them out.
std::vector<ElementTree> MakeTicks(const Run& run, const WireStyle& style, DPOINT near);
std::optional<DPOINT> TickPlaceOf(const Run& run, const WireStyle& style);  // where it has them
inline constexpr std::initializer_list<int> kAllTicks{electrical::kTick, electrical::kEarthTick,
                                                      electrical::kEmptyConduit};  // their tags
void ChangeKind(Run& run, WireStyle style);  // it becomes what the style says, and its ticks tell so

struct NotePlace {
  DPOINT at{};                      // beside the wire, or where the leader begins
  std::vector<DPOINT> leader = {};  // its further points; none without a leader
  DPOINT side{};                    // of its end, where the texts go
};
std::vector<ElementTree> MakeNotes(const Run& run, const WireStyle& style, const NotePlace& place);
std::optional<NotePlace> NotePlaceOf(const Run& run);
void TakeTyped(const Run& run, WireStyle& style);  // what stands there in place of the words that the style makes

double ReadableAngle(double way);  // of what is written along a line that leads so: never on its head

void SetMarks(Run& run, std::initializer_list<int> tags, std::vector<ElementTree> members);  // in place of those
