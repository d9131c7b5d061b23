// What a drawing knows about itself: its information block with the layer table and the styles, and its pages. The
// packed records stand in drawing files as they are.
#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <string>

#include "lib/records/geometry_types.h"

inline constexpr int kLayers = 1024;
inline constexpr int kLastPage = 265;
inline constexpr int kColours = 257;
inline constexpr int kLineTypes = 32;
inline constexpr int kLineWidths = 16;

#pragma pack(push, 1)

// A set of small numbers, a bit each.
template <int Count>
struct PX_BITS {
  std::uint32_t words[Count / 32];

  bool Has(int n) const { return n >= 0 && n < Count && (words[n / 32] >> (n % 32) & 1) != 0; }
  void Set(int n, bool on = true) {
    if (n < 0 || n >= Count) return;
    const std::uint32_t bit = 1U << (n % 32);
    words[n / 32] = on ? words[n / 32] | bit : words[n / 32] & ~bit;
  }
  void SetAll(bool on = true) {
    for (int i = 0; i < Count / 32; ++i) words[i] = on ? 0xFFFFFFFF : 0;
  }
};

// ---- styles ----

struct PX_COLOUR {
  char name[257];
  std::int32_t red;
  std::int32_t green;
  std::int32_t blue;
};

struct PX_LINE_TYPE {
  char name[257];
  std::int32_t count;  // of dash lengths, 0 is a solid line
  double dash[16];     // millimetres, drawn and blank in turn
};

struct PX_STYLES {
  PX_LINE_TYPE lineTypes[kLineTypes];
  PX_COLOUR colours[kColours];
  double widths[kLineWidths];  // millimetres
};

// ---- layers ----

struct PX_LAYER_TABLE {
  std::int32_t current;
  PX_BITS<kLayers> display;
  PX_BITS<kLayers> detect;
  PX_BITS<kLayers> lock;
  std::uint32_t nameSlots[kLayers];  // where files once kept addresses; written as zero
  char shortTexts[kLayers][11];
  std::uint8_t gap[4096];
};

// ---- pages ----

struct PX_TRANSFORM {
  double scale;
  double scaleY;  // is only kept: drawings grow alike both ways
  double angle;
  DPOINT origin;
  DPOINT base;
  double cosine;
  double sine;
  std::int32_t mode;  // 0 rotates, scales and moves, 1 scales and moves, 2 and 3 move
  float gap2;
};

struct PX_PAGE_STATE {
  std::int32_t current;
  PX_BITS<512> unused;
  PX_BITS<512> display;
  PX_BITS<512> detect;  // also: may be edited
};

struct PX_PAGE_HEAD {
  std::int32_t titled;
  std::int32_t modified;  // what lies on it, since it was made
  std::int32_t spaceKind;
  std::int32_t geodetic;
  std::int32_t gap;
  std::int32_t parent;
  std::int32_t id;
};

struct PX_PAGE_TAIL {
  std::uint8_t gap[265];
  PX_TRANSFORM transform;
  std::uint8_t hasScaleY;  // else it is as the other
  std::uint8_t gap2[97];
};

// ---- the information block ----

struct PX_DATE {
  std::uint16_t year, month, day, weekday, hour, minute, second;  // Sunday is 0
};

struct PX_DBHEAD_RECORD {
  std::uint16_t version;
  char fileName[260];
  char code[32];
  char texts[7][257];
  PX_DATE created;
  PX_DATE saved;
  char texts2[7][257];
  double drawingWidth;  // the paper in drawing units
  double drawingHeight;
  double paperWidth;  // in millimetres
  double paperHeight;
  double scale;
  std::int16_t paperCode;
  char text3[256];
  std::uint8_t gap;
  std::int32_t originAtCorner;  // lower left; otherwise the middle of the sheet
  std::int32_t elementCount;
  std::int32_t gap2[2];
  double tolerance;
  double angleToleranceCosine;
  double angleToleranceSine;
  std::uint8_t gap3;
  std::uint8_t always1;
  std::uint16_t always3;
  std::uint8_t gap4[30];
  double always0;
  double alwaysOne;
  PX_LAYER_TABLE layers;
  PX_STYLES styles;
};

#pragma pack(pop)

// Which of the texts is what.
inline constexpr int kTextDrawingName = 3;  // in texts
inline constexpr int kTextAuthor = 4;       // in texts2
inline constexpr int kTextRemarks = 6;      // in texts2

static_assert(sizeof(PX_COLOUR) == 269 && sizeof(PX_LINE_TYPE) == 389);
static_assert(sizeof(PX_LAYER_TABLE) == 19844 && offsetof(PX_LAYER_TABLE, shortTexts) == 4484);
static_assert(sizeof(PX_TRANSFORM) == 96 && sizeof(PX_PAGE_STATE) == 196);
static_assert(sizeof(PX_DBHEAD_RECORD) == 105862);
static_assert(offsetof(PX_DBHEAD_RECORD, texts[kTextDrawingName]) == 1065);
static_assert(offsetof(PX_DBHEAD_RECORD, drawingWidth) == 3920 && offsetof(PX_DBHEAD_RECORD, paperCode) == 3960);
static_assert(offsetof(PX_DBHEAD_RECORD, tolerance) == 4235 && offsetof(PX_DBHEAD_RECORD, always0) == 4293);
static_assert(offsetof(PX_DBHEAD_RECORD, layers) == 4309 && offsetof(PX_DBHEAD_RECORD, styles.colours) == 36601);
static_assert(sizeof(PX_PAGE_HEAD) + sizeof(PX_DBHEAD_RECORD) + sizeof(PX_PAGE_TAIL) == 106349);

// In memory the layers' names travel by value with every copy of their table.
using PX_LAYER_NAMES = std::map<int, std::string>;  // by layer number; only layers that have a name

struct PX_LAYERINFO : PX_LAYER_TABLE {
  PX_LAYERINFO() : PX_LAYER_TABLE{} {}
  PX_LAYER_NAMES names;
};

struct PX_DBHEAD : PX_DBHEAD_RECORD {
  PX_DBHEAD() : PX_DBHEAD_RECORD{} {}
  PX_LAYER_NAMES layerNames;
};

struct PX_PAGE {  // a file holds the head, the record of `info` and the tail behind one another
  PX_PAGE_HEAD head{};
  PX_DBHEAD info;
  PX_PAGE_TAIL tail{};
};
