#include "app/cmdarch/structure/drawing.h"
#include "lib/shared/figures.h"
#include "lib/shared/parameter_panel.h"

using namespace geometry;
using architecture::ColumnData;

namespace {

// From the upper left corner clockwise, then turned.
Body::Outline Sides(const Column& column, double more) {
  if (column.isRound) {
    const int radius = column.data.width / 2;
    return {MakeCircle(column.centre, radius + more)};
  }
  const Vector right = Direction(column.angle) * (column.data.width / 2.0 + more);
  const Vector up = geometry::Left(Direction(column.angle)) * (column.data.depth / 2.0 + more);
  const DPOINT corners[] = {Moved(column.centre, up + right * -1), Moved(column.centre, up + right),
                            Moved(column.centre, right + up * -1), Moved(column.centre, right * -1 + up * -1)};
  Body::Outline sides;
  for (std::size_t i = 0; i < 4; ++i) sides.push_back(MakeLine(corners[i], corners[(i + 1) % 4]));
  return sides;
}

DPOINT Middle(const PX_ELEMENT& side) { return Moved(side.line.start, From(side.line.start, side.line.end) * 0.5); }

// Groups of three slanting lines, the outer ones as far as they lie in the column.
std::vector<PX_ELEMENT> ConcreteLines(const Body::Outline& sides, const ColumnData& data, double gap) {
  constexpr int kSmall = 250;
  const DPOINT corners[] = {sides[0].line.start, sides[1].line.start, sides[2].line.start, sides[3].line.start};
  std::vector<PX_ELEMENT> lines;
  if (std::min(data.width, data.depth) < kSmall) {
    lines = {MakeLine(corners[1], corners[3])};
  } else {
    lines = {MakeLine(Middle(sides[0]), Middle(sides[3])), MakeLine(Middle(sides[1]), Middle(sides[2]))};
  }
  const Region area(sides);
  for (std::size_t i = 0, count = lines.size(); i < count; ++i) {
    const Line line(lines[i].line.start, lines[i].line.end);
    for (const double aside : {-gap, gap}) {
      const DPOINT from = Moved(line.start, geometry::Left(line.direction) * aside);
      const double longer = data.width + data.depth;
      const PX_ELEMENT beside =
          MakeLine(Moved(from, line.direction * -longer), Moved(from, line.direction * (2 * longer)));
      for (const PX_ELEMENT& piece : area.Clip(beside, Region::Place::kInside)) lines.push_back(piece);
    }
  }
  return lines;
}

std::vector<PX_ELEMENT> Strokes(const Column& column, const ColumnStyle& style) {
  const ColumnData& data = column.data;
  const bool isBeam = data.kind == ColumnData::kHBeam;
  const double half = isBeam ? data.depth / 2.0 : style.frameShare * std::min(data.width, data.depth) / 2;
  const double out = isBeam ? data.width / 2.0 : half * (column.angle == 0 ? style.strokeShare : 1);
  const double up = isBeam || column.angle == 0 ? half : half * style.strokeShare;
  const Vector along = Direction(column.angle) * out;
  const Vector across = geometry::Left(Direction(column.angle)) * up;
  const DPOINT right = Moved(column.centre, along), left = Moved(column.centre, along * -1);
  return {MakeLine(Moved(right, across * -1), Moved(right, across)),
          MakeLine(Moved(left, across), Moved(left, across * -1)), MakeLine(right, left)};
}

ColumnStyle StyleOfSettings() {
  ColumnStyle style;
  const SettingsFile file = ArchitectureSettings();
  for (const Parameter& parameter : style.Parameters()) {
    if (parameter.integer != nullptr) *parameter.integer = file.GetInt("HASIRA", parameter.key, *parameter.integer);
    if (parameter.real != nullptr) *parameter.real = file.GetReal("HASIRA", parameter.key, *parameter.real);
  }
  return style;
}

}  // namespace

std::vector<Parameter> ColumnStyle::Parameters() {
  return {{"柱レイヤ番号"_sj, sides.layer},  {"柱色"_sj, sides.colour},        {"柱線種"_sj, sides.type},
          {"柱線幅"_sj, sides.width},        {"仕上げ線色"_sj, finish.colour}, {"仕上げ線種"_sj, finish.type},
          {"仕上げ線幅"_sj, finish.width},   {"記号線色"_sj, symbol.colour},   {"記号線種"_sj, symbol.type},
          {"記号線幅"_sj, symbol.width},     {"記号線間隔"_sj, gap},           {"記号表示"_sj, showsSymbol},
          {"Ｈ柱文字比率"_sj, strokeShare},  {"Ｈ柱枠比率"_sj, frameShare},    {"Ｈ柱文字色"_sj, strokes.colour},
          {"Ｈ柱文字線幅"_sj, strokes.width}};
}

