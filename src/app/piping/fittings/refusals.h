// Why a fitting can't come where the user wants it.
#pragma once

#include "lib/piping/fittings.h"

void SayWhyNot(Fit fit);  // nothing, where it is done
