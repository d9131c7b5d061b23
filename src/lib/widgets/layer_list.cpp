#include "lib/widgets/layer_list.h"

#include "lib/drawdb/drawdb.h"
#include "platform/text.h"

namespace {

using UsedLayers = std::map<int, PX_BITS<kLayers>>;  // by page

void Note(const PX_ELEMENT& element, UsedLayers& used) { used[element.page].Set(element.layer); }

UsedLayers CollectUsedLayers(const PX_DB& drawing) {
  UsedLayers used;
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, &drawing); node != nullptr;
       node = PXioReadElement(node, 1, &element, &drawing)) {
    if (!HasMembers(element.type)) {
      Note(element, used);
      continue;
    }
    PX_NODE* member = PXioReadNextMember2(node, nullptr, &element, &drawing);
    for (; member != nullptr; member = PXioReadNextMember2(node, member, &element, &drawing)) Note(element, used);
  }
  return used;
}

std::string TitleOf(const PX_DBHEAD& info) {
  for (const std::string_view title :
       {platform::FieldText(info.texts[kTextDrawingName]), platform::FieldText(info.texts2[kTextRemarks]),
        platform::FieldText(info.fileName)}) {
    if (!title.empty()) return std::string(title);
  }
  return {};
}

LayerName NameIn(const PX_DBHEAD& info, int number) {
  const auto named = info.layerNames.find(number);
  return {std::string(platform::FieldText(info.layers.shortTexts[number])),
          named != info.layerNames.end() ? named->second : platform::Format("レイヤ %d"_sj, number + 1)};
}

std::vector<LayerGroup> GroupsOf(const PX_DBHEAD& info, const PX_BITS<kLayers>& used) {
  std::vector<LayerGroup> groups;
  const auto add = [&](int number) {
    const auto [groupName, name] = NameIn(info, number);
    auto group = std::ranges::find(groups, groupName, &LayerGroup::name);
    if (group == groups.end()) group = groups.insert(group, {groupName, {}});
    group->layers.push_back({number, name, used.Has(number), info.layers.display.Has(number),
                             info.layers.detect.Has(number), info.layers.lock.Has(number)});
  };
  for (int number = 0; number < kLayers; ++number) {
    if (used.Has(number) || info.layerNames.contains(number)) add(number);
  }
  if (groups.empty()) add(0);
  return groups;
}

}  // namespace

LayerList LayersOf(const PX_DB& drawing) {
  LayerList list;
  list.page = drawing.pages.current;
  UsedLayers used = CollectUsedLayers(drawing);
  PX_PAGE page;
  const auto add = [&](int id) {
    const PX_DBHEAD& info = *PXioGetDbInfoPtr(id, &drawing);
    if (id == list.page) list.layer = info.layers.current;
    list.pages.push_back({id, TitleOf(info), id != 0 && page.head.titled != 0, drawing.pages.display.Has(id),
                          drawing.pages.detect.Has(id), GroupsOf(info, used[id])});
  };
  add(0);
  for (int id = PXioGetNextPage(0, &page, &drawing); id > 0; id = PXioGetNextPage(id, &page, &drawing)) add(id);
  return list;
}

LayerName NameOfLayer(const PX_DB& drawing, int page, int layer) {
  const PX_DBHEAD* const info = PXioGetDbInfoPtr(page, &drawing);
  return info == nullptr || layer < 0 || layer >= kLayers ? LayerName() : NameIn(*info, layer);
}

LayerPlace FindLayer(const LayerList& list, int page, int layer) {
  for (const LayerPage& one : list.pages) {
    if (one.id != page) continue;
    for (const LayerGroup& group : one.groups) {
      const auto found = std::ranges::find(group.layers, layer, &LayerEntry::number);
      if (found != group.layers.end()) return {&one, &group, &*found};
    }
  }
  return {};
}
