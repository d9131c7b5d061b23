// Some elements of a drawing on a canvas, in colours of one's choice.
#pragma once

#include <QSize>

#include <array>

#include "lib/records/geometry_types.h"
#include "platform/export.h"

namespace platform {
class Canvas;
}
struct PX_DB;
struct PX_MARK;

struct MarkedPicture {
  PX_DB* drawing = nullptr;
  PX_MARK* mark = nullptr;
  bool onPaper = false;           // else the model
  DRECT area{};                   // drawing units
  QSize size;                     // pixels, that it fills
  std::array<int, 257> colourOf;  // the drawing's colour in place of each, from 1 on
};

EXPORTED void DrawMarked(const MarkedPicture& picture, std::uint32_t background, platform::Canvas& canvas);
