// Pasymapd: how symbols look in isometric views and from their sides. What the user draws goes before the program's own
// shapes, and these come back when he deletes it.
#include "lib/parts/part_views.h"
#include "lib/parts/part_windows.h"
#include "lib/piping/profile.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/selection_panel.h"
#include "lib/shared/wording.h"

using namespace rows;

namespace {

// Names the master both in the existence check and when a PartGroup is opened, so the two have to
// stay the same.
constexpr const char* kSettings = "Pasymapd.ini";
constexpr QSize kPreview(120, 90);

// One row for each side a symbol can be seen from. ShowList and ShowSides build their boxes and
// buttons from these rows, and DeleteAll walks them too.
struct Side {
  PartView view;
  const char* name;
  PartView opposite;
  const char* copies;  // null: it has no opposite
  // Numbers have to differ only within one window: 1010 is the preview of the right side here and
  // that of the back in the list.
  struct {
    int preview, registers, deletes, copy;
  } ids;       // in 断面形状登録
  int listed;  // its preview beside the list
};
// ShowSides places its boxes by index, 0 and 1 together, 2 and 3 together, 4 alone, so the order
// and the count of five are part of its layout. The plan's copy number of 0 is not used, as its
// null label leaves out both the button and the handler.
constexpr Side kSides[] = {
    {PartView::BACK, "背面"_sj, PartView::FRONT, "正面複写"_sj, {1005, 1004, 1007, 1008}, 1010},
    {PartView::FRONT, "正面"_sj, PartView::BACK, "背面複写"_sj, {1006, 1021, 1022, 1023}, 1011},
    {PartView::LEFT, "左面"_sj, PartView::RIGHT, "右面複写"_sj, {1009, 1027, 1028, 1029}, 1012},
    {PartView::RIGHT, "右面"_sj, PartView::LEFT, "左面複写"_sj, {1010, 1024, 1025, 1026}, 1013},
    {PartView::PLAN, "平面"_sj, PartView::PLAN, nullptr, {1011, 1030, 1032, 0}, 1015},
};

// Takes a function, not a finished drawing, so that the picture is looked up when it is painted
// and can follow another symbol or a deletion. An empty drawing paints nothing.
Row PreviewOf(int id, std::function<PartDrawing()> drawing) {
  return Preview(id, kPreview, [drawing = std::move(drawing)](PX_DB& picture) {
    if (const PartDrawing shape = drawing()) shape.Show(picture, {.hintLayer = kHintLayer});
  });
}

// The command runs wholly inside Choose, which alternates between windows and selection in the
// drawing. The windows only note in target_ what is wanted and close; Register then does the
// selecting with no window of the command open. group_ and place_ carry the current symbol from
// one round to the next.
class CPasymapd final : public DrawCommand {
 public:
  CPasymapd() : DrawCommand("PASYMAPD", {}, {}, PipingFile()) {}

 private:
  // LIST goes back to the windows, AGAIN repeats the selection for the same target, END leaves the
  // command.
  enum class Next { LIST, AGAIN, END };

  bool Choose() override;  // does it all
  const char* Prompt() const override { return ""; }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}

  bool ShowList();   // false: closed; else the shape of target_ is to be registered
  bool ShowSides();  // true: likewise
  Next Register();

  // Null if place_ lies outside the group's list, as with an empty group. The pointer leads into
  // that list, so it doesn't outlive a change of group_.
  const MasterPart* Part() const;
  // Made anew at each call, so it follows the folder of whatever group is open now.
  PartViews Views() const { return PartViews(PipingFolder().Below(group_->Get("DIR"))); }
  PartDrawing Seen(PartView view) const;
  bool AgreesTo(const char* caption, const char* question, const char* ok, const PartDrawing& shape) const;
  void DeleteAll() const;
  void DeleteSide(const Side& side) const;
  void CopySide(const Side& side) const;

  std::optional<PartGroup> group_;
  int place_ = 0;                          // of the symbol in its group
  PartView target_ = PartView::ISOMETRIC;  // what is registered; after a side its window opens again
  int selectionOptions_ = KO_SELECT_INSIDE;
};

const MasterPart* CPasymapd::Part() const {
  const auto& parts = group_->Parts();
  return place_ >= 0 && place_ < std::ssize(parts) ? &parts[static_cast<std::size_t>(place_)] : nullptr;
}

