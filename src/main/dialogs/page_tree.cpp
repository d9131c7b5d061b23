/*
 * Shows the pages of a drawing as a tree and reports clicks through two callbacks, onChoose and
 * onSwitch. Show() takes the list of pages, builds the items when their number has changed, and
 * then renews names and icons. Each item carries the id of its page, and items_ leads back from
 * the id to the item. onSwitch must be set before Show(), because it decides which of the two
 * columns beside the name is visible.
 */
#include "main/dialogs/page_tree.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QSignalBlocker>

#include "main/dialogs/layer_tree.h"

namespace {

enum Column { kName, kSight, kReference, kColumns };
constexpr int kPage = Qt::UserRole;
constexpr QSize kLeastSize(260, 300);

QIcon ReferenceIcon() {
  QPixmap mark(12, 12);
  mark.fill(Qt::green);
  return mark;
}

// Pages that show another drawing are known by its file.
std::string NameOf(const PageEntry& page) {
  // Without a slash rfind() gives npos, and npos + 1 is 0, so the whole text is kept; "plans/a"
  // gives "a".
  if (!page.file.empty()) return page.file.substr(page.file.rfind('/') + 1);
  return page.sheet.name.empty() ? platform::Format("ページ %d"_sj, page.id) : page.sheet.name;
}

int PageOfItem(const QTreeWidgetItem* item) { return item == nullptr ? 0 : item->data(kName, kPage).toInt(); }

}  // namespace

PageTree::PageTree() {
  setColumnCount(kColumns);
  setHeaderLabels({platform::ToQt("ページ名"_sj), platform::ToQt("表示"_sj), platform::ToQt("外部参照"_sj)});
  header()->setStretchLastSection(false);
  header()->setSectionResizeMode(kName, QHeaderView::Stretch);
  header()->setSectionResizeMode(kSight, QHeaderView::ResizeToContents);
  header()->setSectionResizeMode(kReference, QHeaderView::ResizeToContents);
  setMinimumSize(kLeastSize);
  connect(this, &QTreeWidget::currentItemChanged, this, [this](const QTreeWidgetItem* item) {
    if (onChoose && item != nullptr) onChoose(PageOfItem(item));
  });
}

int PageTree::Current() const { return PageOfItem(currentItem()); }

void PageTree::Show(const std::vector<PageEntry>& pages) {
  // Refilling must not look like a choice by the user, so onChoose stays quiet here.
  const QSignalBlocker quiet(this);
  setColumnHidden(kSight, !onSwitch);
  setColumnHidden(kReference, !!onSwitch);
  // With an equal count the items are used again, so ids and parents must then be the same as
  // before.
  if (items_.size() != pages.size()) {  // pages come and go one by one
    const int current = Current();
    clear();
    items_.clear();
    // All items exist before any is placed, so a child may stand ahead of its parent in the list.
    for (const PageEntry& page : pages) (items_[page.id] = new QTreeWidgetItem)->setData(kName, kPage, page.id);
    for (const PageEntry& page : pages) {
      const auto parent = items_.find(page.parent);
      // Page 0 is kept at the top whatever its parent says; with parent 0 it would be added to
      // itself. Pages whose parent is not listed go to the top too.
      if (page.id == 0 || parent == items_.end()) {
        addTopLevelItem(items_[page.id]);
      } else {
        parent->second->addChild(items_[page.id]);
      }
    }
    expandAll();
    const auto again = items_.find(current);
    setCurrentItem(again != items_.end() ? again->second : topLevelItem(0));
  }
  for (const PageEntry& page : pages) {
    QTreeWidgetItem& item = *items_[page.id];
    item.setText(kName, platform::ToQt(NameOf(page)));
    if (!page.file.empty()) item.setIcon(kReference, ReferenceIcon());
    item.setIcon(kSight, LayerSightIcon(SightOf(page)));
  }
}

void PageTree::mousePressEvent(QMouseEvent* event) {
  const QTreeWidgetItem* const item = itemAt(event->pos());
  // The base class handles the press first, so a click on the sight column can choose the page
  // through onChoose before it is switched. The right button is passed on as true.
  const bool switches = onSwitch && item != nullptr && columnAt(event->pos().x()) == kSight;
  QTreeWidget::mousePressEvent(event);
  if (switches) onSwitch(PageOfItem(item), event->button() == Qt::RightButton);
}
