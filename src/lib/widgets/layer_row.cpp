// The row that chooses a layer: a list of the pages, their groups and the layers of these.
#include <QComboBox>
#include <QStylePainter>

#include "lib/widgets/control.h"
#include "lib/widgets/host.h"

namespace rows {

namespace {

constexpr int kEntriesInView = 24;

// Closed it names the group as well.
class LayerBox final : public QComboBox {
 public:
  QString chosen;

 private:
  void paintEvent(QPaintEvent*) override {
    QStylePainter painter(this);
    QStyleOptionComboBox option;
    initStyleOption(&option);
    option.currentText = chosen;
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    painter.drawControl(QStyle::CE_ComboBoxLabel, option);
  }
};

class LayerRow final : public Control {
 public:
  LayerRow(int id, Caption caption, int& page, int& layer, Live<LayerList> layers, LayerBox* box)
      : Control(id, box, std::move(caption)), box_(box), page_(page), layer_(layer), layers_(std::move(layers)) {
    box->setMaxVisibleItems(kEntriesInView);
    QObject::connect(box, &QComboBox::activated,
                     [this](int place) { Take(entries_[static_cast<std::size_t>(place)]); });
  }

  void Show(bool anew) override {
    if (layers_.IsNone()) {  // collecting those of a large drawing takes its time
      if (anew || list_.pages.empty()) Fill(LayersInFront());
    } else if (LayerList list = layers_(); list != list_) {
      Fill(std::move(list));
    }
    const auto [page, group, layer] = FindLayer(list_, page_, layer_);
    box_->setCurrentIndex(static_cast<int>(std::ranges::find(entries_, Entry{page_, layer_, true}) - entries_.begin()));
    box_->chosen = layer == nullptr
                       ? QString()
                       : platform::ToQt(group->name.empty() ? layer->name : group->name + "  " + layer->name);
    box_->update();
  }

  std::function<void()> Keep() const override {
    return [this, page = page_, layer = layer_] {
      page_ = page;
      layer_ = layer;
    };
  }

  bool Work(std::string_view name) override {
    for (const Entry& entry : entries_) {
      if (!entry.isLayer || FindLayer(list_, entry.page, entry.layer).layer->name != name) continue;
      Take(entry);
      return true;
    }
    return false;
  }

  std::string Shown() const override {
    const LayerPlace place = FindLayer(list_, page_, layer_);
    return place.layer == nullptr ? std::string() : place.layer->name;
  }

 private:
  struct Entry {  // a page or group stands for its first layer
    int page, layer;
    bool isLayer;
    bool operator==(const Entry&) const = default;
  };

  static LayerList LayersInFront() {
    const PX_DB* const drawing = TheHost().drawing();
    return drawing == nullptr ? LayerList() : LayersOf(*drawing);
  }

  void Fill(LayerList list) {
    list_ = std::move(list);
    entries_.clear();
    box_->clear();
    const auto add = [this](int depth, const std::string& name, Entry entry) {
      box_->addItem(QString(4 * depth, u' ') + platform::ToQt(name));
      entries_.push_back(entry);
    };
    for (const LayerPage& page : list_.pages) {
      add(0, page.title.empty() ? "図面"_sj : page.title, {page.id, page.groups[0].layers[0].number, false});
      for (const LayerGroup& group : page.groups) {
        add(1, group.name.empty() ? "（グループなし）"_sj : group.name, {page.id, group.layers[0].number, false});
        for (const LayerEntry& layer : group.layers) add(2, layer.name, {page.id, layer.number, true});
      }
    }
  }

  void Take(const Entry& entry) {
    page_ = entry.page;
    layer_ = entry.layer;
    Changed();
  }

  LayerBox* const box_;
  int& page_;
  int& layer_;
  const Live<LayerList> layers_;
  LayerList list_;
  std::vector<Entry> entries_;  // as the box has them
};

}  // namespace

Row Layer(int id, Caption caption, int& page, int& layer, Live<LayerList> layers) {
  return std::make_shared<LayerRow>(id, std::move(caption), page, layer, std::move(layers), new LayerBox);
}

}  // namespace rows
