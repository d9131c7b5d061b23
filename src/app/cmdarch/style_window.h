// ｽﾀｲﾙ: the window for the colours and line types of an architectural element, with a sample.
#pragma once

#include <functional>
#include <vector>

#include "app/cmdarch/look.h"
#include "lib/shared/parameter_panel.h"

struct StyleRow {
  const char* caption;
  int typeId, colourId;
  Look& look;
};

// The sample lies between 0 and 8 each way. False: cancelled, and the looks are as they were.
bool AskForStyle(const std::vector<StyleRow>& rows, const std::function<std::vector<PX_ELEMENT>()>& sample);

// Stores at once what the window changed.
void KeepChanged(const char* section, const std::vector<Parameter>& before, const std::vector<Parameter>& now);
