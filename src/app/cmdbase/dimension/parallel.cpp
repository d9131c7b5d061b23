// 平行寸法: the distance of two points, level, upright or as they lie. Dimensions may run on in a chain along one line.
// With an option file, the ends of all lines in a frame can be dimensioned at once.
#include "app/cmdbase/dimension/dimension_command.h"
#include "app/cmdbase/dimension/option_file.h"
#include "app/cmdbase/dimension/parallel_figure.h"
#include "lib/shared/element_source.h"
#include "lib/shared/figures.h"

using namespace geometry;

namespace {

const DimensionPrefixes kPrefixes{"HVFSTRING", "HvfStr", {"φ"_sj, "□"_sj, "±"_sj, "R", "t", "Sφ"_sj}};

// Numbering starts at 1, because a Parts::prefix of 0 means a panel without prefixes.
enum Part {
  MODE = 1,
  FREE,
  PICKED,
  SHAPE_TEXT,
  SHAPE,
  GROUP,
  CENTRED,
  PREFIX_TEXT,
  PREFIX,
  SETTINGS,
  VALUE,
  VALUE_TEXT,
  CHAIN = 33,
  HEIGHT_FIXED,
  HEIGHT,
  DETECT = 71,
};
// These numbers are stored as a parameter. The radio in the panel has another order: level,
// upright, as they lie.
enum Mode { AS_THEY_LIE, LEVEL, UPRIGHT };

// DETECT has to stay the last row, since the constructor cuts off the last one when there is no
// option file.
constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, MODE, "水平,垂直,自由"_sj, {0, 0, 16, 1}},
    {PanelPart::CHECK, FREE, "自由"_sj, {0, 1, 8, 1}},
    {PanelPart::CHECK, PICKED, "要素"_sj, {8, 1, 8, 1}},
    {PanelPart::CHECK, CHAIN, "連続"_sj, {8, 2, 8, 1}},
    {PanelPart::EDIT, VALUE, "", {0, 3, 10, 1}, "PDIMHVF_VALUE"},
    {PanelPart::TEXT, VALUE_TEXT, "値"_sj, {10, 3, 6, 1}},
    {PanelPart::EDIT, HEIGHT, "", {0, 4, 10, 1}, "PDIMHVF_HIKIDASHIKOU", "引出高"_sj, kPositiveNumber},
    {PanelPart::CHECK, HEIGHT_FIXED, "引出高"_sj, {10, 4, 6, 1}},
    {PanelPart::LIST, SHAPE, "標準,両外寸"_sj, {0, 5, 10, 1}},
    {PanelPart::TEXT, SHAPE_TEXT, "形状"_sj, {10, 5, 6, 1}},
    {PanelPart::LIST, PREFIX, nullptr, {0, 6, 10, 1}},
    {PanelPart::TEXT, PREFIX_TEXT, "接頭"_sj, {10, 6, 6, 1}},
    {PanelPart::PUSH, SETTINGS, "設定"_sj, {0, 7, 6, 1}},
    {PanelPart::CHECK, CENTRED, "ｾﾝﾀﾘﾝｸﾞ"_sj, {8, 7, 8, 1}},
    {PanelPart::RADIO, GROUP, "ｸﾞﾙｰﾌﾟ,単要素"_sj, {0, 9, 16, 1}},
    {PanelPart::CHECK, DETECT, "自動検出"_sj, {0, 2, 8, 1}},  // only with an option file
};

// The values for MODE count like the radio in the panel, not like the enum Mode.
constexpr MenuRow kMenu[] = {
    {21, "水平"_sj, MODE, 0},
    {22, "垂直"_sj, MODE, 1},
    {23, "自由"_sj, MODE, 2},
    kSeparator,
    {24, "自由"_sj, FREE},
    {25, "要素"_sj, PICKED},
    kSeparator,
    {26, "ｾﾝﾀﾘﾝｸﾞ"_sj, CENTRED},
    kSeparator,
    {28, "グループ"_sj, GROUP, 0},
    {29, "単要素"_sj, GROUP, 1},
    kSeparator,
    {27, "設定"_sj, SETTINGS},
    kSeparator,
};