Body BodyOf(const Column& column) {
  return {.kind = Body::kColumn, .core = Sides(column, 0), .finish = Sides(column, std::fmax(column.data.finish, 0))};
}

ElementTree DrawnColumn(const Column& column, double drawingScale) {
  const ColumnData& data = column.data;
  const ColumnStyle style = column.style ? *column.style : StyleOfSettings();
  ElementTree group = GroupOf(column.isRound ? architecture::kRoundColumn : architecture::kColumn, data);
  const auto add = [&](int tag, const PX_ELEMENT& line, Look look) {
    look.layer = style.sides.layer;
    group.members.push_back(Piece(tag, line, look));
  };
  const Body::Outline sides = Sides(column, 0);
  const bool isSteel =
      !column.isRound && (data.kind == ColumnData::kSteel || data.kind == ColumnData::kSteelInConcrete);
  const bool isBeam = !column.isRound && data.kind == ColumnData::kHBeam;
  add(architecture::kStartPoint, MakePoint(column.centre), style.sides);
  if (!isBeam) {
    for (std::size_t i = 0; i < sides.size(); ++i) add(static_cast<int>(i) + 1, sides[i], style.sides);
    if (std::fabs(data.finish) > tolerances.length) {
      int tag = architecture::kFirstFinish;
      for (const PX_ELEMENT& side : Sides(column, data.finish)) add(tag++, side, style.finish);
    }
  }
  if (column.isRound) return group;
  const bool isConcrete = data.kind == ColumnData::kConcrete || data.kind == ColumnData::kSteelInConcrete;
  if (isConcrete && style.showsSymbol) {
    for (const PX_ELEMENT& line : ConcreteLines(sides, data, style.gap / drawingScale)) {
      add(architecture::kSymbol, line, style.symbol);
    }
  }
  if (data.kind == ColumnData::kWood) {
    for (const std::size_t i : {0, 1}) {
      add(architecture::kSymbol, MakeLine(sides[i].line.start, sides[i + 2].line.start), style.symbol);
    }
  }
  if (isSteel || isBeam) {
    for (const PX_ELEMENT& stroke : Strokes(column, style)) add(architecture::kAxis, stroke, style.strokes);
  }
  return group;
}

// ---- from a group ----

// Its sides tell its angle, and where its centre lies when it has no point there. An H has only its strokes.
std::optional<Column> ColumnOf(const ElementTree& group) {
  Column column{.data = RecordOf<ColumnData>(*group.data), .isRound = group.tag == architecture::kRoundColumn};
  const ColumnData& data = column.data;
  std::optional<DPOINT> centre = PointOf(group, architecture::kStartPoint);
  std::optional<Line> middles[2];  // between opposite sides
  std::vector<PX_ELEMENT> strokes;
  for (const ElementTree& member : group.members) {
    if (!centre && column.isRound && member.tag == 1) centre = member.element.circle.centre;
    if (member.element.type != PX_TYPE_LINE) continue;
    if (member.tag == architecture::kAxis) strokes.push_back(member.element);
    const bool isFinish = member.tag >= architecture::kFirstFinish && member.tag < architecture::kFirstFinish + 4;
    if (!isFinish && (member.tag < 1 || member.tag > 4)) continue;
    const int side = isFinish ? member.tag - architecture::kFirstFinish : member.tag - 1;
    const Line line(member.element.line.start, member.element.line.end);
    const double inwards = (side % 2 == 0 ? data.depth : data.width) / 2.0 + (isFinish ? data.finish : 0);
    const DPOINT middle = Moved(line.start, geometry::Left(line.direction) * -inwards);
    if (!middles[0] && !middles[1]) {
      column.angle = NormalizeAngle(std::atan2(line.direction.y, line.direction.x) + side * std::numbers::pi / 2);
    }
    if (!middles[side % 2]) middles[side % 2].emplace(middle, Moved(middle, line.direction));
  }
  if (!middles[0] && !middles[1] && strokes.size() == 3) {
    const Vector way = From(strokes[2].line.end, strokes[2].line.start);
    column.angle = NormalizeAngle(std::atan2(way.y, way.x));
    if (!centre) centre = Middle(strokes[2]);
  }
  if (!centre && middles[0] && middles[1]) centre = middles[0]->At(middles[0]->Along(middles[1]->start));
  if (!centre || data.width <= 0 || (!column.isRound && data.depth <= 0)) return std::nullopt;
  column.centre = *centre;
  return column;
}
