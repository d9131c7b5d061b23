// ラスター編集 and 切取削除: what lies in regions is deleted, moved or copied, also into another drawing: the pixels of
// scanned sheets, the elements, or both. The commands differ only in what they work on at first.
#include "app/cmdbase/raster/region_work.h"
#include "lib/shared/long_work.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/placing.h"
#include "lib/shared/region_input.h"

using namespace geometry;

namespace {

// These numbers tie together the panel, the menu, the parameters and OnPanelEvent. ELEMENTS is 3
// and PIXELS 4; 5 is left out because the caption beside the scale has it.
enum Part { OPERATION = 1, KIND, ELEMENTS, PIXELS, SCALE = 6, ANGLE_FIXED, ANGLE, FINISHED = 20, POINTS_FINISHED };
// No part of the panel has this number. The menu row sends it as if it were one, and OnPanelEvent
// passes it on as an undo message.
constexpr int kUndo = 130;

constexpr const char* kScales = "0.5,1.0,2.0,3.0,4.0,5.0";
constexpr const char* kAngles = "0,90,180,270";
constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, OPERATION, "削除,移動,複写"_sj, {0, 0, 16, 1}},
    {PanelPart::RADIO, KIND, "矩形,ﾄﾚｰｽ,点指示"_sj, {0, 2, 16, 1}},
    {PanelPart::CHECK, ELEMENTS, "ベクトル"_sj, {8, 5, 8, 1}},
    {PanelPart::CHECK, PIXELS, "ラスター"_sj, {0, 5, 8, 1}},
    {PanelPart::TEXT, 5, "倍率"_sj, {10, 7, 6, 1}},
    {PanelPart::COMBO, SCALE, kScales, {0, 7, 10, 1}, "RASEDIT_SCL", "倍率の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, ANGLE_FIXED, "角度"_sj, {10, 8, 6, 1}},
    {PanelPart::COMBO, ANGLE, kAngles, {0, 8, 10, 1}, "RASEDIT_ANG", "角度の入力"_sj, kAngleNumber},
    {PanelPart::PUSH, FINISHED, "領域完了"_sj, {8, 3, 8, 1}},
    {PanelPart::PUSH, POINTS_FINISHED, "点完了"_sj, {0, 3, 8, 1}},
};

// The order is that of the choices in the OPERATION radio and of kNext in ShowState, both of which
// are used by index.
enum Operation { kDelete, kMove, kCopy };

constexpr MenuRow kMenu[] = {
    {101, "削除"_sj, OPERATION, kDelete},
    {102, "移動"_sj, OPERATION, kMove},
    {103, "複写"_sj, OPERATION, kCopy},
    kSeparator,
    {104, "矩形"_sj, KIND, 0},
    {105, "トレース"_sj, KIND, 1},
    {106, "点指示"_sj, KIND, 2},
    kSeparator,
    {120, "領域完了"_sj, FINISHED},
    {121, "点完了"_sj, POINTS_FINISHED},
    kSeparator,
    {107, "ベクトル"_sj, ELEMENTS},
    {108, "ラスター"_sj, PIXELS},
    kSeparator,
    {kUndo, "ﾗｽﾀｰやり直し"_sj, kUndo},
    kSeparator,
};

// What follows them tells whether there are regions already.
constexpr RegionMode::Prompts kCorners = {{"始点の位置を指定してください。(ESC=取消"_sj},
                                          {"終点の位置を指定してください。(ESC=始点"_sj}};
constexpr RegionMode::Prompts kChained = {{"対象となる要素を指定してください。(ESC=取消"_sj}};
constexpr RegionMode::Prompts kCornerPoints = {{"始点の位置を指定してください。(ESC=取消"_sj},
                                               {"通過点の位置を指定してください。(ESC=始点"_sj},
                                               {"通過点の位置を指定してください。(ESC=通過点"_sj}};

constexpr int kPolygonMode = 2;
constexpr RegionMode kModes[] = {
    {0, 0, RegionWay::kRectangle, kCorners},
    {0, 1, RegionWay::kChain, kChained},
    {0, kPolygonMode, RegionWay::kPoints, kCornerPoints},
};

// Read when the command is made: it picks the command's name and which of the two boxes is on at
// first.
bool IsForPixels() { return CmdArgText().starts_with('1'); }

