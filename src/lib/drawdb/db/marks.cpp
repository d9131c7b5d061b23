// Marks: sets of elements, walked in drawing order.
#include <bit>

#include "lib/drawdb/db/store.h"

using drawdb::TopOf;

namespace {

std::uint32_t BitOf(const PX_MARK* mark) { return 1U << (mark - mark->db->store->marks.data()); }

// The drawing's elements, then its figure groups.
PX_NODE* Next(const PX_NODE* node, const PX_STORE& store) {
  if (node->next != nullptr || node->record.type == PX_TYPE_FIGURE_GROUP) return node->next;
  return store.figureGroups.first;
}

PX_NODE* Previous(const PX_NODE* node, const PX_STORE& store) {
  if (node->previous != nullptr || node->record.type != PX_TYPE_FIGURE_GROUP) return node->previous;
  return store.elements.last;
}

PX_NODE* First(const PX_STORE& store) {
  return store.elements.first != nullptr ? store.elements.first : store.figureGroups.first;
}

PX_NODE* Last(const PX_STORE& store) {
  return store.figureGroups.last != nullptr ? store.figureGroups.last : store.elements.last;
}

bool IsWalkable(const PX_NODE* previous, const PX_MARK* mark) {
  return mark != nullptr && mark->db != nullptr && mark->count > 0 &&
         (previous == nullptr || drawdb::StandsIn(previous, mark->db));
}

}  // namespace

PX_MARK* PXioCreateMark(PX_DB* db) {
  if (db == nullptr || db->store == nullptr) return nullptr;
  auto& marks = db->store->marks;
  const auto free = std::ranges::find(marks, nullptr, &PX_MARK::db);
  if (free == marks.end()) return nullptr;
  *free = {.db = db};
  return &*free;
}

// A mark with the elements that the next undo touches, as far as they are in the drawing.
PX_MARK* PXioCreateLinkMark(PX_DB* db) {
  PX_MARK* mark = PXioCreateMark(db);
  if (mark == nullptr) return nullptr;
  if (const std::vector<drawdb::Change>* step = db->store->journal.LastStep()) {
    for (const drawdb::Change& change : *step) PXioSetMark(change.node, mark);
  }
  return mark;
}

int PXioDestroyMark(PX_MARK* mark) {
  if (PXioAllMarkClear(mark) == 0) return 0;
  *mark = {};
  return 1;
}

int PXioSetMark(PX_NODE* node, PX_MARK* mark) {
  if (mark == nullptr || !drawdb::StandsIn(node, mark->db)) return 0;
  if ((node->marks & BitOf(mark)) != 0) return 1;
  node->marks |= BitOf(mark);
  ++mark->count;
  if (node->owner != nullptr) {
    ++mark->membersCount;
  } else if (mark->count - mark->membersCount == 1) {
    mark->first = mark->last = node;
  } else if (mark->last != nullptr && mark->last == node->previous) {
    mark->last = node;
  } else {
    mark->first = mark->last = nullptr;
  }
  return 1;
}

int PXioDelMark(PX_NODE* node, PX_MARK* mark) {
  if (PXioChkMark(node, mark) == 0) return 0;
  node->marks &= ~BitOf(mark);
  --mark->count;
  if (node->owner != nullptr) {
    --mark->membersCount;
  } else {
    if (mark->first == node) mark->first = Next(node, *node->store);
    if (mark->last == node) mark->last = Previous(node, *node->store);
  }
  return 1;
}

int PXioChkMark(const PX_NODE* node, const PX_MARK* mark) {
  return node != nullptr && mark != nullptr && mark->db != nullptr && node->store == mark->db->store &&
         (node->marks & BitOf(mark)) != 0;
}

int PXioGetMarkNum(const PX_MARK* mark) { return mark != nullptr ? mark->count : 0; }

int PXioAllMarkClear(PX_MARK* mark) {
  if (mark == nullptr || mark->db == nullptr) return 0;
  PX_NODE* node = PXioGetExtNextMark(nullptr, mark);
  while (node != nullptr) {
    PX_NODE* next = PXioGetExtNextMark(node, mark);
    PXioDelMark(node, mark);
    node = next;
  }
  return 1;
}

// ---- walking ----

PX_NODE* PXioGetNextMark(PX_NODE* previous, const PX_MARK* mark) {
  if (!IsWalkable(previous, mark) || mark->count == mark->membersCount) return nullptr;
  const PX_STORE& store = *mark->db->store;
  if (previous != nullptr && previous == mark->last) return nullptr;
  PX_NODE* node = previous != nullptr      ? Next(TopOf(previous), store)
                  : mark->first != nullptr ? mark->first
                                           : First(store);
  while (node != nullptr && (node->marks & BitOf(mark)) == 0) node = node == mark->last ? nullptr : Next(node, store);
  if (previous == nullptr) mark->first = node;
  if (node == nullptr && PXioChkMark(previous, mark) != 0 && previous->owner == nullptr) mark->last = previous;
  return node;
}

PX_NODE* PXioGetBackMark(PX_NODE* previous, const PX_MARK* mark) {
  if (!IsWalkable(previous, mark) || mark->count == mark->membersCount) return nullptr;
  const PX_STORE& store = *mark->db->store;
  if (previous != nullptr && previous == mark->first) return nullptr;
  PX_NODE* node = previous != nullptr     ? Previous(TopOf(previous), store)
                  : mark->last != nullptr ? mark->last
                                          : Last(store);
  while (node != nullptr && (node->marks & BitOf(mark)) == 0) {
    node = node == mark->first ? nullptr : Previous(node, store);
  }
  if (previous == nullptr) mark->last = node;
  if (node == nullptr && PXioChkMark(previous, mark) != 0 && previous->owner == nullptr) mark->first = previous;
  return node;
}

// Also what is marked inside groups.
PX_NODE* PXioGetExtNextMark(PX_NODE* previous, const PX_MARK* mark) {
  if (!IsWalkable(previous, mark)) return nullptr;
  if (mark->membersCount == 0) return PXioGetNextMark(previous, mark);
  const PX_STORE& store = *mark->db->store;
  const auto following = [&](const PX_NODE* node) {
    const PX_NODE* top = TopOf(node);
    PX_NODE* inside = drawdb::NextInside(node, top);
    return inside != nullptr ? inside : Next(top, store);
  };
  PX_NODE* node = previous != nullptr ? following(previous) : First(store);
  while (node != nullptr && (node->marks & BitOf(mark)) == 0) node = following(node);
  return node;
}

PX_DB* PXioGetMarkDb(const PX_MARK* mark) { return mark != nullptr ? mark->db : nullptr; }

int PXioCountMarks(const PX_DB* db) {
  if (db == nullptr || db->store == nullptr) return 0;
  return static_cast<int>(std::ranges::count_if(db->store->marks, [](auto& mark) { return mark.db != nullptr; }));
}
