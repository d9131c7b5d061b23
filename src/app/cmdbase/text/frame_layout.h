// Rows of text in a frame: how large the letters are, where lines are cut, and where each row stands.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "app/cmdbase/text/new_text.h"

struct FrameWish {
  enum Side { START, END, CENTRE, SPREAD };

  TextStyle style;     // a height of 0 is found: as large as the frame allows
  int perLine = 0;     // whole characters that fill a line; 0: the longest line does
  bool wraps = false;  // where lines are too long
  std::optional<double>
      margin;  // drawing units: the outer rows stand this far inside; none: all rows have the same room
  int side = START;
};

struct FramedText {
  double height = 0;  // millimetres on the paper; 0 in a frame without room, below 0 where the gaps alone fill it
  int perLine = 0;    // whole characters for which a line has room; 0: no letter fits
  std::vector<std::string> rows;
  std::vector<PX_ELEMENT> texts;  // of the rows, which hold their characters; none when the frame is too thin
};

FramedText FillFrame(DPOINT corner, DPOINT oppositeCorner, std::span<const std::string> lines, const FrameWish& wish);
