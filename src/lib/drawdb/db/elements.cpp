// Elements: append, read, change and delete.
#include "lib/drawdb/db/element_geometry.h"
#include "lib/drawdb/db/store.h"

namespace drawdb {

namespace {

bool mapping = true;

// A viewport lies on the paper of its own page and is not mapped. What a figure group holds has the coordinates of the
// group, except for symbols.
bool IsMapped(const PX_ELEMENT& element, const PX_NODE* owner) {
  if (!mapping || element.type == PX_TYPE_VIEWPORT) return false;
  return element.type == PX_TYPE_SYMBOL || owner == nullptr || !IsInFigureGroup(owner);
}

void ToPage(PX_ELEMENT& element, int number, const PX_DB* db) {
  const PX_PAGE* page = PXioGetPtPage(number, db);
  if (page == nullptr) return;
  ToPage(element, page->head.parent, db);
  Place(element, Inverse(PlacementOf(page->tail.transform)));
}

}  // namespace

PX_ELEMENT ToStored(const PX_ELEMENT& element, const PX_NODE* owner, const PX_DB* db) {
  PX_ELEMENT stored = element;
  if (!IsMapped(element, owner)) return stored;
  if (db->transformOn != 0) Place(stored, Inverse(PlacementOf(db->transform)));
  if (element.page != 0) ToPage(stored, element.page, db);
  return stored;
}

PX_ELEMENT FromStored(const PX_NODE* node, const PX_DB* db) {
  PX_ELEMENT element = node->record;
  if (!IsMapped(element, node->owner)) return element;
  int number = element.page;
  while (const PX_PAGE* page = PXioGetPtPage(number, db)) {
    Place(element, PlacementOf(page->tail.transform));
    number = page->head.parent;
  }
  if (number == 0 && db->transformOn != 0) Place(element, PlacementOf(db->transform));
  return element;
}

PX_NODE* Add(PX_DB* db, const PX_ELEMENT& element, PX_NODE* owner, PX_NODE* after, PX_NODE* figureGroup) {
  const PX_ELEMENT stored = ToStored(element, owner, db);
  if (!HasUsableNumbers(stored)) return nullptr;
  return OrNothing([&] {
    PX_STORE& store = *db->store;
    if (store.NotesChanges()) store.journal.Reserve();
    PX_NODE* node = store.Make(stored, owner);
    node->figureGroup = figureGroup;
    store.Link(node, after);
    store.NoteChange(stored);
    if (store.NotesChanges()) store.journal.Note({Change::kLinked, node, {after}});
    return node;
  });
}

}  // namespace drawdb

using drawdb::OrNothing;
using drawdb::StandsIn;

namespace {

bool IsOpen(const PX_DB* db) { return db != nullptr && db->store != nullptr; }

// An element may change its kind, but not between having and lacking members or a figure group.
int StructureOf(std::uint16_t type) {
  return type == PX_TYPE_FIGURE_GROUP || type == PX_TYPE_SYMBOL ? type : static_cast<int>(HasMembers(type));
}

// All of them or none, at the end of the elements or of the group.
bool AppendAll(int count, const PX_ELEMENT* elements, PX_NODE** nodes, PX_NODE* group, PX_DB* db) {
  if (count < 0 || (count > 0 && elements == nullptr)) return false;
  if (!std::all_of(elements, elements + count, drawdb::HasUsableNumbers)) return false;
  PX_STORE& store = *db->store;
  std::vector<PX_NODE*> made;
  try {
    made.reserve(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i) made.push_back(store.Make(elements[i], group));
  } catch (const std::bad_alloc&) {
    for (PX_NODE* node : made) store.Free(node);
    return false;
  }
  for (PX_NODE* node : made) store.Link(node, store.ListOf(node).last);
  if (nodes != nullptr) std::copy(made.begin(), made.end(), nodes);
  return true;
}

PX_NODE* Read(PX_NODE* node, PX_ELEMENT* element, const PX_DB* db) {
  if (node != nullptr && element != nullptr) {
    *element = drawdb::FromStored(node, db);
    element->node = node;
  }
  return node;
}

PX_NODE* Step(PX_NODE* node, int step) {
  for (; node != nullptr && step > 0; --step) node = node->next;
  for (; node != nullptr && step < 0; ++step) node = node->previous;
  return node;
}

// Changes a record in place; `stored` has the coordinates of the store.
PX_NODE* Change(PX_NODE* node, const PX_ELEMENT& stored, bool journalled) {
  if (StructureOf(node->record.type) != StructureOf(stored.type) || !drawdb::HasUsableNumbers(stored)) return nullptr;
  return OrNothing([&] {
    PX_STORE& store = *node->store;
    if (journalled) store.journal.Reserve();
    PX_ELEMENT* old = store.NewRecord();
    *old = {};
    try {
      const PX_ELEMENT own = store.Own(stored);
      *old = node->record;
      store.NoteChange(*old);
      store.NoteChange(stored);
      store.index.Remove(node);
      node->record = own;
      store.index.Add(node);
    } catch (...) {
      store.FreeRecord(old);
      throw;
    }
    if (journalled) {
      store.journal.Note({.kind = drawdb::Change::kRecord, .node = node, .record = old});
    } else {
      store.FreeRecord(old);
    }
    return node;
  });
}

}  // namespace

// ---- make ----

