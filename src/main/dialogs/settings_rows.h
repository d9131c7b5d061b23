// Rows that the settings and the small windows for one subject share.
#pragma once

#include "lib/widgets/widgets.h"
#include "main/system/settings.h"

std::vector<rows::Row> GridRows(double mostX = 1e300, double mostY = 1e300);  // 1300 and 1301
std::vector<rows::Row> CursorRows(const char* smallCross);

// The frames of the sheet, while the user changes them.
struct MarginInput {
  explicit MarginInput(const PaperMarginEx& now);
  bool Take(PaperMarginEx& margins) const;  // false after a message: what stands there stays, but for the colours

  PaperMarginEx margins;
  int showsMargin;
};
std::vector<rows::Row> MarginSideRows(PaperMarginEx& margins);  // 1305 to 1312
bool AreMarginsPossible(const PaperMarginEx& margins);          // false after a message
bool ChooseMargins(PaperMarginEx& margins);                     // from the user's list; changes the eight of them
std::vector<rows::Row> MarginRows(MarginInput& input, int firstPaperColour);
