// パネル集計: what a ceiling panel takes of several symbols together. A rule names the panel, and how many of which
// symbols come into one: "蛍光灯,2,感知器,1".
#pragma once

#include "lib/takeoff/takeoff.h"

struct PanelRule {
  std::string name;
  std::string text;
};

struct PanelShare {
  std::string beginning;  // of the symbols' names
  int inOne;
};
std::optional<std::vector<PanelShare>> SharesOf(std::string_view text);  // nothing: it breaks the rules

std::vector<PanelRule> ReadPanelRules();
void EditPanelRules();  // asks the user

// The panels that the rules make of the symbols, and all that no rule takes. Each symbol is taken once.
struct CountedPanels {
  std::vector<TakeoffRow> panels, others;
};
CountedPanels CountPanels(std::span<const TakeoffRow> rows, std::span<const PanelRule> rules, const std::string& code);
