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

// What a layer was before it was deleted, or what it is without that.
class OtherLayer final : public drawdb::OtherInformation {
 public:
  OtherLayer(PX_DB* db, int page, int number) : db_(db), page_(page), number_(number) {}
  void Swap() noexcept override;

 private:
  PX_DB* db_;
  int page_;
  int number_;
  PX_LAYER_NAMES::node_type name_;
  char group_[sizeof *PX_LAYER_TABLE::shortTexts]{};
  bool display_ = true, detect_ = true, lock_ = false;
};

void OtherLayer::Swap() noexcept {
  PX_DBHEAD* const info = PXioGetDbInfoPtr(page_, db_);
  if (info == nullptr) return;  // its page is gone
  auto name = info->layerNames.extract(number_);
  if (name_) info->layerNames.insert(std::move(name_));
  name_ = std::move(name);
  PX_LAYER_TABLE& table = info->layers;
  std::swap(table.shortTexts[number_], group_);
  const auto swapBit = [&](auto& bits, bool& bit) { bits.Set(number_, std::exchange(bit, bits.Has(number_))); };
  swapBit(table.display, display_);
  swapBit(table.detect, detect_);
  swapBit(table.lock, lock_);
}

}  // namespace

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
    drawdb::ChangeInformation(*db->store, std::make_unique<OtherLayer>(db, page, layer));
    return 1;
  });
}
