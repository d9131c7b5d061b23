// 円寸法: the diameter or the radius of a circle, an ellipse or an arc of them, along the direction in which the user
// points or a fixed one.
#include "app/cmdbase/dimension/dimension_command.h"
#include "lib/curves/element_figure.h"
#include "lib/shared/figures.h"

using namespace geometry;

namespace {

enum Mode { DIAMETER, RADIUS };
// The order must follow the captions of the panel's list, as shape_ holds the number and is cast
// to this type. The notes stand last because Draw, KindOf and OnPointEvent tell them apart by
// comparing with NOTE.
enum Shape { USUAL, BOTH_OUTSIDE, FROM_CENTRE, NOTE, NOTE_THROUGH, NOTE_FROM_CENTRE };

// ---- the figure ----

struct Dimension {
  Shape shape;
  Mode mode;
  DPOINT centre;
  double radius;
  // Must have unit length, since At multiplies it by plain distances.
  Vector away;                 // from the centre to where the text stands
  double distance;             // of the text from the centre
  std::optional<double> side;  // x of a point on the side to which a note runs

  DPOINT At(double along) const { return Moved(centre, away * along); }
  // Text on the circle itself counts as inside.
  bool IsOutside() const { return distance - radius > tolerances.length; }
  double TextAngle() const { return ReadingAngle(SafeAtan2(away.y, away.x)); }
  bool IsTurned() const { return Dot(Direction(TextAngle()), away) < 0; }  // the text reads towards the centre
};

// A line through the circle and the text beside it. Where that is turned, roles change sides.
void DrawAcross(const Dimension& d, DimensionFigure& figure) {
  const DimensionSettings& look = figure.Look();
  const double angle = d.TextAngle();
  const bool turned = d.IsTurned();
  // Roles go by the side as the text reads: 124 and 125 lie towards its end, 122 and 123 towards
  // its beginning. The near side of the circle is therefore 124, or 122 when turned.
  const int role = turned ? 122 : 124;
  const int mark = look.startMark;
  const bool outside = d.IsOutside();
  // Text outside keeps at least beforeText from the circle. With radius 10, beforeText 3, distance
  // 11, width 8 and beyondText 2 it begins at 13 and the line ends at 23.
  const double begin = std::max(d.distance, d.radius + look.beforeText);  // of a text outside
  const double end = begin + figure.TextWidth() + look.beyondText;
  const DPOINT near = d.At(d.radius);
  const DPOINT far = d.At(-d.radius);
  const DPOINT farStub = d.At(-d.radius - look.stub);
  const auto across = [&](int what, int marks) {
    figure.Line(what, turned ? near : far, turned ? far : near, marks, marks);
  };
  const auto text = [&](int what) {
    // The text is held by the end next to the circle; turned text reads towards the circle, so
    // that is where it ends.
    if (outside) return figure.Text(what, d.At(begin), angle, turned ? DimensionFigure::ENDS : DimensionFigure::BEGINS);
    figure.Text(what, d.At(d.distance), angle, DimensionFigure::MIDDLE);
  };

  if (d.shape == FROM_CENTRE) {
    outside ? figure.Line(role, near, d.At(end), mark) : figure.Line(127, d.centre, near, 0, mark);
    text(role);
    if (outside) figure.Line(turned ? 125 : 123, d.centre, near);
  } else if (d.shape == USUAL && d.mode == RADIUS) {
    if (outside) {
      figure.Line(127, near, d.At(end), mark);
      text(role);
    } else {
      // The outer end of the text is at the distance, and the line runs beyondText past its inner
      // end. Radius 10, distance 6, width 3 and beyondText 1 give a line from 10 to 2; longer text
      // takes it across the centre.
      figure.Line(127, near, d.At(d.distance - look.beyondText - figure.TextWidth()), mark);
      figure.Text(role, d.At(d.distance), angle, turned ? DimensionFigure::BEGINS : DimensionFigure::ENDS);
    }
  } else if (outside) {
    across(126, 0);
    text(role);
    // The side towards which the text reads is drawn first: the far stub when turned, otherwise
    // the near line.
    if (turned) figure.Line(125, far, farStub, mark);
    figure.Line(role, near, d.At(end), mark);
    if (!turned) figure.Line(123, far, farStub, mark);
  } else if (d.shape == USUAL) {
    across(120, mark);
    text(120);
  } else {
    across(121, 0);
    text(120);
    const DPOINT nearStub = d.At(d.radius + look.stub);
    figure.Line(125, turned ? far : near, turned ? farStub : nearStub, mark);
    figure.Line(123, turned ? near : far, turned ? nearStub : farStub, mark);
  }
}

// A leader from the circle and a level line under the text.
void DrawNote(const Dimension& d, DimensionFigure& figure) {
  const DimensionSettings& look = figure.Look();
  const int mark = look.startMark;
  const bool outside = d.IsOutside();
  const bool turned = d.IsTurned();
  const DPOINT near = d.At(d.radius);
  const DPOINT bend = d.At(d.distance);
  const double aside = d.side ? *d.side - bend.x : 0;
  // Without a side, or with one exactly at the bend's x, the level line carries on the way the
  // leader goes. That is outwards for text outside and inwards for text inside: with `away` to the
  // upper right, right and left.
  const bool rightwards = aside != 0 ? aside > 0 : outside != turned;
  const Vector level{rightwards ? 1.0 : -1.0, 0};

  // For text outside, NOTE_FROM_CENTRE puts the mark on the line to the centre instead, so the
  // circle doesn't get two. With the text inside, the three note shapes draw the same figure.
  const bool hasLeader = figure.Line(turned ? 122 : 124, near, bend, outside && d.shape == NOTE_FROM_CENTRE ? 0 : mark);
  figure.Text(126, Moved(bend, level * look.beforeText), 0,
              rightwards ? DimensionFigure::BEGINS : DimensionFigure::ENDS);
  const int beyond = turned ? 125 : 123;
  if (outside && d.shape == NOTE_THROUGH) figure.Line(beyond, d.At(-d.radius), d.At(-d.radius - look.stub), mark);
  if (outside && d.shape == NOTE_FROM_CENTRE) figure.Line(beyond, near, d.centre, mark);
  figure.Line(193, bend, Moved(bend, level * (look.beforeText + figure.TextWidth() + look.beyondText)),
              hasLeader ? 0 : mark);
  if (outside && d.shape == NOTE_THROUGH) figure.Line(126, near, d.At(-d.radius));
}

void Draw(const Dimension& dimension, DimensionFigure& figure) {
  dimension.shape >= NOTE ? DrawNote(dimension, figure) : DrawAcross(dimension, figure);
}

PX_DIMENSION KindOf(const Dimension& d) {
  if (d.shape == NOTE) return PX_DIMENSION_LABEL;
  // These shapes match a plain note while the text is inside; outside, DrawNote adds lines to them
  // and the kind changes.
  if (d.shape > NOTE) return d.IsOutside() ? PX_DIMENSION_OTHER : PX_DIMENSION_LABEL;
  if (d.mode == DIAMETER) return PX_DIMENSION_DIAMETER;
  return d.shape == BOTH_OUTSIDE ? PX_DIMENSION_OTHER : PX_DIMENSION_RADIUS;
}

// ---- the settings ----

constexpr DimensionWindow::Length kAcross[] = {
    {1310, "１．寸法文字と寸法線間距離"_sj, &DimensionSettings::textGap},
    {1311, "２．外寸引き出し線文字距離"_sj, &DimensionSettings::beforeText},
    {1312, "３．外寸引き出し線延長距離"_sj, &DimensionSettings::beyondText},
    {1313, "４．寸法線延長の距離の長さ"_sj, &DimensionSettings::stub},
};
constexpr DimensionWindow::Length kNote[] = {
    {1310, "１．注釈文字と注釈線間距離"_sj, &DimensionSettings::textGap},
    {1311, "２．注釈線から文字開始距離"_sj, &DimensionSettings::beforeText},
    {1312, "３．終了位置から線延長距離"_sj, &DimensionSettings::beyondText},
};

constexpr double kRadius = 10;

DimensionFigure DrawSample(DimensionSample& sample, Shape shape, Vector away, double distance) {
  const Dimension dimension{shape, DIAMETER, {}, kRadius, away, distance, {}};
  DimensionFigure figure = sample.NewFigure();
  Draw(dimension, figure);
  sample.Add(figure);
  sample.Add(MakeCircle(dimension.centre, kRadius));
  return figure;
}

void DrawAcrossSample(DimensionSample& sample) {
  const DimensionSettings& look = sample.Look();
  // One unit beyond the circle makes this text outside. DrawAcross then moves it out to kRadius +
  // beforeText if that is farther, and the numbers are placed from there.
  const DimensionFigure figure = DrawSample(sample, USUAL, {1, 0}, kRadius + 1);
  const double text = kRadius + look.beforeText;
  sample.Number(1, {text + figure.TextWidth() + 2, look.textGap + 1, 0});
  sample.Number(2, {text, -2, 0});
  sample.Number(3, {text + figure.TextWidth() + look.beyondText, -2, 0});
  sample.Number(4, {-kRadius - look.stub, -2, 0});
}

void DrawNoteSample(DimensionSample& sample) {
  const DimensionSettings& look = sample.Look();
  // One radian, about 57°, puts the bend near (9.7, 15.1). Outside and not turned, the note runs
  // to the right, as the numbers below assume.
  const Vector away = Direction(1);
  const double distance = 18;
  const DimensionFigure figure = DrawSample(sample, NOTE, away, distance);
  const DPOINT text = Moved({}, away * distance + Vector{look.beforeText, 0});
  sample.Number(1, Moved(text, {figure.TextWidth() + 2, look.textGap + 1}));
  sample.Number(2, Moved(text, {0, -2}));
  sample.Number(3, Moved(text, {figure.TextWidth() + look.beyondText, -2}));
}

constexpr DimensionWindow::Page kPages[] = {{"標準型"_sj, kAcross, 1322, DrawAcrossSample},
                                            {"注釈型"_sj, kNote, 1328, DrawNoteSample}};
constexpr DimensionWindow kWindow{
    .title = "円寸法設定（指定後 [保存] ｸﾘｯｸしてください。）"_sj, .defaults = "CDIM_DEFAULT", .pages = kPages};

// ---- the command ----

enum Part {
  MODE = 1,
  SHAPE_TEXT,
  SHAPE,
  GROUP,
  PREFIX_TEXT,
  PREFIX,
  ANGLE_FIXED,
  ANGLE,
  SETTINGS,
  VALUE_TEXT = 30,
  VALUE
};

constexpr PanelPart kPanel[] = {
    {PanelPart::EDIT, VALUE, "", {0, 2, 10, 1}, "DIMSIR_VALUE"},
    {PanelPart::TEXT, VALUE_TEXT, "値"_sj, {10, 2, 6, 1}},
    {PanelPart::RADIO, MODE, "直径,半径"_sj, {0, 0, 16, 1}},
    {PanelPart::LIST, SHAPE, "標準,両外寸,中心引出,注釈型１,注釈型２,注釈型３"_sj, {0, 4, 10, 1}},
    {PanelPart::TEXT, SHAPE_TEXT, "形状"_sj, {10, 4, 6, 1}},
    {PanelPart::LIST, PREFIX, nullptr, {0, 5, 10, 1}},
    {PanelPart::TEXT, PREFIX_TEXT, "接頭"_sj, {10, 5, 6, 1}},
    {PanelPart::EDIT, ANGLE, "", {0, 6, 10, 1}, "ANGLE", "角度の入力"_sj, kAngleNumber},
    {PanelPart::CHECK, ANGLE_FIXED, "角度"_sj, {10, 6, 6, 1}},
    {PanelPart::PUSH, SETTINGS, "設定"_sj, {0, 7, 6, 1}},
    {PanelPart::RADIO, GROUP, "ｸﾞﾙｰﾌﾟ,単要素"_sj, {0, 9, 16, 1}},
};

constexpr MenuRow kMenu[] = {
    {21, "直径"_sj, MODE, DIAMETER},
    {22, "半径"_sj, MODE, RADIUS},
    kSeparator,
    {26, "角度"_sj, ANGLE_FIXED},
    kSeparator,
    {24, "ｸﾞﾙｰﾌﾟ"_sj, GROUP, 0},
    {25, "単要素"_sj, GROUP, 1},
    kSeparator,
    {23, "設定"_sj, SETTINGS},
    kSeparator,
};

// An element is picked, then a point places the text; with a note shape the first point fixes the
// bend and the second chooses the side. picked_ and position_ hold that progress. The figure and
// its kind both come from MakeDimension, so they agree for the same point.
class CDrawDimCircle final : public DimensionCommand {
 public:
  CDrawDimCircle()
      : DimensionCommand("DIM_CIR", kPanel, kMenu, {VALUE, GROUP, SETTINGS, PREFIX}, kWindow, &kCirclePrefixes) {}

