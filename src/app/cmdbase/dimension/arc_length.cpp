// 円弧長寸法: the length of an arc, or of its part between two points.
#include "app/cmdbase/dimension/angular.h"
#include "app/cmdbase/dimension/dimension_command.h"
#include "lib/curves/element_curve.h"

using namespace geometry;

namespace {

enum Part { SHAPE_TEXT = 2, SHAPE, GROUP, CLOCKWISE, SETTINGS, RANGE = 10, CENTRED, VALUE_TEXT = 30, VALUE };

constexpr PanelPart kPanel[] = {
    {PanelPart::EDIT, VALUE, "", {0, 2, 10, 1}, "DIMANG_VALUE"},
    {PanelPart::TEXT, VALUE_TEXT, "値"_sj, {10, 2, 6, 1}},
    {PanelPart::CHECK, RANGE, "範囲指定"_sj, {0, 0, 8, 1}},
    {PanelPart::CHECK, CLOCKWISE, "時計回り"_sj, {8, 0, 8, 1}},
    {PanelPart::LIST, SHAPE, "標準,注釈型,両外寸"_sj, {0, 4, 10, 1}},
    {PanelPart::TEXT, SHAPE_TEXT, "形状"_sj, {10, 4, 6, 1}},
    {PanelPart::PUSH, SETTINGS, "設定"_sj, {0, 6, 6, 1}},
    {PanelPart::CHECK, CENTRED, "ｾﾝﾀﾘﾝｸﾞ"_sj, {8, 6, 8, 1}},
    {PanelPart::RADIO, GROUP, "ｸﾞﾙｰﾌﾟ,単要素"_sj, {0, 8, 16, 1}},
};

constexpr MenuRow kMenu[] = {
    {21, "時計回り"_sj, CLOCKWISE},
    kSeparator,
    {22, "範囲指定"_sj, RANGE},
    {23, "ｾﾝﾀﾘﾝｸﾞ"_sj, CENTRED},
    kSeparator,
    {24, "ｸﾞﾙｰﾌﾟ"_sj, GROUP, 0},
    {25, "単要素"_sj, GROUP, 1},
    kSeparator,
    {26, "設定"_sj, SETTINGS},
    kSeparator,
};

// The steps run in order: an arc is picked, two ends follow if a range is wanted, a note takes a
// bend, and the last point places the dimension. arc_, ends_ and bend_ hold that progress, and
// from them follow the prompt and the meaning of the next point.
class CDrawDimArcLen final : public DimensionCommand {
 public:
  CDrawDimArcLen() : DimensionCommand("DIM_ARCLINE", kPanel, kMenu, {VALUE, GROUP, SETTINGS}, kArcLengthWindow) {}

 private:
  std::vector<Parameter> Parameters() override {
    return {{"範囲指定"_sj, hasRange_, RANGE},
            {"時計回り"_sj, clockwise_, CLOCKWISE},
            {"センタリング"_sj, centred_, CENTRED},
            {"形状フラグ"_sj, shape_, SHAPE}};
  }

  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return arc_.has_value(); }
  void DropFigure() override;
  std::optional<DimensionFigure> MakeFigure(DPOINT cursor) const override;
  std::optional<double> Value() const override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;
  void OnPart(int part, int before) override;

  // True as well when no range is wanted. Range() indexes both ends, so it must be called only
  // after this test, as Value does.
  bool HasRange() const { return hasRange_ == 0 || ends_.size() == 2; }
  double OnArc(double direction) const;
  AngularDimension Range(DPOINT position) const;

  int hasRange_ = 0;
  int clockwise_ = 0;
  int centred_ = 0;
  int shape_ = ANGULAR_USUAL;

  std::optional<ElementCurve> arc_;
  std::vector<double> ends_;    // of the range: directions from the centre, not below the arc's start
  std::optional<DPOINT> bend_;  // of a note
};

const char* CDrawDimArcLen::Prompt() const {
  if (!arc_) return "対象となる円弧を指定してください。(ESC=取消)"_sj;
  if (!HasRange()) {
    return ends_.empty() ? "範囲の１点目を指定してください。(ESC=要素指示)"_sj
                         : "範囲の２点目を指定してください。(ESC=要素指示)"_sj;
  }
  return bend_ ? "方向を指定してください。(ESC=要素指示)"_sj : "作画位置を指定してください。(ESC=要素指示)"_sj;
}

Awaited CDrawDimArcLen::Awaits() const {
  if (arc_) return {};
  return {PEV_GETELEM | PEV_GRPFIND, PX_KIND_ARC};
}

void CDrawDimArcLen::DropFigure() {
  // The ends and the bend mean nothing without their arc, so all three go together.
  arc_.reset();
  ends_.clear();
  bend_.reset();
}

