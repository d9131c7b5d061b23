// 継手変換マスタ: which fittings each kind of pipe takes.
#pragma once

#include "lib/piping/masters.h"

void EditFittingPatterns(const PipingMasters& masters, piping::System system);
