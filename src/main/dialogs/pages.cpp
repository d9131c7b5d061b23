// The pages of a drawing: their titles and sheets, where they lie and what of them is seen; new ones, and none any
// more.
#include <QLabel>

#include "lib/curves/angles.h"
#include "main/dialogs/dialogs.h"
#include "main/dialogs/layer_tree.h"
#include "main/dialogs/page_tree.h"
#include "main/files/files.h"
#include "main/server/pages.h"
#include "main/server/server.h"
#include "main/window/window.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

// The drawing itself counts too, since PagesOf puts it in the list as entry 0; that leaves room
// for 254 pages beside it.
constexpr std::size_t kMostPages = 255;
using geometry::kDegree;

// ---- between the drawing and the windows ----

PageEntry EntryOf(int page, const PX_DB& drawing) {
  PageEntry entry{.id = page,
                  .display = drawing.pages.display.Has(page),
                  .detect = drawing.pages.detect.Has(page),
                  .sheet = Sheet(*PXioGetDbInfoPtr(page, &drawing))};
  if (const PX_PAGE* const record = PXioGetPtPage(page, &drawing)) {
    const PX_TRANSFORM& transform = record->tail.transform;
    entry.parent = record->head.parent;
    // The second scale counts only with its flag set and above zero. Otherwise the first stands
    // for both, so that equal scales mean an even one, which is how Write derives the flag again.
    const bool hasScaleY = record->tail.hasScaleY != 0 && transform.scaleY > 0;
    // The record holds radians and the entry degrees: an angle of pi/2 becomes a slant of 90.
    entry.place = {transform.base.x, transform.base.y, transform.angle / kDegree, transform.scale,
                   hasScaleY ? transform.scaleY : transform.scale};
    entry.isGeodetic = record->head.geodetic == 1;
    if (record->head.titled != 0) entry.file = platform::FieldText(record->info.fileName);
  }
  return entry;
}

// The walk starts from 0 and ends when 0 comes back, so it can't yield the drawing itself, which
// is put in front by hand. AskForPage and EditPages count on finding it at pages[0].
std::vector<PageEntry> PagesOf(const PX_DB& drawing) {
  std::vector<PageEntry> pages{EntryOf(0, drawing)};
  for (int page = 0; (page = PXioGetNextPage(page, nullptr, &drawing)) != 0;) {
    pages.push_back(EntryOf(page, drawing));
  }
  return pages;
}

// What the user left alone stays exactly as it is.
void Write(const PageEntry& page, const PageEntry& before, PX_DB& drawing) {
  // Sight is set whether it changed or not; sheet and place are compared with the entry before.
  drawing.pages.display.Set(page.id, page.display);
  drawing.pages.detect.Set(page.id, page.detect);
  // The sheet of the drawing stands in its own header and not in a page record, so it goes through
  // ChangeSheet and ends an undo step, but only when it differs.
  if (page.id == 0) {
    if (page.sheet == before.sheet) return;
    const auto info = std::make_unique<PX_DBHEAD>(*drawing.info);
    page.sheet.WriteTo(*info);
    ChangeSheet(*info, &drawing);
    BreakUndoStep();
    return;
  }
  // Works on a copy that PXioChgPage then takes over. The page must be in the drawing already, as
  // its record is read here without a check.
  const auto record = std::make_unique<PX_PAGE>(*PXioGetPtPage(page.id, &drawing));
  if (page.sheet != before.sheet) page.sheet.WriteTo(record->info);
  if (page.place != before.place) {
    PX_TRANSFORM& transform = record->tail.transform;
    // An untouched slant keeps the stored angle, because the way to degrees and back could alter
    // its last digits.
    const double angle = page.place.slant == before.place.slant ? transform.angle : page.place.slant * kDegree;
    transform.scale = page.place.scale;
    transform.scaleY = page.place.scaleY;
    record->tail.hasScaleY = page.place.scaleY != page.place.scale;
    // Sine and cosine are stored beside the angle and have to change together with it.
    transform.angle = angle;
    transform.cosine = std::cos(angle);
    transform.sine = std::sin(angle);
    transform.base = {page.place.x, page.place.y, transform.base.z};
  }
  PXioChgPage(page.id, record.get(), &drawing);
}

