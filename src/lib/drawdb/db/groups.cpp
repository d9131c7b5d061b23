// Groups and their members, figure groups and their symbols.
#include <unordered_set>

#include "lib/drawdb/db/store.h"

namespace drawdb {

PX_NODE* FigureGroupOf(const PX_NODE* symbol) {
  PX_NODE* head = symbol != nullptr ? symbol->figureGroup : nullptr;
  return head != nullptr && head->standing ? head : nullptr;
}

namespace {

bool Contains(const PX_NODE* head, const PX_NODE* sought, std::unordered_set<const PX_NODE*>& seen) {
  if (head == sought) return true;
  if (!seen.insert(head).second) return false;
  for (const PX_NODE* node = head; (node = NextInside(node, head)) != nullptr;) {
    if (node->figureGroup != nullptr && Contains(node->figureGroup, sought, seen)) return true;
  }
  return false;
}

}  // namespace

// Whether a symbol of this figure group may stand in the group.
bool MayHold(const PX_NODE* group, const PX_NODE* figureGroup) {
  if (group == nullptr || figureGroup == nullptr) return true;
  while (group->owner != nullptr) group = group->owner;
  std::unordered_set<const PX_NODE*> seen;
  return group->record.type != PX_TYPE_FIGURE_GROUP || !Contains(figureGroup, group, seen);
}

bool SetFigureGroup(PX_NODE* symbol, PX_NODE* head) {
  if (!MayHold(symbol->owner, head)) return false;
  symbol->figureGroup = head;
  return true;
}

}  // namespace drawdb

namespace drawdb {

std::unordered_map<const PX_NODE*, int> NumberUsedFigureGroups(const PX_DB* db) {
  constexpr std::size_t kKeepMark = 67 - offsetof(PX_ELEMENT_RECORD, body);  // 4 keeps a figure group without symbols
  std::unordered_map<const PX_NODE*, int> numbers;
  std::vector<const PX_NODE*> found;
  const auto use = [&](const PX_NODE* head) {
    if (head != nullptr && numbers.try_emplace(head).second) found.push_back(head);
  };
  const auto useAllInside = [&](const PX_NODE* top) {
    for (const PX_NODE* node = top; node != nullptr; node = NextInside(node, top)) use(FigureGroupOf(node));
  };
  for (const PX_NODE& node : db->store->elements) useAllInside(&node);
  for (const PX_NODE& head : db->store->figureGroups) {
    if (head.record.body[kKeepMark] == 4) use(&head);
  }
  while (!found.empty()) {
    const PX_NODE* head = found.back();
    found.pop_back();
    useAllInside(head);
  }
  int last = 0;
  for (const PX_NODE& head : db->store->figureGroups) {
    if (const auto number = numbers.find(&head); number != numbers.end()) number->second = ++last;
  }
  return numbers;
}

}  // namespace drawdb

// ---- figure groups ----

PX_NODE* PXioCreateFgroupHead(const PX_ELEMENT* element, PX_DB* db) {
  if (element == nullptr || element->type != PX_TYPE_FIGURE_GROUP || db == nullptr || db->store == nullptr) {
    return nullptr;
  }
  return drawdb::Add(db, *element, nullptr, db->store->figureGroups.last);
}

PX_NODE* PXioAppendFgroup(PX_NODE* head, const PX_ELEMENT* symbol, PX_DB* db) {
  if (symbol == nullptr || symbol->type != PX_TYPE_SYMBOL || !drawdb::StandsIn(head, db) ||
      head->record.type != PX_TYPE_FIGURE_GROUP) {
    return nullptr;
  }
  return drawdb::Add(db, *symbol, nullptr, db->store->elements.last, head);
}

PX_NODE* PXioGetFgroupHeaderIdx(const PX_NODE* symbol, const PX_DB*) { return drawdb::FigureGroupOf(symbol); }

// ---- groups ----

PX_NODE* PXioAppendDrawGroup(const PX_ELEMENT* element, PX_DB* db) {
  return element != nullptr && element->type == PX_TYPE_DRAW_GROUP ? PXioAppendElement(element, db) : nullptr;
}

PX_NODE* PXioAppendMemberElement(PX_NODE* group, const PX_ELEMENT* element, PX_DB* db) {
  return PXioAppendMemberElementExt(group, group != nullptr ? group->members.last : nullptr, element, db);
}

// Behind the member `after`, or as the first member without one.
PX_NODE* PXioAppendMemberElementExt(PX_NODE* group, PX_NODE* after, const PX_ELEMENT* element, PX_DB* db) {
  if (element == nullptr || element->type == PX_TYPE_FIGURE_GROUP) return nullptr;
  if (!drawdb::StandsIn(group, db) || !HasMembers(group->record.type)) return nullptr;
  if (after == group) after = nullptr;
  if (after != nullptr && (after->owner != group || !after->standing)) return nullptr;
  return drawdb::Add(db, *element, group, after);
}

int PXioGetMemberNum(const PX_NODE* group) { return group != nullptr ? group->members.count : 0; }

PX_NODE* PXioGetOwner(const PX_NODE* member) { return member != nullptr ? member->owner : nullptr; }
