// 継手スタイル: the fitting to place, and how fittings look.
#pragma once

#include "lib/piping/masters.h"

struct FittingStyle {
  std::string code;
  int form = 0;                         // piping::Form
  std::array<std::string, 2> narrowed;  // by kind and shape
};
bool ChooseFittingStyle(FittingStyle& style, const PipingMasters& masters);  // the looks are stored