// It has the layers of the drawing, or all of the one that it shows.
void Create(const PageEntry& page, PX_DB& drawing) {
  // When the page can't be added there is no record to fill, and nothing more is done.
  if (AddPage(page.id, 0, &drawing) == 0) return;
  const auto record = std::make_unique<PX_PAGE>(*PXioGetPtPage(page.id, &drawing));
  if (page.shown != nullptr) {
    record->head.titled = 1;
    // This takes the whole header of the shown drawing, its file name included, so the name of the
    // entry has to be copied in afterwards.
    record->info = *page.shown->info;
    platform::CopyText(record->info.fileName, page.file);
  } else {
    record->info.layers = drawing.info->layers;
    record->info.layerNames = drawing.info->layerNames;
  }
  PXioChgPage(page.id, record.get(), &drawing);
  // Write starts from a new copy of the record, so the changes above must be in the drawing by
  // now. Compared with an empty entry, only what differs from the defaults is written.
  Write(page, {}, drawing);
  if (page.shown != nullptr) ShowOnPage(page.id, page.shown.get(), &drawing);
}

// ---- what the windows share ----

constexpr int kScale = 402;

// The rows are bound to the place itself, which therefore has to outlive the window.
Row PlaceRows(PagePlace& place) {
  return Box("[ 配置情報 ]"_sj,
             {Number(804, "原点 X"_sj, place.x), Number(805, "原点 Y"_sj, place.y), Number(806, "傾き"_sj, place.slant),
              Combo(kScale, "倍率-X"_sj, place.scale, ScalesToChoose(), {.least = 1e-8}),
              Combo(1049, "倍率-Y"_sj, place.scaleY, ScalesToChoose(), {.least = 1e-8})});
}

// Works one way only: a new X scale is carried over to Y, while Y can then be set apart without
// touching X.
void FollowScale(Dialog& window, PagePlace& place) {
  window.On(kScale, [&place] { place.scaleY = place.scale; });
}

// The page must be in the list; the result of the search is used unchecked.
PageEntry& Find(std::vector<PageEntry>& pages, int page) { return *std::ranges::find(pages, page, &PageEntry::id); }

// A page with all that lie below it.
std::vector<PageEntry> BranchOf(int page, const std::vector<PageEntry>& pages) {
  std::vector<PageEntry> branch{*std::ranges::find(pages, page, &PageEntry::id)};
  // The list grows while it is walked, so each page found is searched for children in its turn:
  // with 2 below 1 and 3 below 2, page 1 gives 1, 2, 3. An index and a copied parent number are
  // used because growing may move the entries. The drawing is left out since its parent is 0 as
  // well, which would make it its own child.
  for (std::size_t i = 0; i < branch.size(); ++i) {
    std::ranges::copy_if(pages, std::back_inserter(branch),
                         [parent = branch[i].id](const PageEntry& one) { return one.id != 0 && one.parent == parent; });
  }
  return branch;
}

bool HasRoom(const std::vector<PageEntry>& pages) {
  if (pages.size() < kMostPages) return true;
  platform::Ask(0, "これ以上ページは追加できません。"_sj, "ページ追加"_sj, platform::Icon::Warning);
  return false;
}

// Gives the lowest number not in the list: with 0, 1 and 3 taken it is 2. The number of a page
// just deleted in the window can thus come back for a new one, which ManagePages allows for.
int FreeNumber(const std::vector<PageEntry>& pages) {
  int number = 1;
  while (std::ranges::find(pages, number, &PageEntry::id) != pages.end()) ++number;
  return number;
}

void AskForPage(std::vector<PageEntry>& pages) {
  if (!HasRoom(pages)) return;
  // A new page lies directly in the drawing and starts with the drawing's sheet, but without its
  // name.
  PageEntry page{.id = FreeNumber(pages), .sheet = pages[0].sheet, .isNew = true};
  page.sheet.name.clear();
  Dialog window("ページ追加"_sj, {Box("[ 図面情報 ]"_sj, SheetRows(page.sheet)), PlaceRows(page.place), OkCancel()});
  FollowPaper(window, page.sheet);
  FollowScale(window, page.place);
  if (window.Run() != 1) return;
  RememberTexts(page.sheet);
  pages.push_back(page);
}

