// Marks: sets of elements, walked in drawing order.
#include <bit>

#include "lib/drawdb/db/store.h"

using drawdb::StandsBefore;

namespace {

std::uint32_t BitOf(const PX_MARK* mark) { return 1U << (mark - mark->db->store->marks.data()); }

void Sort(const PX_MARK& mark) {
  if (mark.sorted) return;
  std::erase(mark.nodes, nullptr);
  std::ranges::sort(mark.nodes, StandsBefore);
  mark.sorted = true;
}

void CloseGaps(const PX_MARK& mark) {
  std::erase(mark.nodes, nullptr);
  mark.passedOver = 0;
}

// Where the first node stands that is not before this one.
std::size_t PlaceOf(const PX_NODE* node, const PX_MARK& mark) {
  Sort(mark);
  const std::vector<PX_NODE*>& nodes = mark.nodes;
  for (const std::size_t place : {mark.place, mark.place + 1, mark.place - 1}) {
    if (place < nodes.size() && nodes[place] == node) return mark.place = place;
  }
  if (mark.passedOver > nodes.size()) CloseGaps(mark);
  std::size_t low = 0;
  std::size_t high = nodes.size();
  while (low < high) {
    const std::size_t middle = low + (high - low) / 2;
    std::size_t held = middle;
    while (held < high && nodes[held] == nullptr) ++held;
    mark.passedOver += held - middle;
    if (held < high && StandsBefore(nodes[held], node)) {
      low = held + 1;
    } else {
      high = middle;
    }
  }
  while (low < nodes.size() && nodes[low] == nullptr) ++low;
  return mark.place = low;
}

bool IsWalkable(const PX_NODE* previous, const PX_MARK* mark) {
  return mark != nullptr && mark->db != nullptr && mark->count > 0 &&
         (previous == nullptr || drawdb::StandsIn(previous, mark->db));
}

PX_NODE* Next(const PX_NODE* previous, const PX_MARK& mark, bool alsoMembers) {
  Sort(mark);
  const std::vector<PX_NODE*>& nodes = mark.nodes;
  std::size_t place = previous != nullptr ? PlaceOf(previous, mark) : 0;
  for (; place < nodes.size(); ++place) {
    PX_NODE* node = nodes[place];
    if (node == nullptr || node == previous || (node->owner != nullptr && !alsoMembers)) continue;
    mark.place = place;
    return node;
  }
  return nullptr;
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

int PXioDestroyAllMarks(PX_DB* db) {
  if (db == nullptr || db->store == nullptr) return 0;
  for (PX_MARK& mark : db->store->marks) PXioDestroyMark(&mark);
  return 1;
}

int PXioSetMark(PX_NODE* node, PX_MARK* mark) {
  if (mark == nullptr || !drawdb::StandsIn(node, mark->db)) return 0;
  if ((node->marks & BitOf(mark)) != 0) return 1;
  return drawdb::OrNothing([&] {
    const bool inOrder = mark->nodes.empty() || StandsBefore(mark->nodes.back(), node);
    mark->nodes.push_back(node);
    mark->sorted = mark->sorted && inOrder;
    node->marks |= BitOf(mark);
    ++mark->count;
    return 1;
  });
}

int PXioDelMark(PX_NODE* node, PX_MARK* mark) {
  if (PXioChkMark(node, mark) == 0) return 0;
  mark->nodes[PlaceOf(node, *mark)] = nullptr;
  node->marks &= ~BitOf(mark);
  --mark->count;
  while (!mark->nodes.empty() && mark->nodes.back() == nullptr) mark->nodes.pop_back();
  return 1;
}

int PXioChkMark(const PX_NODE* node, const PX_MARK* mark) {
  return node != nullptr && mark != nullptr && mark->db != nullptr && node->store == mark->db->store &&
         (node->marks & BitOf(mark)) != 0;
}

int PXioGetMarkNum(const PX_MARK* mark) { return mark != nullptr ? mark->count : 0; }

int PXioAllMarkClear(PX_MARK* mark) {
  if (mark == nullptr || mark->db == nullptr) return 0;
  for (PX_NODE* node : mark->nodes) {
    if (node != nullptr) node->marks &= ~BitOf(mark);
  }
  mark->db->store->journal.ForgetMark(BitOf(mark));
  *mark = {.db = mark->db};
  return 1;
}

// ---- walking ----

PX_NODE* PXioGetNextMark(PX_NODE* previous, const PX_MARK* mark) {
  return IsWalkable(previous, mark) ? Next(previous, *mark, false) : nullptr;
}

// Also what is marked inside groups.
PX_NODE* PXioGetExtNextMark(PX_NODE* previous, const PX_MARK* mark) {
  return IsWalkable(previous, mark) ? Next(previous, *mark, true) : nullptr;
}

PX_NODE* PXioGetBackMark(PX_NODE* previous, const PX_MARK* mark) {
  if (!IsWalkable(previous, mark)) return nullptr;
  Sort(*mark);
  std::size_t place = previous != nullptr ? PlaceOf(drawdb::TopOf(previous), *mark) : mark->nodes.size();
  while (place > 0) {
    PX_NODE* node = mark->nodes[--place];
    if (node == nullptr || node->owner != nullptr) continue;
    mark->place = place;
    return node;
  }
  return nullptr;
}

PX_DB* PXioGetMarkDb(const PX_MARK* mark) { return mark != nullptr ? mark->db : nullptr; }

int PXioCountMarks(const PX_DB* db) {
  if (db == nullptr || db->store == nullptr) return 0;
  return static_cast<int>(std::ranges::count_if(db->store->marks, [](auto& mark) { return mark.db != nullptr; }));
}
