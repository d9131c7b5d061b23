// What the windows with parts share. Each plug-in arranges its own from these.
#pragma once

#include "lib/parts/part_group.h"
#include "lib/widgets/widgets.h"

std::vector<rows::Thumbnail> ThumbnailsOf(const PartGroup& group, bool reversed = false, const PartLook& look = {});

// 表示順番の変更: gives the places that the names had, in their new order. Nothing: cancelled.
std::optional<std::vector<std::size_t>> AskForOrder(const std::vector<std::string>& names, int& chosen);
bool ChangeOrder(PartGroup& group, int& chosen);                           // false: nothing changed
bool DeletePart(PartGroup& group, int chosen, const PartLook& look = {});  // asks first
// Asks for a name; one that is taken replaces that part, once the user agrees. Null: nothing came of it.
const MasterPart* RegisterPart(PartGroup& group, const PartDrawing& drawing, const PartLook& look = {});
