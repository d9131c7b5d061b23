// 楕円, 楕円弧: by the centre, the ends of both axes and the tilt; an arc also by its start and its end. What is fixed
// is not asked for.
#include "lib/curves/element_figure.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/geometry/arc_sense.h"

using namespace geometry;

namespace {

enum Part { FIRST_FIXED = 1, FIRST, SECOND_FIXED, SECOND, TILT_FIXED, TILT, START_FIXED, START, SPAN_FIXED, SPAN };

// The ellipse has the first six, the arc all but the first two.
constexpr PanelPart kPanel[] = {
    {PanelPart::EDIT, TILT, "", {0, 2, 10, 1}, "CIRC_ANG", "傾きの入力"_sj, kAngleNumber},
    {PanelPart::CHECK, TILT_FIXED, "傾き"_sj, {10, 2, 6, 1}},
    {PanelPart::EDIT, FIRST, "", {0, 0, 10, 1}, "CIRC_R", "軸径１の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, FIRST_FIXED, "軸径１"_sj, {10, 0, 6, 1}},
    {PanelPart::EDIT, SECOND, "", {0, 1, 10, 1}, "CIRC_R", "軸径２の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, SECOND_FIXED, "軸径２"_sj, {10, 1, 6, 1}},
    {PanelPart::EDIT, TILT, "", {0, 2, 10, 1}, "CIRC_ANG", "傾きの入力"_sj, kAngleNumber},
    {PanelPart::CHECK, TILT_FIXED, "傾き"_sj, {10, 2, 6, 1}},
    {PanelPart::EDIT, START, "", {0, 3, 10, 1}, "CIRC_ANG", "始角の入力"_sj, kAngleNumber},
    {PanelPart::CHECK, START_FIXED, "始角"_sj, {10, 3, 6, 1}},
    {PanelPart::EDIT, SPAN, "", {0, 4, 10, 1}, "CIRC_ANG2", "中心角の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, SPAN_FIXED, "中心角"_sj, {10, 4, 6, 1}},
};

constexpr MenuRow kMenu[] = {
    {21, "軸径１"_sj, FIRST_FIXED}, {23, "軸径２"_sj, SECOND_FIXED}, {25, "傾き"_sj, TILT_FIXED}, kSeparator};
constexpr MenuRow kArcMenu[] = {{21, "軸径１"_sj, FIRST_FIXED}, {23, "軸径２"_sj, SECOND_FIXED},
                                {25, "傾き"_sj, TILT_FIXED},    {27, "始角"_sj, START_FIXED},
                                {29, "中心角"_sj, SPAN_FIXED},  kSeparator};

// ---- 楕円 ----

struct Shape {                  // what is known of an ellipse
  std::optional<double> first;  // half axes
  std::optional<double> second;
  std::optional<double> tilt;  // of the first one

  bool IsWhole() const { return first && second && tilt; }
};

class CDrawEllipse : public DrawCommand {
 public:
  CDrawEllipse() : CDrawEllipse("ELL", std::span(kPanel).first(6), kMenu) {}
  int RubberBandProc(DPOINT cursor) final;

 protected:
  using DrawCommand::DrawCommand;

  std::vector<Parameter> Parameters() override {
    return {
        {"Ｘ径フラグ"_sj, first_.on},  // the same under two keys, as below
        {"Ｘ径ボタン"_sj, "Ｘ径"_sj, first_, "Ｘ径初期値"_sj},
        {"Ｙ径フラグ"_sj, second_.on},
        {"Ｙ径ボタン"_sj, "Ｙ径"_sj, second_, "Ｙ径初期値"_sj},
        {"傾きフラグ"_sj, tilt_.on},
        {"傾きボタン"_sj, "傾き"_sj, tilt_, "傾き初期値"_sj},
    };
  }

  const char* Prompt() const override;
  bool FigureBegun() const final { return begun_; }
  void DropFigure() final { begun_ = false; }
  void OnPointEvent(DPOINT cursor) override;
  void OnPanelEvent(int part, int before) override;

  virtual void OnShape();  // it is known as far as the user has told
  virtual int ShowFigure(DPOINT centre, const Shape& shape, DPOINT cursor);

  double AngleOf(DPOINT p) const { return SafeAtan2(p.y - centre_.y, p.x - centre_.x); }
  Shape Known() const;
  Shape KnownWith(DPOINT cursor) const;  // after a click there
  static PX_ELEMENT MakeEllipse(DPOINT centre, const Shape& shape);

  FixedValue first_{.check = FIRST_FIXED, .edit = FIRST};
  FixedValue second_{.check = SECOND_FIXED, .edit = SECOND};
  FixedValue tilt_{.check = TILT_FIXED, .edit = TILT, .angle = true, .any = true};

  bool begun_ = false;
  DPOINT centre_{};
  Shape clicked_;
};

const char* CDrawEllipse::Prompt() const {
  if (!begun_) return "中心の位置を指定してください。(ESC=取消)"_sj;
  const Shape known = Known();
  if (!known.first) return "１つ目の軸の端を指定してください。(ESC=中心点指示)"_sj;
  if (!known.second) return "２つ目の軸の端を指定してください。(ESC=中心点指示)"_sj;
  return "傾きを指定してください。(ESC=中心点指示)"_sj;
}

Shape CDrawEllipse::Known() const {
  const auto either = [](const FixedValue& fixed, std::optional<double> clicked) {
    return fixed.on ? std::optional(fixed.value) : clicked;
  };
  return {either(first_, clicked_.first), either(second_, clicked_.second), either(tilt_, clicked_.tilt)};
}

// The last axis end also tilts it.
Shape CDrawEllipse::KnownWith(DPOINT cursor) const {
  Shape shape = Known();
  const double angle = AngleOf(cursor);
  if (!shape.first) {
    shape.first = Distance(centre_, cursor);
    if (shape.second && !shape.tilt) shape.tilt = angle;
  } else if (!shape.second) {
    shape.second = Distance(centre_, cursor);
    if (!shape.tilt) shape.tilt = NormalizeAngle(angle - std::numbers::pi / 2);
  } else if (!shape.tilt) {
    shape.tilt = angle;
  }
  return shape;
}

void CDrawEllipse::OnPointEvent(DPOINT cursor) {
  if (!begun_) {
    centre_ = cursor;
    clicked_ = {};
    begun_ = true;
  } else if (Distance(centre_, cursor) > Tolerance()) {
    clicked_ = KnownWith(cursor);
  }
  OnShape();
}

void CDrawEllipse::OnShape() {
  const Shape known = Known();
  if (known.IsWhole() && AppendFigure(MakeEllipse(centre_, known))) DropFigure();
}

PX_ELEMENT CDrawEllipse::MakeEllipse(DPOINT centre, const Shape& shape) {
  PX_ELEMENT ellipse{};
  ellipse.type = PX_TYPE_ELLIPSE;
  ellipse.ellipse.centre = centre;
  ellipse.ellipse.majorEnd = Moved(centre, Direction(shape.tilt.value_or(0)) * *shape.first);
  ellipse.ellipse.ratio = *shape.second / *shape.first;
  return ellipse;
}

int CDrawEllipse::RubberBandProc(DPOINT cursor) {
  const Shape shape = begun_ ? KnownWith(cursor) : Known();
  if (begun_ && Distance(centre_, cursor) <= Tolerance()) return 0;
  if (shape.first && shape.second) return ShowFigure(begun_ ? centre_ : cursor, shape, cursor);
  if (!begun_) return 0;
  return ShowRubberBand(std::array{MakeCircle(centre_, *shape.first), MakeLine(centre_, cursor)});
}

int CDrawEllipse::ShowFigure(DPOINT centre, const Shape& shape, DPOINT /*cursor*/) {
  const PX_ELEMENT ellipse = MakeEllipse(centre, shape);
  const ElementCurve curve = CurveOf(ellipse);
  for (const double t : {0.0, std::numbers::pi / 2}) AddRubberElement(MakeLine(centre, curve.At(t)));
  return ShowRubberBand(ellipse);
}

// What is free again is asked for, and the last value that lacked completes the figure.
void CDrawEllipse::OnPanelEvent(int part, int /*before*/) {
  if (part <= FIRST && !first_.on) clicked_.first.reset();
  if ((part == SECOND_FIXED || part == SECOND) && !second_.on) clicked_.second.reset();
  if ((part == TILT_FIXED || part == TILT) && !tilt_.on) clicked_.tilt.reset();
  if (begun_) OnShape();
}

const Command<CDrawEllipse> kEllipse("楕円"_sj);

// ---- 楕円弧 ----

class CDrawElliArc final : public CDrawEllipse {
 public:
  CDrawElliArc() : CDrawEllipse("ELLA", std::span(kPanel).subspan(2), kArcMenu) {}

 private:
  std::vector<Parameter> Parameters() override {
    std::vector<Parameter> all = CDrawEllipse::Parameters();
    all.insert(all.end(), {
                              {"始角フラグ"_sj, start_.on},
                              {"始角ボタン"_sj, "始角"_sj, start_, "始角初期値"_sj},
                              {"終角フラグ"_sj, span_.on},
                              {"終角ボタン"_sj, "終角"_sj, span_, "終角初期値"_sj},
                              {"Direct", lineTypeFromEnd_},
                          });
    return all;
  }

  const char* Prompt() const override;
  void OnPointEvent(DPOINT cursor) override;
  void OnPanelEvent(int part, int before) override;
  void OnShape() override { sense_ = ArcSense(StartAngle(Known())); }
  int ShowFigure(DPOINT centre, const Shape& shape, DPOINT cursor) override;

  bool IsStartKnown() const { return start_.on || clickedStart_; }
  double StartAngle(const Shape& shape) const {  // a typed one counts from the first axis
    return start_.on ? start_.value + shape.tilt.value_or(0) : clickedStart_.value_or(0);
  }
  ArcSense ArcTo(DPOINT cursor);
  PX_ELEMENT MakeArc(DPOINT centre, const Shape& shape, const ArcSense& arc) const;

  FixedValue start_{.check = START_FIXED, .edit = START, .angle = true, .any = true};
  FixedValue span_{.check = SPAN_FIXED, .edit = SPAN, .angle = true, .most = 359.999};
  int lineTypeFromEnd_ = 0;

  std::optional<double> clickedStart_;
  ArcSense sense_;
};

const char* CDrawElliArc::Prompt() const {
  if (!begun_ || !Known().IsWhole()) return CDrawEllipse::Prompt();
  if (!IsStartKnown()) return "始角の位置を指定してください。(ESC=中心点指示)"_sj;
  return span_.on ? "作画方向を指定してください。(ESC=中心点指示)"_sj
                  : "終角の位置を指定してください。(ESC=中心点指示)"_sj;
}

void CDrawElliArc::OnPointEvent(DPOINT cursor) {
  if (!begun_) clickedStart_.reset();
  const Shape shape = Known();
  if (!begun_ || !shape.IsWhole()) return CDrawEllipse::OnPointEvent(cursor);
  if (Distance(centre_, cursor) <= Tolerance()) return;
  if (!IsStartKnown()) {
    clickedStart_ = AngleOf(cursor);
    return OnShape();
  }
  const ArcSense arc = ArcTo(cursor);
  if (arc.HasLength() && AppendArc(MakeArc(centre_, shape, arc), arc.Get() < 0)) DropFigure();
}

ArcSense CDrawElliArc::ArcTo(DPOINT cursor) {
  if (span_.on) return ArcSense::Spanning(StartAngle(Known()), span_.value, AngleOf(cursor));
  sense_.Follow(AngleOf(cursor));
  return sense_;
}

PX_ELEMENT CDrawElliArc::MakeArc(DPOINT centre, const Shape& shape, const ArcSense& arc) const {
  PX_ELEMENT element = MakeEllipse(centre, shape);
  element.type = PX_TYPE_ELLIPTIC_ARC;
  element.ellipse.startAngle = arc.StartAngle();
  element.ellipse.endAngle = arc.EndAngle();
  element.ellipse.lineTypeFromEnd = static_cast<std::uint8_t>(lineTypeFromEnd_);
  return element;
}

int CDrawElliArc::ShowFigure(DPOINT centre, const Shape& shape, DPOINT cursor) {
  ArcSense arc;
  if (!begun_ || !Known().IsWhole()) {
    if (!start_.on || !span_.on) return CDrawEllipse::ShowFigure(centre, shape, cursor);
    arc = ArcSense(StartAngle(shape), StartAngle(shape) + span_.value, 1);
  } else if (IsStartKnown()) {
    arc = ArcTo(cursor);
  } else if (span_.on) {
    arc = ArcSense(AngleOf(cursor), AngleOf(cursor) + span_.value, 1);
  } else {
    const PX_ELEMENT ellipse = MakeEllipse(centre, shape);
    AddRubberElement(MakeLine(centre, CurveOf(ellipse).Whole().InDirection(AngleOf(cursor))));
    return ShowRubberBand(ellipse);
  }
  return arc.HasLength() ? ShowRubberArc(MakeArc(centre, shape, arc)) : 0;
}

void CDrawElliArc::OnPanelEvent(int part, int before) {
  if ((part == START_FIXED || part == START) && !start_.on) clickedStart_.reset();
  CDrawEllipse::OnPanelEvent(part, before);
}

const Command<CDrawElliArc> kArc("楕円弧"_sj);

}  // namespace
