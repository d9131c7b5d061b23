// 補助線: construction lines for walls and columns. One that moves takes along what stands on it.
#include "app/cmdarch/axes/layout_move.h"
#include "app/cmdarch/structure/drawing.h"
#include "lib/shared/draw_command.h"

using namespace geometry;

namespace {

enum Part { MODE = 1, OFFSET_ON, OFFSET, STRETCH, JOINS, REFERENCE, STEP_ON, STEP };
enum Mode { NEW, MOVE };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, MODE, "新規,移動"_sj, {0, 0, 16, 1}},
    {PanelPart::CHECK, REFERENCE, "基準線"_sj, {8, 2, 8, 1}},
    {PanelPart::EDIT, OFFSET, "", {0, 3, 8, 1}, "HOJO_O", "オフセットの入力"_sj, kAngleNumber},
    {PanelPart::CHECK, OFFSET_ON, "オフセット"_sj, {8, 3, 8, 1}},
    {PanelPart::CHECK, STRETCH, "通過点"_sj, {8, 4, 8, 1}},
    {PanelPart::COMBO,
     STEP,
     "90.00,60.00,45.00,30.00,22.50,15.00,11.25,7.75",
     {0, 5, 8, 1},
     "HOJO_A",
     "補正角の入力"_sj,
     kPositiveNumber},
    {PanelPart::CHECK, STEP_ON, "補正角"_sj, {8, 5, 8, 1}},
    {PanelPart::CHECK, JOINS, "包絡"_sj, {8, 6, 8, 1}},
};

constexpr MenuRow kMenu[] = {
    {21, "新規"_sj, MODE, NEW},
    {22, "移動"_sj, MODE, MOVE},
    kSeparator,
    {26, "基準線"_sj, REFERENCE},
    {23, "オフセット"_sj, OFFSET_ON},
    {24, "通過点"_sj, STRETCH},
    {27, "補正角"_sj, STEP_ON},
    kSeparator,
    {25, "包絡"_sj, JOINS},
    kSeparator,
};

class CHojyo final : public DrawCommand {
 public:
  CHojyo() : DrawCommand("HOJO", kPanel, kMenu, ArchitectureSettings()) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override;
  void MakePanel() override {
    NameArchitectureLayer(look_.layer, layerName_);
    ChangePanel(PartsNow(), "K_HOJO");
  }
  void OnPanelMade() override { ShowWhatCounts(); }
  void ShowWhatCounts();
  std::span<const PanelPart> PartsNow();
  void OnPanelEvent(int part, int before) override;

  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return line_ || !given_.empty(); }
  void DropFigure() override;
  void StepBack() override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;

  bool IsBeside() const { return mode_ == MOVE || followsLine_; }  // a line that was picked; else it is free
  bool NeedsSide() const { return !hasOffset_ || offset_ != 0; }
  std::size_t PointsOfAll() const;
  // What a click at the cursor draws; one without length: nothing yet.
  PX_LINE LineTo(DPOINT cursor) const;
  DPOINT Snapped(DPOINT from, DPOINT cursor) const;
  double AsideOf(DPOINT point) const;
  void Draw(const PX_LINE& line);

  int mode_ = NEW;
  double offset_ = 1000;
  int hasOffset_ = 1;
  int stretches_ = 0;  // a free line is given by a point that it passes, others cover a stretch of theirs
  int joins_ = 1;
  int followsLine_ = 1;
  FixedValue step_{.check = STEP_ON, .edit = STEP, .angle = true, .most = 180, .typed = 90};
  Look look_{99, 1, 7, 0};
  std::string layerName_ = "補助線"_sj;

  std::vector<PanelPart> parts_;
  std::optional<Line> line_;        // that was picked
  PX_NODE* moved_ = nullptr;        // the auxiliary line to which it belongs
  std::vector<PX_NODE*> standing_;  // on it
  std::vector<DPOINT> given_;
};

