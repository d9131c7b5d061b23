#include "lib/widgets/layer_list.h"

#include "lib/drawdb/drawdb.h"
#include "platform/text.h"

namespace {

using UsedLayers = std::map<int, PX_BITS<kLayers>>;  // by page

void Note(const PX_ELEMENT& element, UsedLayers& used) { used[int{element.page}].Set(element.layer); }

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

LayerName NameIn(const PX_DBHEAD& info, int number) {
  const auto named = info.layerNames.find(number);
  return {std::string(platform::FieldText(info.layers.shortTexts[number])),
          named != info.layerNames.end() ? named->second : UsualLayerName(number)};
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

std::string TitleOf(const PX_DBHEAD& page) {
  for (const std::string_view title :
       {platform::FieldText(page.texts[kTextDrawingName]), platform::FieldText(page.texts2[kTextRemarks]),
        platform::FieldText(page.fileName)}) {
    if (!title.empty()) return std::string(title);
  }
  return {};
}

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

std::string UsualLayerName(int layer) { return platform::Format("レイヤ %d"_sj, layer + 1); }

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

// ---- changing the list ----

namespace {

bool HaveSameLayers(const LayerPage& page, const LayerPage& other) {
  return std::ranges::equal(page.groups, other.groups, [](const LayerGroup& group, const LayerGroup& same) {
    return std::ranges::equal(group.layers, same.layers, {}, &LayerEntry::number, &LayerEntry::number);
  });
}

int FirstNumber(const LayerGroup& group) { return group.layers.front().number; }

// Elements go with their layer, groups with that of any member. Pictures and viewports stay.
void DeleteElementsOn(const UsedLayers& layers, PX_DB& drawing) {
  const auto isOnThem = [&](const PX_ELEMENT& element) {
    const auto page = layers.find(int{element.page});
    return page != layers.end() && page->second.Has(element.layer) && drawing.pages.detect.Has(element.page);
  };
  std::vector<PX_NODE*> gone;
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, &drawing); node != nullptr;
       node = PXioReadElement(node, 1, &element, &drawing)) {
    bool goes = (element.type <= PX_TYPE_ELLIPTIC_ARC || element.type == PX_TYPE_SYMBOL) && isOnThem(element);
    if (HasMembers(element.type) && element.type != PX_TYPE_FIGURE_GROUP) {
      PX_NODE* member = PXioReadNextMember2(node, nullptr, &element, &drawing);
      for (; member != nullptr && !goes; member = PXioReadNextMember2(node, member, &element, &drawing)) {
        goes = !HasMembers(element.type) && isOnThem(element);
      }
    }
    if (goes) gone.push_back(node);
  }
  for (PX_NODE* const node : gone) PXioDeleteElement(node, &drawing);
}

}  // namespace

LayerEntry* LayerIn(LayerPage& page, int number) {
  for (LayerGroup& group : page.groups) {
    const auto found = std::ranges::find(group.layers, number, &LayerEntry::number);
    if (found != group.layers.end()) return &*found;
  }
  return nullptr;
}

std::vector<LayerPage*> PagesChangedWith(LayerPage& page, LayerList& list) {
  std::vector<LayerPage*> pages{&page};
  const bool areAlike =
      std::ranges::all_of(list.pages, [&](const LayerPage& other) { return HaveSameLayers(page, other); });
  if (page.isTitled || !areAlike) return pages;
  for (LayerPage& other : list.pages) {
    if (&other != &page && !other.isTitled) pages.push_back(&other);
  }
  return pages;
}

void PutLayer(LayerPage& page, const std::string& group, const LayerEntry& layer) {
  const LayerEntry copy = layer;  // it may stand in the page
  RemoveLayer(page, copy.number);
  auto place = std::ranges::find(page.groups, group, &LayerGroup::name);
  if (place == page.groups.end()) place = page.groups.insert(place, {group, {}});
  place->layers.push_back(copy);
  std::ranges::sort(place->layers, {}, &LayerEntry::number);
  std::ranges::sort(page.groups, {}, FirstNumber);
}

void RemoveLayer(LayerPage& page, int number) {
  for (LayerGroup& group : page.groups)
    std::erase_if(group.layers, [=](const auto& one) { return one.number == number; });
  std::erase_if(page.groups, [](const LayerGroup& group) { return group.layers.empty(); });
  std::ranges::sort(page.groups, {}, FirstNumber);
}

void WriteLayers(const LayerList& list, PX_DB& drawing) {
  UsedLayers gone;
  for (const LayerPage& page : list.pages) {
    PX_DBHEAD& info = *PXioGetDbInfoPtr(page.id, &drawing);
    for (const auto& [number, name] : PX_LAYER_NAMES(info.layerNames)) {
      if (FindLayer(list, page.id, number).layer != nullptr) continue;
      gone[page.id].Set(number);
      PXioDeleteLayer(page.id, number, &drawing);
    }
    info.layers.display.SetAll();
    info.layers.detect.SetAll();
    info.layers.lock.SetAll(false);
    for (auto& group : info.layers.shortTexts) platform::CopyText(group, "");
    for (const LayerGroup& group : page.groups) {
      for (const LayerEntry& layer : group.layers) {
        PXioSetLayerName(page.id, layer.number, layer.name.c_str(), &drawing);
        platform::CopyText(info.layers.shortTexts[layer.number], group.name);
        info.layers.display.Set(layer.number, layer.display);
        info.layers.detect.Set(layer.number, layer.detect);
        info.layers.lock.Set(layer.number, layer.lock);
      }
    }
    drawing.pages.display.Set(page.id, page.display);
    drawing.pages.detect.Set(page.id, page.detect);
  }
  drawing.pages.current = list.page;
  PXioGetDbInfoPtr(list.page, &drawing)->layers.current = list.layer;
  DeleteElementsOn(gone, drawing);
}
