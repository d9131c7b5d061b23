// The row that chooses a layer: a list of the pages, their groups and the layers of these.
#include <QComboBox>
#include <QStylePainter>

#include "lib/widgets/control.h"
#include "lib/widgets/host.h"

namespace rows {

namespace {

constexpr int kEntriesInView = 24;
constexpr int kLeastLetters = 12;

// Collects its entries when they are needed: in a large drawing that takes its time.
class LayerBox final : public QComboBox {
 public:
  std::function<void()> fill;
  QString chosen;  // which names the group as well

 private:
  void showPopup() override {
    fill();
    QComboBox::showPopup();
  }

  void keyPressEvent(QKeyEvent* event) override {
    fill();
    QComboBox::keyPressEvent(event);
  }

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
    box->setMinimumContentsLength(kLeastLetters);
    box->fill = [this] { Fill(); };
    QObject::connect(box, &QComboBox::activated,
                     [this](int place) { Take(entries_[static_cast<std::size_t>(place)]); });
  }

  void Show(bool) override {
    const auto [group, name] = Chosen();
    box_->chosen = platform::ToQt(group.empty() ? name : group + "  " + name);
    box_->update();
  }

  std::function<void()> Keep() const override {
    return [this, page = page_, layer = layer_] {
      page_ = page;
      layer_ = layer;
    };
  }

  bool Work(std::string_view name) override {
    Fill();
    const auto entry = std::ranges::find_if(
        entries_, [name](const Entry& one) { return one.isLayer && platform::Trimmed(one.name) == name; });
    if (entry != entries_.end()) Take(*entry);
    return entry != entries_.end();
  }

  std::string Shown() const override { return Chosen().name; }

 private:
  struct Entry {
    std::string name;
    int page, layer;  // a page or group stands for its first layer
    bool isLayer = false;
  };

  LayerName Chosen() const {
    const PX_DB* const drawing = TheHost().drawing();
    if (layers_.IsNone()) return drawing == nullptr ? LayerName() : NameOfLayer(*drawing, page_, layer_);
    const LayerList list = layers_();
    const LayerPlace place = FindLayer(list, page_, layer_);
    return place.layer == nullptr ? LayerName() : LayerName{place.group->name, place.layer->name};
  }

  void Fill() {
    const PX_DB* const drawing = TheHost().drawing();
    const LayerList list = !layers_.IsNone() ? layers_() : drawing != nullptr ? LayersOf(*drawing) : LayerList();
    entries_.clear();
    for (const LayerPage& page : list.pages) {
      entries_.push_back({page.title.empty() ? "図面"_sj : page.title, page.id, page.groups[0].layers[0].number});
      for (const LayerGroup& group : page.groups) {
        const std::string name = group.name.empty() ? "（グループなし）"_sj : group.name;
        entries_.push_back({"    " + name, page.id, group.layers[0].number});
        for (const LayerEntry& layer : group.layers) {
          entries_.push_back({"        " + layer.name, page.id, layer.number, true});
        }
      }
    }
    box_->clear();
    for (const Entry& entry : entries_) box_->addItem(platform::ToQt(entry.name));
    const auto chosen = std::ranges::find_if(
        entries_, [this](const Entry& one) { return one.isLayer && one.page == page_ && one.layer == layer_; });
    box_->setCurrentIndex(chosen == entries_.end() ? -1 : static_cast<int>(chosen - entries_.begin()));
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
  std::vector<Entry> entries_;  // as the box has them
};

}  // namespace

Row Layer(int id, Caption caption, int& page, int& layer, Live<LayerList> layers) {
  return std::make_shared<LayerRow>(id, std::move(caption), page, layer, std::move(layers), new LayerBox);
}

}  // namespace rows
