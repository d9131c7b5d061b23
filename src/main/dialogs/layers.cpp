// The layers of all pages: what is seen and may be picked, where new elements go, and how layers are named and grouped.
#include "main/dialogs/layers.h"

#include <QEvent>
#include <QLabel>

#include "lib/drawdb/drawdb.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/dialogs/layer_tree.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/window/window_table.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

constexpr int kOk = 1;
constexpr int kTiles = 1230;               // the command that shows layers side by side
constexpr std::size_t kLongestGroup = 10;  // bytes

void Warn(const char* text, const char* caption) { platform::Ask(0, text, caption, platform::Icon::Warning); }

// Tells the button in the title bar, which leaves what can be seen already, from the one that cancels.
class ClosingWatch final : public QObject {
 public:
  bool isClosed = false;

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    // Only takes note: false lets the event go on to the window.
    isClosed |= event->type() == QEvent::Close;
    return false;
  }
};

// What takes the place of an entry that goes: the next one, else the one before.
LayerItem Successor(const LayerPage& page, LayerItem item) {
  const auto next = [](const auto& entries, auto gone) {
    return gone + 1 != entries.end() ? gone + 1 : gone != entries.begin() ? gone - 1 : gone;
  };
  const auto holds = [=](const LayerGroup& group) {
    return std::ranges::find(group.layers, item.number, &LayerEntry::number) != group.layers.end();
  };
  const auto group = std::ranges::find_if(page.groups, holds);
  if (item.kind == LayerItem::Layer && group->layers.size() > 1) {
    const auto layer = std::ranges::find(group->layers, item.number, &LayerEntry::number);
    return {LayerItem::Layer, next(group->layers, layer)->number};
  }
  return {LayerItem::Group, next(page.groups, group)->layers[0].number};
}

// Edits a copy of the layers, list_, which is written to the drawing after OK. What is shown and
// detected is the exception: it goes into the drawing's tables at once, so the user sees the
// effect while the window is open. Run puts the saved tables back, except when the window was
// closed by its title bar.
class LayerWindow {
 public:
  explicit LayerWindow(PDBINFO& document);
  void Run();

 private:
  LayerPage& Page() { return list_.pages[static_cast<std::size_t>(row_)]; }
  // Counts on list_.page being the id of a page in the list. Switch keeps that true, since it
  // takes the id from the page that is shown.
  LayerPage& InputPage() { return *std::ranges::find(list_.pages, list_.page, &LayerPage::id); }
  std::vector<LayerPage*> Pages() { return PagesChangedWith(Page(), list_); }
  PX_LAYER_TABLE& TableOf(const LayerPage& page) { return PXioGetDbInfoPtr(page.id, drawing_.get())->layers; }
  std::vector<std::string> PageTitles() const;
  std::vector<int> LayersOfItem(LayerItem item);
  std::vector<Row> Legend();

  void Switch(LayerItem item, LayerTree::Column column, bool right);
  void SwitchAll(LayerSight sight);
  void ShowSightOf(const LayerPage& page);
  void Regroup(const std::vector<int>& layers, const std::string& group, const std::string* name = nullptr);
  void Rename(LayerItem item, const std::string& name);
  void Add();
  void Edit();
  void Delete();
  void TakePattern();
  bool MayDeleteElements();
  bool Accepts();

  PDBINFO& document_;
  const std::shared_ptr<PX_DB> drawing_;
  LayerList list_;
  // Never changes: Run compares with it, and Accepts and TakePattern look up in it which layers
  // were used. It has to stand after list_, from which it is copied.
  const LayerList before_;
  std::vector<PX_LAYER_TABLE> tables_;  // of the pages, before
  int row_ = 0;                         // the page that is shown
  bool mayDeleteElements_ = false;
  // Has to stand before window_, because Legend fills it while window_ is being constructed.
  std::vector<std::unique_ptr<QLabel>> icons_;
  LayerTree tree_;
  Dialog window_;
};

