// The layers of a drawing as people see them: pages, the groups of each page, the layers of each group.
#pragma once

#include <string>
#include <vector>

#include "platform/export.h"

struct PX_DB;
struct PX_DBHEAD;

struct LayerEntry {
  int number = 0;  // 0 to 1023; people count from 1
  std::string name;
  bool isUsed = false;  // an element lies on it
  bool display = true;
  bool detect = true;
  bool lock = false;
  bool operator==(const LayerEntry&) const = default;
};

struct LayerGroup {
  std::string name;  // layers that carry the same short text are a group
  std::vector<LayerEntry> layers;
  bool operator==(const LayerGroup&) const = default;
};

struct LayerPage {
  int id = 0;  // 0 is the drawing itself
  std::string title;
  bool isTitled = false;  // has drawing information of its own, and is edited alone
  bool display = true;
  bool detect = true;
  std::vector<LayerGroup> groups;
  bool operator==(const LayerPage&) const = default;
};

struct LayerList {
  int page = 0;  // where new elements go
  int layer = 0;
  std::vector<LayerPage> pages;
  bool operator==(const LayerList&) const = default;
};

// Only layers that have a name or are used. Groups and layers stand in the order of their numbers.
EXPORTED LayerList LayersOf(const PX_DB& drawing);

EXPORTED std::string TitleOf(const PX_DBHEAD& page);

// The name and group of one layer, without looking at its elements.
struct LayerName {
  std::string group;
  std::string name;
};
EXPORTED std::string UsualLayerName(int layer);  // of one without a name; who confirms the list stores it
EXPORTED LayerName NameOfLayer(const PX_DB& drawing, int page, int layer);

struct LayerPlace {
  const LayerPage* page;
  const LayerGroup* group;
  const LayerEntry* layer;
};
EXPORTED LayerPlace FindLayer(const LayerList& list, int page, int layer);  // all null when it is not there

// ---- changing the list; the drawing stays as it is until WriteLayers ----

EXPORTED LayerEntry* LayerIn(LayerPage& page, int number);  // null when it is not there

// The page, and those that are changed along with it: while all pages have the same layers, each without drawing
// information of its own.
EXPORTED std::vector<LayerPage*> PagesChangedWith(LayerPage& page, LayerList& list);

// Adds a layer, or puts it in the place of the one that has its number.
EXPORTED void PutLayer(LayerPage& page, const std::string& group, const LayerEntry& layer);
EXPORTED void RemoveLayer(LayerPage& page, int number);

// The drawing gets these layers and no others. The elements on a layer that had a name and is gone go with it, unless
// their page may not be edited.
EXPORTED void WriteLayers(const LayerList& list, PX_DB& drawing);
