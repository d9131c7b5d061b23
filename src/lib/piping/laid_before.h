// Pipes that are laid where some stand already: along the same way, on one layer, and at the same level. Whoever does
// so means the pipe that stands there, and what it is to be from now on. Above and below each other they are two.
#pragma once

#include <set>

#include "lib/piping/edit.h"
#include "lib/piping/masters.h"
#include "lib/piping/route.h"

struct TakenOver {
  std::vector<PX_NODE*> pipes;
  std::set<std::string> unfit;  // fittings that stay as they were, as ChangePipes gives them
};
// What stands there becomes what is laid: its kind, size, form and look, as far as the new pipes reach.
TakenOver TakeOver(PipingEdit& edit, const PipingMasters& masters, std::span<const Pipe> laid);

// Those that lie just where this one does.
std::vector<PX_NODE*> StandingIn(const Network& network, const Pipe& pipe);

struct NewRun {
  Anchor from, to;
  std::vector<Pipe> pipes;
};
std::vector<NewRun> MissingOf(const Network& network, const Route& route, std::span<const Pipe> pipes);  // of a run

// The pipe goes on in a straight line, as if it were laid there: what stands on the way becomes what it is, tees and
// valves stay. The piece that reaches so far is given.
PX_NODE* GoOnUpTo(PipingEdit& edit, const PipingMasters& masters, PX_NODE* pipe, DPOINT at,
                  std::set<std::string>& unfit);
