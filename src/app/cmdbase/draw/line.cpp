// 線分: a line from a start point to an end point. Its angle, its length or both may be fixed, its direction may snap
// to steps, it may be laid through a point given first, and lines may go on as a chain. 波線: a zigzag or a smooth wave
// along such a line.
#include <cmath>
#include <numbers>

#include "app/cmdbase/draw/strokes.h"
#include "lib/curves/curves.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/geometry/smooth_curve.h"
#include "lib/shared/message_boxes.h"

namespace {

using std::numbers::pi;

enum Part {
  MODE = 1,
  ANGLE_FIXED,
  ANGLE,
  LENGTH_FIXED,
  LENGTH,
  PASS_POINT,
  BASE,
  CHAIN,
  STEP_FIXED,
  STEP,
  BASE_CAPTION,
  // of a wave
  SHAPE = 30,
  HEIGHT,
  FOLDS,
  INTERVAL,
  HEIGHT_CAPTION = 41,
  FOLDS_DECIDE,
  INTERVAL_DECIDES,
};
enum Mode { FREE, HORIZONTAL, VERTICAL };

constexpr std::size_t kLineParts = 11;  // the others are of a wave only
constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, MODE, "自由,水平,垂直"_sj, {0, 0, 16, 1}},
    {PanelPart::RADIO, CHAIN, "単独,連続"_sj, {0, 1, 16, 1}},
    {PanelPart::CHECK, PASS_POINT, "通過点"_sj, {10, 3, 6, 1}},
    {PanelPart::LIST, BASE, "端,中心"_sj, {0, 4, 10, 1}},
    {PanelPart::TEXT, BASE_CAPTION, "基点"_sj, {10, 4, 6, 1}},
    {PanelPart::COMBO,
     STEP,
     "90.00,60.00,45.00,30.00,22.50,15.00,11.25,7.75",
     {0, 5, 10, 1},
     "LINE_ANG",
     "補正角の入力"_sj,
     kPositiveNumber},
    {PanelPart::CHECK, STEP_FIXED, "補正角"_sj, {10, 5, 6, 1}},
    {PanelPart::EDIT, ANGLE, "", {0, 6, 10, 1}, "LINE_ANG", "角度の入力"_sj, kAngleNumber},
    {PanelPart::CHECK, ANGLE_FIXED, "角度"_sj, {10, 6, 6, 1}},
    {PanelPart::EDIT, LENGTH, "", {0, 7, 10, 1}, "LINE_LEN", "長さの入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, LENGTH_FIXED, "長さ"_sj, {10, 7, 6, 1}},
    {PanelPart::RADIO, SHAPE, "折れ線,曲線"_sj, {0, 2, 16, 1}},
    {PanelPart::EDIT, HEIGHT, "", {0, 8, 10, 1}, "WAVE_H", "波線高さの入力"_sj, kAngleNumber},
    {PanelPart::TEXT, HEIGHT_CAPTION, "波線高さ"_sj, {10, 8, 6, 1}},
    {PanelPart::EDIT, FOLDS, "", {0, 9, 10, 1}, "WAVE_N", "波線折返し数の入力"_sj, kWholeNumber},
    {PanelPart::CHECK, FOLDS_DECIDE, "折返し数"_sj, {10, 9, 6, 1}},
    {PanelPart::EDIT, INTERVAL, "", {0, 10, 10, 1}, "WAVE_P", "波線折返し間隔の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, INTERVAL_DECIDES, "折返し間隔"_sj, {10, 10, 6, 1}},
};

constexpr MenuRow kMenu[] = {
    {21, "自由"_sj, MODE, FREE},
    {22, "水平"_sj, MODE, HORIZONTAL},
    {23, "垂直"_sj, MODE, VERTICAL},
    kSeparator,
    {24, "単独"_sj, CHAIN, 0},
    {25, "連続"_sj, CHAIN, 1},
    kSeparator,
    {26, "通過"_sj, PASS_POINT},
    {29, "補正角"_sj, STEP_FIXED},
    {27, "角度"_sj, ANGLE_FIXED},
    {28, "長さ"_sj, LENGTH_FIXED},
    kSeparator,
};

DPOINT Along(DPOINT from, double angle, double length) {
  return {from.x + length * std::cos(angle), from.y + length * std::sin(angle)};
}

class CDrawLine : public DrawCommand {
 public:
  CDrawLine() : CDrawLine("LINE", std::span(kPanel).first(kLineParts)) {}
  int RubberBandProc(DPOINT cursor) override;

 protected:
  CDrawLine(const char* section, std::span<const PanelPart> panel) : DrawCommand(section, panel, kMenu) {}

  std::vector<Parameter> Parameters() override {
    return {
        {"モード"_sj, mode_, MODE},
        {"連続"_sj, chain_, CHAIN},
        {"基点フラグ"_sj, base_, BASE},
        {"角度ボタン初期値"_sj, "角度"_sj, angle_, "角度初期値"_sj},
        {"長さボタン初期値"_sj, "長さ"_sj, length_, "長さ初期値"_sj},
        {"通過点ボタン初期値"_sj, passes_, PASS_POINT},
        {"補正角度ボタン初期値"_sj, "角度幅"_sj, step_, "角度幅初期値"_sj},
    };
  }

  void OnPanelEvent(int part, int before) override;
  virtual bool AppendAlong(const PX_ELEMENT& line) { return AppendFigure(line); }  // false: refused

 private:
  const char* Prompt() const override;
  bool FigureBegun() const override { return startGiven_ || passGiven_; }
  void DropFigure() override { startGiven_ = passGiven_ = false; }
  void OnUndo() override { startGiven_ = false; }
  void OnPointEvent(DPOINT cursor) override;

  // The line that a click at the cursor would draw; false when it has no length.
  bool MakeFigure(DPOINT cursor, PX_ELEMENT& line) const;
  DPOINT OnPassLine(DPOINT cursor) const;
  std::optional<double> Direction() const;  // of the next line, where it is fixed
  void ChooseFree(FixedValue& other);

  int mode_ = FREE;
  int chain_ = 0;
  int base_ = 0;    // 1: the start point is the middle of the line
  int passes_ = 0;  // a point given first, the pass point
  FixedValue angle_{.check = ANGLE_FIXED, .edit = ANGLE, .angle = true, .any = true};
  FixedValue length_{.check = LENGTH_FIXED, .edit = LENGTH};
  FixedValue step_{.check = STEP_FIXED, .edit = STEP, .angle = true, .most = 180, .typed = 90};

  bool passGiven_ = false;
  bool startGiven_ = false;
  DPOINT pass_{};
  DPOINT start_{};
};

const char* CDrawLine::Prompt() const {
  if (startGiven_) {
    return passes_ ? "終点の位置を指定してください。(ESC=通過点指示)"_sj
                   : "終点の位置を指定してください。(ESC=始点指示)"_sj;
  }
  if (!passes_) return "始点の位置を指定してください。(ESC=取消)"_sj;
  return passGiven_ ? "始点の位置を指定してください。(ESC=通過点指示)"_sj
                    : "通過点の位置を指定してください。(ESC=取消)"_sj;
}

// ---- points ----

void CDrawLine::OnPointEvent(DPOINT cursor) {
  if (startGiven_) {
    PX_ELEMENT line{};
    if (!MakeFigure(cursor, line) || !AppendAlong(line)) return;
    DropFigure();
    if (chain_) {
      start_ = line.line.end;
      startGiven_ = true;
    }
  } else if (passes_ && !passGiven_) {
    pass_ = cursor;
    passGiven_ = true;
  } else {
    start_ = passGiven_ ? OnPassLine(cursor) : cursor;
    startGiven_ = true;
  }
}

std::optional<double> CDrawLine::Direction() const {
  if (angle_.on) return angle_.value;
  if (mode_ != FREE) return mode_ == HORIZONTAL ? 0 : pi / 2;
  double angle = 0;
  double distance = 0;
  if (!startGiven_ || !passGiven_ || !KoCAL2DPP(pass_, start_, &distance)) return {};
  KoCAL2APP(pass_, start_, &angle);
  return angle;
}

// The cursor on the line through the pass point: at the fixed angle, or at the nearest step.
DPOINT CDrawLine::OnPassLine(DPOINT cursor) const {
  if (const auto fixed = Direction()) {
    return Along(pass_, *fixed, (cursor.x - pass_.x) * std::cos(*fixed) + (cursor.y - pass_.y) * std::sin(*fixed));
  }
  double angle = 0;
  double length = 0;
  if (step_.on) KoCALLineAngleStep(pass_, cursor, step_.value, &cursor, &angle, &length);
  return cursor;
}

bool CDrawLine::MakeFigure(DPOINT cursor, PX_ELEMENT& line) const {
  double length = std::hypot(cursor.x - start_.x, cursor.y - start_.y);
  double angle = length > Tolerance() ? std::atan2(cursor.y - start_.y, cursor.x - start_.x) : 0;
  if (step_.on && !passes_) {
    DPOINT end{};
    KoCALLineAngleStep(start_, cursor, step_.value, &end, &angle, &length);
  } else if (const auto fixed = Direction()) {
    const double turn = std::cos(*fixed - angle);
    length *= std::abs(turn);
    angle = turn < 0 ? *fixed + pi : *fixed;
  }
  length = length_.Or(length);
  if (length <= Tolerance()) return false;
  if (base_ != 0 && length_.on) length /= 2;  // it is that of the whole line
  line = MakeLine(base_ == 0 ? start_ : Along(start_, angle, -length), Along(start_, angle, length));
  return true;
}

int CDrawLine::RubberBandProc(DPOINT cursor) {
  const auto fixed = Direction();
  PX_ELEMENT figure{};
  if (startGiven_) return MakeFigure(cursor, figure) ? ShowRubberBand(figure) : 0;
  if (passGiven_) {
    const DPOINT point = OnPassLine(cursor);
    double distance = 0;
    if (!fixed && !KoCAL2DPP(pass_, point, &distance)) return 0;
    KoRUB_INFLINE(pass_, fixed ? Along(pass_, *fixed, 100) : point, 15);
    return ShowRubberBand(MakePoint(point));
  }
  if (!fixed || !length_.on) return 1;
  return ShowRubberBand(MakeLine(cursor, Along(cursor, *fixed, length_.value)));
}

// ---- the panel ----

// What fixes the direction excludes the others: the mode, the angle, steps.
void CDrawLine::OnPanelEvent(int part, int /*before*/) {
  switch (part) {
    case MODE:
      Free(angle_);
      if (mode_ != FREE) Free(step_);
      break;
    case ANGLE:
    case ANGLE_FIXED:
      if (angle_.on) ChooseFree(step_);
      break;
    case STEP:
    case STEP_FIXED:
      if (step_.on) ChooseFree(angle_);
      break;
    case CHAIN:
      startGiven_ = false;
      if (chain_) {
        passes_ = 0;
        passGiven_ = false;
      }
      SetValue(PASS_POINT, passes_);
      break;
    case PASS_POINT:
      passGiven_ = false;
      if (passes_) {
        chain_ = 0;
        startGiven_ = false;
      }
      SetValue(CHAIN, chain_);
      break;
    default: break;
  }
}

void CDrawLine::ChooseFree(FixedValue& other) {
  Free(other);
  mode_ = FREE;
  SetValue(MODE, FREE);
}

const Command<CDrawLine> kLine("線分"_sj);

// ---- 波線 ----

constexpr int kUsualFolds = 10;
constexpr int kMostFolds = 10'000;

class CDrawWaveLine final : public CDrawLine {
 public:
  CDrawWaveLine() : CDrawLine("WAVE_LINE", kPanel) {}

 private:
  std::vector<Parameter> Parameters() override {
    std::vector<Parameter> all = CDrawLine::Parameters();
    all.insert(all.end(), {
                              {"基準線表示"_sj, showsLine_, InWords{"基準線も作図 (0:しない 1:する)"_sj}},
                              {"波線種別"_sj, isSmooth_, SHAPE},
                              {"波線グループ化"_sj, isGroup_, InWords{"0:単要素 1:グループ"_sj}},
                              {nullptr, "波線高さ"_sj, height_},
                              {nullptr, "波線折返し間隔"_sj, interval_},
                              {"波線折返し数"_sj, folds_, FOLDS},
                              {"波線折返し数優先"_sj, foldsDecide_, FOLDS_DECIDE},
                          });
    return all;
  }

  void OnPanelMade() override {
    OnPanelEvent(FOLDS, kUsualFolds);
    SetValue(INTERVAL_DECIDES, !foldsDecide_);
  }
  void OnPanelEvent(int part, int before) override;
  bool AppendAlong(const PX_ELEMENT& line) override;
  std::vector<DPOINT> Folds(const geometry::Line& line) const;

  int showsLine_ = 0;  // beside the wave
  int isSmooth_ = 0;
  int isGroup_ = 1;
  int folds_ = kUsualFolds;
  int foldsDecide_ = 0;  // else the interval
  FixedValue height_{.check = 0, .edit = HEIGHT, .any = true, .typed = 100};
  FixedValue interval_{.check = 0, .edit = INTERVAL, .typed = 150};
};

void CDrawWaveLine::OnPanelEvent(int part, int before) {
  if (part == FOLDS && (folds_ < 0 || folds_ > kMostFolds)) SetValue(FOLDS, folds_ = before);
  if (part == INTERVAL_DECIDES) SetValue(FOLDS_DECIDE, foldsDecide_ = !GetValue(INTERVAL_DECIDES));
  if (part == FOLDS_DECIDE) SetValue(INTERVAL_DECIDES, !foldsDecide_);
  CDrawLine::OnPanelEvent(part, before);
}

// On both sides of the line in turn, beginning on its left. The last one lies at the line's end.
std::vector<DPOINT> CDrawWaveLine::Folds(const geometry::Line& line) const {
  const double step = foldsDecide_ ? line.length / (folds_ + 1) : interval_.value;
  const double shortest = isSmooth_ && !foldsDecide_ ? step * 2 / 3 : 0;  // that a smooth wave may end with
  std::vector<DPOINT> folds;
  const auto add = [&](double along) {
    const double aside = folds.size() % 2 == 0 ? height_.value / 2 : -height_.value / 2;
    folds.push_back(geometry::Moved(line.At(along), geometry::Left(line.direction) * aside));
  };
  add(0);
  for (int i = 1; line.length - i * step > std::max(shortest, Tolerance()); ++i) add(i * step);
  add(line.length);
  return folds;
}

bool CDrawWaveLine::AppendAlong(const PX_ELEMENT& line) {
  const geometry::Line base(line.line.start, line.line.end);
  if (!foldsDecide_ && base.length > interval_.value * kMostFolds) {
    Warn("折返しが多すぎます。折返し間隔を大きくしてください。"_sj, "波線"_sj);
    return false;
  }
  std::vector<DPOINT> points = Folds(base);
  std::vector<PX_ELEMENT> figure;
  if (isSmooth_) {
    const std::vector<DPOINT> polygon = ControlPolygon(points, CurveEnds::kParallel);
    if (isGroup_) figure = ControlPoints(polygon);
    points = PointsOnCurve(polygon, 10);
  }
  std::ranges::copy(LinesThrough(points), std::back_inserter(figure));
  return AppendStrokes(figure, !isGroup_   ? PX_ROLE_NONE
                               : isSmooth_ ? PX_ROLE_SPLINE
                                           : PX_ROLE_POLYLINE) &&
         (!showsLine_ || AppendFigure(line));
}

const Command<CDrawWaveLine> kWave("波線"_sj);

}  // namespace
