// 角度寸法: the angle between two lines, or, as a note, between one and the horizontal.
#include "app/cmdbase/dimension/angular.h"
#include "app/cmdbase/dimension/dimension_command.h"
#include "lib/curves/angles.h"
#include "lib/shared/figures.h"

using namespace geometry;

namespace {

enum Part { UNIT = 1, SHAPE_TEXT, SHAPE, GROUP, OTHER_WAY, SETTINGS, VALUE_TEXT = 30, VALUE };
// In the order of the texts in the UNIT row of the panel.
enum Unit { DEGREES, RADIANS };

constexpr PanelPart kPanel[] = {
    {PanelPart::EDIT, VALUE, "", {0, 2, 10, 1}, "DIMANG_VALUE"},
    {PanelPart::TEXT, VALUE_TEXT, "値"_sj, {10, 2, 6, 1}},
    {PanelPart::RADIO, UNIT, "度,ﾗｼﾞｱﾝ"_sj, {0, 0, 16, 1}},
    {PanelPart::LIST, SHAPE, "標準,注釈型,両外寸"_sj, {0, 4, 10, 1}},
    {PanelPart::TEXT, SHAPE_TEXT, "形状"_sj, {10, 4, 6, 1}},
    {PanelPart::PUSH, SETTINGS, "設定"_sj, {0, 6, 6, 1}},
    {PanelPart::PUSH, OTHER_WAY, "反対方向"_sj, {8, 6, 8, 1}},
    {PanelPart::RADIO, GROUP, "ｸﾞﾙｰﾌﾟ,単要素"_sj, {0, 8, 16, 1}},
};

constexpr MenuRow kMenu[] = {
    {21, "反対方向"_sj, OTHER_WAY},
    kSeparator,
    {22, "度"_sj, UNIT, DEGREES},
    {23, "ﾗｼﾞｱﾝ"_sj, UNIT, RADIANS},
    kSeparator,
    {24, "ｸﾞﾙｰﾌﾟ"_sj, GROUP, 0},
    {25, "単要素"_sj, GROUP, 1},
    kSeparator,
    {26, "設定"_sj, SETTINGS},
    kSeparator,
};

class CDrawDimAngle final : public DimensionCommand {
 public:
  CDrawDimAngle() : DimensionCommand("DIM_ANG", kPanel, kMenu, {VALUE, GROUP, SETTINGS}, kAngleWindow) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  // The place matters as much as the line: it decides which side of the crossing is measured, or
  // where the foot of a note lies.
  struct Picked {
    Line line;
    DPOINT at;
  };

  std::vector<Parameter> Parameters() override {
    return WithCommon({{"モード"_sj, unit_, UNIT}, {"形状フラグ"_sj, shape_, SHAPE}});
  }

  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return !lines_.empty(); }
  void DropFigure() override;
  std::optional<DimensionFigure> MakeFigure(DPOINT cursor) const override;
  std::optional<double> Value() const override;
  std::string NumberText(double value) const override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;
  void OnPart(int part, int before) override;

  bool IsNote() const { return shape_ == ANGULAR_NOTE; }
  // A note measures one line against the horizontal, the other shapes need two lines.
  bool HasLines() const { return lines_.size() == (IsNote() ? 1 : 2); }
  AngularDimension Between(DPOINT position) const;                                       // both lines
  // The picked point, brought onto the line.
  DPOINT Foot() const { return lines_[0].line.At(lines_[0].line.Along(lines_[0].at)); }  // of a note
  AngularDimension FromLevel(DPOINT direction) const;                                    // to the one line

  int unit_ = DEGREES;
  int shape_ = ANGULAR_USUAL;

  std::vector<Picked> lines_;
  // Set by the second pick and meaningless before it.
  DPOINT crossing_{};  // of both
  bool otherWay_ = false;
  std::optional<DPOINT> direction_;  // of a note: which of the angles is meant
  std::optional<DPOINT> bend_;       // then where it stands
};

// ---- steps ----

const char* CDrawDimAngle::Prompt() const {
  if (lines_.empty()) {
    return IsNote() ? "対象となる要素を指定してください。(ESC=取消)"_sj
                    : "変更するコーナーの線分を指定してください。(ESC=取消)"_sj;
  }
  if (!HasLines()) return "もう片方の線分を指定してください。(ESC=要素指示)"_sj;
  if (IsNote() && !direction_) return "角度計測の方向を指定してください。(ESC=要素指示)"_sj;
  return bend_ ? "方向を指定してください。(ESC=要素指示)"_sj : "作画位置を指定してください。(ESC=要素指示)"_sj;
}

Awaited CDrawDimAngle::Awaits() const {
  // With the lines complete, points are awaited instead of elements.
  if (HasLines()) return {};
  return {PEV_GETELEM | PEV_GRPFIND, PX_KIND_LINE};
}

void CDrawDimAngle::DropFigure() {
  lines_.clear();
  otherWay_ = false;
  direction_.reset();
  bend_.reset();
}

void CDrawDimAngle::OnPick(PX_NODE* element, DPOINT at) {
  const PX_LINE line = Read(element).line;
  const Picked picked{Line(line.start, line.end), at};
  // A line without length has no direction and is not taken.
  if (picked.line.IsTooShort()) return;
  if (!lines_.empty()) {
    const PX_LINE first{lines_[0].line.start, lines_[0].line.At(lines_[0].line.length)};
    KoCALCrossPoint crossing{};
    int count = 0;
    KoCAL2CLL(first.start, first.end, line.start, line.end, &crossing, &count);
    // The pick is ignored and the first line stays, so the user can point at another one.
    if (count == 0) return;  // parallel
    crossing_ = crossing.point;
  }
  lines_.push_back(picked);
  Hold(element);
}

