// 配線・配管スタイル: what PDraw draws, how the pipes of each system look, and what comes with a run.
#pragma once

#include "app/piping/pipes/lay_run.h"
#include "lib/piping/labels.h"

struct PipeStyleChoice {
  int system = 0;  // piping::System
  std::string code;
  int doubleLine = 0;
  RunOptions options;
};
// Looks, labels and gaps are stored.
bool ChoosePipeStyle(PipeStyleChoice& choice, LabelSettings& labels, const PipingMasters& masters);
