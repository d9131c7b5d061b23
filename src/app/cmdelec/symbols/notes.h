// 傍記: the texts beside symbols. The user's style counts where he says so, else the one that notes have at first.
#pragma once

#include "app/cmdelec/style_windows.h"
#include "lib/records/element.h"
#include "lib/shared/settings_file.h"

class SymbolNotes {
 public:
  TextStyle style{.colour = 16, .font = "ＭＳ ゴシック"_sj};
  NoteOverrides overrides;
  double angle = 0;  // of the text

  void LoadInitial(const SettingsFile& settings);
  // `growth` is the symbols' own scale, which the first style follows.
  PX_ELEMENT TextAt(DPOINT at, const char* text, double drawingScale, double growth) const;

 private:
  struct {
    std::string font;
    double height, angle, ratio, pitch, slant;
    int alignment, colour;
  } initial_{};
};
