// Pipes that become something else where they lie.
#pragma once

#include <set>

#include "lib/piping/edit.h"
#include "lib/piping/masters.h"

// Each in place of its node, with its gaps, what closes it and its label; the joints at their ends, if wanted. Gives
// the fittings that stay as they are, though their pipes have changed.
std::set<std::string> ChangePipes(PipingEdit& edit, const PipingMasters& masters, std::span<const Pipe> changed,
                                  bool renewsJoints, LongWork* work = nullptr);
