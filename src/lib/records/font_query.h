// What the drawing database tells about fonts and the room that texts take. Commands ask through the command API.
#pragma once

#include "lib/records/element.h"

// What can be asked, with the fields of the request that each takes and gives. Dictionaries are numbers from
// 0 on, -1 is none; a character may be followed by the rest of its text, which its gap depends on.
enum PX_DIC : std::int32_t {
  PX_DIC_LATIN_NAME = 1,        // name, an alias or long name > name, the short one
  PX_DIC_JAPANESE_NAME = 2,     // likewise
  PX_DIC_FIND = 3,              // font > first, second: its Latin and Japanese dictionary
  PX_DIC_WIDTH_IN_FONT = 4,     // font, character, a: height, b: width ratio > result
  PX_DIC_WIDTH = 5,             // the same with first and second in place of the font
  PX_DIC_GAP_IN_FONT = 6,       // as the widths
  PX_DIC_GAP = 7,               // likewise
  PX_DIC_FIND_LATIN = 8,        // font > first
  PX_DIC_FIND_JAPANESE = 9,     // font > first
  PX_DIC_TEXT_GAP = 10,         // text, character > a, b: along and down
  PX_DIC_TEXT_GAP_BY = 11,      // the same with first, second and kind in place of the text's own font
  PX_DIC_TEXT_CELL = 12,        // text, character > a, b: width and height
  PX_DIC_TEXT_KIND = 13,        // text > first: 0 own widths, 1 half cells for single bytes, 2 full cells
  PX_DIC_TEXT_CELL_BY = 14,     // as 11
  PX_DIC_TEXT_EXTENT = 15,      // text > a, b: width and height
  PX_DIC_ALIGNMENT = 16,        // text > a, b: its alignment point, from the lower left corner of its box
  PX_DIC_ALIGNMENT_SHIFT = 17,  // text, first: an alignment > a, b: from that one's point to the text's own
  PX_DIC_CORNERS = 18,          // text > corners: upper left, lower left, lower right, upper right
  PX_DIC_VERSION = 19,          // > 123
  PX_DIC_LONG_NAME = 20,        // name, a short one > name, the long one
  PX_DIC_LIST = 21,             // first: 1 or 2 > second: how many; 3 or 4, second: an index > name
  PX_DIC_RAISE = 22,            // character > a: percent of its height by which it is raised in a column; returns 0
  PX_DIC_FACE_COUNT = 23,       // > first
  PX_DIC_FACE_NAME = 24,        // first: an index > name
};

struct PX_DICPARAM {
  char name[32];
  std::int32_t first;
  std::int32_t second;
  std::int32_t kind;
  double a;
  double b;
  double result;
  const char* font;
  const char* character;
  const PX_ELEMENT* text;
  DPOINT corners[4];
};
