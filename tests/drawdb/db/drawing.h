// A drawing to test with.
#pragma once

#include <gmock/gmock.h>

#include "lib/drawdb/drawdb.h"

struct Drawing : PX_DB {
  Drawing() { EXPECT_EQ(PXioCreateDB(this), 1); }
  ~Drawing() { PXioDeleteDB(this); }
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;
};

inline PX_ELEMENT Line(double x1, double y1, double x2, double y2) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.line = {{x1, y1, 0}, {x2, y2, 0}};
  return line;
}

inline PX_ELEMENT Text(double x, double y, const char* characters) {
  PX_ELEMENT text{};
  text.type = PX_TYPE_TEXT;
  text.text.position = {x, y, 0};
  text.text.height = 3;
  text.text.widthRatio = 1;
  text.characters = characters;
  return text;
}

inline PX_ELEMENT Empty(PX_TYPE type) {
  PX_ELEMENT element{};
  element.type = type;
  return element;
}