// From above a symbol without a shape for double lines looks as it does in single line.
PartDrawing CPasymapd::Seen(PartView view) const {
  // Part() is used without a test for null: ShowList tests it before the call, and ShowSides is
  // opened only when there is a symbol.
  const PartDrawing shape = Views().Open(Part()->code, view);
  return shape || view != PartView::PLAN ? shape : group_->Open(*Part());
}

// Returns false on each path, since nothing is left to do once the windows are closed. group_ has
// to be filled before ShowList, because everything after it reads the group.
bool CPasymapd::Choose() {
  constexpr const char* kCaption = "シンボル登録"_sj;
  const platform::DataFolder folder = PipingFolder();
  std::error_code error;
  // With the error code the test doesn't throw; a folder that can't be read counts as a missing
  // file.
  if (!std::filesystem::exists(folder.Find(kSettings), error)) {
    Warn("マスタファイルが見つかりません(code=1)"_sj, kCaption);
    return false;
  }
  group_.emplace(folder, kSettings, "上水水栓"_sj);
  if (!group_->HasMaster()) {
    Warn("マスタファイルが見つかりません(code=2)"_sj, kCaption);
    return false;
  }
  Next next = Next::LIST;
  while (next == Next::LIST && ShowList()) {
    // The inner loop skips the list when the user rejects the preview. What was chosen is
    // forgotten after each pass, also after a failed one, so that the next selection starts from
    // nothing.
    do {
      next = Register();
      ForgetChosen();
    } while (next == Next::AGAIN);
  }
  return false;
}

// Holds the shape only by reference in its preview, which is enough because the window runs and
// ends within this call. Any result other than 1 counts as a refusal.
bool CPasymapd::AgreesTo(const char* caption, const char* question, const char* ok, const PartDrawing& shape) const {
  Dialog window(caption, {Note(question), PreviewOf(1005, [&] { return shape; }), Note(Part()->name), OkCancel(ok)});
  return window.Run() == 1;
}

// ---- the windows ----

bool CPasymapd::ShowList() {
  // Shared with the chooser row 1006; its handler reads the newly picked group name from here.
  std::string name = group_->Name();
  bool registers = false;
  // Goes back to the symbol whose code the group has stored. An unknown code gives place 0, the
  // first symbol; in an empty group Part() is then null.
  const auto find = [&] {
    const std::string code = group_->Get("コード"_sj);
    const auto part = std::ranges::find(group_->Parts(), code, &MasterPart::code);
    place_ = part != group_->Parts().end() ? static_cast<int>(part - group_->Parts().begin()) : 0;
  };
  // The counterpart of find: stores the code, not the place, so the symbol is found again even if
  // the list has another order.
  const auto keep = [&] {
    if (Part() != nullptr) group_->Set("コード"_sj, Part()->code);
  };
  const auto thumbnails = [&] {  // those with a shape for isometric views are marked
    // Relies on the thumbnails having the order of Parts(), as both are read with the same index.
    std::vector<Thumbnail> all = ThumbnailsOf(*group_, false, {.hintLayer = kHintLayer});
    const PartViews views = Views();
    for (std::size_t i = 0; i < all.size(); ++i) {
      if (views.Has(group_->Parts()[i].code, PartView::ISOMETRIC)) all[i].name = "●"_sj + all[i].name;
    }
    return all;
  };
  // A symbol without an isometric shape, or no symbol at all, shows the shape stored as "dummy"
  // instead of an empty box.
  const auto isometric = [&] {
    PartDrawing shape = Part() != nullptr ? Views().Open(Part()->code, PartView::ISOMETRIC) : PartDrawing();
    return shape ? shape : Views().Open("dummy", PartView::ISOMETRIC);
  };
  std::vector<Row> sides;
  // The previews may refer to `side` after the loop has ended, because it stands for an element of
  // the static table.
  for (const Side& side : kSides) {
    sides.push_back(
        Box(side.name, {PreviewOf(side.listed, [&] { return Part() != nullptr ? Seen(side.view) : PartDrawing(); })}));
  }
  // Has to come before the window is built, since the gallery is given place_.
  find();
  Dialog window("アイソメ登録"_sj,
                {Beside({Gallery(1005, place_, thumbnails),
                         Box(nullptr, {rows::Choose(1006, "設備"_sj, name, PartGroup::Names(PipingFolder(), kSettings)),
                                       Box("アイソメシンボル"_sj, {PreviewOf(1008, isometric)}),
                                       Beside({Button(1004, "登録"_sj), Button(1007, "削除"_sj)})})}),
                 Box("断面形状"_sj, {Beside(std::move(sides)), Button(1009, "編集"_sj)}), Button(2, "OK")});
  // The result of Run isn't looked at; this flag tells a request to register from a plain closing.
  const auto registerShape = [&] {
    registers = true;
    window.End(1);
  };
  const auto edit = [&] {
    if (Part() == nullptr) return;
    // A request from the side window has to close this one as well, so that Register can let the
    // user select in the drawing.
    if (ShowSides()) return registerShape();
    window.Refresh();
  };
  window.On(1006, [&] {
    // The order matters: the code is stored while the old group is still open, then the group is
    // replaced, and only then is the place looked up in the new one.
    keep();
    group_.emplace(PipingFolder(), kSettings, name);
    find();
    window.Refresh();
  });
  window.On(1004, [&] {
    if (Part() == nullptr) return;
    // Set before closing, as Register stores under target_. In the side window the pressed button
    // sets it instead.
    target_ = PartView::ISOMETRIC;
    registerShape();
  });
  window.On(1007, [&] {
    if (Part() != nullptr) DeleteAll();
    window.Refresh();
  });
  window.On(1009, edit);
  KoDSP_MSG(Worded("平面シンボルを選択し、登録ボタンか、削除ボタンを押して下さい｡(ESC=終了)"_sj));
  // After a side was registered target_ still names it, so the side window opens first. The
  // exchange resets target_, so closing that window leads on to the list; pressing a register
  // button there sets it again and returns without showing the list.
  if (std::exchange(target_, PartView::ISOMETRIC) != PartView::ISOMETRIC && ShowSides()) return true;
  window.Run();
  // Done on closing and on registering alike, so find picks the same symbol when the list comes
  // back.
  keep();
  return registers;
}

