// 継手スタイル: the fitting to place, and how fittings look.
#pragma once

#include "lib/piping/masters.h"

struct FittingStyle {
  std::string code;
  int form = 0;                         // piping::Form
  std::string size;                     // that is shown, where the fitting has it
  std::array<std::string, 2> narrowed;  // by kind and shape
  bool isReversed = false;              // the order of the list
};
bool ChooseFittingStyle(FittingStyle& style, const PipingMasters& masters);  // the looks are stored
