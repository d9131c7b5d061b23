// What the main program hands over to all windows, those of its plug-ins too.
#pragma once

#include <cstdint>
#include <functional>

#include "platform/export.h"

struct PX_DB;

struct Host {
  std::function<PX_DB*()> drawing = [] { return nullptr; };               // the one in front, null without any
  std::function<std::uint32_t()> background = [] { return 0; };           // of the drawing area, 0xRRGGBB
  std::function<std::uint32_t(std::uint32_t)> visible = std::identity();  // a colour as it can be seen there
  std::function<std::uint32_t()> panelColour = [] { return 0xFFFFB5; };
};

EXPORTED Host& TheHost();