// The plug-in lets it hang on the cursor. False: the user went on to something else.
bool PlaceByHand(int page, PagePlace& place) {
  constexpr int kPlacePage = 5960;
  using GetPageTran = int (*)(platform::WindowId, int page, double* angle, double* scale, DPOINT* origin);
  // The plug-in is given radians. The angle it started with is kept so that an unchanged one
  // leaves the slant in degrees exactly as it was.
  const double before = place.slant * kDegree;
  // Has to be noted before the call, which may change the X scale in place; an even scale is then
  // made even again below.
  const bool isUniform = place.scale == place.scaleY;
  double angle = before;
  DPOINT origin{place.x, place.y};
  int isPlaced = 0;
  CallPlugin(kPlacePage, "GetPageTran", [&](void* entry, const std::string&) {
    isPlaced = reinterpret_cast<GetPageTran>(entry)(GetMainFrameWnd(), page, &angle, &place.scale, &origin);
  });
  // The place is taken over even when the answer is false; EditPages then drops it along with its
  // other changes.
  place.x = origin.x;
  place.y = origin.y;
  if (angle != before) place.slant = angle / kDegree;
  if (isUniform) place.scaleY = place.scale;
  return isPlaced == 1;
}

void AskForReferences(std::vector<PageEntry>& pages) {
  if (!HasRoom(pages)) return;
  for (const std::string& file : ChooseReferences()) {
    // Asked again for each file, as several can be chosen at once and each one loaded takes up a
    // number.
    if (!HasRoom(pages)) return;
    const std::shared_ptr<PX_DB> shown = LoadDrawing(file);
    if (shown == nullptr) continue;
    pages.push_back(
        {.id = FreeNumber(pages), .sheet = Sheet(*shown->info), .file = file, .shown = shown, .isNew = true});
  }
}

bool ConfirmsDeletion() {
  return platform::Ask(0, "ページを削除します。\nよろしいですか？"_sj, "ページ削除"_sj, platform::Icon::Question,
                       platform::Buttons::OkCancel) == platform::Answer::Ok;
}

// A page that shows another drawing may hold changes of it.
platform::Answer AskToSave(const PageEntry& page, const PX_DB& drawing) {
  // The order matters: a page that is new has no record in the drawing yet, so it must be ruled
  // out before the record is read. Pages without changes answer No and go without a question.
  const bool isChanged = !page.isNew && !page.file.empty() && PXioGetPtPage(page.id, &drawing)->head.modified != 0;
  if (!isChanged) return platform::Answer::No;
  const std::string question = platform::Format("[%s]は変更されています。\n保存を行いますか？"_sj, page.file.c_str());
  return platform::Ask(0, question, "保存"_sj, platform::Icon::Question, platform::Buttons::YesNoCancel);
}

}  // namespace

