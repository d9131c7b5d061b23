// The layers of a page as a tree, with a column for each thing that a click switches.
#pragma once

#include <QTreeWidget>

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "lib/widgets/layer_list.h"

enum class LayerSight { Off, ShownOnly, On, Mixed };  // On: may be picked, too
LayerSight SightOf(const auto& pageOrLayer) {
  return !pageOrLayer.display ? LayerSight::Off : pageOrLayer.detect ? LayerSight::On : LayerSight::ShownOnly;
}
LayerSight SightOf(const LayerGroup& group);
void SetSight(auto& pageOrLayer, LayerSight sight) {
  pageOrLayer.display = sight != LayerSight::Off;
  pageOrLayer.detect = sight == LayerSight::On;
}
LayerSight Switched(LayerSight now, bool right);  // by a click with the left or the right button

// What one entry stands for. A group is known by its first layer.
struct LayerItem {
  enum Kind { Page, Group, Layer } kind = Page;
  int number = -1;
  bool operator==(const LayerItem&) const = default;
};

class LayerTree final : public QTreeWidget {
 public:
  enum Column { kName, kNumber, kSight, kInput, kLock, kColumns };

  explicit LayerTree(bool opensGroups);

  void Show(const LayerList& list, const LayerPage& page);
  std::optional<LayerItem> Current() const;
  std::vector<int> ChosenLayers() const;  // several may be chosen
  void Choose(LayerItem item);

  std::function<void(LayerItem item, Column column, bool right)> onSwitch;
  std::function<void(LayerItem item, const std::string& name)> onRename;

 private:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  bool Switch(const QMouseEvent& event);  // false: the click is for something else
  QTreeWidgetItem* Add(QTreeWidgetItem* parent, LayerItem what, const std::string& name, LayerSight sight);

  const bool opensGroups_;
  std::map<std::string, bool> isOpen_;  // groups, by name
};

const QIcon& LayerSightIcon(LayerSight sight);
const QIcon& InputLayerIcon();  // where new elements go
const QIcon& UsedLayerIcon();
const QIcon& LockedLayerIcon();
