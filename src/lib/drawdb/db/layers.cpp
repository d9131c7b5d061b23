// The layer tables of the pages and the layers' names.
#include "lib/drawdb/db/store.h"
#include "platform/text.h"

namespace {

constexpr std::size_t kLongestName = 255;
constexpr std::size_t kShortName = 30;  // a last single byte may stand behind it

bool IsLayer(int layer) { return layer >= 0 && layer < kLayers; }

std::string_view Shortened(std::string_view name) {
  std::size_t length = 0;
  while (const std::size_t next = platform::CharacterLength(name.substr(length))) {
    if (length + next > kShortName + 1 || (next == 2 && length >= kShortName)) break;
    length += next;
  }
  return name.substr(0, length);
}

}  // namespace

void drawdb::SwapLayer(OtherLayer& other) noexcept {
  PX_DBHEAD* const info = PXioGetDbInfoPtr(other.page, other.db);
  if (info == nullptr) return;  // its page is gone
  auto name = info->layerNames.extract(other.number);
  if (other.name) info->layerNames.insert(std::move(other.name));
  other.name = std::move(name);
  PX_LAYER_TABLE& table = info->layers;
  std::swap(table.shortTexts[other.number], other.group);
  const auto swapBit = [&](auto& bits, bool& bit) {
    bits.Set(other.number, std::exchange(bit, bits.Has(other.number)));
  };
  swapBit(table.display, other.display);
  swapBit(table.detect, other.detect);
  swapBit(table.lock, other.lock);
}

int PXioGetLayerInfo(int page, PX_LAYERINFO* layers, const PX_DB* db) {
  const PX_DBHEAD* info = PXioGetDbInfoPtr(page, db);
  if (layers == nullptr || info == nullptr) return 0;
  return drawdb::OrNothing([&] {
    layers->names = info->layerNames;
    static_cast<PX_LAYER_TABLE&>(*layers) = info->layers;
    return 1;
  });
}

int PXioSetLayerInfo(int page, const PX_LAYERINFO* layers, PX_DB* db) {
  PX_DBHEAD* info = PXioGetDbInfoPtr(page, db);
  if (layers == nullptr || info == nullptr) return 0;
  return drawdb::OrNothing([&] {
    PX_LAYER_NAMES names = layers->names;
    info->layerNames.swap(names);
    info->layers = *layers;
    return 1;
  });
}

int PXioSetLayerName(int page, int layer, const char* name, PX_DB* db) {
  PX_DBHEAD* info = PXioGetDbInfoPtr(page, db);
  if (info == nullptr || !IsLayer(layer)) return 0;
  return drawdb::OrNothing([&] {
    if (name == nullptr || *name == '\0') {
      info->layerNames.erase(layer);
    } else {
      const std::string_view whole(name);
      info->layerNames[layer] = whole.substr(0, platform::WholeLength(whole, kLongestName));
    }
    return 1;
  });
}

int PXioGetLayerName(int page, int layer, int cut, char* name, const PX_DB* db) {
  const PX_DBHEAD* info = PXioGetDbInfoPtr(page, db);
  if (info == nullptr || name == nullptr || !IsLayer(layer)) return 0;
  const auto held = info->layerNames.find(layer);
  const std::string_view whole = held != info->layerNames.end() ? held->second.c_str() : "";
  platform::CopyText(name, kLongestName + 1, cut != 0 ? Shortened(whole) : whole);
  return 1;
}

int PXioDeleteLayer(int page, int layer, PX_DB* db) {
  if (PXioGetDbInfoPtr(page, db) == nullptr || !IsLayer(layer)) return 0;
  return drawdb::OrNothing([&] {
    PX_STORE& store = *db->store;
    store.journal.Reserve();
    drawdb::OtherLayer& deleted = store.otherLayers.emplace_back(db, page, layer);
    drawdb::SwapLayer(deleted);
    if (store.NotesChanges()) {
      store.journal.Note({.kind = drawdb::Change::kLayer, .node = nullptr, .layer = &deleted});
    } else {
      store.otherLayers.pop_back();
    }
    return 1;
  });
}
