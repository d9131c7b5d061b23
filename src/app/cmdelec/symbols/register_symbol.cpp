// シンボル登録: what the user chooses in the drawing becomes a symbol of the group that he placed symbols from last. He
// is asked for its notes, for the points by which it is held, for those where wires end, and for its shape; 完了 ends
// each.
#include "app/cmdelec/symbols/register_symbol.h"

#include "app/cmdelec/masters.h"
#include "lib/curves/element_figure.h"
#include "lib/parts/half_width.h"
#include "lib/parts/part_windows.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/selection_panel.h"

namespace {

enum Part { WAY = 1, COUNT, COUNT_CAPTION, INSIDE, CROSSING, DONE };
enum Way { FREE, AUTOMATIC };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, WAY, "自由配置,自動配置"_sj, {0, 0, 16, 1}},
    {PanelPart::EDIT, COUNT, "", {0, 2, 10, 1}, nullptr, "自動配置点の数"_sj, kWholeNumber},
    {PanelPart::TEXT, COUNT_CAPTION, "点の数"_sj, {10, 2, 6, 1}},
    {PanelPart::CHECK, CROSSING, "枠上"_sj, {0, 3, 8, 1}},
    {PanelPart::CHECK, INSIDE, "枠内"_sj, {8, 3, 8, 1}},
    {PanelPart::PUSH, DONE, "完了"_sj, {8, 5, 8, 1}},
};

constexpr const char* kCaption = "シンボル登録"_sj;

void GoOnPlacing() {
  constexpr int kPlacing = 5600;
  StartCommand(kPlacing);
}

// Base points, or connections.
struct PointKind {
  const char* name;
  std::size_t most;
  int colour;           // by which the symbol knows them
  std::uint8_t marker;  // how they show: ＊ and ×
  const char* freely;
  const char* automatically;
};
constexpr PointKind kPoints[] = {
    {"基点"_sj, 4, 7, 1, "基点の位置を指定してください。（４個まで）(ESC=取消)"_sj,
     "自動で基点を配置する線分・円を指定してください。(ESC=取消)"_sj},
    {"接続点"_sj, 32, 1, 0, "接続点の位置を指定してください。（３２個まで）(ESC=取消)"_sj,
     "自動で接続点を配置する線分・円を指定してください。(ESC=取消)"_sj},
};

class SymbolRegistration final : public DrawCommand {
 public:
  SymbolRegistration() : DrawCommand(kCaption, kPanel, {}, ElectricalSettings()) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  enum Step { NOTES, BASES, CONNECTIONS, SHAPE };

  std::vector<Parameter> Parameters() override {
    return {{"配置モード"_sj, way_, WAY},
            {"基点_自動配置点の数"_sj, counts_[0]},
            {"接続点_自動配置点の数"_sj, counts_[1]},
            {nullptr, inside_, INSIDE},
            {nullptr, crossing_, CROSSING}};
  }
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return true; }
  bool LocksDrawing() const override { return step_ != NOTES || !notes_.empty(); }
  void DropFigure() override;
  void StepBack() override;
  void ChooseNotesAnew();
  void ShowState() override;
  void OnPointEvent(DPOINT point) override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPanelEvent(int part, int before) override;

  bool TakesPoints() const { return step_ == BASES || step_ == CONNECTIONS; }
  std::size_t Kind() const { return step_ == CONNECTIONS ? 1 : 0; }
  void Add(std::span<const DPOINT> points);
  void Finish();
  const MasterPart* Register(PartGroup& group);  // null: refused or given up

  int way_ = FREE;
  int counts_[2] = {4, 4};
  int inside_ = 1;
  int crossing_ = 1;

  Step step_ = NOTES;
  std::vector<PX_NODE*> notes_;
  std::vector<DPOINT> points_[2];
  std::optional<DPOINT> corner_;  // of a frame around the shape
};

const char* SymbolRegistration::Prompt() const {
  if (step_ == NOTES) return "傍記を選択してください。(ESC=取消)  なければ [完了] を押してください。"_sj;
  if (step_ == SHAPE) {
    return corner_ ? "枠の終点を指定してください。(ESC=戻る)"_sj : "登録したいシンボルの形状を選択してください。"_sj;
  }
  return way_ == FREE ? kPoints[Kind()].freely : kPoints[Kind()].automatically;
}

Awaited SymbolRegistration::Awaits() const {
  if (step_ == NOTES) return {.events = PEV_GETELEM, .kinds = PX_KIND_TEXT};
  if (step_ == SHAPE) return {.events = PEV_GETPOS_FREE};
  if (way_ == FREE) return {};
  return {.events = PEV_GETELEM | PEV_GRPFIND, .kinds = PX_KIND_LINE | PX_KIND_CIRCLE | PX_KIND_ARC};
}

void SymbolRegistration::ShowState() {
  Enable(WAY, TakesPoints());
  Enable(COUNT, TakesPoints() && way_ == AUTOMATIC);
  for (const int part : {INSIDE, CROSSING}) Enable(part, step_ == SHAPE);
  if (TakesPoints()) SetValue(COUNT, counts_[Kind()]);
}

void SymbolRegistration::DropFigure() {
  step_ = NOTES;
  notes_.clear();
  for (std::vector<DPOINT>& points : points_) points.clear();
  corner_.reset();
  ForgetChosen();
}

