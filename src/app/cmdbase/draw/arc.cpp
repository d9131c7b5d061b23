// 円弧: an arc by its centre, its start and its end, where the radius, the start and the central angle may be fixed; or
// through three points, or with a fixed radius through two.
#include "lib/shared/draw_command.h"
#include "lib/shared/geometry/arc_sense.h"

using namespace geometry;

namespace {

enum Part { RADIUS_FIXED = 1, RADIUS, START_FIXED, START, SPAN_FIXED, SPAN, MODE };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, MODE, "円弧,３点円弧"_sj, {0, 0, 16, 1}},
    {PanelPart::EDIT, RADIUS, "", {0, 2, 10, 1}, "CIRC_R", "半径の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, RADIUS_FIXED, "半径"_sj, {10, 2, 6, 1}},
    {PanelPart::EDIT, START, "", {0, 3, 10, 1}, "CIRC_ANG", "始角の入力"_sj, kAngleNumber},
    {PanelPart::CHECK, START_FIXED, "始角"_sj, {10, 3, 6, 1}},
    {PanelPart::EDIT, SPAN, "", {0, 4, 10, 1}, "CIRC_ANG2", "中心角の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, SPAN_FIXED, "中心角"_sj, {10, 4, 6, 1}},
};

constexpr MenuRow kMenu[] = {
    {27, "円弧"_sj, MODE, 0},     {28, "3点円弧"_sj, MODE, 1},   kSeparator, {21, "半径"_sj, RADIUS_FIXED},
    {23, "始角"_sj, START_FIXED}, {25, "中心角"_sj, SPAN_FIXED}, kSeparator,
};

class CDrawArc final : public DrawCommand {
 public:
  CDrawArc() : DrawCommand("ARC", kPanel, kMenu) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"モード"_sj, threePoints_, MODE},
        {"半径フラグ"_sj, radius_.on},  // the same under two keys, as below
        {"半径ボタン"_sj, "半径"_sj, radius_, "半径初期値"_sj},
        {"始角フラグ"_sj, start_.on},
        {"始角ボタン"_sj, "始角"_sj, start_, "始角初期値"_sj},
        {"中心角フラグ"_sj, span_.on},
        {"中心角ボタン"_sj, "中心角"_sj, span_, "中心角初期値"_sj},
        {"Direct", lineTypeFromEnd_},
    };
  }

  void OnPanelMade() override { OnPanelEvent(MODE, 0); }
  const char* Prompt() const override;
  bool FigureBegun() const override { return given_ > 0; }
  void DropFigure() override { given_ = 0; }
  void OnPointEvent(DPOINT cursor) override;
  void OnPanelEvent(int part, int before) override;

  // About a centre, what is fixed needs no point.
  enum Step { CENTRE, START_POINT, END_POINT, SIDE };
  Step NextStep() const;
  double Radius() const { return radius_.Or(Distance(points_[0], points_[1])); }
  double StartAngle() const { return start_.Or(AngleOf(points_[1])); }
  double AngleOf(DPOINT p) const { return SafeAtan2(p.y - points_[0].y, p.x - points_[0].x); }

  struct Figure {
    PX_ELEMENT arc;
    bool isClockwise;  // as it is drawn
  };
  std::optional<Figure> MakeFigure(DPOINT cursor);  // what a click at the cursor would draw
  std::optional<Figure> AboutCentre(DPOINT cursor);
  std::optional<Figure> ThroughPoints(DPOINT cursor) const;

  int threePoints_ = 0;
  int lineTypeFromEnd_ = 0;
  FixedValue radius_{.check = RADIUS_FIXED, .edit = RADIUS};
  FixedValue start_{.check = START_FIXED, .edit = START, .angle = true, .any = true};
  FixedValue span_{.check = SPAN_FIXED, .edit = SPAN, .angle = true, .most = 359.999};

  int given_ = 0;       // points
  DPOINT points_[2]{};  // the centre and the start, or two points to pass
  ArcSense sense_;      // about a centre
};

CDrawArc::Step CDrawArc::NextStep() const {
  if (given_ == 0) return CENTRE;
  if (given_ == 1 && !(radius_.on && start_.on)) return START_POINT;
  return span_.on ? SIDE : END_POINT;
}

const char* CDrawArc::Prompt() const {
  if (threePoints_) {
    if (given_ == 0) return "始点の位置を指定してください。(ESC=取消)"_sj;
    if (given_ == 1) return "終点の位置を指定してください。(ESC=始点指示)"_sj;
    return radius_.on ? "作画方向を指定してください。(ESC=1点目指示)"_sj
                      : "通過点の位置を指定してください。(ESC=始点指示)"_sj;
  }
  switch (NextStep()) {
    case CENTRE: return "中心の位置を指定してください。(ESC=取消)"_sj;
    case START_POINT:
      return start_.on ? "半径を指定してください。(ESC=中心点指示)"_sj
                       : "開始点の位置を指定してください。(ESC=中心点指示)"_sj;
    case END_POINT: return "終了点の位置を指定してください。(ESC=中心点指示)"_sj;
    case SIDE: break;
  }
  return "作画方向を指定してください。(ESC=中心点指示)"_sj;
}

