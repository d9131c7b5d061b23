// The element record: one packed record for every kind of element. It crosses all library borders by copy, and drawing
// files keep its first 174 bytes.
#pragma once

#include <cstdint>
#include <type_traits>

#include "lib/records/geometry_types.h"

enum PX_TYPE : std::uint16_t {
  PX_TYPE_LINE = 1,
  PX_TYPE_POINT = 2,
  PX_TYPE_CIRCLE = 3,
  PX_TYPE_ARC = 4,
  PX_TYPE_TEXT = 5,
  PX_TYPE_ELLIPSE = 6,
  PX_TYPE_ELLIPTIC_ARC = 7,
  PX_TYPE_GROUP = 21,
  PX_TYPE_GROUP2 = 22,
  PX_TYPE_FIGURE_GROUP = 31,  // the head of a figure group, which symbols are instances of
  PX_TYPE_SYMBOL = 32,
  PX_TYPE_IMAGE = 50,
  PX_TYPE_RASTER = 55,
  PX_TYPE_VIEWPORT = 60,
  PX_TYPE_DRAW_GROUP = 70,
};

constexpr bool HasMembers(std::uint16_t type) {
  return type == PX_TYPE_GROUP || type == PX_TYPE_GROUP2 || type == PX_TYPE_DRAW_GROUP || type == PX_TYPE_FIGURE_GROUP;
}

inline constexpr std::uint8_t kEndless = 15;  // instead of an end mark: the line runs on without end

struct PX_NODE;     // an element in a drawing; its address is the element's handle
struct PX_PICTURE;  // the pixels of an image or raster element, counted and kept by the drawing database

#pragma pack(push, 1)

// Angles are radians, anticlockwise; lengths are drawing units. Unnamed gaps are stored as they come.

struct PX_LINE {
  DPOINT start;
  DPOINT end;
};

struct PX_POINT {
  DPOINT position;
  std::uint8_t marker;  // 0 to 6
  double angle;
  double size;  // 0 means 1
};

struct PX_CIRCLE {
  DPOINT centre;
  double radius;
  DPOINT normal;
};

struct PX_ARC {
  DPOINT centre;
  double radius;
  double startAngle;
  double endAngle;
  std::uint16_t reversed;  // 1 swaps the span: from the end angle to the start angle
  DPOINT normal;
  std::uint8_t lineTypeFromEnd;
};

struct PX_ELLIPSE {  // full, or an arc between two directions from the centre
  DPOINT centre;
  DPOINT majorEnd;
  double ratio;  // minor to major axis
  union {
    DPOINT normal;  // of a full ellipse
    struct {
      double startAngle;
      double endAngle;
      std::uint16_t reversed;
      DPOINT arcNormal;
      std::uint8_t lineTypeFromEnd;
    };
  };
};

struct PX_SYMBOL {
  double scale;  // one factor, written twice
  double scale2;
  double angle;
  DPOINT position;
};

struct PX_IMAGE {
  DPOINT corner;
  DPOINT oppositeCorner;
  std::uint8_t gap[4];
  std::int32_t pixelWidth;
  std::int32_t pixelHeight;
  std::uint8_t gap2[4];
  std::uint16_t planes;
  std::uint16_t bitsPerPixel;
  std::uint8_t gap3[16];
  std::int32_t hasClearColour;
  std::uint32_t clearColour;  // 0xBBGGRR; through it one sees what lies below
  std::int32_t fileSize;      // of the picture
  double angle;               // about the middle
  std::uint8_t gap4[4];
  std::int32_t packed;  // in files: the picture is in a coding of its own
};

struct PX_RESOLUTION {  // a fraction
  std::uint32_t pixels;
  std::uint32_t units;
};

struct PX_VIEWPORT {  // a frame on the paper through which one sees the model
  DPOINT start;
  DPOINT end;
  double scale;
  double gap;
  double angle;
  DPOINT reference;  // of the turned and scaled model, at the middle of the frame
};

struct PX_RASTER {
  DPOINT centre;
  double width;
  double height;
  double angle;
  double sine;
  double cosine;
  double scaleX;
  double scaleY;
  std::uint8_t gap[2];
  std::int32_t addresses[4];  // of the picture and its pixels, and their sizes, in files of old
  std::int32_t pixelWidth;
  std::int32_t rows;
  std::uint32_t stripSize;
  std::uint16_t compression;  // as in TIFF files: 1 none, 4 fax
  PX_RESOLUTION resolutionX;
  PX_RESOLUTION resolutionY;
  std::uint16_t resolutionUnit;  // 2 inch, 3 centimetre, others: none
  std::uint8_t gap2[4];
  std::uint32_t rasterColour;  // 0xBBGGRR
};

struct PX_TEXT {
  std::uint16_t colour;
  std::uint8_t alignment;  // 1 to 9
  double offsetX;
  double offsetY;
  double angle;
  double gap;
  double height;
  double widthRatio;
  double pitch;
  char font[32];
  std::uint8_t style;  // PX_TEXT_…
  std::uint8_t gap2;
  double slant;
  DPOINT position;
  std::uint32_t slot;  // where files once kept an address; written as zero. The text itself is PX_ELEMENT::characters
  DPOINT normal;
};