void EditPages() {
  // Serves as the number of the button and as the result with which it ends the window.
  constexpr int kPlaceByHand = 13;
  const std::shared_ptr<PX_DB> drawing = CadWndInfo(GetCurrentCadWnd())->database;
  std::vector<PageEntry> pages = PagesOf(*drawing);
  const std::vector<PageEntry> before = pages;
  // It is a copy, so what is typed reaches the list only through keep. Choosing another page
  // assigns to this same object, which keeps the rows bound.
  PageEntry shown = pages[0];  // its rows are bound to this one
  const auto keep = [&] { Find(pages, shown.id) = shown; };
  PageTree tree;
  QLabel lamps[2];
  lamps[0].setPixmap(LayerSightIcon(LayerSight::On).pixmap(16));
  lamps[1].setPixmap(LayerSightIcon(LayerSight::ShownOnly).pixmap(16));

  // A page below another page can't be placed here, nor can the drawing itself.
  const If liesInDrawing = [&] { return shown.id != 0 && shown.parent == 0; };
  Dialog window(
      "ページ情報設定"_sj,
      {Beside({Box(nullptr, {Own(1131, tree,
                                 [&] {
                                   keep();
                                   tree.Show(pages);
                                 }),
                             Beside({Own(0, lamps[0]), Note("表示/検出(ﾏｳｽ左ﾎﾞﾀﾝで切替)"_sj)}),
                             Beside({Own(0, lamps[1]), Note("表示のみ(ﾏｳｽ右ﾎﾞﾀﾝで切替)"_sj)})}),
               Box(nullptr,
                   {Visible([&] { return !shown.file.empty(); },
                            Enabled([] { return false; }, Text(102, "外部参照"_sj, shown.file, 260))),
                    Box("[ 図面情報 ]"_sj, SheetRows(shown.sheet)), Enabled(liesInDrawing, PlaceRows(shown.place)),
                    Visible([&] { return shown.isGeodetic; }, Note("測地座標系"_sj)),
                    Enabled(liesInDrawing, Button(kPlaceByHand, "参照"_sj))})}),
       OkCancel()});
  FollowPaper(window, shown.sheet);
  FollowScale(window, shown.place);
  tree.onChoose = [&](int page) {
    // Must come before the next page is copied in, or the changes to the one being left would be
    // lost.
    keep();
    shown = Find(pages, page);
    window.Refresh();
  };
  tree.onSwitch = [&](int page, bool right) {
    // For the open page the copy is the one to change; a change in the list would be overwritten
    // by the next keep.
    PageEntry& entry = page == shown.id ? shown : Find(pages, page);
    SetSight(entry, Switched(SightOf(entry), right));
    window.Refresh();
  };
  window.On(kPlaceByHand, [&] { window.End(kPlaceByHand); });
  int answer = 0;
  // The window closes for placing by hand and then opens again with the new place and the other
  // changes still in it. If the user went on to something else, the whole edit is dropped.
  while ((answer = window.Run()) == kPlaceByHand) {
    if (!PlaceByHand(shown.id, shown.place)) return;
  }
  if (answer != 1) return;
  keep();
  if (pages == before) return;
  // This window neither adds, removes nor reorders pages, so the same index means the same page in
  // both lists.
  for (std::size_t i = 0; i < pages.size(); ++i) {
    if (pages[i].sheet != before[i].sheet) RememberTexts(pages[i].sheet);
    Write(pages[i], before[i], *drawing);
  }
  ShowInfoChanged();
}

void ManagePages() {
  const std::shared_ptr<PX_DB> drawing = CadWndInfo(GetCurrentCadWnd())->database;
  std::vector<PageEntry> pages = PagesOf(*drawing);
  const std::vector<PageEntry> before = pages;
  PageTree tree;
  std::vector<int> changed;  // pages that go, and what they show is saved before
  const auto erase = [&] {
    if (tree.Current() == 0 || !ConfirmsDeletion()) return;
    const std::vector<PageEntry> branch = BranchOf(tree.Current(), pages);
    // Gathered apart from the outer list, so that Cancel at a later page of the branch leaves
    // nothing marked and nothing removed.
    std::vector<int> toSave;
    for (const PageEntry& page : branch) {
      const platform::Answer answer = AskToSave(page, *drawing);
      if (answer == platform::Answer::Cancel) return;
      if (answer == platform::Answer::Yes) toSave.push_back(page.id);
    }
    std::ranges::copy(toSave, std::back_inserter(changed));
    std::erase_if(pages, [&](const PageEntry& page) { return std::ranges::find(branch, page) != branch.end(); });
  };
  Dialog window(
      "ページ管理（指定後 [OK] ｸﾘｯｸしてください。）"_sj,
      {Beside({Own(1146, tree, [&] { tree.Show(pages); }),
               Box(nullptr, {Button(13, "外部参照追加"_sj, [&] { AskForReferences(pages); }),
                             Button(14, "ページ追加"_sj, [&] { AskForPage(pages); }),
                             Enabled([&] { return tree.Current() != 0; }, Button(15, "ページ削除"_sj, erase))})}),
       OkCancel()});
  tree.onChoose = [&](int) { window.Refresh(); };
  if (window.Run() != 1 || pages == before) return;
  // What cannot be saved stays, and with it all pages.
  if (!std::ranges::all_of(changed, [&](int page) { return SaveReference(page, *drawing); })) return;
  // Deleting comes before creating because a new page may have taken the number of an old one.
  // Such a number is still in the list, but marked as new, and the old page under it has to go
  // first.
  for (const PageEntry& page : before) {
    const auto stays = std::ranges::find(pages, page.id, &PageEntry::id);
    if (stays == pages.end() || stays->isNew) DeletePage(page.id, drawing.get());
  }
  for (const PageEntry& page : pages) {
    if (page.isNew) Create(page, *drawing);
  }
  ShowElementCount(PXioGetElmNum(drawing.get()));
  ShowInfoChanged();
}