// Points and picks move given_ from 0 to 2, and a further point places the dimension. With
// detects_ on, corner_ and ends_ take over that part. ParallelOptions has to be the first base:
// its section and file are needed to construct DimensionCommand, which keeps a pointer into
// section.
class CDrawDimParallel final : private ParallelOptions, public DimensionCommand {
 public:
  CDrawDimParallel();
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return WithCommon({{"モード"_sj, mode_, InWords{"0:自由 1:水平 2:垂直"_sj, 0, 2}},
                       {"指示"_sj, free_, InWords{"0:要素 1:自由"_sj}},
                       {"iAuto", detects_},
                       {"センタリング"_sj, centred_, CENTRED},
                       {"形状フラグ"_sj, outside_, SHAPE},
                       {"IRENZOKU", chained_, CHAIN},
                       {"HIKIDASHIFG", "HIKIDASHIH", height_},
                       {"固定寸法フラグ"_sj, hasFixedLength_, InWords{"寸法の長さを固定 (0:しない 1:する)"_sj}},
                       {"固定寸法長さ"_sj, fixedLength_, InWords{"固定する長さ"_sj, 0.01, 1e6}}});
  }

  void OnPanelMade() override;
  const char* Prompt() const override;
  Awaited Awaits() const override;
  // line_ alone does not count: it may be left from a finished dimension, ready for a chain to be
  // switched on.
  bool FigureBegun() const override { return given_ > 0 || corner_; }
  void DropFigure() override;
  std::optional<DimensionFigure> MakeFigure(DPOINT cursor) const override;
  std::optional<double> Value() const override;
  void OnPointEvent(DPOINT point) override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPart(int part, int before) override;

  std::optional<ParallelSpan> Between(DPOINT from, DPOINT to) const;  // none: without a length
  std::optional<ParallelSpan> SpanTo(DPOINT cursor) const;
  std::optional<ParallelDimension> MakeDimension(DPOINT cursor) const;
  DPOINT LineFor(const ParallelSpan& span, DPOINT cursor) const;

  std::optional<DimensionFigure> FigureOf(const ParallelDimension& dimension) const;
  bool Place(const ParallelDimension& dimension);

  // True whenever a file was named, even if that file sets no input layer.
  bool HasFile() const { return layers_.has_value(); }
  void Detect(DPOINT point);
  void PlaceAlong(ParallelSpan span, DPOINT position);  // a chain through all ends, in the direction of the span
  std::vector<DPOINT> EndsUpTo(DPOINT corner) const;    // in order
  void ShowInput();

  int mode_ = LEVEL;
  int free_ = 1;
  int detects_ = 0;  // only with an option file
  int centred_ = 0;
  int outside_ = 0;
  int chained_ = 0;
  FixedValue height_{.check = HEIGHT_FIXED, .edit = HEIGHT};
  int hasFixedLength_ = 0;
  double fixedLength_ = 1000;

  // 0: none, 1: the start in span_.from, 2: the whole of span_, so that just the place is missing.
  int given_ = 0;               // points
  ParallelSpan span_{};         // of the last dimension too, for a chain to run on from
  // Set by Place() and reset by DropFigure(). While it is set, further dimensions keep to this
  // line and to the direction of span_.
  std::optional<DPOINT> line_;  // of that one

  std::optional<DPOINT> corner_;  // of the frame
  // Empty until the second corner is given.
  std::vector<DPOINT> ends_;      // of the lines in it
  std::optional<OptionLayers> layers_;
};

// Without a file the panel loses its last row, and the settings come from the file that all
// dimensions share.
CDrawDimParallel::CDrawDimParallel()
    : ParallelOptions(CmdArgText()),
      DimensionCommand(section.c_str(), std::span(kPanel).first(std::size(kPanel) - (file.empty() ? 1 : 0)), kMenu,
                       {VALUE, GROUP, SETTINGS, PREFIX}, kParallelWindow, &kPrefixes,
                       file.empty() ? SettingsFile::Configured("DIM") : SettingsFile(file)) {
  if (!file.empty()) layers_.emplace(SettingsFile(file));
}

// ---- steps ----