void SymbolRegistration::StepBack() {
  if (corner_) return corner_.reset();
  if (step_ == NOTES) return notes_.empty() ? GoOnPlacing() : ChooseNotesAnew();
  if (step_ == SHAPE && chosen_) return ForgetChosen();
  if (TakesPoints() && !points_[Kind()].empty()) return points_[Kind()].pop_back();
  step_ = static_cast<Step>(step_ - 1);
}

void SymbolRegistration::ChooseNotesAnew() {
  DropFigure();
  StartAgain();
}

// ---- what is given ----

void SymbolRegistration::OnPick(PX_NODE* element, DPOINT /*at*/) {
  if (step_ == NOTES) {
    if (std::ranges::find(notes_, element) == notes_.end()) notes_.push_back(element);
    Hold(element);
    return;
  }
  const geometry::ElementFigure figure(Read(element));
  const int count = counts_[Kind()];
  std::vector<DPOINT> points;
  for (int i = 0; i < count; ++i) {  // an open one has a point at each end
    const int gaps = figure.IsClosed() ? count : std::max(count - 1, 1);
    points.push_back(figure.At(static_cast<double>(i) / gaps));
  }
  Add(points);
}

// Two clicks on one place are one point.
void SymbolRegistration::Add(std::span<const DPOINT> points) {
  const PointKind& kind = kPoints[Kind()];
  std::vector<DPOINT> all = points_[Kind()];
  for (const DPOINT point : points) {
    const auto isThere = [&](DPOINT one) { return geometry::Distance(one, point) <= Tolerance(); };
    if (std::ranges::none_of(all, isThere)) all.push_back(point);
  }
  if (all.size() <= kind.most) return points_[Kind()].swap(all);
  Warn(platform::Format("%sは、%d 個以下で設定してください。"_sj, kind.name, static_cast<int>(kind.most)), kCaption);
}

void SymbolRegistration::OnPointEvent(DPOINT point) {
  if (step_ != SHAPE) {
    Add({&point, 1});
    return;
  }
  if (!corner_) {
    corner_ = point;
    return;
  }
  const DRECT frame{corner_->x, corner_->y, point.x, point.y};
  corner_.reset();
  if (!chosen_) chosen_.reset(KoMARK_MAKE());
  const PX_SEARCH search =
      SearchFor(kAllKinds | PX_KIND_IMAGE, (inside_ != 0 ? PX_INSIDE : 0U) | (crossing_ != 0 ? PX_CROSSING : 0U));
  for (PX_NODE* const element : FindWanted(&frame, search, {})) TakeInto(chosen_.get(), element, false);
  if (chosen_.Count() == 0) chosen_.reset();
}

int SymbolRegistration::RubberBandProc(DPOINT cursor) {
  for (std::size_t kind = 0; kind < std::size(points_); ++kind) {
    for (const DPOINT at : points_[kind]) {
      PX_ELEMENT point = MakePoint(at);
      point.point.marker = kPoints[kind].marker;
      AddRubberElement(point);
    }
  }
  if (corner_) return ShowRubberFrame(*corner_, cursor);
  KoRUB_DSPALL(0);
  return 1;
}

void SymbolRegistration::OnPanelEvent(int part, int /*before*/) {
  constexpr int kMost = 32;
  if (part == COUNT) counts_[Kind()] = std::clamp(GetValue(COUNT), 1, kMost);
  if ((part == INSIDE || part == CROSSING) && inside_ + crossing_ == 0)
    SetValue(part, part == INSIDE ? inside_ = 1 : crossing_ = 1);
  if (part != DONE) return;
  if (step_ != SHAPE) {
    step_ = static_cast<Step>(step_ + 1);
  } else if (chosen_) {
    Finish();
  } else {
    Warn("登録したいシンボルの形状を選択してください。"_sj, kCaption);
  }
}

// ---- the symbol ----

void SymbolRegistration::Finish() {
  PartGroup group(ElectricalMasters(), kSymbolGroups, ElectricalSettings().Get("SYMBOL", "セクション"_sj, "一般"_sj));
  if (const MasterPart* const symbol = Register(group)) {
    group.Set("コード"_sj, symbol->code);
    GoOnPlacing();
  }
}

const MasterPart* SymbolRegistration::Register(PartGroup& group) {
  PX_NODE* const first = *chosen_.begin();
  const PX_ELEMENT alone = Read(first);
  if (chosen_.Count() == 1 && alone.type == PX_TYPE_TEXT && notes_.empty() && alone.characters != nullptr) {
    return group.Add(HalfWidth(alone.characters));
  }
  Mark notes(notes_.empty() ? nullptr : KoMARK_MAKE());
  for (PX_NODE* const note : notes_) KoSET_MARKINDEX(notes.get(), note);
  const DPOINT origin = points_[0].empty() ? MiddleOf(chosen_) : points_[0][0];
  const PartDrawing drawing = PartDrawing::Taken(chosen_, origin, notes);
  if (!drawing) return nullptr;
  for (std::size_t kind = 0; kind < std::size(points_); ++kind) {
    for (const DPOINT at : points_[kind])
      drawing.Add({{at.x - origin.x, at.y - origin.y, 0}, kPoints[kind].colour, 0, 0});
  }
  return RegisterPart(group, drawing);
}

}  // namespace

std::unique_ptr<CCmdBase> MakeSymbolRegistration() { return std::make_unique<SymbolRegistration>(); }
