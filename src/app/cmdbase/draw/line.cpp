// 線分: a line from a start point to an end point. Its angle, its length or both may be fixed, its direction may snap
// to steps, it may be laid through a point given first, and lines may go on as a chain.
#include <cmath>
#include <numbers>

#include "app/cmdbase/draw/draw_commands.h"
#include "lib/shared/draw_command.h"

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
  BASE_CAPTION
};
enum Mode { FREE, HORIZONTAL, VERTICAL };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, MODE, "自由,水平,垂直"_sj, {0, 0, 16, 1}, {0, 0, 16, 1}},
    {PanelPart::RADIO, CHAIN, "単独,連続"_sj, {17, 0, 16, 1}, {0, 1, 16, 1}},
    {PanelPart::CHECK, PASS_POINT, "通過点"_sj, {0, 1.5, 6, 1}, {10, 3, 6, 1}},
    {PanelPart::LIST, BASE, "端,中心"_sj, {8, 1.5, 10, 1}, {0, 4, 10, 1}},
    {PanelPart::TEXT, BASE_CAPTION, "基点"_sj, {18, 1.5, 4, 1}, {10, 4, 6, 1}},
    {PanelPart::COMBO,
     STEP,
     "90.00,60.00,45.00,30.00,22.50,15.00,11.25,7.75",
     {0, 3, 8, 1},
     {0, 5, 10, 1},
     "LINE_ANG",
     "補正角の入力"_sj,
     kPositiveNumber},
    {PanelPart::CHECK, STEP_FIXED, "補正角"_sj, {8, 3, 6, 1}, {10, 5, 6, 1}},
    {PanelPart::EDIT, ANGLE, "", {14.5, 3, 8, 1}, {0, 6, 10, 1}, "LINE_ANG", "角度の入力"_sj, kAngleNumber},
    {PanelPart::CHECK, ANGLE_FIXED, "角度"_sj, {22.5, 3, 6, 1}, {10, 6, 6, 1}},
    {PanelPart::EDIT, LENGTH, "", {29, 3, 8, 1}, {0, 7, 10, 1}, "LINE_LEN", "長さの入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, LENGTH_FIXED, "長さ"_sj, {37, 3, 6, 1}, {10, 7, 6, 1}},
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

class CDrawLine final : public DrawCommand {
 public:
  CDrawLine() : DrawCommand("LINE", kPanel, kMenu) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"モード"_sj, mode_, FREE, MODE},
        {"連続"_sj, chain_, 0, CHAIN},
        {"角度フラグ"_sj, angleFlag_, 0},
        {"長さフラグ"_sj, lengthFixed_, 0},  // the same as its button
        {"基点フラグ"_sj, base_, 0, BASE},
        {"角度ボタン"_sj, angleButton_, 0},
        {"長さボタン"_sj, lengthFixed_, 0},
        {"通過点ボタン"_sj, passButton_, 0},
        {"補正角度ボタン"_sj, stepButton_, 0},
        {"角度幅"_sj, step_, pi / 2},
        {"角度"_sj, angle_, 0.0},
        {"長さ"_sj, length_, 0.0},
        {"角度ボタン初期値"_sj, angleCheck_, 0, ANGLE_FIXED},
        {"長さボタン初期値"_sj, lengthCheck_, 0, LENGTH_FIXED},
        {"通過点ボタン初期値"_sj, passCheck_, 0, PASS_POINT},
        {"補正角度ボタン初期値"_sj, stepCheck_, 0, STEP_FIXED},
        {"角度初期値"_sj, angleDegrees_, 0.0, ANGLE},
        {"長さ初期値"_sj, lengthShown_, 0.0, LENGTH},
        {"角度幅初期値"_sj, stepDegrees_, 90.0, STEP},
    };
  }

  void OnPanelMade() override;
  const char* Prompt() const override;
  bool FigureBegun() const override { return startGiven_ || passGiven_; }
  void DropFigure() override;
  void OnUndo() override;
  void OnPointEvent(DPOINT cursor) override;
  void OnPanelEvent(int part, int value) override;

  // The line that a click at the cursor would draw; false when it has no length.
  bool MakeFigure(DPOINT cursor, PX_ELEMENT& line) const;
  DPOINT OnPassLine(DPOINT cursor) const;
  void DropStart();

  void ChooseMode(int mode);
  void FreeAngle();
  void FreeLength();
  void FreeStep();
  void TakeAngle();
  void TakeLength();
  void TakeStep();

  // As stored. The flag fixes the angle for the next line, its button for every line: a pass point sets them apart.
  int mode_ = FREE;
  int chain_ = 0;
  int angleFlag_ = 0;
  int lengthFixed_ = 0;
  int base_ = 0;  // 1: the start point is the middle of the line
  int angleButton_ = 0;
  int passButton_ = 0;
  int stepButton_ = 0;
  double step_ = pi / 2;
  double angle_ = 0;
  double length_ = 0;
  // As stored for the panel, which shows it at the start.
  int angleCheck_ = 0;
  int lengthCheck_ = 0;
  int passCheck_ = 0;
  int stepCheck_ = 0;
  double angleDegrees_ = 0;
  double lengthShown_ = 0;
  double stepDegrees_ = 90;

  bool passGiven_ = false;
  bool startGiven_ = false;
  DPOINT pass_{};
  DPOINT start_{};
};

