/*
 * Shows one page as a tree of page, groups and layers, and turns clicks and new names into calls
 * of onSwitch and onRename. The tree does not change any layer itself: its owner does that in
 * those calls and then has Show fill the tree again from the list. Each entry carries its kind and
 * number as item data, which is how clicks, edits and the choice find their layer after entries
 * were rebuilt. Both functions have to be set before the user can click or rename, since an empty
 * std::function throws when called.
 */
#include "main/dialogs/layer_tree.h"

#include <QHeaderView>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>

#include "platform/text.h"
#include "platform/ui/message_box.h"

namespace {

// Both values are stored in column 0, whichever column is clicked.
constexpr int kKind = Qt::UserRole;
constexpr int kLayerNumber = Qt::UserRole + 1;

LayerItem ItemOf(const QTreeWidgetItem& item) {
  return {static_cast<LayerItem::Kind>(item.data(0, kKind).toInt()), item.data(0, kLayerNumber).toInt()};
}

// Hands a new name over instead of writing it into the tree, which is filled anew then.
class Renamer final : public QStyledItemDelegate {
 public:
  explicit Renamer(LayerTree& tree) : QStyledItemDelegate(&tree), tree_(tree) {}

 private:
  QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    // Entries are made editable as a whole, and this narrows it to the names of groups and layers.
    // The page has no valid parent and so gets no editor.
    if (index.column() != LayerTree::kName || !index.parent().isValid()) return nullptr;
    return QStyledItemDelegate::createEditor(parent, option, index);
  }

  void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
    QStyledItemDelegate::initStyleOption(option, index);
    // Changes only what is painted. The stored name stays empty, so the editor opens empty and the
    // placeholder cannot become a real name.
    if (index.column() == LayerTree::kName && option->text.isEmpty()) {
      option->text = platform::ToQt("（グループなし）"_sj);
    }
  }

  void setModelData(QWidget* editor, QAbstractItemModel*, const QModelIndex& index) const override {
    const LayerItem item{static_cast<LayerItem::Kind>(index.data(kKind).toInt()), index.data(kLayerNumber).toInt()};
    const QString text = qobject_cast<QLineEdit*>(editor)->text();
    if (text == index.data(Qt::EditRole).toString()) return;
    // Queued because renaming leads to Show, which deletes the entries while the editor is still
    // being closed. For the same reason the item and text are captured as copies and not the
    // index. With the tree as context, a waiting call is dropped if the tree goes first.
    QMetaObject::invokeMethod(
        &tree_,
        [this, item, text] {
          if (platform::IsUsable(text)) tree_.onRename(item, platform::FromQt(text));
        },
        Qt::QueuedConnection);
  }

  // Only Enter takes the new name over.
  bool eventFilter(QObject* editor, QEvent* event) override {
    // The base class would store the text when the editor loses the focus, so that event is
    // handled here and the old name comes back. A popup, such as the editor's own menu, takes the
    // focus only for a while and does not count.
    const bool leaves =
        event->type() == QEvent::FocusOut && static_cast<QFocusEvent*>(event)->reason() != Qt::PopupFocusReason;
    if (!leaves) return QStyledItemDelegate::eventFilter(editor, event);
    emit closeEditor(qobject_cast<QWidget*>(editor), RevertModelCache);
    return false;
  }

  LayerTree& tree_;
};

constexpr int kIconSize = 16;

QIcon Drawn(const std::function<void(QPainter& painter)>& draw) {
  constexpr int kDensity = 2;
  // The picture has 32 pixels a side but is drawn in units of 16, so icons stay sharp on dense
  // screens.
  QPixmap picture(kIconSize * kDensity, kIconSize * kDensity);
  picture.setDevicePixelRatio(kDensity);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  draw(painter);
  return QIcon(picture);
}

}  // namespace

// ---- icons ----

