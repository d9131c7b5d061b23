// 基準線: a line that takes its direction from one in the drawing: parallel, square or at an angle to it. It runs
// through a given point, or a fixed distance beside the other line.
#include "lib/curves/curves.h"
#include "lib/shared/draw_command.h"

using namespace geometry;

namespace {

enum Part { MODE = 1, ANGLE_FIXED, ANGLE, LENGTH_FIXED, LENGTH, BASE, OFFSET_FIXED, OFFSET };
enum Mode { PARALLEL, SQUARE, AT_ANGLE };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, MODE, "平行線,直交点,角度線"_sj, {0, 0, 16, 1}},
    {PanelPart::LIST, BASE, "端,中心"_sj, {8, 2, 8, 1}},
    {PanelPart::EDIT, ANGLE, "", {0, 3, 10, 1}, "LINE_ANG", "角度の入力"_sj, kAngleNumber},
    {PanelPart::CHECK, ANGLE_FIXED, "角度"_sj, {10, 3, 6, 1}},
    {PanelPart::EDIT, LENGTH, "", {0, 4, 10, 1}, "LINE_LEN", "長さの入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, LENGTH_FIXED, "長さ"_sj, {10, 4, 6, 1}},
    {PanelPart::EDIT, OFFSET, "", {0, 5, 10, 1}, "LINE_OFF", "ｵﾌｾｯﾄの入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, OFFSET_FIXED, "ｵﾌｾｯﾄ"_sj, {10, 5, 6, 1}},
};

constexpr MenuRow kMenu[] = {
    {31, "平行線"_sj, MODE, PARALLEL}, {32, "直交線"_sj, MODE, SQUARE}, {33, "角度線"_sj, MODE, AT_ANGLE}, kSeparator,
    {22, "角度"_sj, ANGLE_FIXED},      {24, "長さ"_sj, LENGTH_FIXED},   {34, "ｵﾌｾｯﾄ"_sj, OFFSET_FIXED},    kSeparator,
};

class CDrawBaseLine final : public DrawCommand {
 public:
  CDrawBaseLine() : DrawCommand("HV_LINE", kPanel, kMenu) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"モード"_sj, mode_, MODE},
        {"基点フラグ"_sj, isCentred_, BASE},
        {"角度ボタン初期値"_sj, "角度"_sj, angle_, "角度初期値"_sj},
        {"長さフラグ"_sj, length_.on},  // the same under three keys, as below
        {"長さボタン"_sj, length_.on},
        {"長さボタン初期値"_sj, "長さ"_sj, length_, "長さ初期値"_sj},
        {"オフセットフラグ"_sj, offset_.on},
        {"オフセットボタン"_sj, offset_.on},
        {"オフセットボタン初期値"_sj, "オフセット"_sj, offset_, "オフセット初期値"_sj},
    };
  }

  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return given_ != NOTHING; }
  void DropFigure() override { given_ = NOTHING; }
  void StepBack() override { given_ = Given{given_ - 1}; }
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT cursor) override;
  void OnPanelEvent(int part, int before) override;

  Vector Along() const;                 // the new line
  DPOINT Through(DPOINT cursor) const;  // the point that a click gives it to run through
  DPOINT OnNewLine(DPOINT p) const { return Moved(through_, Along() * Dot(Along(), From(through_, p))); }
  std::optional<PX_ELEMENT> MakeFigure(DPOINT cursor) const;

  int mode_ = PARALLEL;
  int isCentred_ = 0;  // on its start point
  FixedValue angle_{.check = ANGLE_FIXED, .edit = ANGLE, .angle = true, .any = true};
  FixedValue length_{.check = LENGTH_FIXED, .edit = LENGTH};
  FixedValue offset_{.check = OFFSET_FIXED, .edit = OFFSET, .any = true};

  enum Given : int { NOTHING, REFERENCE, THROUGH, START } given_ = NOTHING;
  Line reference_{{}, {}};
  DPOINT through_{};
  DPOINT start_{};
};