LayerWindow::LayerWindow(PDBINFO& document)
    : document_(document),
      drawing_(document.database),
      list_(LayersOf(*drawing_)),
      before_(list_),
      tree_(GetCadSystem().config.LAYDLG_GRPOPNFG != 0),
      window_(
          "レイヤ選択（指定後 [OK] ｸﾘｯｸしてください。）"_sj,
          {Beside({Box(nullptr, {Note("ページ名"_sj), List(1136, "", row_, PageTitles(), 12), Box("", Legend())}),
                   Own(1131, tree_, [this] { tree_.Show(list_, Page()); }),
                   Box(nullptr,
                       {Button(kOk, "OK"), Button(2, "ｷｬﾝｾﾙ"_sj), Button(200, "ﾚｲﾔ追加"_sj, [this] { Add(); }),
                        Button(204, "ﾚｲﾔ編集"_sj, [this] { Edit(); }), Button(1000, "削除"_sj, [this] { Delete(); }),
                        Button(203, "全てON"_sj, [this] { SwitchAll(LayerSight::On); }),
                        Button(207, "全てOFF"_sj, [this] { SwitchAll(LayerSight::Off); }),
                        Button(202, "ﾊﾟﾀｰﾝ一覧"_sj, [this] { TakePattern(); }),
                        Visible([] { return FindOwnCommand(kTiles) != nullptr; },
                                Button(1803, "レイヤ分割"_sj, [] { PostCommand(kTiles); }))})})}) {
  // Saved before anything can be switched, in the order of the pages, so that place i here belongs
  // to before_.pages[i].
  for (const LayerPage& page : list_.pages) tables_.push_back(TableOf(page));
  tree_.onSwitch = [this](LayerItem item, LayerTree::Column column, bool right) { Switch(item, column, right); };
  tree_.onRename = [this](LayerItem item, const std::string& name) { Rename(item, name); };
  window_.On(1136, [this] { tree_.Choose({}); });
  window_.Accepts([this] { return Accepts(); });
}

std::vector<std::string> LayerWindow::PageTitles() const {
  std::vector<std::string> titles;
  for (const LayerPage& page : list_.pages) {
    const std::string title = page.title.empty() ? "図面"_sj : page.title;
    // A page without a title of its own shows it indented and in brackets, as "   (Plan)". Page 0
    // is never marked so.
    titles.push_back(page.id == 0 || page.isTitled ? title : "   (" + title + ")");
  }
  return titles;
}

std::vector<Row> LayerWindow::Legend() {
  const std::pair<const QIcon&, const char*> signs[] = {
      {LayerSightIcon(LayerSight::On), "表示/検出 (左ｸﾘｯｸで切替)"_sj},
      {LayerSightIcon(LayerSight::ShownOnly), "表示のみ  (右ｸﾘｯｸで切替)"_sj},
      {InputLayerIcon(), "入力レイヤ"_sj},
      {UsedLayerIcon(), "使用レイヤ"_sj},
      {LockedLayerIcon(), "ロック"_sj},
  };
  std::vector<Row> rows;
  for (const auto& [icon, meaning] : signs) {
    // The rows keep to the labels themselves, so each is allocated separately and does not move
    // when the vector grows.
    icons_.push_back(std::make_unique<QLabel>());
    icons_.back()->setPixmap(icon.pixmap(16));
    rows.push_back(Beside({Own(0, *icons_.back()), Note(meaning)}));
  }
  return rows;
}

std::vector<int> LayerWindow::LayersOfItem(LayerItem item) {
  // A page would give its number, -1, which is no layer. Callers deal with pages before they come
  // here.
  if (item.kind != LayerItem::Group) return {item.number};
  std::vector<int> layers;
  for (const LayerEntry& layer : FindLayer(list_, Page().id, item.number).group->layers) layers.push_back(layer.number);
  return layers;
}

// ---- what is seen ----

void LayerWindow::ShowSightOf(const LayerPage& page) {
  PX_LAYER_TABLE& table = TableOf(page);
  for (const LayerGroup& group : page.groups) {
    for (const LayerEntry& layer : group.layers) {
      table.display.Set(layer.number, layer.display);
      table.detect.Set(layer.number, layer.detect);
    }
  }
  RepaintWindows();
}