// A lamp: dark, with a spark, lit, half lit.
const QIcon& LayerSightIcon(LayerSight sight) {
  static std::map<LayerSight, QIcon> icons;
  // The first request for a sight creates an empty icon here, which is then drawn and kept.
  // Entries of a std::map do not move, so references handed out earlier stay valid.
  QIcon& icon = icons[sight];
  if (!icon.isNull()) return icon;
  return icon = Drawn([=](QPainter& painter) {
           const QRectF lamp(2.5, 2.5, 11, 11);
           const QColor light(0xFF, 0xB0, 0x00);
           painter.setPen(QPen(sight == LayerSight::Off ? QColor(Qt::gray) : light.darker(150), 1.2));
           painter.setBrush(sight == LayerSight::On ? light : QColor(Qt::white));
           painter.drawEllipse(lamp);
           painter.setPen(Qt::NoPen);
           painter.setBrush(light);
           if (sight == LayerSight::ShownOnly) painter.drawEllipse(lamp.center(), 2.5, 2.5);
           // Angles are in sixteenths of a degree, counterclockwise from three o'clock: from the
           // top through 180 degrees fills the left half.
           if (sight == LayerSight::Mixed) painter.drawPie(lamp.adjusted(1, 1, -1, -1), 90 * 16, 180 * 16);
         });
}

const QIcon& InputLayerIcon() {
  static const QIcon icon = Drawn([](QPainter& painter) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0xD0, 0x20, 0x20));
    painter.drawPolygon(QPolygonF({{3, 3}, {13, 8}, {3, 13}}));
  });
  return icon;
}

const QIcon& UsedLayerIcon() {
  static const QIcon icon = Drawn([](QPainter& painter) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0x30, 0x70, 0xC0));
    painter.drawEllipse(QPointF(8, 8), 2.5, 2.5);
  });
  return icon;
}

const QIcon& LockedLayerIcon() {
  static const QIcon icon = Drawn([](QPainter& painter) {
    const QColor metal(0x60, 0x60, 0x60);
    painter.setPen(QPen(metal, 1.6));
    painter.drawArc(QRectF(5, 2.5, 6, 9), 0, 180 * 16);
    painter.setPen(Qt::NoPen);
    painter.setBrush(metal);
    painter.drawRoundedRect(QRectF(3, 7, 10, 7), 1, 1);
  });
  return icon;
}

// ---- what is seen ----

LayerSight SightOf(const LayerGroup& group) {
  // The group must hold at least one layer. One lit layer beside a dark one gives Mixed.
  const LayerSight first = SightOf(group.layers.front());
  const bool areAlike =
      std::ranges::all_of(group.layers, [=](const LayerEntry& layer) { return SightOf(layer) == first; });
  return areAlike ? first : LayerSight::Mixed;
}

// The right button is for what is only seen. What is so already goes out.
LayerSight Switched(LayerSight now, bool right) {
  const LayerSight wanted = right ? LayerSight::ShownOnly : LayerSight::On;
  return now == wanted ? LayerSight::Off : wanted;
}

// ---- the tree ----

LayerTree::LayerTree(bool opensGroups) : opensGroups_(opensGroups) {
  constexpr int kNameWidth = 250;
  constexpr int kHeight = 420;
  setColumnCount(kColumns);
  setHeaderLabels({platform::ToQt("図面名 / グループ名 / レイヤ名"_sj), QStringLiteral("No."),
                   platform::ToQt("表示"_sj), platform::ToQt("入力"_sj), platform::ToQt("ロック"_sj)});
  header()->setSectionResizeMode(QHeaderView::ResizeToContents);
  header()->setSectionResizeMode(kName, QHeaderView::Stretch);
  header()->setStretchLastSection(false);
  header()->setSectionsMovable(false);
  setMinimumSize(kNameWidth + header()->sizeHint().width(), kHeight);
  setSelectionMode(ExtendedSelection);
  setEditTriggers(SelectedClicked | EditKeyPressed);
  setExpandsOnDoubleClick(false);
  setUniformRowHeights(true);
  // A view does not own its delegate. This one is deleted as a child of the tree, which its
  // constructor makes the parent.
  setItemDelegate(new Renamer(*this));
}

QTreeWidgetItem* LayerTree::Add(QTreeWidgetItem* parent, LayerItem what, const std::string& name, LayerSight sight) {
  auto* const item = new QTreeWidgetItem(parent, {platform::ToQt(name)});
  item->setData(0, kKind, what.kind);
  item->setData(0, kLayerNumber, what.number);
  item->setIcon(kSight, LayerSightIcon(sight));
  item->setFlags(item->flags() | Qt::ItemIsEditable);
  return item;
}