void CDrawArc::OnPointEvent(DPOINT cursor) {
  const auto figure = MakeFigure(cursor);
  const bool isLast = threePoints_ ? given_ == 2 : NextStep() >= END_POINT;
  if (isLast) {
    if (figure && AppendArc(figure->arc, figure->isClockwise)) DropFigure();
    return;
  }
  // A second point must lie apart from the first, and within reach of a fixed radius.
  if (given_ == 1 && Distance(points_[0], cursor) <= Tolerance()) return;
  if (given_ == 1 && threePoints_ && radius_.on && !figure) return;
  points_[given_++] = cursor;
  sense_ = ArcSense(StartAngle());
}

std::optional<CDrawArc::Figure> CDrawArc::MakeFigure(DPOINT cursor) {
  auto figure = threePoints_ ? ThroughPoints(cursor) : AboutCentre(cursor);
  if (figure) figure->arc.arc.lineTypeFromEnd = static_cast<std::uint8_t>(lineTypeFromEnd_);
  return figure;
}

std::optional<CDrawArc::Figure> CDrawArc::AboutCentre(DPOINT cursor) {
  const Step step = NextStep();
  if (step == CENTRE) {
    if (!radius_.on || !start_.on || !span_.on) return {};
    return Figure{MakeArc(cursor, radius_.value, start_.value, NormalizeAngle(start_.value + span_.value)), false};
  }
  if (step == START_POINT || Distance(points_[0], cursor) <= Tolerance()) return {};
  sense_.Follow(AngleOf(cursor));
  const ArcSense arc = span_.on ? ArcSense::Spanning(StartAngle(), span_.value, AngleOf(cursor)) : sense_;
  if (!arc.HasLength()) return {};
  return Figure{MakeArc(points_[0], Radius(), arc.StartAngle(), arc.EndAngle()), arc.Get() < 0};
}

std::optional<CDrawArc::Figure> CDrawArc::ThroughPoints(DPOINT cursor) const {
  if (given_ < (radius_.on ? 1 : 2)) return {};
  const DPOINT second = given_ == 1 ? cursor : points_[1];
  double centre[2]{};
  double radius = radius_.value;
  double start = 0;
  double end = 0;
  const int found = radius_.on ? KoCAL2ATR(points_[0], second, radius, cursor, centre, &start, &end)
                               : KoCAL2ATP(points_[0], second, cursor, centre, &radius, &start, &end);
  if (!found) return {};
  return Figure{MakeArc({centre[0], centre[1]}, radius, start, end), Line(points_[0], second).Aside(cursor) > 0};
}

int CDrawArc::RubberBandProc(DPOINT cursor) {
  if (threePoints_) {
    for (int i = 0; i < given_; ++i) AddRubberElement(MakePoint(points_[i]));
  }
  if (const auto figure = MakeFigure(cursor)) {
    return threePoints_ ? ShowRubberBand(figure->arc) : ShowRubberArc(figure->arc);
  }
  if (threePoints_ || NextStep() > START_POINT) return ShowRubberBand();
  if (given_ == 0) return radius_.on ? ShowRubberBand(MakeCircle(cursor, radius_.value)) : 0;
  const double radius = radius_.Or(Distance(points_[0], cursor));
  const DPOINT start = Moved(points_[0], Direction(start_.Or(AngleOf(cursor))) * radius);
  return ShowRubberBand(std::array{MakeCircle(points_[0], radius), MakeLine(points_[0], start)});
}

// ---- the panel ----

void CDrawArc::OnPanelEvent(int part, int before) {
  if (part == MODE) {
    DropFigure();
    for (FixedValue* const angle : {&start_, &span_}) {
      if (threePoints_) Free(*angle);
      Enable(angle->check, !threePoints_);
      Enable(angle->edit, !threePoints_);
    }
  } else if (!threePoints_) {  // what is free again is asked for
    const bool isFixed = (part <= RADIUS ? radius_ : part <= START ? start_ : span_).on != 0;
    if (before && !isFixed) given_ = std::min(given_, 1);
    sense_ = ArcSense(StartAngle());
  } else if (given_ == 2 && radius_.on && 2 * radius_.value < Distance(points_[0], points_[1]) - Tolerance()) {
    if (part == RADIUS) SetText(RADIUS, "");
    Free(radius_);
  }
}

const Command<CDrawArc> kCommand("円弧"_sj);

}  // namespace