void LayerWindow::Switch(LayerItem item, LayerTree::Column column, bool right) {
  LayerPage& page = Page();
  if (item.kind == LayerItem::Page) {
    // Affects only the page's entry in the list; its layers keep their own state.
    if (column == LayerTree::kSight) SetSight(page, Switched(SightOf(page), right));
    return window_.Refresh();
  }
  const LayerGroup& group = *FindLayer(list_, page.id, item.number).group;
  LayerEntry& layer = *LayerIn(page, item.number);
  if (column == LayerTree::kSight) {
    // Worked out once before the loop, which changes the very layers it depends on. A group with
    // one layer on and one off is mixed, so a left click turns both on, and the next one turns
    // both off.
    const LayerSight ofGroup = Switched(SightOf(group), right);
    const std::vector<int> layers = LayersOfItem(item);
    for (LayerPage* const one : Pages()) {
      for (const int number : layers) {
        LayerEntry& switched = *LayerIn(*one, number);
        // A group takes one state for all its layers on all pages concerned, whereas a single
        // layer is switched from the state it has on each page.
        SetSight(switched, item.kind == LayerItem::Group ? ofGroup : Switched(SightOf(switched), right));
        // A layer that can be picked needs a page that is on as well, so the page follows.
        if (SightOf(switched) == LayerSight::On) SetSight(*one, LayerSight::On);
      }
    }
  } else if (item.kind == LayerItem::Layer) {
    if (column == LayerTree::kLock) layer.lock = !layer.lock;
    // Page and layer are set together, since a layer number alone does not say on which page new
    // elements go.
    if (column == LayerTree::kInput) {
      list_.page = page.id;
      list_.layer = item.number;
    }
    if (SightOf(layer) == LayerSight::On) SetSight(page, LayerSight::On);
    if (SightOf(group) == LayerSight::On) {
      for (LayerPage* const one : Pages()) SetSight(*one, LayerSight::On);
    }
  }
  ShowSightOf(page);
  window_.Refresh();
}

// Unlike Switch, this goes through all pages of the list, not just those that change with the
// shown one.
void LayerWindow::SwitchAll(LayerSight sight) {
  for (LayerPage& page : list_.pages) {
    SetSight(page, sight);
    for (LayerGroup& group : page.groups) {
      for (LayerEntry& layer : group.layers) SetSight(layer, sight);
    }
    ShowSightOf(page);
  }
}

// ---- names and groups ----

void LayerWindow::Regroup(const std::vector<int>& layers, const std::string& group, const std::string* name) {
  for (LayerPage* const page : Pages()) {
    for (const int number : layers) {
      // A copy, since PutLayer changes the groups of the page that holds the entry.
      LayerEntry layer = *LayerIn(*page, number);
      if (name != nullptr) layer.name = *name;
      PutLayer(*page, group, layer);
    }
  }
}

void LayerWindow::Rename(LayerItem item, const std::string& name) {
  if (item.kind == LayerItem::Group) {
    // A group may be given an empty name, which the tree shows as having no group; a layer may
    // not. The name is cut to at most 10 bytes.
    Regroup(LayersOfItem(item), name.substr(0, platform::WholeLength(name, kLongestGroup)));
  } else if (name.empty()) {
    Warn("レイヤ名称に空白は設定できません。"_sj, "レイヤ設定"_sj);
  } else {
    for (LayerPage* const page : Pages()) LayerIn(*page, item.number)->name = name;
  }
  // Done after a refusal too, so the tree shows the names that are in the list.
  window_.Refresh();
}

void LayerWindow::Add() {
  const LayerPage& page = Page();
  const LayerItem item = tree_.Current().value_or(LayerItem());
  std::size_t group = 0;
  LayerInput input;
  if (!page.groups.empty()) {
    // With the page chosen, its first group is meant. A group is already known by its first layer,
    // so its number serves as it is.
    const int chosen = item.kind == LayerItem::Page ? page.groups[0].layers[0].number : item.number;
    group = static_cast<std::size_t>(FindLayer(list_, page.id, chosen).group - page.groups.data());
    // Suggests the number after the chosen layer: from 4 it offers 5, in the same group.
    input = {.number = chosen + 1, .group = page.groups[group].name};
  }
  if (!AskForLayer(page, LayerWish::Add, input)) return;
  // The group's place is taken before the loop, as PutLayer may change this page's groups too.
  // Other pages are matched by that place: if the third group is "A" here and "B" there, the layer
  // goes to "B" there. A new group has a place past the end, and pages with no group at that place
  // get the typed name.
  const auto found = std::ranges::find(page.groups, input.group, &LayerGroup::name);
  const auto place = static_cast<std::size_t>(found - page.groups.begin());
  for (LayerPage* const one : Pages()) {
    // Groups that stand for each other may have other names there.
    const std::string name = place < one->groups.size() ? one->groups[place].name : input.group;
    PutLayer(*one, name, {.number = input.number, .name = input.name});
  }
  window_.Refresh();
  // Comes after Refresh, because the tree has no entry for the new layer before.
  tree_.Choose({LayerItem::Layer, input.number});
}