enum PX_TEXT_STYLE : std::uint8_t {
  PX_TEXT_BOLD = 0x02,
  PX_TEXT_ITALIC = 0x04,
  PX_TEXT_VERTICAL = 0x20,
  PX_TEXT_HALF_WIDTH = 0x80,
};

struct PX_FIGURE_GROUP {
  double baseX;
  double baseY;
  std::uint8_t gap[8];
  DRECT extent;
};

struct PX_ELEMENT_RECORD {
  std::uint16_t type;     // PX_TYPE
  std::uint16_t subType;  // of a group; 100 to 103 mark a filled area
  std::uint16_t layer;    // 0 to 1023
  std::uint8_t paperSpace;
  std::int32_t page;  // 0 is the drawing itself
  union {
    struct {
      std::uint16_t colour;   // symbol: 0xFFFF leaves the members' own
      std::uint8_t lineType;  // symbol: 255 likewise, also for the width
      std::uint8_t lineWidth;
      std::uint8_t startMark;
      std::uint8_t endMark;
      double startMarkSize;
      double endMarkSize;
      union {
        PX_LINE line;
        PX_POINT point;
        PX_CIRCLE circle;
        PX_ARC arc;
        PX_ELLIPSE ellipse;
        PX_SYMBOL symbol;
        PX_IMAGE image;
        PX_RASTER raster;
        PX_VIEWPORT viewport;
      };
    };
    PX_TEXT text;
    PX_FIGURE_GROUP figureGroup;
    std::uint8_t body[161];
  };
  std::uint16_t last;
};

#pragma pack(pop)

// A group whose members are the outlines of an area that is filled.
constexpr bool IsFilledArea(const PX_ELEMENT_RECORD& group) {
  return HasMembers(group.type) && group.type != PX_TYPE_FIGURE_GROUP && group.subType >= 100 && group.subType <= 103;
}

static_assert(sizeof(PX_ELEMENT_RECORD) == 174);
static_assert(offsetof(PX_ELEMENT_RECORD, page) == 7);
static_assert(offsetof(PX_ELEMENT_RECORD, line.end) == 57);
static_assert(offsetof(PX_ELEMENT_RECORD, point.angle) == 58);
static_assert(offsetof(PX_ELEMENT_RECORD, arc.reversed) == 81 &&
              offsetof(PX_ELEMENT_RECORD, arc.lineTypeFromEnd) == 107);
static_assert(offsetof(PX_ELEMENT_RECORD, ellipse.reversed) == 105);
static_assert(offsetof(PX_ELEMENT_RECORD, ellipse.lineTypeFromEnd) == 131);
static_assert(offsetof(PX_ELEMENT_RECORD, symbol.position) == 57);
static_assert(offsetof(PX_ELEMENT_RECORD, image.pixelWidth) == 85 &&
              offsetof(PX_ELEMENT_RECORD, image.bitsPerPixel) == 99);
static_assert(offsetof(PX_ELEMENT_RECORD, image.hasClearColour) == 117 &&
              offsetof(PX_ELEMENT_RECORD, image.angle) == 129);
static_assert(offsetof(PX_ELEMENT_RECORD, image.packed) == 141);
static_assert(offsetof(PX_ELEMENT_RECORD, viewport.scale) == 81 &&
              offsetof(PX_ELEMENT_RECORD, viewport.reference) == 105);
static_assert(offsetof(PX_ELEMENT_RECORD, raster.addresses) == 115 &&
              offsetof(PX_ELEMENT_RECORD, raster.pixelWidth) == 131);
static_assert(offsetof(PX_ELEMENT_RECORD, raster.compression) == 143 &&
              offsetof(PX_ELEMENT_RECORD, raster.resolutionUnit) == 161);
static_assert(offsetof(PX_ELEMENT_RECORD, raster.rasterColour) == 167);
static_assert(offsetof(PX_ELEMENT_RECORD, text.height) == 46 && offsetof(PX_ELEMENT_RECORD, text.style) == 102);
static_assert(offsetof(PX_ELEMENT_RECORD, text.position) == 112 && offsetof(PX_ELEMENT_RECORD, text.normal) == 140);
static_assert(offsetof(PX_ELEMENT_RECORD, figureGroup.extent) == 35);
static_assert(offsetof(PX_ELEMENT_RECORD, last) == 172);

// In memory, what the record cannot hold follows it. Always copy the whole. `PX_ELEMENT element{};` is an empty record.
struct PX_ELEMENT : PX_ELEMENT_RECORD {
  const char* characters;  // of a text, at most 255 bytes; the drawing database copies them when it takes a record
  PX_PICTURE* picture;     // of an image or raster
  PX_NODE* node;           // which element this was when it was read from a drawing
};
static_assert(std::is_trivially_copyable_v<PX_ELEMENT>);