// The input runs through fixed stages: regions, isComplete_, base_, then direction_ unless the
// angle is fixed, then place_.point, then the angle. ShowState, StepBack, OnPointEvent and
// RubberBandProc each work out the stage from these members, so a new stage has to be added to all
// four.
class CRasterEdit final : public RegionInput {
 public:
  CRasterEdit() : RegionInput(IsForPixels() ? "rastedit" : "cutedit", kPanel, kMenu, kModes, false) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {{nullptr, "SCALE", scale_}, {"ANGMODE", "ANGLE", place_.angle}, {"SYORI", operation_, OPERATION},
            {"MODE", mode_, KIND},      {"RAS", takesPixels_, PIXELS},      {"VEC", takesElements_, ELEMENTS}};
  }
  void MakePanel() override { ShowPanel("TES PBOX"); }
  void ShowState() override;
  const char* Prompt() const override { return prompt_.c_str(); }
  Awaited Awaits() const override { return isComplete_ ? Awaited{} : RegionInput::Awaits(); }
  bool LocksDrawing() const override { return FigureBegun() && !AwaitsTarget(); }  // which may be another one
  void OnAreasChanged() override;
  void StepBack() override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  void Complete();
  // Asked for only while no angle is fixed: the user first shows a direction at the base, and the
  // angle shown at the target is measured from it.
  bool AwaitsDirection() const { return base_ && !place_.point && place_.angle.on == 0 && !direction_; }
  bool AwaitsTarget() const { return base_ && !place_.point && !AwaitsDirection(); }
  Placement WayTo(DPOINT cursor) const;
  void Run(const std::optional<Placement>& way);

  int operation_ = kDelete;
  int takesPixels_ = IsForPixels();
  int takesElements_ = !IsForPixels();
  FixedValue scale_{.check = 0, .edit = SCALE, .most = 9999.999999, .typed = 1, .value = 1};

  std::string prompt_;
  bool isComplete_ = false;  // the regions are
  // Kept when the regions are complete, because the target may be shown in another window, which
  // is then the active one.
  platform::WindowId source_ = 0;
  std::optional<DPOINT> base_;
  std::optional<double> direction_;  // from which the angle counts that is shown
  Placing place_{{.check = ANGLE_FIXED, .edit = ANGLE, .angle = true, .any = true}};
};

// ---- the regions ----

void CRasterEdit::ShowState() {
  constexpr const char* kPrompts[][2] = {
      {"移動元を指定してください。(ESC=領域指示)"_sj, "複写元を指定してください。(ESC=領域指示)"_sj},
      {"移動先を指定してください。(ESC=移動元指示)"_sj, "複写先を指定してください。(ESC=複写元指示)"_sj}};
  constexpr const char* kNext[] = {"：領域完了=削除)"_sj, "：領域完了=移動元指示)"_sj, "：領域完了=複写元指示)"_sj};
  if (!isComplete_) {
    prompt_ = RegionInput::Prompt();
    // Closes the bracket that the prompts of the modes leave open. Once there is a region, it also
    // names what finishing the regions leads to under the chosen operation.
    prompt_ += Areas().empty() ? ")" : kNext[operation_];
  } else if (AwaitsDirection()) {
    prompt_ = "基準とする角度を指定してください(ESC=元点指示)"_sj;
  } else {
    // The first index tells whether the base is known, the second whether it is a copy: moving
    // with a base reads kPrompts[1][0], which asks for the target.
    prompt_ =
        place_.point ? "角度を指定して下さい(ESC=移動先指示)"_sj : kPrompts[base_.has_value()][operation_ == kCopy];
  }
}

// Base, direction and target were shown for the old regions, so none of them may outlive a change.
void CRasterEdit::OnAreasChanged() {
  isComplete_ = false;
  base_.reset();
  direction_.reset();
  place_.point.reset();
}

// Undoes the latest stage first. Base and direction go together, so stepping back from the target
// asks for the base again and not for the direction.
void CRasterEdit::StepBack() {
  if (place_.point) {
    place_.point.reset();
  } else if (base_) {
    base_.reset();
    direction_.reset();
  } else if (IsOutlineBegun()) {
    RegionInput::StepBack();
  } else {
    DropAreas();
  }
}

void CRasterEdit::Complete() {
  if (Areas().empty()) return;
  isComplete_ = true;
  source_ = KoGetActiveCadWnd();
  if (operation_ != kDelete) return;
  // Deleting needs no placement, so it runs at once with an empty way. Any answer but yes drops
  // the regions.
  KoYN("領域を削除します。よろしいですか？"_sj, 0, 0) == 1 ? Run({}) : DropAreas();
}

