// Why a fitting can't come where the user wants it.
#pragma once

#include <set>

#include "lib/piping/fittings.h"

void SayWhyNot(Fit fit);  // nothing, where it is done
// Those that stand where pipes have changed, and are not made for them. Nothing, where there are none.
void SayWhatStays(const std::set<std::string>& fittings);