void CDrawLine::OnPanelMade() {
  step_ = stepDegrees_ / 180 * pi;
  angle_ = mode_ == VERTICAL ? pi / 2 : mode_ == FREE && angleCheck_ == 1 ? angleDegrees_ / 180 * pi : 0;
  DropFigure();
}

const char* CDrawLine::Prompt() const {
  if (startGiven_) {
    return passButton_ ? "終点の位置を指定してください。(ESC=通過点指示)"_sj
                       : "終点の位置を指定してください。(ESC=始点指示)"_sj;
  }
  if (!passButton_) return "始点の位置を指定してください。(ESC=取消)"_sj;
  return passGiven_ ? "始点の位置を指定してください。(ESC=通過点指示)"_sj
                    : "通過点の位置を指定してください。(ESC=取消)"_sj;
}

// ---- points ----

void CDrawLine::DropStart() {
  startGiven_ = false;
  angleFlag_ = angleButton_;
}

void CDrawLine::DropFigure() {
  passGiven_ = false;
  DropStart();
}

void CDrawLine::OnUndo() { DropStart(); }

void CDrawLine::OnPointEvent(DPOINT cursor) {
  if (startGiven_) {
    PX_ELEMENT line{};
    if (!MakeFigure(cursor, line) || !AppendFigure(line)) return;
    DropFigure();
    if (chain_) {
      start_ = line.line.end;
      startGiven_ = true;
    }
  } else if (passButton_ && !passGiven_) {
    pass_ = cursor;
    passGiven_ = true;
  } else {
    start_ = passGiven_ ? OnPassLine(cursor) : cursor;
    startGiven_ = true;
    double distance = 0;
    if (passGiven_ && !angleFlag_ && KoCAL2DPP(pass_, start_, &distance)) {
      KoCAL2APP(pass_, start_, &angle_);
      angleFlag_ = 1;
    }
  }
}

// The cursor on the line through the pass point: at the fixed angle, or at the nearest step.
DPOINT CDrawLine::OnPassLine(DPOINT cursor) const {
  if (angleFlag_) {
    const double along = (cursor.x - pass_.x) * std::cos(angle_) + (cursor.y - pass_.y) * std::sin(angle_);
    return Along(pass_, angle_, along);
  }
  double angle = 0;
  double length = 0;
  if (stepButton_) KoCALLineAngleStep(pass_, cursor, step_, &cursor, &angle, &length);
  return cursor;
}

bool CDrawLine::MakeFigure(DPOINT cursor, PX_ELEMENT& line) const {
  double length = std::hypot(cursor.x - start_.x, cursor.y - start_.y);
  double angle = length > Tolerance() ? std::atan2(cursor.y - start_.y, cursor.x - start_.x) : 0;
  if (stepButton_ && !passButton_) {
    DPOINT end{};
    KoCALLineAngleStep(start_, cursor, step_, &end, &angle, &length);
  } else if (angleFlag_) {
    const double turn = std::cos(angle_ - angle);
    length *= std::abs(turn);
    angle = turn < 0 ? angle_ + pi : angle_;
  }
  if (lengthFixed_) length = length_;
  if (length <= Tolerance()) return false;
  line.type = PX_TYPE_LINE;
  if (base_ == 0) {
    line.line.start = start_;
  } else {
    if (lengthFixed_) length /= 2;  // it is that of the whole line
    line.line.start = Along(start_, angle, -length);
  }
  line.line.end = Along(start_, angle, length);
  return true;
}

