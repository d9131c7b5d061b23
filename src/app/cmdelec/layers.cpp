#include "app/cmdelec/layers.h"

#include "app/cmdelec/masters.h"
#include "lib/cadapi/cadapi.h"

namespace {

constexpr const char* kFile = "d_layer.ini";
constexpr const char* kUnregistered = "未登録"_sj;

struct ListedLayer {
  int layer;  // from 0
  std::string name, group;
};

std::vector<ListedLayer> ReadLayers() {
  const platform::DataFolder folder = ElectricalMasters();
  std::vector<ListedLayer> layers;
  for (int i = 1; i <= kLayers; ++i) {
    const auto read = [&](const char* key) { return folder.Get(kFile, "LAYER", platform::Format("%s_%03d", key, i)); };
    const std::string number = read("LAYERNO");
    if (number.empty()) break;
    const int layer = std::atoi(number.c_str()) - 1;
    if (layer >= 0 && layer < kLayers) layers.push_back({layer, read("LAYNAME"), read("GRPNAME")});
  }
  return layers;
}

}  // namespace

void NameLayer(int layer, const char* name, const char* group) {
  char nameNow[257] = "";
  char groupNow[257] = "";
  if (layer < 0 || layer >= kLayers || KoGetLayName(layer, nameNow, groupNow) == 0) return;
  const bool isUnnamed = *nameNow == '\0' || nameNow == platform::Format("ﾚｲﾔ %d"_sj, layer + 1);
  const bool isGroupless = *groupNow == '\0' || std::string_view(groupNow) == kUnregistered;
  if (!isUnnamed || !isGroupless) return;
  KoSetLayName(layer, name, group);
  PX_LAYERINFO layers;
  KoGET_DB_LAY(&layers);
  layers.display.Set(layer);
  layers.detect.Set(layer);
  layers.lock.Set(layer, false);
  KoSET_DB_LAY(&layers);
}

void NameElectricalLayers() {
  for (const auto& [layer, name, group] : ReadLayers()) NameLayer(layer, name.c_str(), group.c_str());
}

LayerList ElectricalLayers() {
  LayerList list;
  LayerPage& page = list.pages.emplace_back();
  for (const auto& [layer, name, group] : ReadLayers()) PutLayer(page, group, {.number = layer, .name = name});
  if (page.groups.empty()) list.pages.clear();
  return list;
}
