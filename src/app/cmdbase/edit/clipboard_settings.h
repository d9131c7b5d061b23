// How ｸﾘｯﾌﾟﾎﾞｰﾄﾞ転送 makes its picture, and the windows that ask for it.
#pragma once

#include <array>

struct ClipboardSettings {
  enum Colours { STANDARD = 1, MONOCHROME, CHOSEN };
  enum Form { BITMAP, LINES, BOTH };

  int colours = STANDARD;
  int form = BITMAP;
  int zoom = 0;  // 0: as large as on the screen, 1: twice as large …

  // Only of the chosen ones; they are remembered when their window is closed with OK.
  int hasBackground = 0;
  std::array<int, 257> colourOf;  // the first is the background

  ClipboardSettings();  // the colours that were chosen last
  int ColourOf(int colour) const;
};

bool AskForClipboard(ClipboardSettings& settings);  // false: no transfer
