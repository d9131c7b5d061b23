// A run comes into the drawing: its pipes, the fittings where it bends and meets others, and the gaps where pipes
// cross. Between these the user may be asked; what stands by then stays when he doesn't answer. One undo takes all of
// it back.
#pragma once

#include "lib/piping/masters.h"
#include "lib/piping/route.h"

struct RunOptions {
  int hasFittings = 0;
  int asksFlow = 0;  // which way it comes into a branch
  int hasGaps = 0;
};

struct LaidRun {
  std::vector<PX_NODE*> pipes;
  bool isWhole = false;  // false: refused, or a question was not answered
};
LaidRun LayRun(const PipingMasters& masters, const Route& route, const Pipe& style, const RunOptions& options);