const char* CDrawBaseLine::Prompt() const {
  switch (given_) {
    case NOTHING: return "基準となる線を指定してください。(ESC=取消)"_sj;
    case REFERENCE: return "通過点の位置を指定してください。(ESC=基準線指示)"_sj;
    case THROUGH: return "始点の位置を指定してください。(ESC=通過点指示)"_sj;
    case START: break;
  }
  return length_.on ? "作画方向を指定してください。(ESC=始点指示)"_sj
                    : "終点の位置を指定してください。(ESC=始点指示)"_sj;
}

Awaited CDrawBaseLine::Awaits() const {
  if (given_ != NOTHING) return {};
  return {PEV_GETELEM | PEV_GRPFIND, PX_KIND_LINE};
}

void CDrawBaseLine::OnPick(PX_NODE* element, DPOINT /*at*/) {
  const PX_LINE line = Read(element).line;
  reference_ = Line(line.start, line.end);
  if (reference_.IsTooShort()) return;
  Hold(element);
  given_ = REFERENCE;
}

void CDrawBaseLine::OnPointEvent(DPOINT cursor) {
  switch (given_) {
    case NOTHING: break;
    case REFERENCE:
      through_ = Through(cursor);
      given_ = THROUGH;
      break;
    case THROUGH:
      start_ = cursor;
      given_ = START;
      break;
    case START:
      if (const auto line = MakeFigure(cursor); line && AppendFigure(*line)) DropFigure();
      break;
  }
}

Vector CDrawBaseLine::Along() const {
  return Turned(reference_.direction, mode_ == AT_ANGLE ? angle_.value : mode_ == SQUARE ? std::numbers::pi / 2 : 0);
}

DPOINT CDrawBaseLine::Through(DPOINT cursor) const {
  if (!offset_.on) return cursor;
  const double side = reference_.Aside(cursor) < 0 ? -1 : 1;
  return Moved(reference_.At(reference_.Along(cursor)), Left(reference_.direction) * (side * offset_.value));
}

std::optional<PX_ELEMENT> CDrawBaseLine::MakeFigure(DPOINT cursor) const {
  double length = Dot(Along(), From(start_, cursor));
  if (length_.on) length = std::copysign(length_.value, length);
  if (std::abs(length) <= Tolerance()) return {};
  if (isCentred_ && length_.on) length /= 2;  // it is that of the whole line
  const DPOINT base = OnNewLine(start_);
  return MakeLine(isCentred_ ? Moved(base, Along() * -length) : base, Moved(base, Along() * length));
}

int CDrawBaseLine::RubberBandProc(DPOINT cursor) {
  if (given_ == START) {
    const auto line = MakeFigure(cursor);
    return line ? ShowRubberBand(*line) : 0;
  }
  if (given_ == NOTHING) return 0;
  const DPOINT through = given_ == REFERENCE ? Through(cursor) : through_;
  KoRUB_INFLINE(through, Moved(through, Along() * 100), 15);
  return ShowRubberBand(MakePoint(given_ == REFERENCE ? through : OnNewLine(cursor)));
}

// ---- the panel ----

// A fixed angle means a line at that angle, an offset a parallel one.
void CDrawBaseLine::OnPanelEvent(int part, int /*before*/) {
  if (part == ANGLE || part == ANGLE_FIXED) mode_ = angle_.on ? AT_ANGLE : PARALLEL;
  if ((part == OFFSET || part == OFFSET_FIXED) && offset_.on) mode_ = PARALLEL;
  SetValue(MODE, mode_);
  if (mode_ == AT_ANGLE) {
    Fix(angle_);
  } else {
    Free(angle_);
  }
  if (mode_ != PARALLEL) Free(offset_);
}

const Command<CDrawBaseLine> kCommand("基準線"_sj);

}  // namespace