std::vector<Parameter> CHojyo::Parameters() {
  return {{"補助線レイヤ番号"_sj, look_.layer},
          {"補助線レイヤ名称"_sj, layerName_},
          {"補助線色"_sj, look_.colour},
          {"補助線種"_sj, look_.type},
          {"補助線幅"_sj, look_.width},
          {"処理モード"_sj, mode_, MODE},
          {"オフセット長"_sj, offset_, OFFSET},
          {"長さ指定"_sj, stretches_, STRETCH},
          {"オフセット"_sj, hasOffset_, OFFSET_ON},
          {"包絡"_sj, joins_, JOINS},
          {"基準線"_sj, followsLine_, REFERENCE},
          {"補正角"_sj, "補正角度値"_sj, step_}};
}

// ---- what is asked for ----

std::size_t CHojyo::PointsOfAll() const {
  if (!IsBeside()) return stretches_ ? 3 : 2;
  return (NeedsSide() ? 1 : 0) + (stretches_ ? 2 : 0);
}

const char* CHojyo::Prompt() const {
  const std::size_t given = given_.size();
  if (!IsBeside()) {
    if (stretches_) {
      return given == 0   ? "通過点の位置を指定してください。(ESC=取消)"_sj
             : given == 1 ? "始点の位置を指定してください。(ESC=通過点)"_sj
                          : "終点の位置を指定してください。(ESC=始点)"_sj;
    }
    return given == 0 ? "始点の位置を指定してください。(ESC=取消)"_sj : "終点の位置を指定してください。(ESC=始点)"_sj;
  }
  if (!line_) {
    return mode_ == MOVE ? "補助線を指定してください。(ESC=取消)"_sj : "基準となる線を指定してください。(ESC=取消)"_sj;
  }
  if (NeedsSide() && given == 0) {
    if (hasOffset_) {
      return mode_ == MOVE ? "作画方向を指定してください。(ESC=補助線)"_sj
                           : "作画方向を指定してください。(ESC=基準線)"_sj;
    }
    return mode_ == MOVE ? "作画位置を指定してください。(ESC=補助線)"_sj
                         : "作画位置を指定してください。(ESC=基準線)"_sj;
  }
  if (given + 1 == PointsOfAll()) return "終点の位置を指定してください。(ESC=始点)"_sj;
  if (!hasOffset_) return "始点の位置を指定してください。(ESC=作画位置)"_sj;
  if (NeedsSide()) return "始点の位置を指定してください。(ESC=作画方向)"_sj;
  return mode_ == MOVE ? "始点の位置を指定してください。(ESC=補助線)"_sj
                       : "始点の位置を指定してください。(ESC=基準線)"_sj;
}

Awaited CHojyo::Awaits() const {
  if (!IsBeside() || line_) return {};
  if (mode_ == NEW) return {PEV_GETELEM | PEV_GRPFIND, PX_KIND_LINE};
  return {PEV_GETELEM, PX_KIND_GROUP,
          [](PX_NODE* group) { return KoGET_TAGVALUE(group) == architecture::kAuxiliaryLine; }};
}

void CHojyo::DropFigure() {
  given_.clear();
  standing_.clear();
  line_.reset();
}

void CHojyo::StepBack() { given_.empty() ? DropFigure() : given_.pop_back(); }

void CHojyo::OnPick(PX_NODE* element, DPOINT /*at*/) {
  moved_ = element;
  PX_NODE* const picked = mode_ == MOVE ? KoGET_FIRSTMEMBER(element) : element;
  const PX_LINE line = Read(picked).line;
  const Line whole(line.start, line.end);
  if (whole.IsTooShort()) return;
  line_ = whole;
  Hold(element);
  if (mode_ == MOVE) {
    standing_ = StandingOn(line, PageOf(element));
    for (PX_NODE* const group : standing_) Hold(group);
  }
  if (PointsOfAll() == 0) Draw(line);
}

// ---- the line ----

DPOINT CHojyo::Snapped(DPOINT from, DPOINT cursor) const {
  double angle = 0;
  double length = 0;
  if (step_.on) KoCALLineAngleStep(from, cursor, step_.value, &cursor, &angle, &length);
  return cursor;
}

double CHojyo::AsideOf(DPOINT point) const {
  const double aside = line_->Aside(point);
  return hasOffset_ ? std::copysign(offset_, aside > 0 ? 1 : -1) : aside;
}

