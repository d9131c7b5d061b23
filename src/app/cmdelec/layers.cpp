#include "app/cmdelec/layers.h"

#include "app/cmdelec/masters.h"
#include "lib/cadapi/cadapi.h"
#include "lib/shared/layer_name.h"

namespace {

constexpr const char* kFile = "d_layer.ini";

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
