// How an element lies to a frame.
#pragma once

#include "lib/drawdb/drawdb.h"

namespace drawdb {

enum Relation : std::uint32_t { kNone = 0, kInside = 1, kCrossing = 2, kOutside = 4 };  // kNone: it takes no part

// Of several elements as one; each has set its bit.
constexpr Relation Joined(std::uint32_t relations) {
  return relations == kNone || relations == kInside || relations == kOutside ? Relation{relations} : kCrossing;
}

Relation ElementFrameTest(const PX_ELEMENT& element, const PX_DB& db, const DRECT& frame);  // not of groups and symbols
Relation ElementFrameTest(const PX_NODE& node, const PX_DB& db, int space, const DRECT& frame);  // not of groups

}  // namespace drawdb