// Needs a current symbol, as the title note and the previews read Part() unguarded. Returns true
// with target_ set to the side whose button was pressed; deleting and copying are done at once and
// leave the window open.
bool CPasymapd::ShowSides() {
  bool registers = false;
  std::vector<Row> boxes;
  for (const Side& side : kSides) {
    std::vector<Row> buttons{Button(side.ids.registers, "登録"_sj), Button(side.ids.deletes, "削除"_sj)};
    if (side.copies != nullptr) buttons.push_back(Button(side.ids.copy, side.copies));
    boxes.push_back(
        Box(side.name, {PreviewOf(side.ids.preview, [&] { return Seen(side.view); }), Beside(std::move(buttons))}));
  }
  Dialog window("断面形状登録"_sj, {Note(Part()->name), Beside({boxes[0], boxes[1]}), Beside({boxes[2], boxes[3]}),
                                    boxes[4], Button(1, "OK")});
  for (const Side& side : kSides) {
    window.On(side.ids.registers, [&] {
      target_ = side.view;
      registers = true;
      window.End(1);
    });
    window.On(side.ids.deletes, [&] {
      DeleteSide(side);
      window.Refresh();
    });
    if (side.copies == nullptr) continue;
    window.On(side.ids.copy, [&] {
      CopySide(side);
      window.Refresh();
    });
  }
  window.Run();
  return registers;
}

// ---- what they do ----

constexpr const char* kNotSaved =
    "マスタの保存に失敗しました。\nディスクがいっぱいか、書き込みできない状態になっています。"_sj;
constexpr const char* kDeletes =
    "以下のシンボルを削除します。よろしいですか？\n             (※ 一度削除すると、元には戻せません。)"_sj;

// One question, showing only the isometric shape, covers that shape and all five sides. Without an
// isometric shape of the user's own it stops early and leaves the sides alone; those are then
// deleted singly through DeleteSide.
void CPasymapd::DeleteAll() const {
  const PartViews views = Views();
  const std::string& code = Part()->code;
  if (!views.HasOwn(code, PartView::ISOMETRIC)) {
    return Warn("削除するアイソメシンボルがありません。"_sj, "エラー"_sj);
  }
  KoDSP_MSG("このアイソメシンボルを削除してよろしいですか?(ESC=戻る)"_sj);
  if (!AgreesTo("削除の確認"_sj, kDeletes, "削除"_sj, views.Open(code, PartView::ISOMETRIC))) return;
  views.Delete(code, PartView::ISOMETRIC);
  for (const Side& side : kSides) views.Delete(code, side.view);
}