 private:
  std::vector<Parameter> Parameters() override {
    return WithCommon(
        {{"モード"_sj, mode_, MODE}, {"角度フラグ"_sj, "角度"_sj, angle_}, {"形状フラグ"_sj, shape_, SHAPE}});
  }

  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return picked_.has_value(); }
  void DropFigure() override;
  std::optional<DimensionFigure> MakeFigure(DPOINT cursor) const override;
  std::optional<double> Value() const override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;

  Dimension MakeDimension(DPOINT cursor) const;
  void PointIntoArc(Dimension& dimension) const;
  double Measured(double radius) const { return mode_ == DIAMETER ? 2 * radius : radius; }

  int mode_ = DIAMETER;
  int shape_ = USUAL;
  FixedValue angle_{.check = ANGLE_FIXED, .edit = ANGLE, .angle = true, .any = true};

  std::optional<PX_ELEMENT> picked_;
  std::optional<DPOINT> position_;  // of a note
};

const char* CDrawDimCircle::Prompt() const {
  if (!picked_) return "対象となる要素を指定してください。(ESC=取消)"_sj;
  return position_ ? "方向を指定してください。(ESC=要素指示)"_sj
                   : "寸法の作図する位置を指定してください。(ESC=要素指示)"_sj;
}

Awaited CDrawDimCircle::Awaits() const {
  if (picked_) return {};
  return {PEV_GETELEM | PEV_GRPFIND, PX_KIND_CIRCLE | PX_KIND_ARC | PX_KIND_ELLIPSE | PX_KIND_ELLIPTIC_ARC};
}