void CRasterEdit::OnPanelEvent(int part, int before) {
  switch (part) {
    // The stages after the regions depend on the operation, so a change there starts over. Before
    // that the regions stay.
    case OPERATION:
      if (isComplete_) DropAreas();
      return;
    case KIND:
      if (isComplete_) return;
      DropOutline();
      Show();
      return;
    case ELEMENTS:
    case PIXELS:  // one of them stays on
      // When the user switches off the second of the two, both are 0 here; the one just clicked is
      // set back to 1, in the member and on the panel.
      if (takesElements_ != 0 || takesPixels_ != 0) return;
      (part == ELEMENTS ? takesElements_ : takesPixels_) = 1;
      SetValue(part, 1);
      return;
    case ANGLE_FIXED:
    case ANGLE:
      // The target is set and only the angle was awaited, so fixing or typing one completes the
      // input.
      if (place_.point && place_.angle.on != 0) Run(WayTo(*place_.point));
      return;
    case FINISHED:
    case POINTS_FINISHED:
      if (isComplete_) return;
      // A polygon must be closed before it counts as a region. If it is still begun afterwards, it
      // could not be closed, and the regions are not completed without it. POINTS_FINISHED only
      // closes it, so that more regions can follow.
      if (mode_ == kPolygonMode && IsOutlineBegun()) ClosePolygon();
      if (part == FINISHED && !(mode_ == kPolygonMode && IsOutlineBegun())) Complete();
      return;
    case kUndo: platform::Post(OwnerWindow(), {KOMSG_UNDO}); return;
    default: RegionInput::OnPanelEvent(part, before);
  }
}

// ---- placing what they hold ----

Placement CRasterEdit::WayTo(DPOINT cursor) const {
  // OnPointEvent sets the target without running only when the angle is free and direction_ is
  // known, so direction_ has a value here. With a direction of 30 degrees and the cursor at 75,
  // the contents turn by 45.
  const bool isShown = place_.point && place_.angle.on == 0;
  const double angle = NormalizeAngle(place_.AngleFor(cursor) - (isShown ? *direction_ : 0));
  return Moving(*base_, place_.PointFor(cursor), angle, scale_.value);
}

// A point answers whichever question is open. With a fixed angle two points suffice after the
// regions, base and target; without one it takes four: base, direction, target and angle.
void CRasterEdit::OnPointEvent(DPOINT point) {
  if (!isComplete_) {
    RegionInput::OnPointEvent(point);
  } else if (!base_) {
    base_ = point;
  } else if (AwaitsDirection()) {
    direction_ = AngleTo(*base_, point);
  } else if (place_.point || place_.angle.on != 0) {
    Run(WayTo(point));
  } else {
    place_.point = point;
  }
}

int CRasterEdit::RubberBandProc(DPOINT cursor) {
  if (!isComplete_) return RegionInput::RubberBandProc(cursor);
  if (!base_) return 0;
  return AwaitsDirection() ? ShowRubberBand(MakeLine(*base_, cursor))
                           : ShowRubberBand(Placed(Outlines(), WayTo(cursor)));
}

// Without a way what lies in the regions goes.
void CRasterEdit::Run(const std::optional<Placement>& way) {
  // The LongWork ends with the try block, so it is gone before the message about memory appears.
  try {
    LongWork work("処理中です。しばらくお待ちください。"_sj);
    RegionWork{.border = Outlines(),
               .source = source_,
               .takesElements = takesElements_ != 0,
               .takesPixels = takesPixels_ != 0,
               .leavesThem = operation_ == kCopy,
               .way = way,
               .isStopped = [&] { return work.IsStopped(); }}
        .Run();
  } catch (const std::bad_alloc&) {
    Say("処理を行うために必要なメモリが足りません"_sj, "ERROR(1)", platform::Icon::Error);
  }
  // Also after a failure or a stop, so the next input begins with new regions.
  DropAreas();
}

// Nothing here tells the two apart but their captions; what they start with comes from the
// argument that IsForPixels reads.
const Command<CRasterEdit> kEdit("ラスター編集"_sj);
const Command<CRasterEdit> kCutOut("切取削除"_sj);

}  // namespace
