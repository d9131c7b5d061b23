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
