// 分割線: lines across a span that divide it into equal parts. The span runs between two points, or is an element. How
// far the lines reach is typed, or shown with two more points.
#include "lib/curves/element_figure.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"

using namespace geometry;

namespace {

enum Part {
  SPAN = 1,
  COUNT,
  LENGTH1,
  LENGTH2,
  ENDS,
  BY_POINTS,
  COUNT_CAPTION = 10,
  LENGTH1_CAPTION,
  LENGTH2_CAPTION,
  DIRECTION,
  DIRECTION_CAPTION,
  STEP,
  STEP_FIXED
};

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, SPAN, "２点指示,要素指定"_sj, {0, 0, 16, 1}},
    {PanelPart::CHECK, ENDS, "端部作図"_sj, {0, 1, 8, 1}},
    {PanelPart::CHECK, BY_POINTS, "長さ指示"_sj, {8, 1, 8, 1}},
    {PanelPart::EDIT, COUNT, "", {0, 3, 10, 1}, "DIVLINE_NUM", "分割数の入力"_sj, kWholeNumber},
    {PanelPart::TEXT, COUNT_CAPTION, "分割数"_sj, {10, 3, 6, 1}},
    {PanelPart::EDIT, LENGTH1, "", {0, 4, 10, 1}, "DIVLINE_LEN", "分割線長さ1の入力"_sj, kAngleNumber},
    {PanelPart::TEXT, LENGTH1_CAPTION, "長さ1"_sj, {10, 4, 6, 1}},
    {PanelPart::EDIT, LENGTH2, "", {0, 5, 10, 1}, "DIVLINE_LEN2", "分割線長さ2の入力"_sj, kAngleNumber},
    {PanelPart::TEXT, LENGTH2_CAPTION, "長さ2"_sj, {10, 5, 6, 1}},
    {PanelPart::RADIO, DIRECTION, "標準,水平,垂直"_sj, {0, 7, 16, 1}},
    {PanelPart::TEXT, DIRECTION_CAPTION, "長さ指示作図モード"_sj, {0, 8, 16, 1}},
    {PanelPart::COMBO,
     STEP,
     "90.00,60.00,45.00,30.00,22.50,15.00,11.25,7.75",
     {0, 9, 8, 1},
     "DIVLINE_HANG",
     "補正角の入力"_sj,
     kPositiveNumber},
    {PanelPart::CHECK, STEP_FIXED, "補正角"_sj, {8, 9, 6, 1}},
};

constexpr MenuRow kMenu[] = {kSeparator};  // the panel has it all

class CDrawDivLine final : public DrawCommand {
 public:
  CDrawDivLine() : DrawCommand("DivLine", kPanel, kMenu) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"モード"_sj, onElement_, SPAN},
        {"分割数"_sj, count_, COUNT},
        {"端部作図モード"_sj, drawsEnds_, ENDS},
        {"長さ指示モード"_sj, byPoints_, BY_POINTS},
        {"長さ１"_sj, typed_.first, LENGTH1},
        {"長さ２"_sj, typed_.second, LENGTH2},
        {"長さ指示作図モード"_sj, direction_, DIRECTION},
        {"補正角度モード"_sj, "補正角度"_sj, correction_},
    };
  }

  void OnPanelMade() override;
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return step_ != START; }
  void DropFigure() override { step_ = START; }
  void StepBack() override { step_ = onElement_ && step_ == REACH1 ? START : Step{step_ - 1}; }
  void OnPointEvent(DPOINT cursor) override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPanelEvent(int part, int before) override;

  // From one side of the span to the other: positive to the left of a line, and outside a curve.
  struct Reach {
    double from;
    double to;
  };
  Reach TypedReach() const { return {lengths_.first, -lengths_.second}; }
  Reach ReachBetween(DPOINT a, DPOINT b) const;
  std::vector<PX_ELEMENT> LinesAcross(const PX_ELEMENT& span, Reach reach) const;

  PX_ELEMENT SpanTo(DPOINT cursor) const;
  void TakeSpan(const PX_ELEMENT& span);

  int onElement_ = 0;
  int count_ = 10;
  int drawsEnds_ = 1;
  int byPoints_ = 0;
  std::pair<double, double> typed_{500, 500};  // to each side of the span
  std::pair<double, double> lengths_;          // the same, once accepted
  int direction_ = 0;                          // of the lines, when points show their reach: standard, level, upright
  FixedValue correction_{.check = STEP_FIXED, .edit = STEP, .angle = true, .most = 180, .typed = 90};

  enum Step : int { START, END, REACH1, REACH2 } step_ = START;
  DPOINT start_{};
  PX_ELEMENT span_{};
  DPOINT reach_{};
};

const char* CDrawDivLine::Prompt() const {
  switch (step_) {
    case START:
      return onElement_ ? "分割線を作図する線分・円・円弧を指定してください。(ESC=取消)"_sj
                        : "１つ目の位置を指定してください。(ESC=取消)"_sj;
    case END: return "２つ目の位置を指定してください。(ESC=第１点)"_sj;
    case REACH1: return "分割線の１つ目の位置を指定してください。(ESC=取消)"_sj;
    case REACH2: break;
  }
  return "分割線の２つ目の位置を指定してください。(ESC=第１点)"_sj;
}