// Rebuilds everything, so the current entry, the scroll position and the open groups are noted
// before clear and brought back afterwards.
void LayerTree::Show(const LayerList& list, const LayerPage& page) {
  const std::optional<LayerItem> current = Current();
  const int scrolled = verticalScrollBar()->value();
  if (const QTreeWidgetItem* const before = topLevelItem(0)) {
    for (int i = 0; i < before->childCount(); ++i) {
      // Kept by name, so the state outlasts a change of page, and groups of the same name on
      // different pages share it.
      isOpen_[platform::FromQt(before->child(i)->text(kName))] = before->child(i)->isExpanded();
    }
  }
  clear();
  QTreeWidgetItem* const root =
      Add(invisibleRootItem(), {}, page.title.empty() ? "図面"_sj : page.title, SightOf(page));
  root->setExpanded(true);
  for (const LayerGroup& group : page.groups) {
    // A group has no number of its own and borrows that of its first layer, so groups must not be
    // empty here.
    QTreeWidgetItem* const branch =
        Add(root, {LayerItem::Group, group.layers.front().number}, group.name, SightOf(group));
    bool holdsInput = false;
    for (const LayerEntry& layer : group.layers) {
      QTreeWidgetItem* const leaf = Add(branch, {LayerItem::Layer, layer.number}, layer.name, SightOf(layer));
      leaf->setText(kNumber, QString::number(layer.number + 1));
      leaf->setTextAlignment(kNumber, Qt::AlignRight | Qt::AlignVCenter);
      const bool isInput = page.id == list.page && layer.number == list.layer;
      // The mark for input wins over the one for use, as both stand in the same column.
      if (isInput || layer.isUsed) leaf->setIcon(kInput, isInput ? InputLayerIcon() : UsedLayerIcon());
      if (layer.lock) leaf->setIcon(kLock, LockedLayerIcon());
      holdsInput |= isInput;
    }
    const auto wasOpen = isOpen_.find(group.name);
    // What the user opened or closed before comes first. A group seen for the first time opens by
    // the setting, or when it holds the input layer.
    branch->setExpanded(wasOpen != isOpen_.end() ? wasOpen->second : opensGroups_ || holdsInput);
  }
  if (current) Choose(*current);
  // Comes after Choose, because making an entry current can scroll the tree.
  verticalScrollBar()->setValue(scrolled);
}

std::optional<LayerItem> LayerTree::Current() const {
  return currentItem() == nullptr ? std::nullopt : std::optional(ItemOf(*currentItem()));
}

// Chosen groups and the page are passed over, even when they are selected along with layers.
std::vector<int> LayerTree::ChosenLayers() const {
  std::vector<int> layers;
  for (const QTreeWidgetItem* const item : selectedItems()) {
    if (ItemOf(*item).kind == LayerItem::Layer) layers.push_back(ItemOf(*item).number);
  }
  return layers;
}

void LayerTree::Choose(LayerItem wanted) {
  for (QTreeWidgetItemIterator item(this); *item != nullptr; ++item) {
    if (ItemOf(**item) == wanted) return setCurrentItem(*item);
  }
  // The wanted entry may be gone, for instance after a deletion or on another page; then the page
  // itself becomes current.
  setCurrentItem(topLevelItem(0));
}

// ---- clicks ----

bool LayerTree::Switch(const QMouseEvent& event) {
  QTreeWidgetItem* const item = itemAt(event.pos());
  const int column = columnAt(event.pos().x());
  // Clicks on the name and the number are left to the base class, which selects, opens and edits.
  if (item == nullptr || column < kSight) return false;
  setCurrentItem(item);
  // The entry may be deleted during this call, since its owner can fill the tree anew. The item is
  // therefore passed by value, and the pointer is not used afterwards.
  onSwitch(ItemOf(*item), static_cast<Column>(column), event.button() == Qt::RightButton);
  return true;
}

void LayerTree::mousePressEvent(QMouseEvent* event) {
  if (!Switch(*event)) QTreeWidget::mousePressEvent(event);
}

// Qt reports the second of two quick clicks as a double click instead of a press. Without this,
// fast switching would miss every second click.
void LayerTree::mouseDoubleClickEvent(QMouseEvent* event) {
  if (!Switch(*event)) QTreeWidget::mouseDoubleClickEvent(event);
}
