// Which members of groups clicks land on. Who clicks close to some of them means the middle, an end or a corner beside.
#pragma once

#include <array>
#include <bit>

#include "lib/records/architecture.h"
#include "lib/records/electrical.h"
#include "lib/records/element.h"
#include "lib/records/piping.h"

// The group's tag and its 256 bytes tell what it is.
inline bool CatchesClicks(const PX_ELEMENT& member, int tag, int groupTag, const std::array<char, 256>& group) {
  if (tag == architecture::kSymbol) {  // the material of a wall or column
    if (groupTag == architecture::kWall || groupTag == architecture::kArcWall) return false;
    const bool meetsInMiddle = std::bit_cast<architecture::ColumnData>(group).kind == architecture::ColumnData::kWood;
    if (groupTag == architecture::kColumn && !meetsInMiddle) return false;
  }
  // Nobody sees what tells commands how a symbol lies: a point beside its middle, and lines across the ends of its
  // pipes.
  if (tag == electrical::kDirection || (tag == piping::kRiserMarkTag && member.colour == 0)) return false;
  const GroupHead head = std::bit_cast<piping::Data>(group).head;  // that of electrical work begins alike
  const bool isSymbol = (head.Is(electrical::kMark) || head.Is(piping::kMark)) && head.Code().starts_with("40");
  return !isSymbol || member.type != PX_TYPE_TEXT;
}