Awaited CDrawDivLine::Awaits() const {
  if (!onElement_ || step_ != START) return {};
  return {PEV_GETELEM | PEV_GRPFIND, PX_KIND_LINE | PX_KIND_CIRCLE | PX_KIND_ARC};
}

// ---- the span ----

void CDrawDivLine::OnPointEvent(DPOINT cursor) {
  switch (step_) {
    case START:
      start_ = cursor;
      step_ = END;
      break;
    case END: TakeSpan(SpanTo(cursor)); break;
    case REACH1:
      reach_ = cursor;
      step_ = REACH2;
      break;
    case REACH2:
      if (AppendFigure(LinesAcross(span_, ReachBetween(reach_, cursor)))) DropFigure();
      break;
  }
}

PX_ELEMENT CDrawDivLine::SpanTo(DPOINT cursor) const {
  double angle = 0;
  double length = 0;
  if (correction_.on) KoCALLineAngleStep(start_, cursor, correction_.value, &cursor, &angle, &length);
  return MakeLine(start_, cursor);
}

// A line is divided from the end that lies nearer to the pick.
void CDrawDivLine::OnPick(PX_NODE* element, DPOINT at) {
  PX_ELEMENT span = Read(element);
  if (span.type == PX_TYPE_LINE && Distance(span.line.end, at) < Distance(span.line.start, at)) {
    span = MakeLine(span.line.end, span.line.start);
  }
  TakeSpan(span);
}

void CDrawDivLine::TakeSpan(const PX_ELEMENT& span) {
  if (!ElementFigure(span).IsUsable()) return;
  if (!byPoints_) {
    if (AppendFigure(LinesAcross(span, TypedReach()))) DropFigure();
    return;
  }
  span_ = span;
  if (span.type == PX_TYPE_LINE && direction_ != 0) {  // level lines divide an upright span
    PX_LINE& line = span_.line;
    const double width = line.end.x - line.start.x;
    const double height = line.end.y - line.start.y;
    if (direction_ == 1 && std::abs(height) > Tolerance()) line.start.x = line.end.x = line.start.x + width / 2;
    if (direction_ != 1 && std::abs(width) > Tolerance()) line.start.y = line.end.y = line.start.y + height / 2;
  }
  step_ = REACH1;
}

// ---- the lines ----

CDrawDivLine::Reach CDrawDivLine::ReachBetween(DPOINT a, DPOINT b) const {
  const ElementFigure figure(span_);
  const auto aside = [&](DPOINT p) {
    return figure.IsLine() ? figure.AsLine().Aside(p) : Distance(figure.Whole().centre, p) - figure.Whole().first;
  };
  return {aside(a), aside(b)};
}

std::vector<PX_ELEMENT> CDrawDivLine::LinesAcross(const PX_ELEMENT& span, Reach reach) const {
  if (std::abs(reach.from - reach.to) <= Tolerance()) return {};
  const ElementFigure figure(span);
  const bool hasStart = figure.IsClosed() || drawsEnds_;
  const bool hasEnd = !figure.IsClosed() && drawsEnds_;
  std::vector<PX_ELEMENT> lines;
  for (int i = hasStart ? 0 : 1; i < count_ + hasEnd; ++i) {
    const double place = static_cast<double>(i) / count_;
    const DPOINT on = figure.At(place);
    const Vector aside = Left(figure.TangentAt(place)) * (figure.IsLine() ? 1 : -1);
    lines.push_back(MakeLine(Moved(on, aside * reach.from), Moved(on, aside * reach.to)));
  }
  return lines;
}

int CDrawDivLine::RubberBandProc(DPOINT cursor) {
  if (step_ == REACH2) return ShowRubberBand(LinesAcross(span_, ReachBetween(reach_, cursor)));
  if (step_ != END) return 0;
  const PX_ELEMENT span = SpanTo(cursor);
  AddRubberElement(span);
  return byPoints_ ? ShowRubberBand() : ShowRubberBand(LinesAcross(span, TypedReach()));
}

// ---- the panel ----

void CDrawDivLine::OnPanelMade() {
  lengths_ = typed_;
  OnPanelEvent(COUNT, 0);
}

void CDrawDivLine::OnPanelEvent(int part, int before) {
  switch (part) {
    case COUNT:
      if (count_ < 2 || count_ > 99) SetValue(COUNT, count_ = 2);
      break;
    case LENGTH1:
    case LENGTH2:
      if (std::abs(typed_.first + typed_.second) > Tolerance()) {
        lengths_ = typed_;
        break;
      }
      typed_ = lengths_;
      ShowNumber(part, part == LENGTH1 ? typed_.first : typed_.second);
      Say("長さ１＋長さ２ を 0 にすることはできません。"_sj, part == LENGTH1 ? "長さ１の入力"_sj : "長さ２の入力"_sj,
          platform::Icon::Error);
      break;
    case DIRECTION:
      if (step_ >= REACH1) {  // the span stands
        SetValue(DIRECTION, direction_ = before);
        break;
      }
      [[fallthrough]];
    case SPAN:
    case BY_POINTS: DropFigure(); break;
    default: break;
  }
}

const Command<CDrawDivLine> kCommand("分割線"_sj);

}  // namespace
