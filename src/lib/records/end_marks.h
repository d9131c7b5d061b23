// The marks at the ends of lines and curves. kEndless is another.
#pragma once

enum PX_END : int {
  PX_END_NONE = 0,
  PX_END_ARROW = 1,
  PX_END_DOT = 2,
  PX_END_OPEN_SQUARE = 3,
  PX_END_TICK = 4,
  PX_END_FILLED_ARROW = 5,
  PX_END_OPEN_CIRCLE = 6,
  PX_END_CIRCLE = 7,
  PX_END_FILLED_SQUARE = 8,
  PX_END_HALF_ARROW = 9,
  PX_END_RAISED_LINE = 10,
  PX_END_TRIANGLE = 11,
  PX_END_OPEN_TRIANGLE = 12,
  PX_END_WAVE = 13,
};
