// PStr: texts beside pipes, joints and manholes are written, moved and deleted.
#include "app/piping/notes/label_steps.h"
#include "lib/shared/draw_command.h"

namespace {

// These numbers share one panel with those of LabelSteps::Part, so they must keep clear of 2, 3, 5
// to 8, 16, 50 and 60. The rows of kItems leave out 16 for the same reason.
enum Part { MODE = 1, CAPTION = 9 };

struct Item {
  int part;
  LabelItem item;
  int kind;  // of these one at least is written
};
enum { OF_MANHOLES, OF_FITTINGS };
constexpr Item kItems[] = {{11, kNumber, OF_MANHOLES},     {12, kManholeKind, OF_MANHOLES},
                           {13, kStandard, OF_MANHOLES},   {14, kDepth, OF_MANHOLES},
                           {15, kGround, OF_MANHOLES},     {17, kFittingName, OF_FITTINGS},
                           {18, kFittingKind, OF_FITTINGS}};

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, MODE, "作成･移動,削除"_sj, {0, 0, 16, 1}},
    {PanelPart::TEXT, CAPTION, "対象要素"_sj, {0, 1, 8, 1}},
    {PanelPart::CHECK, LabelSteps::LENGTH, "管長"_sj, {0, 2, 8, 1}},
    {PanelPart::CHECK, LabelSteps::KIND, "管種･径"_sj, {8, 2, 8, 1}},
    {PanelPart::CHECK, LabelSteps::LEVEL, "レベル"_sj, {0, 3, 8, 1}},
    {PanelPart::CHECK, 11, "No", {0, 4, 8, 1}},
    {PanelPart::CHECK, 12, "種別"_sj, {8, 4, 8, 1}},
    {PanelPart::CHECK, 13, "規格"_sj, {0, 5, 8, 1}},
    {PanelPart::CHECK, 14, "深さ"_sj, {8, 5, 8, 1}},
    {PanelPart::CHECK, 15, "GL", {0, 6, 8, 1}},
    {PanelPart::CHECK, 17, "継手名称"_sj, {0, 7, 8, 1}},
    {PanelPart::CHECK, 18, "継手種別"_sj, {8, 7, 8, 1}},
    {PanelPart::LIST, LabelSteps::LEADER, "引出なし,引出あり"_sj, {0, 8, 10, 1}},
    {PanelPart::LIST, LabelSteps::NOTATION, "表記①,表記②"_sj, {0, 9, 10, 1}},
    {PanelPart::CHECK, LabelSteps::GRADED, "勾配"_sj, {10, 9, 6, 1}},
    {PanelPart::PUSH, LabelSteps::CHOOSE_NOTE, "注記選択"_sj, {0, 10, 10, 1}},
    {PanelPart::CHECK, LabelSteps::NOTED, "注記"_sj, {10, 10, 6, 1}},
    {PanelPart::EDIT, LabelSteps::NOTE, "", {0, 11, 16, 1}, "TMOV_CHU", "注記の入力"_sj, kJapaneseText},
};
constexpr MenuRow kMenu[] = {{100, "移動"_sj, MODE, 0},
                             {101, "削除"_sj, MODE, 1},
                             kSeparator,
                             {102, "管長"_sj, LabelSteps::LENGTH},
                             {103, "管種･径"_sj, LabelSteps::KIND},
                             kSeparator,
                             {104, "注記"_sj, LabelSteps::NOTED},
                             {105, "注記選択"_sj, LabelSteps::CHOOSE_NOTE},
                             kSeparator};

// Gives a picked element its texts, or deletes them. While creating, a pick starts steps_, and
// from then on the prompt, the rubber band, the clicks and the steps back all go to steps_;
// IsBegun alone tells the two phases apart. Deleting needs no second step and is done within
// OnPick.
class CPStr final : public DrawCommand {
 public:
  CPStr() : DrawCommand("PSTR", kPanel, kMenu, PipingFile()) {}
  int RubberBandProc(DPOINT cursor) override {
    if (!steps_.IsBegun()) return 0;
    steps_.Show(cursor);
    return 1;
  }

 private:
  std::vector<Parameter> Parameters() override { return {{"処理種別"_sj, deletes_, MODE}}; }
  void SaveParameters() override {
    settings_.StoreItems();
    DrawCommand::SaveParameters();
  }
  void OnPanelMade() override { ShowParts(); }
  void ShowParts();
  void ShowState() override {
    // A note is chosen or typed for one element, so both parts stay disabled until steps_ has one.
    for (const int part : {LabelSteps::CHOOSE_NOTE, LabelSteps::NOTE}) Enable(part, steps_.IsBegun());
  }
  const char* Prompt() const override {
    return steps_.IsBegun() ? steps_.Prompt(true) : "部材を指示して下さい。(ESC=取消)"_sj;
  }
  Awaited Awaits() const override {
    if (steps_.IsBegun()) return {};
    // While deleting, a written text may be picked as well as the element it belongs to;
    // DeleteLabel gets whichever it was.
    return {PEV_GETELEM, PX_KIND_GROUP, IsPiping({.kinds = kLabelled | (deletes_ != 0 ? piping::kLabel : 0U)})};
  }
  bool FigureBegun() const override { return steps_.IsBegun(); }
  void DropFigure() override { steps_.Drop(); }
  void StepBack() override { steps_.StepBack(); }
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override { steps_.Take(point); }
  void OnPanelEvent(int part, int before) override;

  int deletes_ = 0;
  LabelSettings settings_ = LabelSettings::Stored();
  // Holds a reference to settings_, not a copy: what the panel changes there counts at once for
  // the label in hand. settings_ must therefore outlive it and is declared before it.
  LabelSteps steps_{settings_};
};

// Writes the whole panel anew from the settings. OnPanelEvent ends with it, so a tick that was
// refused goes back to what is really set.
void CPStr::ShowParts() {
  for (const auto& [part, value] : steps_.Values()) SetValue(part, value);
  for (const Item& item : kItems) SetValue(item.part, (settings_.items & item.item) != 0 ? 1 : 0);
  SetText(LabelSteps::NOTE, settings_.note.c_str());
}

void CPStr::OnPanelEvent(int part, int /*before*/) {
  const Item* const item = std::ranges::find(kItems, part, &Item::part);
  if (part == MODE) {
    DropFigure();
  } else if (item != std::end(kItems)) {
    int ofKind = 0;
    // The bits of all items of the same kind as the changed one, so manholes and fittings are
    // judged apart.
    for (const Item& one : kItems) ofKind |= one.kind == item->kind ? one.item : 0;
    const int items = GetValue(part) != 0 ? settings_.items | item->item : settings_.items & ~item->item;
    // A change that would leave its kind without any item is dropped. If kNumber is the only
    // manhole item set, clearing part 11 makes items & ofKind 0, and settings_.items stays as it
    // was, even with fitting items still set.
    if ((items & ofKind) != 0) settings_.items = items;
  } else if (part == LabelSteps::NOTE) {
    steps_.SetNote(GetText(part));
  } else {
    steps_.OnPart(part, GetValue(part));
  }
  ShowParts();
}

// Creating only begins here and holds the element until steps_ is through; deleting is complete
// with this one pick, in an edit of its own.
void CPStr::OnPick(PX_NODE* element, DPOINT /*at*/) {
  if (deletes_ == 0) {
    steps_.Begin(element);
    return Hold(element);
  }
  PipingEdit edit;
  DeleteLabel(edit, element);
  edit.Commit();
}

const Command<CPStr> kCommand("PStr");

}  // namespace
