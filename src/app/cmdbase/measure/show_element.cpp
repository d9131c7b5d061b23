// 要素表示: a window tells all about the element that the user picks, and shows what it holds, or what the drawing
// holds, as a tree.
#include <QHeaderView>
#include <QTreeWidget>

#include "app/cmdbase/measure/element_rows.h"
#include "lib/shared/draw_command.h"
#include "lib/widgets/widgets.h"

namespace {

using Nodes = std::vector<PX_NODE*>;

constexpr int kNode = Qt::UserRole;  // of a branch; pages have their number in place of it
constexpr int kPage = Qt::UserRole + 1;

// The nodes are copied out of the mark, because the mark ends with this function while callers go
// on to read the elements, add branches or highlight them.
Nodes ElementsOn(int page) {
  const Mark mark(KoMARK_MAKE());
  KoSET_MARKPAGE(mark.get(), page);
  Nodes elements;
  for (PX_NODE* const element : mark) elements.push_back(element);
  return elements;
}

// Page 0 is listed without being asked for, and the same 0 as an answer ends the walk. With pages
// 0, 3 and 7 the answers are 3, 7 and 0, which gives {0, 3, 7}.
std::vector<int> Pages() {
  std::vector<int> pages = {0};
  while (const int next = KoGetNextPageID(pages.back())) pages.push_back(next);
  return pages;
}

// Also within groups.
template <class Test>
Nodes FindAll(Test test) {
  // A group is tested itself before its members are. One inner loop is enough, since MembersOf
  // also brings what lies in groups within the group; Fill has to sort those out by their owner.
  Nodes found;
  for (const int page : Pages()) {
    for (PX_NODE* const element : ElementsOn(page)) {
      if (test(element)) found.push_back(element);
      if (!HasMembers(Read(element).type)) continue;
      for (PX_NODE* const member : MembersOf(element)) {
        if (test(member)) found.push_back(member);
      }
    }
  }
  return found;
}

// The list holds the subtypes that do not count here, so a group with a subtype that is not in it
// is shown as a drawing group.
bool IsDrawGroup(PX_NODE* element) {
  constexpr std::uint16_t kOthers[] = {9, 100, 101, 102, 103, 600, 601, 602, 603, 604, 900, 905, 906, 907};
  const PX_ELEMENT record = Read(element);
  return record.type == PX_TYPE_GROUP && std::ranges::find(kOthers, record.subType) == std::end(kOthers);
}

bool IsPart(PX_NODE* element) { return Read(element).type == PX_TYPE_DRAW_GROUP; }

class CDispElement final : public DrawCommand {
 public:
  CDispElement() : DrawCommand("ELMDSP", {}, {}) {}

 private:
  void OnPanelMade() override;
  const char* Prompt() const override { return "対象となる要素を指定してください。(ESC=取消)"_sj; }
  Awaited Awaits() const override { return {PEV_GETELEM, kAllKinds | PX_KIND_DRAW_GROUP}; }
  bool FigureBegun() const override { return false; }
  void DropFigure() override { Clear(); }
  void OnPick(PX_NODE* element, DPOINT at) override;

  void Clear();
  void ShowRows(const std::vector<ElementRow>& rows);
  void ShowBranch(const QTreeWidgetItem* branch);
  void ShowAll(const Nodes& elements, const char* unnamed);
  void ShowPages();
  QTreeWidgetItem* AddBranch(QTreeWidgetItem* parent, PX_NODE* element, std::string name);
  void Fill(QTreeWidgetItem* branch);

