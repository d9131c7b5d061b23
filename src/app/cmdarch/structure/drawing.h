// The pieces from which walls and columns are drawn and read again.
#pragma once

#include "app/cmdarch/structure/members.h"

ElementTree DrawnWall(const Wall& wall, double drawingScale);
ElementTree DrawnColumn(const Column& column, double drawingScale);
std::optional<Wall> WallOf(const ElementTree& group);
std::optional<Column> ColumnOf(const ElementTree& group);

// The lines of a wall's material.
std::vector<ElementTree> SymbolOf(const Wall& wall, double drawingScale);

// A member with its look. Points never show.
ElementTree Piece(int tag, const PX_ELEMENT& element, const Look& look);

template <class Data>
ElementTree GroupOf(architecture::Tag tag, Data data) {  // whose code is its tag
  const std::string code = platform::Format("%012d", static_cast<int>(tag));
  std::copy_n(code.data(), sizeof data.head.code, data.head.code);
  return {.tag = tag, .data = DataOf(data)};
}

std::optional<DPOINT> PointOf(const ElementTree& group, int tag);  // of its base points
