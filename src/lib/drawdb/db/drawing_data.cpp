// Data that a drawing carries along.
#include "lib/drawdb/db/store.h"

int PXioDbAddData(PX_DB* db, const PX_LINK* link) {
  if (db == nullptr || db->store == nullptr || link == nullptr || link->length < 0) return 0;
  return drawdb::OrNothing([&] {
    const auto* bytes = static_cast<const std::uint8_t*>(link->payload);
    std::vector<std::uint8_t> payload;
    if (bytes != nullptr) payload.assign(bytes, bytes + link->length);
    PX_STORED_DATA& data = db->store->data.emplace_back(PX_STORED_DATA{*link, std::move(payload)});
    data.link.payload = data.payload.empty() ? nullptr : data.payload.data();
    return 1;
  });
}

const PX_LINK* PXioDbGetData(const PX_DB* db, int kind, const PX_LINK* previous, PX_LINK* link) {
  if (link != nullptr) *link = {};
  if (db == nullptr || db->store == nullptr) return nullptr;
  bool behind = previous == nullptr;
  for (const PX_STORED_DATA& data : db->store->data) {
    if (behind && (kind == 0 || data.link.kind == kind)) {
      if (link != nullptr) *link = data.link;
      return &data.link;
    }
    behind = behind || &data.link == previous;
  }
  return nullptr;
}

int PXioDbDelData(PX_DB* db, const PX_LINK* link) {
  if (db == nullptr || db->store == nullptr || link == nullptr) return 0;
  return db->store->data.remove_if([&](const PX_STORED_DATA& data) { return &data.link == link; }) > 0;
}