void CDrawDimAngle::OnPointEvent(DPOINT point) {
  // A note takes three points: the direction, the bend, and the side to which its text runs. The
  // other shapes take one, the position.
  if (IsNote() && !direction_) {
    // A point on the foot itself would give no direction.
    if (Distance(point, Foot()) > Tolerance()) direction_ = point;
    return;
  }
  if (IsNote() && !bend_) {
    bend_ = point;
    return;
  }
  const std::optional<DimensionFigure> figure = MakeFigure(point);
  // The lines are dropped once the dimension is in the drawing; if that fails, they stay for
  // another try.
  if (figure && Append(*figure, PX_ROLE_ANGULAR_DIMENSION, KindOf(shape_))) DropFigure();
}

int CDrawDimAngle::RubberBandProc(DPOINT cursor) {
  // Past this line it is a note whose direction is still open, as two lines have a value at once.
  // It shows an endless level line and the angle that the cursor would choose.
  if (!HasLines() || Value()) return DimensionCommand::RubberBandProc(cursor);
  PX_ELEMENT level = MakeLine(Foot(), Moved(Foot(), {100, 0}));
  level.startMark = level.endMark = kEndless;
  AddRubberElement(level);
  const AngularDimension angle = FromLevel(cursor);
  return ShowRubberBand(MakeArc(angle.centre, Distance(angle.centre, cursor), angle.start, angle.start + angle.sweep));
}

// ---- the figure ----

AngularDimension CDrawDimAngle::Between(DPOINT position) const {
  AngularDimension dimension{.centre = crossing_, .position = position, .outside = shape_ == ANGULAR_OUTSIDE};
  double angles[2];
  for (const std::size_t i : {0u, 1u}) {
    // Taking the lines in reverse order measures the rest of the full turn: 30 degrees become 330.
    const auto& [line, at] = lines_[otherWay_ ? 1 - i : i];
    const double side = line.Along(at) < line.Along(crossing_) ? -1 : 1;  // of the crossing, where it was picked
    // The extent of the line, counted from the crossing towards the picked side. With a length of
    // 100 and the crossing at 40, a pick at 70 gives -40 to 60, and one at 10 gives -60 to 40.
    const double start = -side * line.Along(crossing_);
    const double end = start + side * line.length;
    dimension.sides[i] = {std::min(start, end), std::max(start, end)};
    angles[i] = SafeAtan2(side * line.direction.y, side * line.direction.x);
  }
  dimension.start = NormalizeAngle(angles[0]);
  // Normalized, since the difference may be negative: from 350 to 20 degrees it is -330, which
  // becomes 30.
  dimension.sweep = NormalizeAngle(angles[1] - angles[0]);
  return dimension;
}

// Of the four angles at the foot, the one that the direction lies in.
AngularDimension CDrawDimAngle::FromLevel(DPOINT direction) const {
  constexpr double kHalf = kFullTurn / 2;
  const Vector along = lines_[0].line.direction;
  // Taken modulo a half turn, so it does not matter from which end the line was drawn: 210 degrees
  // count as 30.
  const double slope = std::fmod(NormalizeAngle(SafeAtan2(along.y, along.x)), kHalf);
  const double towards = NormalizeAngle(SafeAtan2(direction.y - Foot().y, direction.x - Foot().x));
  const double half = towards < kHalf ? 0 : kHalf;
  // For a slope of 30 degrees, a direction of 20 gives the angle from 0 to 30, 100 that from 30 to
  // 180, 190 that from 180 to 210, and 300 that from 210 to 360.
  const bool isBelow = towards - half <= slope;
  return {.centre = Foot(), .start = isBelow ? half : half + slope, .sweep = isBelow ? slope : kHalf - slope};
}

std::optional<DimensionFigure> CDrawDimAngle::MakeFigure(DPOINT cursor) const {
  const std::optional<double> value = Value();
  if (!value) return {};
  DimensionFigure figure = NewFigure(*value);
  if (!IsNote()) return Between(cursor).Draw(figure) ? std::optional(figure) : std::nullopt;
  // Until the bend is fixed it follows the cursor.
  const DPOINT bend = bend_.value_or(cursor);
  DrawNote(Foot(), bend, NoteRunsRight(Foot(), bend, cursor), figure);
  return figure;
}

// ---- the value ----

std::optional<double> CDrawDimAngle::Value() const {
  if (!HasLines() || (IsNote() && !direction_)) return {};
  // The position has no influence on the sweep, so an empty one will do. The value is in radians
  // whatever the unit.
  return IsNote() ? FromLevel(*direction_).sweep : Between({}).sweep;
}

std::string CDrawDimAngle::NumberText(double value) const {
  return unit_ == RADIANS ? settings_.NumberText(value) : settings_.NumberText(value / kDegree) + "ﾟ"_sj;
}

void CDrawDimAngle::OnPart(int part, int before) {
  // A typed number was meant in the old unit.
  if (part == UNIT) ForgetTyped();
  if (part == OTHER_WAY) otherWay_ = !otherWay_;
  // Changing to or from a note needs another count of lines, so the picks are dropped; between the
  // other two shapes they stay.
  if (part == SHAPE && (before == ANGULAR_NOTE) != IsNote()) DropFigure();
}

const Command<CDrawDimAngle> kCommand("角度寸法"_sj);

}  // namespace