void CDrawDimCircle::DropFigure() {
  picked_.reset();
  position_.reset();
}

std::optional<double> CDrawDimCircle::Value() const {
  if (!picked_) return {};
  const bool isRound = picked_->type == PX_TYPE_CIRCLE || picked_->type == PX_TYPE_ARC;
  // No cursor is known here, so an ellipse is measured on its major axis, while MakeFigure takes
  // the axis the cursor selects. With half axes of 20 and 10 the diameter here is 40, though the
  // figure may show 20.
  return Measured(isRound ? picked_->circle.radius : Distance(picked_->ellipse.centre, picked_->ellipse.majorEnd));
}

void CDrawDimCircle::OnPick(PX_NODE* element, DPOINT /*at*/) {
  picked_ = Read(element);
  Hold(element);
}

void CDrawDimCircle::OnPointEvent(DPOINT point) {
  if (shape_ >= NOTE && !position_) {
    position_ = point;
    return;
  }
  // MakeFigure is empty only while nothing is picked, so the dereference relies on picked_ being
  // set. If Append fails, the element and the bend stay.
  if (Append(*MakeFigure(point), PX_ROLE_CIRCLE_DIMENSION, KindOf(MakeDimension(point)))) DropFigure();
}

std::optional<DimensionFigure> CDrawDimCircle::MakeFigure(DPOINT cursor) const {
  if (!picked_) return {};
  const Dimension dimension = MakeDimension(cursor);
  DimensionFigure figure = NewFigure(Measured(dimension.radius));
  Draw(dimension, figure);
  return figure;
}