PX_NODE* PXioAppendElement(const PX_ELEMENT* element, PX_DB* db) {
  return IsOpen(db) ? PXioInsertElement(db->store->elements.last, element, db) : nullptr;
}

PX_NODE* PXioInsertElement(PX_NODE* after, const PX_ELEMENT* element, PX_DB* db) {
  if (!IsOpen(db) || element == nullptr) return nullptr;
  if (element->type == PX_TYPE_FIGURE_GROUP || element->type == PX_TYPE_SYMBOL) return nullptr;
  if (!drawdb::IsPlaceIn(db->store->elements, after, db)) return nullptr;
  return drawdb::Add(db, *element, nullptr, after);
}

PX_NODE* PXioAppendElementEx1(const PX_ELEMENT* element, PX_DB* db) {
  if (!IsOpen(db) || element == nullptr || !drawdb::HasUsableNumbers(*element)) return nullptr;
  return OrNothing([&] { return drawdb::Append(db, *element); });
}

int PXioAppendElementEx2(int count, const PX_ELEMENT* elements, PX_NODE** nodes, PX_DB* db) {
  return IsOpen(db) && AppendAll(count, elements, nodes, nullptr, db);
}

PX_NODE* PXioAppendElementEx3(int count, const PX_ELEMENT* elements, PX_NODE** nodes, PX_DB* db) {
  const PX_ELEMENT record{PX_ELEMENT_RECORD{.type = PX_TYPE_GROUP}, nullptr, nullptr, nullptr};
  PX_NODE* group = PXioAppendElementEx1(&record, db);
  if (group == nullptr || AppendAll(count, elements, nodes, group, db)) return group;
  db->store->Unlink(group);
  db->store->Free(group);
  return nullptr;
}

// ---- read ----

PX_NODE* PXioReadElement(PX_NODE* start, int step, PX_ELEMENT* element, const PX_DB* db) {
  if (!IsOpen(db)) return nullptr;
  if (start == nullptr) start = db->store->elements.first;
  if (start != nullptr && start->owner != nullptr && step != 0) return nullptr;  // a member stands in no list
  return Read(Step(start, step), element, db);
}

PX_NODE* PXioReadFgroupElement(PX_NODE* start, int step, PX_ELEMENT* element, const PX_DB* db) {
  if (!IsOpen(db)) return nullptr;
  return Read(Step(start != nullptr ? start : db->store->figureGroups.first, step), element, db);
}

PX_NODE* PXioReadNextMember(PX_NODE* node, PX_ELEMENT* element, const PX_DB* db) {
  if (!IsOpen(db) || node == nullptr) return nullptr;
  const PX_NODE* top = node;
  while (top->owner != nullptr) top = top->owner;
  return Read(drawdb::NextInside(node, top), element, db);
}

PX_NODE* PXioReadFirstMember(PX_NODE* node, PX_ELEMENT* element, const PX_DB* db) {
  return PXioReadNextMember(node, element, db);
}

PX_NODE* PXioReadNextMember2(PX_NODE* group, PX_NODE* member, PX_ELEMENT* element, const PX_DB* db) {
  if (!IsOpen(db) || group == nullptr) return nullptr;
  if (member == nullptr || member == group) return Read(group->members.first, element, db);
  return member->owner == group ? Read(member->next, element, db) : nullptr;
}

// ---- change and delete ----

PX_NODE* PXioChangeElement(PX_NODE* node, const PX_ELEMENT* element, PX_DB* db) {
  if (element == nullptr || !StandsIn(node, db)) return nullptr;
  return Change(node, drawdb::ToStored(*element, node->owner, db), db->store->NotesChanges());
}

PX_NODE* PXioMemChangeElement(PX_NODE* node, const PX_ELEMENT* element, PX_DB* db) {
  if (element == nullptr || !StandsIn(node, db)) return nullptr;
  return Change(node, *element, db->store->journal.IsChanging());
}

int PXioDeleteElement(PX_NODE* node, PX_DB* db) {
  return node != nullptr && node->owner == nullptr ? PXioDeleteMemberElement(node, db) : 0;
}

int PXioDeleteMemberElement(PX_NODE* node, PX_DB* db) {
  if (!StandsIn(node, db)) return 0;
  return OrNothing([&] {
    PX_STORE& store = *db->store;
    if (store.NotesChanges()) store.journal.Reserve();
    if (store.journal.IsChanging()) store.journal.KeepMarks(node);
    store.Unlink(node);
    store.NoteChange(node->record);
    if (store.NotesChanges()) {
      store.journal.Note({drawdb::Change::kUnlinked, node, {node->previous}});
    } else {
      store.journal.Release(node);
    }
    return 1;
  });
}

int PXioAllDeleteElement(PX_DB* db) {
  if (!IsOpen(db) || db->store->journal.IsChanging()) return 0;
  db->store->FreeAll();
  return 1;
}

int PXioSetTransFg(int on) {
  drawdb::mapping = on % 2 != 0;
  return on % 2;
}

// ---- how it is shown ----

void PXioSetDisplayState(PX_NODE* node, std::uint32_t flags, std::int32_t colour) {
  if (node == nullptr) return;
  node->displayFlags = flags;
  node->displayColour = colour;
}

void PXioGetDisplayState(const PX_NODE* node, std::uint32_t* flags, std::int32_t* colour) {
  if (flags != nullptr) *flags = node != nullptr ? node->displayFlags : 0;
  if (colour != nullptr) *colour = node != nullptr ? node->displayColour : 0;
}
