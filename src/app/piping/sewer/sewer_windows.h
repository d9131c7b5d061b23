// The windows of PMasu, which open where they stood last. Each returns whether the user agreed; otherwise all is as it
// was.
#pragma once

#include <QPoint>

#include "app/piping/sewer/measure.h"
#include "lib/piping/masters.h"
#include "lib/piping/sewer.h"

struct SewerMeasures {
  Measure ground{1, 1}, depth{1, 1}, bottom{1, 1}, wall{2, 0}, size{2, 0}, step{1, 0}, mud{1, 0};
  int gradientDecimals = 1;
};

// The runs are those at the manhole: it changes how deep they lie there, and their size. Those that it changed remain.
bool EditManhole(const Network& network, const PipingMasters& masters, const SewerMeasures& measures, Manhole& manhole,
                 std::vector<SewerRun>& runs, QPoint& place);
bool AskFall(const PipingMasters& masters, const SewerMeasures& measures, Fall fall, bool fromBelow, SewerChain& chain,
             QPoint& place);
