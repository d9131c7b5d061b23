// Groups and their members, figure groups and their symbols.
#include "lib/drawdb/db/store.h"

namespace drawdb {

PX_NODE* FigureGroupOf(const PX_NODE* symbol) {
  PX_NODE* head = symbol != nullptr ? symbol->figureGroup : nullptr;
  return head != nullptr && head->standing ? head : nullptr;
}

namespace {

using Numbers = std::unordered_map<const PX_NODE*, int>;

// Adds the figure groups that are used in `top`, directly or through others.
void FindUsed(const PX_NODE* top, Numbers& used) {
  std::vector<const PX_NODE*> open;
  for (;;) {
    for (const PX_NODE* node = top; node != nullptr; node = NextInside(node, top)) {
      const PX_NODE* head = FigureGroupOf(node);
      if (head != nullptr && used.try_emplace(head).second) open.push_back(head);
    }
    if (open.empty()) return;
    top = open.back();
    open.pop_back();
  }
}

}  // namespace

bool MayHold(const PX_NODE* group, const PX_NODE* figureGroup) {
  if (group == nullptr || figureGroup == nullptr || !IsInFigureGroup(group)) return true;
  while (group->owner != nullptr) group = group->owner;
  Numbers used{{figureGroup, 0}};
  FindUsed(figureGroup, used);
  return !used.contains(group);
}

void SetFigureGroup(PX_NODE* symbol, PX_NODE* head) {
  symbol->store->index.Remove(symbol);
  symbol->figureGroup = head;
  symbol->store->index.Add(symbol);
}

std::unordered_map<const PX_NODE*, int> NumberUsedFigureGroups(const PX_DB* db) {
  constexpr std::size_t kKeepMark = 67 - offsetof(PX_ELEMENT_RECORD, body);  // 4 keeps a figure group without symbols
  Numbers used;
  if (db->store->figureGroups.last == nullptr) return used;
  for (const PX_NODE& node : db->store->elements) FindUsed(&node, used);
  for (const PX_NODE& head : db->store->figureGroups) {
    if (head.record.body[kKeepMark] == 4 && used.try_emplace(&head).second) FindUsed(&head, used);
  }
  int last = 0;
  for (const PX_NODE& head : db->store->figureGroups) {
    if (const auto number = used.find(&head); number != used.end()) number->second = ++last;
  }
  return used;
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
  return drawdb::StandsIn(head, db) ? PXioInsertFgroup(db->store->elements.last, head, symbol, db) : nullptr;
}

PX_NODE* PXioInsertFgroup(PX_NODE* after, PX_NODE* head, const PX_ELEMENT* symbol, PX_DB* db) {
  if (symbol == nullptr || symbol->type != PX_TYPE_SYMBOL || !drawdb::StandsIn(head, db) ||
      head->record.type != PX_TYPE_FIGURE_GROUP || !drawdb::IsPlaceIn(db->store->elements, after, db)) {
    return nullptr;
  }
  return drawdb::Add(db, *symbol, nullptr, after, head);
}

PX_NODE* PXioGetFgroupHeaderIdx(const PX_NODE* symbol, const PX_DB*) { return drawdb::FigureGroupOf(symbol); }

int PXioSetFgroupHeader(PX_NODE* symbol, PX_NODE* head) {
  if (symbol == nullptr || symbol->record.type != PX_TYPE_SYMBOL || head == nullptr || head->store != symbol->store ||
      head->record.type != PX_TYPE_FIGURE_GROUP) {
    return 0;
  }
  if (!drawdb::MayHold(symbol->owner, head)) return 0;
  drawdb::SetFigureGroup(symbol, head);
  return 1;
}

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
  if (!drawdb::IsPlaceIn(group->members, after, db)) return nullptr;
  return drawdb::Add(db, *element, group, after);
}

int PXioGetMemberNum(const PX_NODE* group) { return group != nullptr ? group->members.count : 0; }

PX_NODE* PXioGetOwner(const PX_NODE* member) { return member != nullptr ? member->owner : nullptr; }