void CDrawDimArcLen::OnPick(PX_NODE* element, DPOINT /*at*/) {
  arc_ = CurveOf(Read(element));
  Hold(element);
}

void CDrawDimArcLen::OnPointEvent(DPOINT point) {
  if (!HasRange()) {
    const double end = OnArc(SafeAtan2(point.y - arc_->centre.y, point.x - arc_->centre.x));
    // The remainder folds the difference to at most half a turn either way, so 1° and 361° count
    // as the same end. Such a second point is ignored and asked for again, as it would leave no
    // sweep.
    if (ends_.empty() || std::abs(std::remainder(end - ends_[0], kFullTurn)) > tolerances.angle) ends_.push_back(end);
    return;
  }
  if (shape_ == ANGULAR_NOTE && !bend_) {
    bend_ = point;
    return;
  }
  // An arc dimension placed on the centre yields no figure, and Append may fail. The arc and its
  // points then stay, so that another point can be given.
  const std::optional<DimensionFigure> figure = MakeFigure(point);
  if (figure && Append(*figure, PX_ROLE_ANGULAR_DIMENSION, KindOf(shape_))) DropFigure();
}

// Beyond an end of the arc it is that end.
double CDrawDimArcLen::OnArc(double direction) const {
  // For an arc from 0° with a sweep of 90°, 200° lies 110° past the end and 160° short of the
  // start, so it becomes 90°, while 300° becomes 0°. Results lie from start to start + sweep, so
  // on an open arc two of them can be subtracted without wrapping.
  const double beyondStart = NormalizeAngle(direction - arc_->start);
  if (beyondStart <= arc_->sweep) return arc_->start + beyondStart;
  return beyondStart - arc_->sweep < kFullTurn - beyondStart ? arc_->start + arc_->sweep : arc_->start;
}

// The whole arc, or from the first point to the second. Between two points of a circle there are two ways.
AngularDimension CDrawDimArcLen::Range(DPOINT position) const {
  // The near and far sides are both the radius, so extension lines can leave the arc outwards or
  // inwards.
  const double radius = Distance(arc_->centre, arc_->At(arc_->start));
  AngularDimension range{.centre = arc_->centre,
                         .start = arc_->start,
                         .sweep = arc_->sweep,
                         .sides = {{radius, radius}, {radius, radius}},
                         .position = position,
                         .text = centred_ != 0 ? AngularDimension::MIDDLE : AngularDimension::WHERE_IT_IS,
                         .outside = shape_ == ANGULAR_OUTSIDE};
  if (hasRange_ == 0) return range;
  // The swap matters for a whole circle: points at 30° and 100° give 70° from 30°, or clockwise
  // 290° from 100°. An open arc has one way between them, so the smaller end and the plain
  // difference serve either order.
  const double first = ends_[clockwise_ != 0 ? 1 : 0];
  const double second = ends_[clockwise_ != 0 ? 0 : 1];
  range.start = arc_->IsWhole() ? first : std::min(first, second);
  range.sweep = arc_->IsWhole() ? NormalizeAngle(second - first) : std::abs(second - first);
  return range;
}

std::optional<double> CDrawDimArcLen::Value() const {
  if (!arc_ || !HasRange()) return {};
  const AngularDimension range = Range({});
  // The sweep is in radians, so the product is a length: radius 10 over a quarter turn gives about
  // 15.7. The position has no part in it, hence the empty point above.
  return range.sides[0].far * range.sweep;
}

std::optional<DimensionFigure> CDrawDimArcLen::MakeFigure(DPOINT cursor) const {
  const std::optional<double> value = Value();
  if (!value) return {};
  DimensionFigure figure = NewFigure(*value);
  const AngularDimension range = Range(cursor);
  if (shape_ != ANGULAR_NOTE) return range.Draw(figure) ? std::optional(figure) : std::nullopt;
  const DPOINT middle = Moved(range.centre, Direction(range.start + range.sweep / 2) * range.sides[0].far);
  // Until the bend is fixed it follows the cursor, and NoteRunsRight gets the same point twice.
  const DPOINT bend = bend_.value_or(cursor);
  DrawNote(middle, bend, NoteRunsRight(middle, bend, cursor), figure);
  return figure;
}

void CDrawDimArcLen::OnPart(int part, int /*before*/) {
  // Ends given under the former range setting are dropped, and a bend likewise when the shape
  // changes; the arc stays picked.
  if (part == RANGE) ends_.clear();
  if (part == SHAPE) bend_.reset();
}

const Command<CDrawDimArcLen> kCommand("円弧長寸法"_sj);

}  // namespace