const char* CDrawDimParallel::Prompt() const {
  if (detects_ != 0) {
    if (!corner_) return "領域の始点の位置を指定してください。(ESC=取消)"_sj;
    return ends_.empty() ? "領域の終点の位置を指定してください。(ESC=始点)"_sj
                         : "引き出し点を指定してください。(ESC=始点)"_sj;
  }
  if (given_ == 0) {
    return free_ != 0 ? "始点の位置を指定してください。(ESC=取消)"_sj
                      : "対象となる要素を指定してください。(ESC=取消)"_sj;
  }
  if (given_ == 1) return "終点の位置を指定してください。(ESC=始点)"_sj;
  // In a chain the start came from the dimension before, not from a picked element, so the prompt
  // names the start even when free_ is 0.
  return free_ != 0 || line_ ? "作図する位置を指定してください。(ESC=始点)"_sj
                             : "作図する位置を指定してください。(ESC=要素)"_sj;
}

Awaited CDrawDimParallel::Awaits() const {
  // Just the first step picks an element. A chain that began with a picked line goes on with
  // points.
  if (free_ == 0 && detects_ == 0 && given_ == 0) return {PEV_GETELEM | PEV_GRPFIND, PX_KIND_LINE};
  return {};
}

void CDrawDimParallel::DropFigure() {
  // span_ keeps its old contents, which count for nothing while given_ is 0 and line_ is empty.
  given_ = 0;
  line_.reset();
  corner_.reset();
  ends_.clear();
}

std::optional<double> CDrawDimParallel::Value() const {
  // With one point the value is still unknown, so the panel field stays disabled until the second.
  return given_ == 2 ? std::optional(span_.Length()) : std::nullopt;
}

void CDrawDimParallel::OnPick(PX_NODE* element, DPOINT at) {
  PX_LINE line = Read(element).line;
  // The end nearer to the click becomes the start of the span.
  if (Distance(line.end, at) < Distance(line.start, at)) std::swap(line.start, line.end);
  // Has to come before Between(), which would otherwise take over the direction of an earlier
  // chain.
  DropFigure();
  const std::optional<ParallelSpan> span = Between(line.start, line.end);
  // An upright line has no length in level mode, for example. The command then goes on waiting for
  // an element.
  if (!span) return;
  span_ = *span;
  given_ = 2;
}

void CDrawDimParallel::OnPointEvent(DPOINT point) {
  if (detects_ != 0) return Detect(point);
  if (given_ == 0) {
    // Clears the line left by the last dimension, so that the new one gets a line of its own.
    DropFigure();
    span_.from = point;
    given_ = 1;
    return;
  }
  // In a chain with centred text, both the line and the place of the text are known, so the second
  // point falls through and places the dimension at once. Otherwise it fixes the span, and a third
  // point gives the place.
  if (given_ == 1 && !(line_ && centred_ != 0)) {
    if (const std::optional<ParallelSpan> span = SpanTo(point)) {
      span_ = *span;
      given_ = 2;
    }
    return;
  }
  const std::optional<ParallelDimension> dimension = MakeDimension(point);
  // In a chain the next dimension already has its start, so it begins with one point given. If
  // placing fails, given_ stays and the user can click again.
  if (dimension && Place(*dimension)) given_ = chained_ != 0 ? 1 : 0;
}

bool CDrawDimParallel::Place(const ParallelDimension& dimension) {
  const std::optional<DimensionFigure> figure = FigureOf(dimension);
  if (!figure || !Append(*figure, PX_ROLE_LINEAR_DIMENSION, PX_DIMENSION_LINEAR)) return false;
  // Taken over after the commit has succeeded, so that a chain does not run on from a dimension
  // that was never drawn.
  span_ = dimension.span;
  line_ = dimension.line;
  return true;
}

int CDrawDimParallel::RubberBandProc(DPOINT cursor) {
  // Between the two corners the frame itself hovers. Once ends are found the base class takes
  // over, but given_ is 0 then, so no figure is shown.
  if (corner_ && ends_.empty()) {
    const DPOINT a = *corner_;
    const DPOINT b{cursor.x, a.y, 0};
    const DPOINT c{a.x, cursor.y, 0};
    return ShowRubberBand(std::array{MakeLine(a, b), MakeLine(b, cursor), MakeLine(cursor, c), MakeLine(c, a)});
  }
  return DimensionCommand::RubberBandProc(cursor);
}

