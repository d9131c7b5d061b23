#include "app/cmdbase/measure/drawing_tree.h"

#include <QHeaderView>
#include <QSignalBlocker>

#include "app/cmdbase/measure/element_values.h"
#include "lib/drawdb/drawdb.h"
#include "lib/records/roles.h"
#include "lib/shared/elements.h"
#include "platform/text.h"

namespace {

constexpr int kKind = Qt::UserRole;
constexpr int kWhat = Qt::UserRole + 1;  // a page, or the address of an element

PX_NODE* NodeOf(const QTreeWidgetItem& item) {
  return reinterpret_cast<PX_NODE*>(static_cast<std::intptr_t>(item.data(0, kWhat).toLongLong()));
}

std::vector<PX_NODE*> PartDefinitions() {
  const PX_DB* const drawing = KoGET_NOWDB();
  std::vector<PX_NODE*> heads;
  for (PX_NODE* head = PXioReadFgroupElement(nullptr, 0, nullptr, drawing); head != nullptr;
       head = PXioReadFgroupElement(head, 1, nullptr, drawing)) {
    heads.push_back(head);
  }
  return heads;
}

}  // namespace

std::vector<PX_NODE*> ElementsOnPage(int page) {
  const Mark mark(KoMARK_MAKE());
  KoSET_MARKPAGE(mark.get(), page);
  std::vector<PX_NODE*> elements;
  for (PX_NODE* element = nullptr; (element = KoGET_MARKINDEX(mark.get(), element)) != nullptr;) {
    elements.push_back(element);
  }
  return elements;
}

DrawingTree::DrawingTree() {
  constexpr int kWidth = 220;
  constexpr int kHeight = 360;
  header()->hide();
  setMinimumSize(kWidth, kHeight);
  setUniformRowHeights(true);
  connect(this, &QTreeWidget::itemExpanded, [this](QTreeWidgetItem* item) { Fill(item); });
  connect(this, &QTreeWidget::currentItemChanged, [this](QTreeWidgetItem* item) { Choose(item); });
}

// ---- branches ----

QTreeWidgetItem* DrawingTree::Add(QTreeWidgetItem* parent, Kind kind, const std::string& text, std::intptr_t what) {
  auto* const item = new QTreeWidgetItem(parent, {platform::ToQt(text)});
  item->setData(0, kKind, kind);
  item->setData(0, kWhat, static_cast<qlonglong>(what));
  item->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
  return item;
}

QTreeWidgetItem* DrawingTree::AddElement(QTreeWidgetItem* parent, PX_NODE* element, const std::string& name) {
  const std::uint16_t type = Read(element).type;
  QTreeWidgetItem* const item =
      Add(parent, ELEMENT, name.empty() ? KindName(type) : name, reinterpret_cast<std::intptr_t>(element));
  if (!HasMembers(type)) item->setChildIndicatorPolicy(QTreeWidgetItem::DontShowIndicator);
  return item;
}

void DrawingTree::Fill(QTreeWidgetItem* item) {
  if (item->childCount() != 0) return;
  const int kind = item->data(0, kKind).toInt();
  PX_NODE* const element = NodeOf(*item);
  if (kind == DEFINITIONS) {
    for (PX_NODE* const head : PartDefinitions()) AddElement(item, head, GroupName(head));
  } else if (kind == PAGE) {
    for (PX_NODE* const each : ElementsOnPage(item->data(0, kWhat).toInt())) AddElement(item, each);
  } else if (kind == ELEMENT && Read(element).type == PX_TYPE_DRAW_GROUP) {
    Add(item, HEAD, "ヘッダ "_sj, reinterpret_cast<std::intptr_t>(element));
  } else {
    for (PX_NODE* const member : MembersIn(element)) AddElement(item, member);
  }
  if (item->childCount() == 0) item->setChildIndicatorPolicy(QTreeWidgetItem::DontShowIndicator);
}

void DrawingTree::Choose(const QTreeWidgetItem* item) const {
  if (item == nullptr) return;
  switch (item->data(0, kKind).toInt()) {
    case DEFINITIONS: onElement(nullptr); break;
    case PAGE: onPage(item->data(0, kWhat).toInt()); break;
    default: onElement(NodeOf(*item));
  }
}

// ---- trees ----

void DrawingTree::ShowElement(PX_NODE* element) {
  const QSignalBlocker quiet(this);  // it is shown already
  clear();
  if (element == nullptr) return;
  QTreeWidgetItem* const root = AddElement(invisibleRootItem(), element);
  Fill(root);
  root->setExpanded(true);
}

void DrawingTree::ShowPages() {
  const QSignalBlocker quiet(this);
  clear();
  if (!PartDefinitions().empty()) Add(invisibleRootItem(), DEFINITIONS, "作図部品定義"_sj, 0);
  const Mark all(KoMARK_MAKE());
  int page = 0;
  do {
    Add(invisibleRootItem(), PAGE, platform::Format("ページ %d ( %s )"_sj, page, PageCaption(page).c_str()), page);
    KoSET_MARKPAGE(all.get(), page);
    page = KoGetNextPageID(page);
  } while (page > 0);
  KoDSP_HILIGHT_MON(all.get());
}

void DrawingTree::List(bool (*belongs)(const PX_ELEMENT& element), const char* nameless) {
  const QSignalBlocker quiet(this);
  clear();
  const PX_DB* const drawing = KoGET_NOWDB();
  const Mark listed(KoMARK_MAKE());
  PX_ELEMENT record;
  for (PX_NODE* top = PXioReadElement(nullptr, 0, &record, drawing); top != nullptr;
       top = PXioReadElement(top, 1, &record, drawing)) {
    for (PX_NODE* element = top; element != nullptr; element = PXioReadNextMember(element, &record, drawing)) {
      if (!belongs(record)) continue;
      const std::string name = GroupName(element);
      AddElement(invisibleRootItem(), element, name.empty() ? nameless : name);
      KoSET_MARKINDEX(listed.get(), element);
    }
  }
  KoDSP_HILIGHT_MON(listed.get());
}

void DrawingTree::ShowGroups() {
  constexpr auto isUsers = [](const PX_ELEMENT& element) {
    constexpr PX_ROLE kMadeByCommands[] = {
        PX_ROLE_SPLINE,      PX_ROLE_POLYLINE,         PX_ROLE_HATCHING,         PX_ROLE_TILES,
        PX_ROLE_NAMED_HATCH, PX_ROLE_LINEAR_DIMENSION, PX_ROLE_CIRCLE_DIMENSION, PX_ROLE_ANGULAR_DIMENSION,
        PX_ROLE_LABEL,       PX_ROLE_BALLOON};
    return element.type == PX_TYPE_GROUP && !IsFilledArea(element) &&
           std::ranges::find(kMadeByCommands, element.subType) == std::end(kMadeByCommands);
  };
  List(isUsers, "グループ名 未設定"_sj);
}

void DrawingTree::ShowParts() {
  List([](const PX_ELEMENT& element) { return element.type == PX_TYPE_DRAW_GROUP; }, KindName(PX_TYPE_DRAW_GROUP));
}
