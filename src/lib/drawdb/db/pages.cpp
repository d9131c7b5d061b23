// Pages: a tree under the drawing itself, which is page 0.
#include "lib/drawdb/db/store.h"

namespace {

bool IsNumber(int page) { return page > 0 && page <= kLastPage; }

// Which mapping a transform needs.
std::int32_t ModeOf(const PX_TRANSFORM& transform) {
  if (transform.angle != 0) return 0;
  if (transform.scale != 1) return 1;
  return transform.origin.x == 0 && transform.origin.y == 0 ? 3 : 2;
}

// A page that were its own ancestor would lock up every walk to page 0.
bool WouldCircle(int page, int parent, const PX_DB* db) {
  while (parent != page) {
    const PX_PAGE* record = PXioGetPtPage(parent, db);
    if (record == nullptr) return false;
    parent = record->head.parent;
  }
  return true;
}

int Store(int page, const PX_PAGE* record, PX_DB* db) {
  if (record == nullptr || WouldCircle(page, record->head.parent, db)) return 0;
  return drawdb::OrNothing([&] {
    auto copy = std::make_unique<PX_PAGE>(*record);
    copy->tail.transform.mode = ModeOf(copy->tail.transform);
    copy->tail.transform.gap2 = 0;
    std::unique_ptr<PX_PAGE>& place = db->store->pages[static_cast<std::size_t>(page)];
    if (place != nullptr) {
      std::swap(*place, *copy);  // callers may hold its address
    } else {
      place = std::move(copy);
    }
    return 1;
  });
}

}  // namespace

int PXioAddPage(int page, const PX_PAGE* record, PX_DB* db) {
  if (db == nullptr || db->store == nullptr || !IsNumber(page) || PXioChkPage(page, db) != 0) return 0;
  if (Store(page, record, db) == 0) return 0;
  db->pages.display.Set(page);
  db->pages.detect.Set(page);
  return 1;
}

// What lies on it, and the pages under it, stay.
int PXioDelPage(int page, PX_DB* db) {
  if (PXioGetPtPage(page, db) == nullptr) return 0;
  db->store->pages[static_cast<std::size_t>(page)].reset();
  return 1;
}

int PXioChgPage(int page, const PX_PAGE* record, PX_DB* db) {
  return PXioGetPtPage(page, db) != nullptr ? Store(page, record, db) : 0;
}

int PXioGetPage(int page, PX_PAGE* record, const PX_DB* db) {
  if (page == 0) return 1;
  const PX_PAGE* held = PXioGetPtPage(page, db);
  if (held == nullptr || record == nullptr) return 0;
  return drawdb::OrNothing([&] {
    *record = *held;
    return 1;
  });
}

PX_PAGE* PXioGetPtPage(int page, const PX_DB* db) {
  if (db == nullptr || db->store == nullptr || !IsNumber(page)) return nullptr;
  return db->store->pages[static_cast<std::size_t>(page)].get();
}

int PXioChkPage(int page, const PX_DB* db) { return page == 0 || PXioGetPtPage(page, db) != nullptr; }

int PXioGetPageUseBit(std::uint32_t* words, const PX_DB* db) {
  if (words == nullptr) return 0;
  std::fill_n(words, 49, 0U);
  for (int page = 0; page <= 256; ++page) {
    if (PXioChkPage(page, db) != 0) words[1 + page / 32] |= 1U << (page % 32);
  }
  return 1;
}

int PXioGetPageCount(const PX_DB* db) {
  if (db == nullptr || db->store == nullptr) return 0;
  return static_cast<int>(std::ranges::count_if(db->store->pages, [](auto& page) { return page != nullptr; }));
}

// ---- walking ----

int PXioGetNextPage(int page, PX_PAGE* record, const PX_DB* db) {
  for (int next = std::max(page, 0) + 1; next <= kLastPage; ++next) {
    if (PXioGetPtPage(next, db) == nullptr) continue;
    return record == nullptr || PXioGetPage(next, record, db) != 0 ? next : 0;
  }
  return 0;
}

int PXioGetPageLv(int page, const PX_DB* db) {
  if (db == nullptr) return 0;
  int level = 1;
  for (; page != 0; ++level) {
    const PX_PAGE* record = PXioGetPtPage(page, db);
    if (record == nullptr) return 0;
    page = record->head.parent;
  }
  return level;
}

int PXioGetDownNextPage(int parent, int page, const PX_DB* db) {
  do {
    page = PXioGetNextPage(page, nullptr, db);
  } while (page != 0 && PXioGetPtPage(page, db)->head.parent != parent);
  return page;
}