std::optional<DimensionFigure> CDrawDimParallel::MakeFigure(DPOINT cursor) const {
  // OnPointEvent() uses MakeDimension() as well, so the hovering figure and the drawn one agree.
  const std::optional<ParallelDimension> dimension = MakeDimension(cursor);
  return dimension ? FigureOf(*dimension) : std::nullopt;
}

std::optional<DimensionFigure> CDrawDimParallel::FigureOf(const ParallelDimension& dimension) const {
  DimensionFigure figure = NewFigure(dimension.span.Length());
  return dimension.Draw(figure) ? std::optional(figure) : std::nullopt;
}

// ---- from points to a dimension ----

std::optional<ParallelSpan> CDrawDimParallel::Between(DPOINT from, DPOINT to) const {
  // A chain keeps the direction of its first dimension, wherever the next point lies.
  const double asTheyLie = line_ ? span_.direction : SafeAtan2(to.y - from.y, to.x - from.x);
  // From (0, 0) to (30, 40) this measures 30 level, 40 upright and 50 as they lie.
  const ParallelSpan span{from, to, mode_ == LEVEL ? 0 : mode_ == UPRIGHT ? kFullTurn / 4 : asTheyLie};
  return span.Length() > Tolerance() ? std::optional(span) : std::nullopt;
}

std::optional<ParallelSpan> CDrawDimParallel::SpanTo(DPOINT cursor) const {
  DPOINT from = span_.from;
  if (line_) {  // a chain runs on from the nearer end
    // Distances count along the direction alone. If the last span runs from 0 to 100, a cursor at
    // 130 continues from 100 and one at -20 from 0.
    const auto away = [&](DPOINT end) { return std::abs(Dot(From(end, cursor), Direction(span_.direction))); };
    if (away(span_.to) < away(span_.from)) from = span_.to;
  }
  std::optional<ParallelSpan> span = Between(from, cursor);
  if (span && hasFixedLength_ != 0) {
    const Vector along = Direction(span->direction);
    const double given = Dot(From(from, cursor), along);
    // Shifts the end along the direction until the span has the fixed length, on the side where
    // the cursor is. With 1000 fixed, a cursor at 300 is shifted by 700 and one at -300 by -700.
    // Its offset across the direction remains.
    span->to = Moved(cursor, along * (std::copysign(fixedLength_, given) - given));
  }
  return span;
}

std::optional<ParallelDimension> CDrawDimParallel::MakeDimension(DPOINT cursor) const {
  const std::optional<ParallelSpan> span = given_ == 2   ? std::optional(span_)
                                           : given_ == 1 ? SpanTo(cursor)
                                                         : std::nullopt;
  if (!span) return {};
  ParallelDimension dimension{.span = *span,
                              .line = line_ ? *line_ : LineFor(*span, cursor),
                              .text = {},
                              .outside = outside_ != 0,
                              .continues = line_.has_value()};
  // Without a text position, Draw() puts the text in the middle.
  if (given_ == 2 && centred_ == 0) dimension.text = cursor;
  return dimension;
}

DPOINT CDrawDimParallel::LineFor(const ParallelSpan& span, DPOINT cursor) const {
  if (height_.on == 0) return cursor;
  const Vector up = Left(Direction(span.direction));
  // The cursor just chooses the side. With a height of 15 and the cursor 4 below the start, the
  // line runs 15 below it.
  return Moved(span.from, up * std::copysign(height_.value, Dot(From(span.from, cursor), up)));
}

// ---- the ends of all lines in a frame ----

void CDrawDimParallel::Detect(DPOINT point) {
  // Three points are taken in turn: a corner, the opposite corner, and the place of the chain.
  if (!corner_) {
    corner_ = point;
    return;
  }
  if (ends_.empty()) {
    ends_ = EndsUpTo(point);
    // One end alone has nothing to be measured to, so the frame starts over.
    if (ends_.size() < 2) DropFigure();
    return;
  }
  if (const std::optional<ParallelSpan> whole = Between(ends_.front(), ends_.back())) PlaceAlong(*whole, point);
  // Also resets the line_ that Place() has set, so that the next frame gets a line of its own.
  DropFigure();
}