  QTreeWidget rows_;
  QTreeWidget tree_;
  std::unique_ptr<Dialog> window_;  // which holds both
};

// The tree works through its signals: opening a branch calls Fill, and making one current calls
// ShowBranch. Code that adds branches therefore need not show anything itself.
void CDispElement::OnPanelMade() {
  rows_.setColumnCount(2);
  rows_.setHeaderLabels({platform::ToQt("項目"_sj), platform::ToQt("値"_sj)});
  rows_.setRootIsDecorated(false);
  rows_.setMinimumSize(250, 320);
  tree_.setHeaderHidden(true);
  tree_.setMinimumSize(170, 320);
  QObject::connect(&tree_, &QTreeWidget::itemExpanded, [this](QTreeWidgetItem* branch) { Fill(branch); });
  QObject::connect(&tree_, &QTreeWidget::currentItemChanged,
                   [this](const QTreeWidgetItem* branch) { ShowBranch(branch); });
  const auto showGroups = [this] { ShowAll(FindAll(IsDrawGroup), "グループ名 未設定"_sj); };
  const auto showParts = [this] { ShowAll(FindAll(IsPart), "作図部品"_sj); };
  window_ = std::make_unique<Dialog>("要素表示 指定後 [OK] ｸﾘｯｸしてください。"_sj,
                                     std::vector{rows::Beside({rows::Own(1101, rows_), rows::Own(1100, tree_)}),
                                                 rows::Beside({rows::Button(1148, "全要素"_sj, [this] { ShowPages(); }),
                                                               rows::Button(1178, "全作図ｸﾞﾙｰﾌﾟ"_sj, showGroups),
                                                               rows::Button(1179, "全作図部品"_sj, showParts)}),
                                                 rows::OkCancel("OK", nullptr)});
  // Both buttons only hide the window and take the highlight away. The command keeps running, and
  // the next pick opens the window again in OnPick.
  const auto hide = [this] {
    KoDSP_HILIGHT_CLEAR();
    window_->window()->hide();
  };
  window_->On(1, hide);
  window_->On(2, hide);
  window_->OpenInCorner();
}

// What was shown may have gone.
void CDispElement::Clear() {
  KoDSP_HILIGHT_CLEAR();
  // Emptying the tree can change its current branch. Without the blocker ShowBranch would then run
  // in the middle of it and read an element that may no longer exist.
  const QSignalBlocker quiet(tree_);
  tree_.clear();
  rows_.clear();
}

void CDispElement::ShowRows(const std::vector<ElementRow>& rows) {
  rows_.clear();
  for (const ElementRow& row : rows) {
    // The row belongs to rows_ as its parent, so clear() deletes it.
    new QTreeWidgetItem(&rows_, {platform::ToQt(row.caption), platform::ToQt(row.value)});
  }
  rows_.resizeColumnToContents(0);
}

void CDispElement::OnPick(PX_NODE* element, DPOINT /*at*/) {
  Clear();
  QTreeWidgetItem* const root = AddBranch(nullptr, element, KindName(Read(element).type));
  // Both calls act through the signals: opening the root lets Fill add its members, and making it
  // current lets ShowBranch fill the rows and highlight the element.
  root->setExpanded(true);
  tree_.setCurrentItem(root);
  if (!window_->window()->isVisible()) window_->OpenInCorner();
}

// ---- the tree: a branch is filled when it is opened ----

QTreeWidgetItem* CDispElement::AddBranch(QTreeWidgetItem* parent, PX_NODE* element, std::string name) {
  auto* const branch = parent != nullptr ? new QTreeWidgetItem(parent) : new QTreeWidgetItem(&tree_);
  branch->setText(0, platform::ToQt(name));
  // Only the address is kept, and it does not hold the element. The tree must be cleared before
  // the elements behind it go.
  branch->setData(0, kNode, QVariant::fromValue(reinterpret_cast<quintptr>(element)));
  // The branch has no children yet, so Qt would draw no arrow for it, the user could not open it,
  // and Fill would not be called.
  if (HasMembers(Read(element).type)) branch->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
  return branch;
}

void CDispElement::Fill(QTreeWidgetItem* branch) {
  // Closing and opening a branch again calls this once more; without the test its members would be
  // listed twice.
  if (branch->childCount() > 0) return;
  if (const QVariant page = branch->data(0, kPage); page.isValid()) {
    for (PX_NODE* const element : ElementsOn(page.toInt())) AddBranch(branch, element, KindName(Read(element).type));
    return;
  }
  auto* const group = reinterpret_cast<PX_NODE*>(branch->data(0, kNode).value<quintptr>());
  for (PX_NODE* const member : MembersOf(group)) {
    // Only direct members are added. If group A holds a line and group B, and B holds a circle, A
    // gets the line and B; the circle is added when B is opened.
    if (KoGET_OWNER(member) == group) AddBranch(branch, member, KindName(Read(member).type));
  }
}

void CDispElement::ShowBranch(const QTreeWidgetItem* branch) {
  KoDSP_HILIGHT_CLEAR();
  // Qt passes null when no branch is current any more; by then the old highlight is already off.
  if (branch == nullptr) return;
  // Pages are told apart first, since their branches have no node to read.
  if (const QVariant page = branch->data(0, kPage); page.isValid()) {
    const Nodes elements = ElementsOn(page.toInt());
    std::vector<ElementRow> rows = CountKinds(elements);
    rows.insert(rows.begin(),
                {"ページ"_sj, platform::Format("%dP %s", page.toInt(), PageCaption(page.toInt()).c_str())});
    ShowRows(rows);
    std::ranges::for_each(elements, KoDSP_HILIGHT_ON);
    return;
  }
  auto* const element = reinterpret_cast<PX_NODE*>(branch->data(0, kNode).value<quintptr>());
  ShowRows(RowsOf(element));
  KoDSP_HILIGHT_ON(element);
}

void CDispElement::ShowPages() {
  Clear();
  for (const int page : Pages()) {
    auto* const branch = new QTreeWidgetItem(&tree_);
    branch->setText(0, platform::ToQt(platform::Format("ページ %d ( %s )"_sj, page, PageCaption(page).c_str())));
    branch->setData(0, kPage, page);
    branch->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
  }
}

// The list is flat: a group within another one found here gets a branch of its own at the top, and
// appears again when the outer one is opened.
void CDispElement::ShowAll(const Nodes& elements, const char* unnamed) {
  Clear();
  for (PX_NODE* const element : elements) {
    const std::string name = OwnName(element);
    AddBranch(nullptr, element, name.empty() ? unnamed : name);
  }
}

const Command<CDispElement> kCommand("要素表示"_sj);

}  // namespace