Dimension CDrawDimCircle::MakeDimension(DPOINT cursor) const {
  const PX_ELEMENT& element = *picked_;
  // Once the bend is fixed, the cursor does no more than choose the side, through its x.
  const DPOINT position = position_.value_or(cursor);
  // The centre is read through `circle` for ellipses too, so an element must keep both centres in
  // the same place. The radius set here is replaced further down for an ellipse.
  Dimension dimension{.shape = static_cast<Shape>(shape_),
                      .mode = static_cast<Mode>(mode_),
                      .centre = element.circle.centre,
                      .radius = element.circle.radius,
                      .away = {1, 0},
                      .distance = 0,
                      .side = position_ ? std::optional<double>(cursor.x) : std::nullopt};
  const Vector to = From(dimension.centre, position);
  if (element.type == PX_TYPE_ELLIPSE || element.type == PX_TYPE_ELLIPTIC_ARC) {  // along the nearer axis
    const Ellipse ellipse(element.ellipse.centre, element.ellipse.majorEnd, element.ellipse.ratio);
    const Vector inward = ellipse.Inward(position);
    const bool second = std::abs(inward.x) < std::abs(inward.y);
    dimension.away = second ? Left(ellipse.axis) : ellipse.axis;
    dimension.radius = second ? ellipse.second : ellipse.first;
  } else if (angle_.on != 0) {
    // Ellipses have taken their branch already, so a fixed angle affects circles and arcs only.
    dimension.away = Direction(angle_.value);
  } else if (Length(to) > Tolerance()) {
    // A position on the centre has no direction; `away` then stays (1, 0) and nothing is divided
    // by zero.
    dimension.away = to * (1 / Length(to));
  }
  // This is the position projected on the line, not its distance from the centre. With a fixed
  // angle of 0° and a position 15 to the left and 4 up it is -15, which becomes `away` (-1, 0) and
  // distance 15.
  dimension.distance = Dot(dimension.away, to);
  if (dimension.distance < 0) {
    dimension.away = dimension.away * -1;
    dimension.distance = -dimension.distance;
  }
  // Comes last because it starts from the final direction and distance. Elliptic arcs are left as
  // they are.
  if (element.type == PX_TYPE_ARC) PointIntoArc(dimension);
  return dimension;
}

