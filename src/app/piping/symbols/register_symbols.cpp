#include "app/piping/symbols/register_symbols.h"

#include "app/piping/symbols/symbol_pipe.h"
#include "lib/parts/half_width.h"
#include "lib/parts/part_windows.h"
#include "lib/piping/network.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/selection_panel.h"

namespace {

constexpr int kCentre = 1;  // the colour of the point by which pipes know it

void GoOnPlacing() { StartCommand(kPiping.placesSymbols); }

class SymbolRegistration final : public DrawCommand {
 public:
  explicit SymbolRegistration(bool isSeries) : DrawCommand("PSYMBL", {}, {}, PipingFile()), isSeries_(isSeries) {}

 private:
  std::vector<Parameter> Parameters() override { return {{"セクション"_sj, groupName_}}; }
  bool Choose() override;
  void MakePanel() override {}
  const char* Prompt() const override {
    return drawing_ ? "文字列を指示してください(ESC=取消)"_sj : "シンボルの原点を指示してください(ESC=取消)"_sj;
  }
  Awaited Awaits() const override {
    return drawing_ ? Awaited{.events = PEV_GETELEM, .kinds = PX_KIND_TEXT} : Awaited{};
  }
  bool FigureBegun() const override { return true; }
  void DropFigure() override { drawing_ = {}; }
  void StepBack() override;
  void OnPointEvent(DPOINT origin) override;
  void OnPick(PX_NODE* element, DPOINT at) override;

  PartGroup Group() const { return {PipingFolder(), kPipeSymbols, groupName_}; }
  PartDrawing Taken(const PartGroup& group, DPOINT origin, double scale) const;

  const bool isSeries_;
  std::string groupName_ = "DEFAULT";
  int selectionOptions_ = KO_SELECT_INSIDE;
  PartDrawing drawing_, small_;  // that wait for their name
};

bool SymbolRegistration::Choose() {
  drawing_ = {};
  if (isSeries_) return ChooseElements(kAllKinds, selectionOptions_) && chosen_;
  Warn("登録したいシンボルの形状を選択してください。"_sj, "シンボル登録"_sj);
  if (ChooseElements(kAllKinds, selectionOptions_) && chosen_) return true;
  if (!IsReplaced()) GoOnPlacing();
  return false;
}

// In a series ESC takes the middle of what was chosen.
void SymbolRegistration::StepBack() {
  if (!isSeries_) return GoOnPlacing();
  drawing_ ? StartAgain() : OnPointEvent(MiddleOf(chosen_));
}

PartDrawing SymbolRegistration::Taken(const PartGroup& group, DPOINT origin, double scale) const {
  constexpr int kSeriesColour = 3;
  PartDrawing drawing = PartDrawing::Taken(chosen_, origin, {}, scale);
  if (!drawing) return drawing;
  if (!drawing.MarkerAt(kCentre) && group.Get("TYPE") != "DEFAULT") drawing.Add({{}, kCentre, 0, 0});
  if (isSeries_) drawing.Paint(kSeriesColour);
  return drawing;
}

// Like the program's, it is twice as large in drawings of a small scale, where the usual factor makes it smaller again.
// Where it was drawn it comes as it was drawn.
void SymbolRegistration::OnPointEvent(DPOINT origin) {
  constexpr double kGrowth = 2;
  constexpr double kUsualFactor = 0.75;
  PartGroup group = Group();
  const double usual = IsSmallScale(DrawingScale()) ? 1 / (kGrowth * kUsualFactor) : 1;
  const PartDrawing drawing = Taken(group, origin, usual);
  const PartDrawing small = Taken(group, origin, usual * kGrowth);
  if (!drawing || !small) return;
  if (isSeries_) {
    drawing_ = drawing;
    small_ = small;
    return;
  }
  const MasterPart* const part = RegisterPart(group, drawing, {.hintLayer = kHintLayer});
  if (part != nullptr && group.SaveSmall(*part, small)) group.Set("コード"_sj, part->code);
  GoOnPlacing();
}

void SymbolRegistration::OnPick(PX_NODE* element, DPOINT /*at*/) {
  const PX_ELEMENT text = Read(element);
  const std::string name = text.characters != nullptr ? HalfWidth(text.characters) : "";
  PartGroup group = Group();
  const MasterPart* const part = group.Add(drawing_, name);
  if (part != nullptr && group.SaveSmall(*part, small_)) StartAgain();
}

}  // namespace

std::unique_ptr<CCmdBase> MakeSymbolRegistration(bool isSeries) {
  return std::make_unique<SymbolRegistration>(isSeries);
}
