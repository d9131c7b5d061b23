// Runs that were drawn together (一括) lie on each other. They stay so, and one of them has the marks of all.
#pragma once

#include "app/cmdelec/wiring/run_editor.h"

struct Together {
  PX_NODE* telling;  // the first that was drawn: it has the marks, if any has
  std::vector<PX_NODE*> others;
};
Together DrawnWith(PX_NODE* run, const Runs& runs = Runs());
// For picks: those that stand for all that were drawn with them.
KO_WANTED IsTelling(std::uint32_t classes);

// What its marks tell besides its own kind, and in which words. Its own kind is in the style already.
void TakeToldBy(const Run& run, WireStyle& style, const Runs& runs = Runs());
void TakeAlong(RunEditor& editor, PX_NODE* run);  // the others go the way that the editor has for it
// New runs of these kinds that go one way together. Where as many like them go that way already, from whichever end,
// these are drawn anew, and keep their gaps, and what marks the new ones don't bring: it gives the first of them. Else
// null. Another kind beside them is another wire.
PX_NODE* AddTogether(RunEditor& editor, Run run, std::span<const electrical::RunData> kinds);