int CDrawLine::RubberBandProc(DPOINT cursor) {
  PX_ELEMENT figure{};
  if (startGiven_) return MakeFigure(cursor, figure) ? ShowRubberBand(figure) : 0;
  if (passGiven_) {
    const DPOINT point = OnPassLine(cursor);
    double distance = 0;
    if (!angleFlag_ && !KoCAL2DPP(pass_, point, &distance)) return 0;
    KoRUB_INFLINE(pass_, angleFlag_ ? Along(pass_, angle_, 100) : point, 15);
    figure.type = PX_TYPE_POINT;
    figure.point.position = point;
    return ShowRubberBand(figure);
  }
  if (!angleFlag_ || !lengthFixed_) return 1;
  figure.type = PX_TYPE_LINE;
  figure.line.start = cursor;
  figure.line.end = Along(cursor, angle_, length_);
  return ShowRubberBand(figure);
}

// ---- the panel ----

void CDrawLine::OnPanelEvent(int part, int value) {
  switch (part) {
    case MODE: ChooseMode(value); break;
    case CHAIN:
      chain_ = value;
      DropStart();
      if (chain_) {
        passButton_ = 0;
        passGiven_ = false;
        SetValue(PASS_POINT, 0);
      }
      break;
    case PASS_POINT:
      passButton_ = value;
      passGiven_ = false;
      if (passButton_) {
        DropStart();
        chain_ = 0;
        SetValue(CHAIN, 0);
      }
      break;
    case BASE: base_ = value; break;
    case ANGLE: TakeAngle(); break;
    case ANGLE_FIXED: value ? TakeAngle() : FreeAngle(); break;
    case LENGTH: TakeLength(); break;
    case LENGTH_FIXED: value ? TakeLength() : FreeLength(); break;
    case STEP: TakeStep(); break;
    case STEP_FIXED: value ? TakeStep() : FreeStep(); break;
    default: break;
  }
}

void CDrawLine::ChooseMode(int mode) {
  mode_ = mode;
  FreeAngle();
  if (mode == FREE) return;
  FreeStep();
  angle_ = mode == HORIZONTAL ? 0 : pi / 2;
  angleFlag_ = angleButton_ = 1;  // the check box stays off: it stands for the typed angle
}

void CDrawLine::TakeAngle() {
  double degrees = std::atof(GetText(ANGLE).c_str());
  if (std::abs(degrees) > MaximumValue()) degrees = 0;
  ChooseMode(FREE);
  FreeStep();
  SetValue(MODE, FREE);
  SetValue(ANGLE_FIXED, 1);
  angle_ = KoCALNormalizeAngle(ShowNumber(ANGLE, degrees) / 180 * pi);
  angleFlag_ = angleButton_ = 1;
}

void CDrawLine::FreeAngle() {
  angleFlag_ = angleButton_ = 0;
  SetValue(ANGLE_FIXED, 0);
}

void CDrawLine::TakeLength() {
  const auto length = TakePositive(LENGTH, MaximumValue());
  if (!length) return FreeLength();
  length_ = *length;
  lengthFixed_ = 1;
  SetValue(LENGTH_FIXED, 1);
}

void CDrawLine::FreeLength() {
  lengthFixed_ = 0;
  SetValue(LENGTH_FIXED, 0);
}

void CDrawLine::TakeStep() {
  const auto degrees = TakePositive(STEP, 180);
  step_ = degrees.value_or(0) / 180 * pi;
  if (!degrees) return FreeStep();
  ChooseMode(FREE);
  SetValue(MODE, FREE);
  SetValue(STEP_FIXED, 1);
  stepButton_ = 1;
}

void CDrawLine::FreeStep() {
  stepButton_ = 0;
  SetValue(STEP_FIXED, 0);
}

}  // namespace

std::unique_ptr<CCmdBase> MakeLineCommand() { return std::make_unique<CDrawLine>(); }
