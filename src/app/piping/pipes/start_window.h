// 配線・配管スタイル: what PDraw draws, and how the pipes of each system look.
#pragma once

#include "lib/piping/masters.h"

struct PipeStyleChoice {
  int system = 0;  // piping::System
  std::string code;
  int doubleLine = 0;
};
bool ChoosePipeStyle(PipeStyleChoice& choice, const PipingMasters& masters);  // the looks are stored
