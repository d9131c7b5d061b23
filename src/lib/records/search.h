// What frames and picks look for. Commands pass it to the drawing database through the command API.
#pragma once

#include "lib/records/drawing_info.h"

enum PX_RELATIONS : std::uint32_t {
  PX_INSIDE = 1,  // wholly inside the frame
  PX_CROSSING = 2,
};

enum PX_KINDS : std::uint32_t {
  PX_KIND_LINE = 0x1,
  PX_KIND_POINT = 0x2,
  PX_KIND_CIRCLE = 0x4,
  PX_KIND_ARC = 0x8,
  PX_KIND_TEXT = 0x10,
  PX_KIND_ELLIPSE = 0x20,
  PX_KIND_ELLIPTIC_ARC = 0x40,
  PX_KIND_GROUP = 0x200,
  PX_KIND_GROUP2 = 0x400,
  PX_KIND_SYMBOL = 0x4000,
  PX_KIND_IMAGE = 0x8000,
  PX_KIND_VIEWPORT = 0x20000,
  PX_KIND_RASTER = 0x40000,
  PX_KIND_DRAW_GROUP = 0x80000,
};
// What commands draw, and other programs' parts; images, viewports and rasters are not meant.
inline constexpr std::uint32_t kAllKinds = 0x7FFF | PX_KIND_DRAW_GROUP;

struct PX_SEARCH {
  std::uint32_t relations;  // PX_RELATIONS
  std::uint32_t kinds;      // PX_KINDS
  std::uint32_t lineTypes;  // a bit each
  std::uint32_t gap;
  std::uint32_t commonColours;  // 1: colour 0; 0xFFFFFE: all others
  std::uint32_t gap2[2];
  PX_BITS<256> colours;  // or these, from colour 1 on
};
static_assert(sizeof(PX_SEARCH) == 60);

// Elements of these kinds, in whatever colour and line type.
constexpr PX_SEARCH SearchFor(std::uint32_t kinds, std::uint32_t relations = PX_INSIDE | PX_CROSSING) {
  return {relations, kinds, 0xFFFFFFFF, 0xFFFF, 0xFFFFFF, {255, 255}, {}};
}
