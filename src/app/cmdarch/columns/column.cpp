// 柱: a column beside a point, or one at each crossing of a grid of axis lines.
#include "app/cmdarch/structure/structure_edit.h"
#include "app/cmdarch/style_window.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/drawing_scale.h"

using namespace geometry;
using architecture::ColumnData;

namespace {

enum Part {
  WAY = 1,
  WIDTH_CAPTION = 3,
  WIDTH,
  DEPTH_CAPTION,
  DEPTH,
  FINISH_ON,
  FINISH,
  BASE_LINE,
  JOINS_CAPTION = 18,
  JOINS_WALLS,
  KIND_CAPTION,
  KIND,
  STYLE,
  JOINS_COLUMNS = 24,
  SHIFT_ON = 30,
  SHIFT_UP_DOWN,
  SHIFT_UP,
  SHIFT_LEFT_RIGHT,
  SHIFT_ASIDE,
};
enum Way { SINGLE, ALL };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, WAY, "単独,一括"_sj, {0, 0, 16, 1}},
    {PanelPart::LIST, KIND, "角柱,木柱,H鋼,鉄骨柱,SRC柱,RC柱,円柱"_sj, {0, 1, 8, 1}},
    {PanelPart::TEXT, KIND_CAPTION, "柱種別"_sj, {8, 1, 8, 1}},
    {PanelPart::EDIT, WIDTH, "", {0, 2, 8, 1}, "HASHIRA_W", "柱横幅の入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, WIDTH_CAPTION, "柱横幅"_sj, {8, 2, 8, 1}},
    {PanelPart::EDIT, DEPTH, "", {0, 3, 8, 1}, "HASHIRA_W", "柱縦幅の入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, DEPTH_CAPTION, "柱縦幅"_sj, {8, 3, 8, 1}},
    {PanelPart::EDIT, FINISH, "", {0, 4, 8, 1}, "HASHIRA_S", "仕上幅の入力"_sj, kAngleNumber},
    {PanelPart::CHECK, FINISH_ON, "仕上幅"_sj, {8, 4, 8, 1}},
    {PanelPart::PUSH, STYLE, "ｽﾀｲﾙ"_sj, {0, 5, 8, 1}},
    {PanelPart::CHECK, BASE_LINE, "基準線"_sj, {8, 5, 8, 1}},
    {PanelPart::CHECK, SHIFT_ON, "芯ずれ"_sj, {8, 6, 8, 1}},
    {PanelPart::EDIT, SHIFT_UP, "", {0, 7, 8, 1}, "HASHIRA_Z", "芯ずれ上下の入力"_sj, 1},
    {PanelPart::LIST, SHIFT_UP_DOWN, "上,下"_sj, {8, 7, 8, 1}},
    {PanelPart::EDIT, SHIFT_ASIDE, "", {0, 8, 8, 1}, "HASHIRA_Z", "芯ずれ左右の入力"_sj, 1},
    {PanelPart::LIST, SHIFT_LEFT_RIGHT, "左,右"_sj, {8, 8, 8, 1}},
    {PanelPart::CHECK, JOINS_WALLS, "壁"_sj, {0, 10, 4, 1}},
    {PanelPart::CHECK, JOINS_COLUMNS, "柱"_sj, {4, 10, 4, 1}},
    {PanelPart::TEXT, JOINS_CAPTION, "包絡"_sj, {8, 10, 8, 1}},
};

constexpr MenuRow kMenu[] = {
    {101, "単独"_sj, WAY, SINGLE}, {102, "一括"_sj, WAY, ALL},    kSeparator,
    {105, "仕上幅"_sj, FINISH_ON}, {106, "基準線"_sj, BASE_LINE}, {107, "包絡"_sj, JOINS_WALLS},
    {108, "ｽﾀｲﾙ"_sj, STYLE},       {110, "芯ずれ"_sj, SHIFT_ON},  kSeparator,
};

// In the order of the list; the last one is round.
constexpr ColumnData::Kind kKinds[] = {
    ColumnData::kSquare,          ColumnData::kWood,     ColumnData::kHBeam, ColumnData::kSteel,
    ColumnData::kSteelInConcrete, ColumnData::kConcrete, ColumnData::kSquare};
constexpr int kRound = 6;

// The lines of a grid, by direction: those that stand side by side from left to right, and those above each other.
struct GridLines {
  std::vector<PX_LINE> directions[2];
  double angle = 0;  // of the second ones, so that the first ones run upwards
};

std::optional<GridLines> GridIn(const DRECT& area) {
  constexpr int kMostLines = 100;
  for (PX_NODE* const group : FindGroups(area, CurrentPage())) {
    if (KoGET_TAGVALUE(group) != architecture::kGrid) continue;
    GridLines grid;
    for (const ElementTree& member : ReadTree(group).members) {
      const bool isLine = member.element.type == PX_TYPE_LINE && member.tag >= 1 && member.tag <= 2 * kMostLines;
      if (isLine) grid.directions[member.tag > kMostLines].push_back(member.element.line);
    }
    if (grid.directions[0].empty() || grid.directions[1].empty()) continue;
    const Line first(grid.directions[0][0].start, grid.directions[0][0].end);
    Vector along = Line(grid.directions[1][0].start, grid.directions[1][0].end).direction;
    if (Cross(along, first.direction) < 0) along = along * -1;
    grid.angle = NormalizeAngle(std::atan2(along.y, along.x));
    return grid;
  }
  return std::nullopt;
}

class CHashira final : public DrawCommand {
 public:
  CHashira() : DrawCommand("HASIRA", kPanel, kMenu, ArchitectureSettings()) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override;
  void MakePanel() override {
    NameArchitectureLayer(style_.sides.layer, layerName_);
    ShowPanel("K_HASIRA");
  }
  bool Takes(int part, double typed) const override;
  void OnPanelEvent(int part, int before) override;
  void AskForStyle();

  const char* Prompt() const override;
  Awaited Awaits() const override {
    return followsLine_ && !angle_ ? Awaited{PEV_GETELEM, kLinesAndCurves} : Awaited{};
  }
  bool FigureBegun() const override { return given_ || angle_; }
  void DropFigure() override { given_.reset(); }
  void StepBack() override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;

  Column ColumnAt(DPOINT centre, double angle) const;
  DPOINT CentreFor(DPOINT cursor) const;  // beside the point that was given, or about it
  void PlaceAt(std::span<const DPOINT> centres, double angle);
  void PlaceOnGrid(DPOINT opposite);

  int way_ = SINGLE;
  int kind_ = 0;
  int width_ = 200;
  int depth_ = 200;
  int hasFinish_ = 1;
  double finish_ = 10;
  int followsLine_ = 0;
  int isShifted_ = 0;
  int shiftsDown_ = 0;
  int up_ = 0;
  int shiftsRight_ = 0;
  int aside_ = 0;
  Joins joins_{1, 0};
  ColumnStyle style_;
  std::string layerName_ = "柱、壁"_sj;
  int leastWidth_ = 1, mostWidth_ = 9999;
  int leastShift_ = -9999, mostShift_ = 9999;
  double leastFinish_ = 0.1, mostFinish_ = 999.9;

  std::optional<double> angle_;  // of the line that was picked
  std::optional<DPOINT> given_;  // beside which it will stand, or a corner of the frame
};

std::vector<Parameter> CHashira::Parameters() {
  std::vector<Parameter> all = style_.Parameters();
  all.insert(all.end(), {{"柱レイヤ名称"_sj, layerName_},
                         {"処理種別"_sj, way_, WAY},
                         {"作画種別"_sj, kind_, KIND},
                         {"柱横幅"_sj, width_, WIDTH},
                         {"柱縦幅"_sj, depth_, DEPTH},
                         {"基準線"_sj, followsLine_, BASE_LINE},
                         {"包絡種別"_sj, joins_.walls, JOINS_WALLS},
                         {nullptr, joins_.columns, JOINS_COLUMNS},
                         {"仕上げ"_sj, hasFinish_, FINISH_ON},
                         {"仕上げ幅"_sj, finish_, FINISH},
                         {"柱幅最大値"_sj, mostWidth_},
                         {"柱幅最小値"_sj, leastWidth_},
                         {"ズレ幅最大値"_sj, mostShift_},
                         {"ズレ幅最小値"_sj, leastShift_},
                         {"仕上げ幅最大値"_sj, mostFinish_},
                         {"仕上げ幅最小値"_sj, leastFinish_},
                         {"芯ずれフラグ"_sj, isShifted_, SHIFT_ON},
                         {"芯ずれ幅上下"_sj, up_, SHIFT_UP},
                         {"芯ずれ幅左右"_sj, aside_, SHIFT_ASIDE},
                         {"芯ずれ方向上下"_sj, shiftsDown_, SHIFT_UP_DOWN},
                         {"芯ずれ方向左右"_sj, shiftsRight_, SHIFT_LEFT_RIGHT}});
  return all;
}

const char* CHashira::Prompt() const {
  if (way_ == ALL) {
    return given_ ? "終点の位置を指定してください。(ESC=始点)"_sj : "始点の位置を指定してください。(ESC=取消)"_sj;
  }
  if (given_) return "作図する方向を指定してください。(ESC=配置点)"_sj;
  if (!followsLine_) return "作図する位置を指定してください。(ESC=取消)"_sj;
  return angle_ ? "作画位置を指定してください。(ESC=配置点)"_sj : "基準となる線を指定してください。(ESC=取消)"_sj;
}

void CHashira::StepBack() {
  if (!given_) angle_.reset();
  given_.reset();
}

void CHashira::OnPick(PX_NODE* element, DPOINT /*at*/) {
  const ElementFigure line(Read(element));
  const Vector way = From(line.At(0), line.At(1));
  const double angle = NormalizeAngle(std::atan2(way.y, way.x));
  angle_ = angle <= Tolerance() ? std::numbers::pi : angle;
  Hold(element);
}

Column CHashira::ColumnAt(DPOINT centre, double angle) const {
  Column column{.isRound = kind_ == kRound, .centre = centre, .angle = angle, .style = style_};
  column.data.width = width_;
  column.data.depth = depth_;
  column.data.finish = hasFinish_ ? finish_ : 0;
  column.data.kind = kKinds[kind_];
  return column;
}

// Of a corner, a side's middle and the point itself that which lies nearest to the cursor.
DPOINT CHashira::CentreFor(DPOINT cursor) const {
  const bool addsSize = std::atoi(CmdArgText().c_str()) == 1;
  const double across = isShifted_ ? aside_ + (addsSize ? width_ / 2.0 : 0) : width_ / 2.0;
  const double up = isShifted_ ? up_ + (addsSize ? depth_ / 2.0 : 0) : depth_ / 2.0;
  const Vector right = Direction(angle_.value_or(0)) * across;
  const Vector above = Left(Direction(angle_.value_or(0))) * up;
  DPOINT nearest = *given_;
  for (const double x : {0, -1, 1}) {
    for (const double y : {0, -1, 1}) {
      const DPOINT candidate = Moved(*given_, right * x + above * y);
      if (Distance(candidate, cursor) < Distance(nearest, cursor)) nearest = candidate;
    }
  }
  return nearest;
}

void CHashira::PlaceAt(std::span<const DPOINT> centres, double angle) {
  StructureEdit edit(joins_);
  for (const DPOINT& centre : centres) edit.Add(ColumnAt(centre, angle));
  if (edit.Commit()) given_.reset();
}

void CHashira::OnPointEvent(DPOINT point) {
  if (way_ == ALL && given_) return PlaceOnGrid(point);
  if (given_ || (way_ == SINGLE && kind_ == kRound)) {
    const DPOINT centre = given_ ? CentreFor(point) : point;
    return PlaceAt({&centre, 1}, angle_.value_or(0));
  }
  given_ = point;
}

void CHashira::PlaceOnGrid(DPOINT opposite) {
  const DRECT area{std::fmin(given_->x, opposite.x), std::fmax(given_->y, opposite.y), std::fmax(given_->x, opposite.x),
                   std::fmin(given_->y, opposite.y)};
  given_.reset();
  const std::optional<GridLines> grid = GridIn(area);
  if (!grid) return;
  const Vector right = Direction(grid->angle);
  const Vector shift =
      isShifted_ ? right * (shiftsRight_ ? aside_ : -aside_) + Left(right) * (shiftsDown_ ? -up_ : up_) : Vector{0, 0};
  std::vector<DPOINT> centres;
  for (const PX_LINE& first : grid->directions[0]) {
    for (const PX_LINE& second : grid->directions[1]) {
      for (const ElementCrossing& crossing : CrossElements(ElementFigure(MakeLine(first.start, first.end)),
                                                           ElementFigure(MakeLine(second.start, second.end)))) {
        const DPOINT at = crossing.point;
        const bool isIn = at.x >= area.left && at.x <= area.right && at.y >= area.bottom && at.y <= area.top;
        if (isIn && crossing.IsOnBoth()) centres.push_back(Moved(at, shift));
      }
    }
  }
  if (!centres.empty()) PlaceAt(centres, grid->angle);
}

int CHashira::RubberBandProc(DPOINT cursor) {
  if (way_ == ALL) return given_ ? ShowRubberFrame(*given_, cursor) : 0;
  if (followsLine_ && !angle_) return 0;
  ShowTree(Drawn(ColumnAt(given_ ? CentreFor(cursor) : cursor, angle_.value_or(0)), DrawingScale()));
  KoRUB_DSPALL(0);
  return 1;
}

// ---- the panel ----

bool CHashira::Takes(int part, double typed) const {
  switch (part) {
    case WIDTH:
    case DEPTH: return typed >= leastWidth_ && typed <= mostWidth_;
    case SHIFT_UP:
    case SHIFT_ASIDE: return typed >= leastShift_ && typed <= mostShift_;
    case FINISH: return std::fabs(typed) >= leastFinish_ && std::fabs(typed) <= mostFinish_;
    default: return true;
  }
}

void CHashira::OnPanelEvent(int part, int /*before*/) {
  if (part == WAY || part == BASE_LINE) {
    given_.reset();
    angle_.reset();
    if (way_ == ALL) SetValue(BASE_LINE, followsLine_ = 0);
  }
  if (part == STYLE) AskForStyle();
}

void CHashira::AskForStyle() {
  ColumnStyle before = style_;
  const auto sample = [&] {
    std::vector<PX_ELEMENT> lines;
    for (const PX_ELEMENT& side : MakeFrame({2, 2}, {6, 6})) lines.push_back(WithLook(side, style_.sides));
    for (const PX_ELEMENT& side : MakeFrame({1, 1}, {7, 7})) lines.push_back(WithLook(side, style_.finish));
    return lines;
  };
  if (!::AskForStyle({{"柱線"_sj, 1031, 1034, style_.sides}, {"仕上線"_sj, 1032, 1035, style_.finish}}, sample)) return;
  style_.symbol.colour = style_.strokes.colour = style_.sides.colour;
  KeepChanged("HASIRA", before.Parameters(), style_.Parameters());
}

const Command<CHashira> kCommand("柱"_sj);

}  // namespace