void LayerWindow::Edit() {
  const LayerPage& page = Page();
  LayerItem item = tree_.Current().value_or(LayerItem());
  if (page.groups.empty()) return;
  if (item.kind == LayerItem::Page) item = {LayerItem::Layer, page.groups[0].layers[0].number};
  std::vector<int> layers = tree_.ChosenLayers();
  // Two or more selected layers are edited together. With fewer, the current entry decides, so a
  // current group wins over a single selected layer.
  if (layers.size() < 2) layers = LayersOfItem(item);
  // A group is only regrouped even if it holds one layer, so its layer's name is not offered for
  // change.
  const bool isOne = item.kind == LayerItem::Layer && layers.size() == 1;
  const LayerPlace place = FindLayer(list_, page.id, layers[0]);
  LayerInput input{.number = layers[0], .group = place.group->name, .name = place.layer->name};
  if (!AskForLayer(page, isOne ? LayerWish::Change : LayerWish::Regroup, input)) return;
  // The name goes along only for a single layer; otherwise all of them would get the same one.
  Regroup(layers, input.group, isOne ? &input.name : nullptr);
}

bool LayerWindow::MayDeleteElements() {
  // Once the user has agreed, further deletions and the check at OK ask no more. A refusal is not
  // remembered.
  mayDeleteElements_ =
      mayDeleteElements_ || platform::Ask(0, "レイヤを削除すると要素も削除されますがよろしいですか？"_sj, "削除"_sj,
                                          platform::Icon::Warning, platform::Buttons::OkCancel) == platform::Answer::Ok;
  return mayDeleteElements_;
}

void LayerWindow::Delete() {
  const std::optional<LayerItem> item = tree_.Current();
  if (!item) return;
  if (item->kind == LayerItem::Page) return Warn("ページは削除できません。"_sj, "削除"_sj);
  const bool isGroup = item->kind == LayerItem::Group;
  const std::vector<int> layers = LayersOfItem(*item);
  const std::vector<LayerPage*> pages = Pages();
  // True when the page would be left without layers: its only group goes as a whole, or the only
  // layer in it.
  const bool isLast = Page().groups.size() == 1 && Page().groups[0].layers.size() == layers.size();
  bool isUsed = false;
  bool holdsInput = false;
  // All pages that change together are looked at before anything is removed, so a refusal leaves
  // every page as it was.
  for (LayerPage* const page : pages) {
    for (const int number : layers) {
      isUsed |= LayerIn(*page, number)->isUsed;
      holdsInput |= page->id == list_.page && number == list_.layer;
    }
  }
  // A group that holds the input layer but is also the last one gets the message about having no
  // layers left instead of this one.
  if (holdsInput && !(isGroup && isLast)) {
    return Warn(isGroup ? "入力レイヤを含むグループは削除できません。"_sj : "入力レイヤは削除できません。"_sj,
                "削除"_sj);
  }
  if (isLast) return Warn("レイヤ数が0になるため削除できません。"_sj, "削除"_sj);
  if (isUsed && !MayDeleteElements()) return;
  const LayerItem successor = Successor(Page(), *item);
  for (LayerPage* const page : pages) {
    for (const int number : layers) {
      // Hides the elements of the layer at once. The layer itself is taken from the list only, so
      // cancelling can bring it back with the saved tables.
      TableOf(*page).display.Set(number, false);
      TableOf(*page).detect.Set(number, false);
      RemoveLayer(*page, number);
    }
  }
  window_.Refresh();
  tree_.Choose(successor);
  RepaintWindows();
}

// ---- patterns ----