void CDrawDimParallel::PlaceAlong(ParallelSpan span, DPOINT position) {
  const Vector along = Direction(span.direction);
  // EndsUpTo() sorts by coordinates. For slanting spans the order along the direction can differ,
  // and the steps below need that one.
  std::ranges::sort(ends_, {}, [&, origin = span.from](DPOINT end) { return Dot(From(origin, end), along); });
  span.from = ends_.front();
  for (const DPOINT end : ends_) {
    span.to = end;
    // Ends at the same place along the direction, such as a corner shared by two lines, yield no
    // dimension. Level ends at 0, 30, 30 and 75 give 30 and 45.
    if (span.Length() <= Tolerance()) continue;
    Place({.span = span,
           .line = line_ ? *line_ : LineFor(span, position),
           .text = {},
           .outside = outside_ != 0,
           .continues = line_.has_value()});
    span.from = end;
  }
}

std::vector<DPOINT> CDrawDimParallel::EndsUpTo(DPOINT corner) const {
  // The corners may come in any order, so the sides are sorted out here.
  const DRECT frame{std::fmin(corner_->x, corner.x), std::fmax(corner_->y, corner.y), std::fmax(corner_->x, corner.x),
                    std::fmin(corner_->y, corner.y)};
  std::vector<DPOINT> ends;
  const ElementSource drawing = ActiveDrawing();
  for (PX_NODE* const node : drawing.elementsIn(frame)) {
    const PX_ELEMENT element = drawing.read(node);
    if (element.type != PX_TYPE_LINE) continue;
    for (const DPOINT end : {element.line.start, element.line.end}) {
      // A line may reach out of the frame; then just its end inside counts. The edge belongs to
      // the frame.
      if (end.x >= frame.left && end.x <= frame.right && end.y >= frame.bottom && end.y <= frame.top)
        ends.push_back(end);
    }
  }
  std::ranges::sort(ends, [this](DPOINT a, DPOINT b) {
    // As they lie, equal x are decided by y, so that the first and last end are still the extremes
    // of an upright row.
    return mode_ == UPRIGHT || (mode_ == AS_THEY_LIE && a.x == b.x) ? a.y < b.y : a.x < b.x;
  });
  return ends;
}

// ---- the panel ----

void CDrawDimParallel::OnPanelMade() {
  DimensionCommand::OnPanelMade();
  // A mode given behind the command's name takes precedence over the stored one.
  if (mode >= 0) mode_ = mode;
  // detects_ may be stored from a run with a file, but without one there is no button to switch it
  // off.
  if (!HasFile()) detects_ = 0;
  // Turns Mode into the place in the radio: LEVEL 1 becomes 0, UPRIGHT 2 becomes 1, AS_THEY_LIE 0
  // becomes 2. OnPart() does the reverse.
  SetValue(MODE, (mode_ + 2) % 3);
  ShowInput();
}

void CDrawDimParallel::ShowInput() {
  SetValue(FREE, free_);
  // Three check boxes act as one radio here, and this one is on when neither of the others is.
  SetValue(PICKED, free_ == 0 && detects_ == 0 ? 1 : 0);
  if (HasFile()) SetValue(DETECT, detects_);
  // Detected ends form a chain anyway, so the choice is void there.
  Enable(CHAIN, detects_ == 0);
}

void CDrawDimParallel::OnPart(int part, int /*before*/) {
  switch (part) {
    case MODE:
      mode_ = (GetValue(MODE) + 1) % 3;
      // A chain is tied to its old direction and cannot go on. Two points without a chain are
      // measured anew, and dropped if they have no length in the new mode.
      if (line_) {
        DropFigure();
      } else if (given_ == 2) {
        const std::optional<ParallelSpan> span = Between(span_.from, span_.to);
        span ? void(span_ = *span) : DropFigure();
      }
      break;
    case FREE:
    case PICKED:
    case DETECT:
      // A click selects its own way of input, even if that was on already, and what was begun is
      // dropped.
      free_ = part == FREE;
      detects_ = part == DETECT;
      ShowInput();
      DropFigure();
      break;
    case CHAIN:
      if (chained_ == 0) {
        DropFigure();
      } else if (given_ == 0 && line_) {  // runs on from the last dimension
        given_ = 1;
      }
      break;
    default: break;
  }
}

const Command<CDrawDimParallel> kCommand("平行寸法"_sj);

}  // namespace
