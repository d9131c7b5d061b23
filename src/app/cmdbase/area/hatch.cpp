// ハッチング: areas that the user gives are filled with lines or with a pattern, which run through a point.
#include "app/cmdbase/area/hatch_patterns.h"
#include "lib/shared/area_filling.h"
#include "lib/shared/message_boxes.h"
#include "lib/widgets/widgets.h"

namespace {

// The numbers matter: OnPanelEvent() takes SIZE1 to ANGLE2 as one range whose changes redraw the
// preview, and whatever is RECTANGLE or above as a choice of mode. A new part needs a number that
// puts it inside or outside these ranges on purpose.
enum Part {
  GROUPED = 4,
  CHOOSE_PATTERN = 6,
  PATTERN,
  SIZE1_CAPTION,
  SIZE1,
  SIZE2_CAPTION,
  SIZE2,
  ANGLE1_CAPTION,
  ANGLE1,
  ANGLE2_CAPTION,
  ANGLE2,
  FINISHED = 20,
  POINTS_FINISHED,
  RECTANGLE = 71,
  TRACE,
  POINTS,
  INSIDE,
};

constexpr PanelPart kPanel[] = {
    {PanelPart::CHECK, RECTANGLE, "矩形"_sj, {0, 0, 8, 1}},
    {PanelPart::CHECK, TRACE, "ﾄﾚｰｽ"_sj, {8, 0, 8, 1}},
    {PanelPart::CHECK, POINTS, "点指示"_sj, {0, 1, 8, 1}},
    {PanelPart::CHECK, INSIDE, "中指定"_sj, {8, 1, 8, 1}},
    {PanelPart::PUSH, FINISHED, "領域完了"_sj, {8, 2, 8, 1}},
    {PanelPart::PUSH, POINTS_FINISHED, "点完了"_sj, {0, 2, 8, 1}},
    {PanelPart::RADIO, GROUPED, "単要素,グループ"_sj, {0, 4, 16, 1}},
    {PanelPart::EDIT, PATTERN, "", {0, 6, 12, 1}},
    {PanelPart::PUSH, CHOOSE_PATTERN, "種別"_sj, {12, 6, 4, 1}},
    {PanelPart::EDIT, SIZE1, "", {0, 7, 10, 1}, "HAT_SIZ", "サイズの入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, SIZE1_CAPTION, "横"_sj, {10, 7, 6, 1}},
    {PanelPart::EDIT, SIZE2, "", {0, 8, 10, 1}, "HAT_SIZ", "サイズの入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, SIZE2_CAPTION, "縦"_sj, {10, 8, 6, 1}},
    {PanelPart::EDIT, ANGLE1, "", {0, 9, 10, 1}, "HAT_ANG", "角度の入力"_sj, kAngleNumber},
    {PanelPart::TEXT, ANGLE1_CAPTION, "角度1"_sj, {10, 9, 6, 1}},
    {PanelPart::EDIT, ANGLE2, "", {0, 10, 10, 1}, "HAT_ANG", "角度の入力"_sj, kAngleNumber},
    {PanelPart::TEXT, ANGLE2_CAPTION, "角度2"_sj, {10, 10, 6, 1}},
};

constexpr MenuRow kMenu[] = {
    {101, "矩形"_sj, RECTANGLE},
    {102, "トレース"_sj, TRACE},
    {103, "点指示"_sj, POINTS},
    kSeparator,
    {104, "単要素"_sj, GROUPED, 0},
    {105, "グループ"_sj, GROUPED, 1},
    kSeparator,
    {120, "領域完了"_sj, FINISHED},
    {121, "点完了"_sj, POINTS_FINISHED},
    kSeparator,
};

constexpr RegionMode::Prompts kCorners = {
    {"始点の位置を指定してください。(ESC=取消)"_sj, "始点の位置を指定してください。(ESC=点指示：領域完了=位置指示)"_sj},
    {"終点の位置を指定してください。(ESC=始点)"_sj, "終点の位置を指定してください。(ESC=始点：領域完了=位置指示)"_sj}};
constexpr RegionMode::Prompts kCornerPoints = {
    {"始点の位置を指定してください。(ESC=取消)"_sj, "始点の位置を指定してください。(ESC=点指示：領域完了=位置指示)"_sj},
    {"通過点の位置を指定してください。(ESC=始点)"_sj,
     "通過点の位置を指定してください。(ESC=始点：領域完了=位置指示)"_sj},
    {"通過点の位置を指定してください。(ESC=通過点)"_sj,
     "通過点の位置を指定してください。(ESC=通過点：領域完了=位置指示)"_sj}};

// The second number is the value of mode_ for that way. Prompt() and OnPanelEvent() compare mode_
// with plain 0, 1 and 2, so these rows and those tests have to change together.
constexpr RegionMode kModes[] = {
    {RECTANGLE, 0, RegionWay::kRectangle, kCorners},
    {TRACE, 1, RegionWay::kTrace, kTraced},
    {POINTS, 2, RegionWay::kPoints, kCornerPoints},
    {INSIDE, 3, RegionWay::kAround, kPointInside},
};

class CDrawHatch final : public AreaFilling {
 public:
  CDrawHatch() : AreaFilling("Hatch", kPanel, kMenu, kModes, true) { mode_ = 1; }
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {{"MODE", mode_, InWords{"0:矩形 1:トレース 2:点指示 3:中指定"_sj, 0, 3}},
            {"TYPE", number_},
            {"GROUP", grouped_, GROUPED},
            {nullptr, "YOKO", size1_},
            {nullptr, "TATE", size2_},
            {nullptr, "ANG1", angle1_},
            {nullptr, "ANG2", angle2_},
            {"DlgPosX", place_.rx()},
            {"DlgPosY", place_.ry()},
            {"DlgWidX", size_.rwidth()},
            {"DlgWidY", size_.rheight()}};
  }
  bool Choose() override;
  void OnPanelMade() override;
  const char* Prompt() const override;
  void OnAttributes() override { ShowPreview(); }
  bool Fill(const Region& areas, DPOINT at, LongWork& work) override;
  void OnPanelEvent(int part, int before) override;

  // Needs a patterns_ that is not empty, which Choose() sees to by returning false otherwise. The
  // reference points into patterns_ and dies when that is read again.
  const PatternFile& Pattern() const;
  HatchStyle Style() const;
  void ChoosePattern();
  void ShowPattern();
  void ShowPreview();

  std::vector<PatternFile> patterns_;
  int number_ = 1;  // of the chosen one
  int grouped_ = 0;
  FixedValue size1_{.check = 0, .edit = SIZE1, .typed = 100};
  FixedValue size2_{.check = 0, .edit = SIZE2, .typed = 100};
  // Typed in degrees, while Style() passes on .value in radians.
  FixedValue angle1_{.check = 0, .edit = ANGLE1, .angle = true, .any = true, .typed = 45};
  FixedValue angle2_{.check = 0, .edit = ANGLE2, .angle = true, .any = true, .typed = 135};
  QPoint place_;  // of the preview beside the work
  QSize size_{200, 160};
  // Made by the first ShowPreview(). Closing the window just hides it, so later calls find it here
  // and refresh it.
  std::unique_ptr<Dialog> preview_;
};

// ---- the pattern ----

bool CDrawHatch::Choose() {
  patterns_ = ReadPatterns();
  if (patterns_.empty()) {
    Warn("形状マスタの読み込みに失敗しました。"_sj, "失敗"_sj);
  }
  return !patterns_.empty();
}

const PatternFile& CDrawHatch::Pattern() const {
  // A number_ that no file has, perhaps because its file was deleted since, falls back to the
  // first pattern instead of failing.
  const auto pattern = std::ranges::find(patterns_, number_, &PatternFile::number);
  return pattern != patterns_.end() ? *pattern : patterns_.front();
}

// Put together anew at each use, since it holds a pointer into patterns_ and copies of the values
// in the panel.
HatchStyle CDrawHatch::Style() const {
  return {&Pattern(), {size1_.value, size2_.value}, {angle1_.value, angle2_.value}};
}

void CDrawHatch::ChoosePattern() {
  // The index comes from the distance between addresses, which works because Pattern() returns a
  // reference into the vector and not a copy.
  int chosen = static_cast<int>(&Pattern() - patterns_.data());
  const int before = chosen;
  std::vector<rows::Thumbnail> thumbnails;
  for (const PatternFile& file : patterns_) {
    // Thumbnails show a pattern in its own size and direction, not in what is typed in the panel.
    // They hold references into patterns_, which must stay as it is while the window is open.
    thumbnails.push_back({file.name, [&file](PX_DB& drawing) { DrawPattern(OwnStyle(file), drawing); }});
  }
  Dialog window("ハッチングパターン（指定後 [OK] ｸﾘｯｸしてください。）"_sj,
                {rows::OnDoubleClick(1, rows::Gallery(500, chosen, thumbnails)), rows::OkCancel()});
  // Confirming the same pattern again leaves sizes and angles that the user has typed untouched; a
  // different one brings its own along.
  if (window.Run() != 1 || chosen == before) return;
  const PatternFile& file = patterns_[static_cast<std::size_t>(chosen)];
  const HatchStyle own = OwnStyle(file);
  number_ = file.number;
  // The fields take degrees and the style has radians, hence the conversion below: 3π/4 is shown
  // as 135.
  const auto set = [&](FixedValue& field, double value) {
    ShowNumber(field.edit, value);
    Fix(field);
  };
  set(size1_, own.sizes[0]);
  set(size2_, own.sizes[1]);
  set(angle1_, own.angles[0] * 180 / std::numbers::pi);
  set(angle2_, own.angles[1] * 180 / std::numbers::pi);
  // Comes last, because it redraws the preview from the values just set.
  ShowPattern();
}

void CDrawHatch::ShowPattern() {
  // Figures have a width and a height but one angle. Single lines have one gap and one angle,
  // crossed lines two of both. So SIZE2 is off for single lines alone, and ANGLE2 is on for
  // crossed lines alone.
  const PatternFile& file = Pattern();
  SetText(PATTERN, file.name.c_str());
  SetText(SIZE1_CAPTION, file.IsFigure() ? "横"_sj : "ﾋﾟｯﾁ1"_sj);
  SetText(SIZE2_CAPTION, file.IsFigure() ? "縦"_sj : "ﾋﾟｯﾁ2"_sj);
  Enable(PATTERN, false);
  Enable(SIZE2, file.kind != PatternFile::LINES);
  Enable(ANGLE2, file.kind == PatternFile::CROSSED_LINES);
  ShowPreview();
}

// A small window beside the work, until the user closes it.
void CDrawHatch::ShowPreview() {
  if (preview_) {
    preview_->Refresh();
  } else {
    // Asks for Style() whenever it draws, not once here, so a refresh is enough to show changed
    // values.
    const auto draw = [this](PX_DB& drawing) { DrawPattern(Style(), drawing, WithCurrentAttributes({})); };
    preview_ = std::make_unique<Dialog>("パターン"_sj, std::vector{rows::GrowingPreview(500, size_, draw)});
    preview_->On(2, [this] { preview_->window()->hide(); });
    preview_->OpenAt(place_);
  }
  preview_->window()->setWindowTitle(platform::ToQt(Pattern().name));
}

void CDrawHatch::OnPanelMade() {
  // The base goes first, as the two calls after it write to the panel. The choice of patterns then
  // opens without a click.
  RegionInput::OnPanelMade();
  ShowPattern();
  ChoosePattern();
}

// ---- placing it ----

const char* CDrawHatch::Prompt() const {
  // As long as areas are still being given, the base has the prompt. After that the text tells
  // where ESC leads, and modes 2 and 3 share one.
  if (!Places()) return RegionInput::Prompt();
  switch (mode_) {
    case 0: return "配置点を指定してください。(ESC=枠指示)"_sj;
    case 1: return "配置点を指定してください。(ESC=要素指示)"_sj;
    default: return "配置点を指定してください。(ESC=点指示)"_sj;
  }
}

// The pieces are gathered in `hatching` and go into the drawing with one Commit(). `head` gives
// them their attributes and also serves as the element of the group, which is passed just when the
// user wants one.
bool CDrawHatch::Fill(const Region& areas, DPOINT at, LongWork& work) {
  const PX_ELEMENT head = WithCurrentAttributes({});
  Replacement hatching;
  Hatch(areas, at, Style(), head,
        {[&](const PX_ELEMENT& piece) { hatching.Add(piece); }, [&] { return work.IsStopped(); }});
  const ElementTree group{.element = head};
  return hatching.Commit(grouped_ != 0 ? &group : nullptr);
}

int CDrawHatch::RubberBandProc(DPOINT cursor) {
  // The sample hangs at the cursor once the areas are complete, so the user sees what will run
  // through the point.
  return Places() ? ShowRubberBand(SampleAt(cursor, Style(), {})) : RegionInput::RubberBandProc(cursor);
}

// ---- the panel ----

void CDrawHatch::OnPanelEvent(int part, int before) {
  switch (part) {
    case CHOOSE_PATTERN: return ChoosePattern();
    case POINTS_FINISHED:
      // Without an outline begun in the points mode there is nothing to close, and the button does
      // nothing.
      if (mode_ == 2 && IsOutlineBegun()) ClosePolygon();
      return;
    case FINISHED: return FinishAreas();
    default:
      // FINISHED and POINTS_FINISHED have returned by now, so this concerns the four ways of
      // giving areas.
      if (part >= RECTANGLE) TakeMoreAreas();
      RegionInput::OnPanelEvent(part, before);
      // After the base has dealt with the field, since the preview reads the fields' values.
      if (part >= SIZE1 && part <= ANGLE2) ShowPreview();
  }
}

const Command<CDrawHatch> kCommand("ハッチング"_sj);

}  // namespace