PX_LINE CHojyo::LineTo(DPOINT cursor) const {
  std::vector<DPOINT> points = given_;
  points.push_back(cursor);
  if (!IsBeside()) {
    if (points.size() < 2) return {};
    points[1] = Snapped(points[0], points[1]);
    if (!stretches_) return {points[0], points[1]};
    const Line through(points[0], points[1]);
    return points.size() < 3 || through.IsTooShort() ? PX_LINE{}
                                                     : PX_LINE{points[1], through.At(through.Along(points[2]))};
  }
  const std::size_t sides = NeedsSide() ? 1 : 0;
  const Vector aside = Left(line_->direction) * (sides != 0 ? AsideOf(points[0]) : 0);
  double from = 0;
  double to = line_->length;
  if (points.size() > sides + 1) {
    from = line_->Along(points[sides]);
    to = line_->Along(points[sides + 1]);
  }
  return {Moved(line_->At(from), aside), Moved(line_->At(to), aside)};
}

void CHojyo::OnPointEvent(DPOINT point) {
  const PX_LINE line = LineTo(point);
  const bool isLast = given_.size() + 1 == PointsOfAll();
  if (!isLast) {
    const bool isSame = !IsBeside() && !given_.empty() && Distance(given_[0], point) <= Tolerance();
    if (!isSame) given_.push_back(point);
  } else if (!Line(line.start, line.end).IsTooShort()) {
    Draw(line);
  }
}

void CHojyo::Draw(const PX_LINE& line) {
  constexpr std::uint16_t kAuxiliary = 10;
  struct Data {
    architecture::Head head;
    std::byte rest[240]{};
  };
  ElementTree group = GroupOf(architecture::kAuxiliaryLine, Data{});
  group.members.push_back({.element = WithLook(MakeLine(line.start, line.end), look_), .tag = 1});
  group.members[0].element.subType = kAuxiliary;
  StructureEdit edit({joins_, joins_});
  if (mode_ == MOVE) {
    const PX_LINE whole{line_->start, line_->At(line_->length)};
    const Vector way = Left(line_->direction) * line_->Aside(line.start);
    MoveAlong(edit, standing_, whole, {Moved(whole.start, way), Moved(whole.end, way)}, PageOf(moved_));
    edit.Rest().Put(moved_, group);
  } else {
    edit.Rest().Add(group);
  }
  if (edit.Commit()) DropFigure();
}

int CHojyo::RubberBandProc(DPOINT cursor) {
  if (IsBeside() && !line_) return 0;
  const PX_LINE line = LineTo(cursor);
  if (Line(line.start, line.end).IsTooShort()) return 0;
  if (given_.size() + 1 < PointsOfAll()) KoRUB_INFLINE(line.start, line.end, 15);
  return ShowRubberBand(MakeLine(line.start, line.end));
}

// ---- the panel ----

std::span<const PanelPart> CHojyo::PartsNow() {
  parts_.assign(std::begin(kPanel), std::end(kPanel));
  if (mode_ == MOVE) std::ranges::find(parts_, STRETCH, &PanelPart::id)->caption = "長さ指定"_sj;
  return parts_;
}

void CHojyo::ShowWhatCounts() {
  if (mode_ == MOVE) SetValue(REFERENCE, followsLine_ = 0);
  if (IsBeside()) Free(step_);
  if (!IsBeside()) SetValue(OFFSET_ON, hasOffset_ = 0);
  for (const int part : {OFFSET, OFFSET_ON}) Enable(part, IsBeside());
  for (const int part : {STEP, STEP_ON}) Enable(part, !IsBeside());
  Enable(REFERENCE, mode_ == NEW);
  Enable(JOINS, mode_ == MOVE);
}

void CHojyo::OnPanelEvent(int part, int /*before*/) {
  if (part == MODE || part == REFERENCE) {
    DropFigure();
    if (part == MODE) ChangePanel(PartsNow());
    ShowWhatCounts();
  }
  if ((part == STEP || part == STEP_ON) && step_.typed == 0) Show(step_, 90);
  if (part == OFFSET || part == OFFSET_ON || part == STRETCH) {
    if (given_.size() >= PointsOfAll()) given_.clear();
    if (line_ && PointsOfAll() == 0) Draw({line_->start, line_->At(line_->length)});
  }
}

const Command<CHojyo> kCommand("補助線"_sj);

}  // namespace
