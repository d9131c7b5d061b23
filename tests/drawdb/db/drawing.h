// A drawing to test with, and what to put into it.
#pragma once

#include <gmock/gmock.h>

#include "lib/drawdb/drawdb.h"

// Being a PX_DB itself, it can be passed to the calls by its address. It deletes the drawing at
// the end of its scope, and copying is ruled out because two objects would then delete the same
// one.
struct Drawing : PX_DB {
  Drawing() { EXPECT_EQ(PXioCreateDB(this), 1); }
  ~Drawing() { PXioDeleteDB(this); }
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;
};

// Starts from zeroes, so that fields a test does not set have a known value.
inline PX_ELEMENT Empty(PX_TYPE type) {
  PX_ELEMENT element{};
  element.type = type;
  return element;
}

inline PX_ELEMENT Line(double x1, double y1, double x2, double y2) {
  PX_ELEMENT line = Empty(PX_TYPE_LINE);
  line.line = {{x1, y1, 0}, {x2, y2, 0}};
  return line;
}

inline PX_ELEMENT Text(double x, double y, const char* characters) {
  PX_ELEMENT text = Empty(PX_TYPE_TEXT);
  text.text.position = {x, y, 0};
  text.text.height = 3;
  text.text.widthRatio = 1;
  text.characters = characters;
  return text;
}

inline PX_ELEMENT Symbol(double x, double y) {
  PX_ELEMENT symbol = Empty(PX_TYPE_SYMBOL);
  symbol.symbol = {1, 1, 0, {x, y, 0}};
  return symbol;
}

// Everything that a caller can read of the drawing's elements: a line for each, groups before their members.
inline std::vector<std::string> Contents(const PX_DB& db) {
  std::vector<std::string> lines;
  const auto add = [&](PX_NODE* node) {
    PX_ELEMENT element{};
    PXioReadElement(node, 0, &element, &db);
    // The raw bytes make the comparison exact to the last bit, without any tolerance for rounding.
    std::string line(reinterpret_cast<const char*>(&element), sizeof(PX_ELEMENT_RECORD));
    if (element.characters != nullptr) line += element.characters;
    // Addresses are part of the line, so two results are equal only if the very same nodes are in
    // place. An undo that made a new node with equal contents would fail, and results from two
    // drawings cannot be compared.
    const auto word = [&](const void* value) { line += "|" + std::to_string(reinterpret_cast<std::uintptr_t>(value)); };
    word(node);
    word(PXioGetOwner(node));
    word(PXioGetFgroupHeaderIdx(node, &db));
    line += "|" + std::to_string(PXioGetMemberNum(node)) + "|" + std::to_string(PXioGetTag(node, 8));
    // Room for the longest tag string, 255 characters and the closing zero.
    char text[256];
    if (PXioGetTagString(node, text) != 0) line += "|" + std::string(text);
    lines.push_back(line);
  };
  // Figure groups are not in the element list and need a reader of their own.
  for (const auto read : {PXioReadElement, PXioReadFgroupElement}) {
    for (PX_NODE* node = read(nullptr, 0, nullptr, &db); node != nullptr; node = read(node, 1, nullptr, &db)) {
      add(node);
      PX_NODE* member = PXioReadFirstMember(node, nullptr, &db);
      for (; member != nullptr; member = PXioReadNextMember(member, nullptr, &db)) add(member);
    }
  }
  return lines;
}
