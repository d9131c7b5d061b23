// Small windows for the look of texts and lines. A click on cancel leaves all as it was.
#pragma once

#include <string>

struct TextStyle {
  int colour = 4;
  std::string font;
  double height = 3;  // on paper, as the pitch
  double pitch = 0;
  double ratio = 1;
};
bool EditTextStyle(TextStyle& style);  // 文字スタイル; false: cancelled

// Notes of symbols: a check tells whether each of these counts, or the one that the symbol has.
struct NoteOverrides {
  int colour = 1, font = 1, height = 1;
};
bool EditNoteStyle(TextStyle& style, NoteOverrides& overrides);

struct LineStyle {
  int colour = 7;
  int lineType = 0;
  int lineWidth = 0;
};
bool EditLineStyle(LineStyle& style, const char* caption);