// Where the arc does not reach, its other half may; else its nearer end is dimensioned.
void CDrawDimCircle::PointIntoArc(Dimension& dimension) const {
  const ElementFigure arc(*picked_);
  const auto isOnArc = [&](Vector away) { return arc.Holds(Moved(dimension.centre, away * dimension.radius)); };
  if (isOnArc(dimension.away)) return;
  const double inside = settings_.InDrawing().beforeText;
  // With an upper half circle and a cursor straight below, `away` turns to point up. The cursor is
  // then behind the centre, so the text takes the distance `inside` instead.
  if (isOnArc(dimension.away * -1)) {
    dimension.away = dimension.away * -1;
    dimension.distance = inside;
    return;
  }
  const DPOINT position = dimension.At(dimension.distance);
  const bool atEnd = Distance(arc.At(1), position) < Distance(arc.At(0), position);
  // Take an arc from 0° to 60° and text 20 out at 100°: 280° is off the arc too, so the end at 60°
  // gives the direction and 20 cos 40°, about 15.3, the distance. At 160° the projection is
  // negative and `inside` replaces it.
  dimension.away = Line(dimension.centre, arc.At(atEnd ? 1 : 0)).direction;
  dimension.distance = Dot(dimension.away, From(dimension.centre, position));
  if (dimension.distance <= 0) dimension.distance = inside;
}

const Command<CDrawDimCircle> kCommand("円寸法"_sj);

}  // namespace
