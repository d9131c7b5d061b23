// PDanmen: draws what a frame holds as it is seen from one side.
#include "app/piping/views/section_view.h"
#include "lib/curves/boxes.h"
#include "lib/shared/draw_command.h"

namespace {

// SetSide and OnPanelEvent depend on this offset: RIGHT is 4, so ticking it gives form 5. The
// numbers are also those of the panel's parts.
enum Part { FRONT = 1, BACK, LEFT, RIGHT, SCALE = 6 };  // the first four: one less than the form

constexpr PanelPart kParts[] = {
    {PanelPart::CHECK, FRONT, "正面"_sj, {0, 0, 8, 1}},
    {PanelPart::CHECK, BACK, "背面"_sj, {8, 0, 8, 1}},
    {PanelPart::CHECK, LEFT, "左面"_sj, {0, 1, 8, 1}},
    {PanelPart::CHECK, RIGHT, "右面"_sj, {8, 1, 8, 1}},
    {PanelPart::TEXT, 5, "倍率"_sj, {0, 3, 6, 1}},
    {PanelPart::COMBO, SCALE, nullptr, {6, 3, 10, 1}, "PDANMEN_SCL", "倍率"_sj, kPositiveNumber},
};
// Limits for the typed scale and, in MakePanel, for the stored one.
constexpr double kLeast = 0.1, kMost = 10;

// Works in three clicks: two corners of a frame, then the place of the section. corner_ is set
// only between the first two, chosen_ from the second until the section is placed; these two
// decide the prompt, the rubber band and the meaning of a click.
class CPDanmen final : public DrawCommand {
 public:
  CPDanmen() : DrawCommand("PDANMEN", kParts, {}, PipingFile()) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {{"断面方向"_sj, form_}, {"縮尺"_sj, scale_, SCALE}, {"縮尺リスト"_sj, scales_}};
  }
  std::vector<std::string> Entries(int /*part*/) override { return {scales_}; }
  bool Takes(int /*part*/, double typed) const override { return typed >= kLeast && typed <= kMost; }
  void MakePanel() override;
  const char* Prompt() const override;
  bool FigureBegun() const override { return corner_ || chosen_; }
  bool WorksOnChosen() const override { return false; }
  void DropFigure() override;
  void OnUndo() override { DropFigure(); }
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  void TakeFrame(DPOINT opposite);
  void SetSide(int form);
  void Look();

  std::optional<DPOINT> corner_;
  SectionView seen_;  // of the chosen ones
  int form_ = piping::kFrontView;
  double scale_ = 1;
  std::string scales_ = "10,5,2,1,0.5,0.2,0.1";
};

// seen_ depends on the chosen elements and on form_, so this has to run after either changes. The
// scale isn't part of it and is applied when the section is shown or placed.
void CPDanmen::Look() { seen_ = SeenFromSide(Network(), chosen_.Elements(), form_, PipingSettings::Stored()); }

int CPDanmen::RubberBandProc(DPOINT cursor) {
  if (corner_) return ShowRubberFrame(*corner_, cursor);
  if (!chosen_) return 0;
  // Only the outline is shown, centred on the cursor: an extent of 200 by 100 at scale 0.5 reaches
  // 50 to each side and 25 up and down.
  const DRECT& extent = seen_.extent;
  const double wide = (extent.right - extent.left) * scale_ / 2, high = (extent.top - extent.bottom) * scale_ / 2;
  const DPOINT from{cursor.x - wide, cursor.y - high}, to{cursor.x + wide, cursor.y + high};
  std::vector<PX_ELEMENT> shown = MakeFrame(from, to);
  shown.push_back(MakeLine(from, to));
  shown.push_back(MakeLine({from.x, to.y}, {to.x, from.y}));
  return ShowRubberBand(shown);
}

const char* CPDanmen::Prompt() const {
  if (chosen_) return "断面の配置場所を指示してください(ESC=戻る)"_sj;
  return corner_ ? "断面作成範囲終点を指示してください｡(ESC=戻る)"_sj
                 : "断面作成範囲始点を指示してください｡(ESC=終了)"_sj;
}

void CPDanmen::DropFigure() {
  corner_.reset();
  if (chosen_) ForgetChosen();
}

void CPDanmen::TakeFrame(DPOINT opposite) {
  constexpr std::uint32_t kShown =
      piping::kPipe | piping::kRiser | piping::kPipeEnd | piping::kJoint | piping::kProvisionalJoint | piping::kSymbols;
  const DRECT frame = geometry::Around(*corner_, opposite);
  // Dropped before the search, so that an empty frame leaves the command waiting for a new first
  // corner.
  corner_.reset();
  const std::vector<PX_NODE*> found = SeenIn(frame, {.kinds = kShown});
  if (found.empty()) return;
  chosen_.reset(KoMARK_MAKE());
  for (PX_NODE* const element : found) KoSET_MARKINDEX(chosen_.get(), element);
  KoDSP_HILIGHT_MON(chosen_.get());
  Look();
  // The frame may hold elements of which nothing shows from this side; the choice and its
  // highlight are then given up.
  if (seen_.groups.empty()) DropFigure();
}

void CPDanmen::OnPointEvent(DPOINT point) {
  if (corner_) return TakeFrame(point);
  if (!chosen_) {
    corner_ = point;
    return;
  }
  PipingEdit edit;
  // The middle of the extent goes to the clicked point, which matches the frame drawn by
  // RubberBandProc. All groups go into one edit and are committed together.
  const DPOINT middle = geometry::MiddleOf(seen_.extent);
  for (ElementTree group : seen_.groups) {
    geometry::Place(group, geometry::Moving(middle, point, 0, scale_));
    edit.Add(std::move(group));
  }
  edit.Commit();
  DropFigure();
}

void CPDanmen::MakePanel() {
  // Stored parameters may lie outside the ranges, so they are corrected before the panel shows
  // them.
  if (form_ < piping::kFrontView || form_ > piping::kRightView) form_ = piping::kFrontView;
  scale_ = std::clamp(scale_, kLeast, kMost);
  ShowPanel();
  SetSide(form_);
}

void CPDanmen::SetSide(int form) {
  form_ = form;
  // Makes the four check boxes act as a single choice, and ticks the current one again if the user
  // clicks it off.
  for (const int part : {FRONT, BACK, LEFT, RIGHT}) SetValue(part, part + 1 == form_ ? 1 : 0);
}

void CPDanmen::OnPanelEvent(int part, int /*before*/) {
  // The scale needs nothing here, as it is read afresh at each use. A new side redraws what is
  // already chosen, so the user needn't frame it again.
  if (part > RIGHT) return;
  SetSide(part + 1);
  if (chosen_) Look();
}

const Command<CPDanmen> kCommand("PDanmen");

}  // namespace