void CPasymapd::DeleteSide(const Side& side) const {
  const PartViews views = Views();
  if (!views.HasOwn(Part()->code, side.view)) return Warn("削除する形状ファイルがありません。"_sj);
  if (AgreesTo("削除の確認"_sj, kDeletes, "削除"_sj, views.Open(Part()->code, side.view))) {
    views.Delete(Part()->code, side.view);
  }
}

void CPasymapd::CopySide(const Side& side) const {
  const PartDrawing source = Views().Open(Part()->code, side.opposite);
  if (!source) return Warn("複写元の形状ファイルがありません。"_sj);
  // The axis through these two points is the y axis, so left and right change places: a point at
  // (30, 10) comes to (-30, 10).
  const geometry::Placement mirror = geometry::Mirroring({0, 0, 0}, {0, -100, 0});
  const PartDrawing copy =
      PartDrawing::Of(source.Placed(mirror, {.layer = -1, .colour = -1, .lineType = -1, .lineWidth = -1}));
  // The markers are read apart from the lines, so they have to be mirrored with the same placement
  // and added, or the copy would lack them.
  for (PartMarker marker : source.Markers()) {
    marker.at = mirror(marker.at);
    copy.Add(marker);
  }
  // Asked whether or not this side already has a shape; agreeing replaces it.
  if (!AgreesTo("複写の確認"_sj,
                "以下のシンボルを複写します。よろしいですか？\n             (※ 一度複写すると、元には戻せません。)"_sj,
                "複写"_sj, copy)) {
    return;
  }
  if (!Views().Set(Part()->code, side.view, copy)) Warn(kNotSaved, "登録"_sj);
}

// Takes one shape from the drawing and stores it under target_. The user can turn back at the
// selection, at the preview and at the question about overwriting; nothing is written before the
// last of them.
CPasymapd::Next CPasymapd::Register() {
  constexpr int kOriginColour = 1;
  Warn("登録したいシンボルの形状を選択してください。"_sj, "シンボル登録"_sj);
  KoDSP_MSG(Worded("登録するアイソメシンボルを選択して下さい｡(ESC=戻る)"_sj));
  // A failed or empty selection leads back to the list, unless IsReplaced() reports true, which
  // ends the command.
  if (!ChooseElements(kAllKinds, selectionOptions_) || !chosen_) {
    return IsReplaced() ? Next::END : Next::LIST;
  }
  // Exactly one point of colour 1 must be among the chosen elements; it becomes the origin of the
  // stored shape. Points of other colours don't count, so two points of colours 1 and 3 are
  // accepted.
  std::vector<DPOINT> origins;
  for (PX_NODE* const element : chosen_) {
    const PX_ELEMENT point = Read(element);
    if (point.type == PX_TYPE_POINT && point.colour == kOriginColour) origins.push_back(point.point.position);
  }
  if (origins.size() != 1) {
    Warn(origins.empty() ? "配置点がありません。"_sj : "配置点が多すぎます。"_sj);
    return Next::LIST;
  }
  const PartDrawing shape = PartDrawing::Taken(chosen_, origins[0]);
  KoDSP_MSG("この形状でよろしいですか?(ESC=戻る)"_sj);
  Dialog window("新規登録"_sj, {PreviewOf(1005, [&] { return shape; }), OkCancel()});
  if (window.Run() != 1) return Next::AGAIN;
  const std::string& code = Part()->code;
  const bool replaces = Views().Has(code, target_);
  if (replaces &&
      !Confirms(
          "同じ名前のシンボルが存在します。\n上書きしてよろしいですか？\n注；上書きしたシンボルは元に戻せません。"_sj,
          "上書の確認"_sj)) {
    // Refusing to overwrite goes back to the list, not to a new selection as rejecting the preview
    // does.
    return Next::LIST;
  }
  if (!Views().Set(code, target_, shape)) Warn(kNotSaved, "登録"_sj);
  return Next::LIST;
}

const Command<CPasymapd> kCommand("Pasymapd");

}  // namespace