void LayerWindow::TakePattern() {
  // A pattern goes to the page with the input layer, which need not be the one that is shown; row_
  // is moved to it at the end.
  LayerPage& page = InputPage();
  // Starts as the page's present layers, because these are what the pattern window saves.
  LayerPattern layers = page.groups;
  if (!ChooseLayerPattern(layers)) return;
  for (LayerGroup& group : layers) {
    for (LayerEntry& layer : group.layers) {
      const LayerEntry* const before = FindLayer(before_, page.id, layer.number).layer;
      // Use belongs to the drawing and not to the pattern, so it comes from the layers as they
      // were when the window opened. A number that did not exist then counts as unused.
      layer.isUsed = before != nullptr && before->isUsed;
    }
  }
  page.groups = std::move(layers);
  // The input layer may be missing from the pattern; then the first layer takes over.
  if (LayerIn(page, list_.layer) == nullptr && !page.groups.empty()) list_.layer = page.groups[0].layers[0].number;
  mayDeleteElements_ = false;  // others than were asked about
  row_ = static_cast<int>(&page - list_.pages.data());
}

// ---- the end ----

bool LayerWindow::Accepts() {
  if (window_.Focused() != kOk) return false;  // Enter belongs to the tree
  if (GetCadSystem().config.LAYDLG_INPLAYFG != 0) {
    if (LayerEntry* const input = LayerIn(InputPage(), list_.layer)) SetSight(*input, LayerSight::On);
  }
  // Compared with the start, not with the last step: a pattern can drop used layers without a
  // question, and this is where it is asked. Consent given in Delete still counts unless a pattern
  // was taken since. A refusal keeps the window open.
  for (const LayerPage& page : before_.pages) {
    for (const LayerGroup& group : page.groups) {
      for (const LayerEntry& layer : group.layers) {
        const bool isGone = FindLayer(list_, page.id, layer.number).layer == nullptr;
        if (isGone && layer.isUsed && !MayDeleteElements()) return false;
      }
    }
  }
  return true;
}

void LayerWindow::Run() {
  ClosingWatch closing;
  window_.window()->installEventFilter(&closing);
  // Filled here already, since Choose below can only find entries that exist.
  tree_.Show(list_, Page());
  const LayerPlace input = FindLayer(list_, Page().id, list_.layer);
  if (list_.page == Page().id && input.group != nullptr) {
    // Begins at the group of the input layer, not at the layer itself.
    tree_.Choose({LayerItem::Group, input.group->layers[0].number});
  }
  const bool isAccepted = window_.Run() == kOk;
  // Changes are judged by comparison with the start, so switching something and back again counts
  // as none.
  bool isChanged = isAccepted && list_ != before_;
  for (std::size_t i = 0; i < tables_.size(); ++i) {
    PX_LAYER_TABLE& table = TableOf(before_.pages[i]);
    if (!isAccepted && closing.isClosed) {
      // After the title bar's button the tables stay as they were switched, and only a difference
      // in their bytes marks the drawing as changed. Names, groups and the input layer are dropped
      // in that case.
      isChanged |= std::memcmp(&table, &tables_[i], sizeof table) != 0;
    } else {
      table = tables_[i];  // OK writes what is new, and undo knows deleted layers as they were
    }
  }
  if (isAccepted && isChanged) {
    // Has to follow the loop above, which would otherwise put the old tables over what is written
    // here.
    WriteLayers(list_, *drawing_);
    // Comes after WriteLayers, so that a layer added in this window exists in the drawing when it
    // becomes the current one.
    SetCurrentLayer(document_, list_.page, list_.layer);
    BreakUndoStep();
  }
  // After cancelling, the drawing is not marked as modified, but it still has to be repainted
  // because the tables were put back.
  isChanged ? ShowLayersChanged() : RepaintWindows();
}

}  // namespace

void SetUpLayers() {
  UpdateTempDraw(GetCurrentCadWnd(), 1);
  LayerWindow(*CadWndInfo(GetCurrentCadWnd())).Run();
}

void ShowLayersChanged() {
  // Marks the document as modified each time, so this is for changes that are really in the
  // drawing.
  MarkDocumentModified();
  ShowElementCount(GetCadWndElementCount());
  RepaintWindows();
  RefreshToolPanel();
}
