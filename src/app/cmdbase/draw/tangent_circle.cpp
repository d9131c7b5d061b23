// 接円: a circle, or an arc of it, that touches picked elements, passes through points or has a radius. Where several
// do, the user takes one by its centre.
#include "lib/shared/draw_command.h"
#include "lib/shared/geometry/arc_sense.h"
#include "lib/shared/geometry/tangents.h"

namespace {

enum Part { BY_POINT = 1, BY_TWO_ELEMENTS, BY_ELEMENTS_AND_POINT, RADIUS, RADIUS_CAPTION, BY_TWO_POINTS, FIGURE };
enum Figure { CIRCLE, ARC };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, FIGURE, "円,円弧"_sj, {0, 0, 16, 1}},
    {PanelPart::CHECK, BY_POINT, "通過点"_sj, {0, 2, 8, 1}},
    {PanelPart::CHECK, BY_TWO_ELEMENTS, "２要素"_sj, {8, 2, 8, 1}},
    {PanelPart::CHECK, BY_ELEMENTS_AND_POINT, "２要点"_sj, {0, 3, 8, 1}},
    {PanelPart::CHECK, BY_TWO_POINTS, "２点要"_sj, {8, 3, 8, 1}},
    {PanelPart::EDIT, RADIUS, "", {0, 4, 10, 1}, "TCIRC_R", "半径の入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, RADIUS_CAPTION, "半径"_sj, {10, 4, 6, 1}},
};

constexpr MenuRow kMenu[] = {
    {29, "円"_sj, FIGURE, CIRCLE},
    {30, "円弧"_sj, FIGURE, ARC},
    kSeparator,
    {25, "通過点"_sj, BY_POINT},
    {26, "２要素"_sj, BY_TWO_ELEMENTS},
    kSeparator,
    {27, "２要点"_sj, BY_ELEMENTS_AND_POINT},
    {28, "２点要"_sj, BY_TWO_POINTS},
    kSeparator,
};

// What the user gives, first the elements. Two things leave the radius open, which is typed then.
struct Construction {
  int check;  // the one that holds
  std::size_t elements;
  std::size_t points;
  bool HasRadius() const { return elements + points == 2; }
};
constexpr Construction kConstructions[] = {
    {BY_POINT, 1, 1}, {BY_TWO_ELEMENTS, 2, 0}, {BY_ELEMENTS_AND_POINT, 2, 1}, {BY_TWO_POINTS, 1, 2}};

class CDrawTangentCircle final : public DrawCommand {
 public:
  CDrawTangentCircle() : DrawCommand("TANCIR", kPanel, kMenu) {}
  ~CDrawTangentCircle() override { VtTempDBDestroy(); }
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {{"DRAWMODE", figure_, FIGURE},
            {"mode", mode_, InWords{"0:通過点 1:２要素 2:２要点 3:２点要"_sj, 0, 3}},
            {nullptr, "rad", radius_}};
  }

  void OnPanelMade() override { ShowState(); }
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return !elements_.empty(); }
  void DropFigure() override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  const Construction& Given() const { return kConstructions[mode_]; }
  void ShowState();
  std::vector<PX_CIRCLE> Construct() const;
  void OfferCircles();
  void EndChoice();
  std::size_t Nearest(DPOINT point) const;
  void Take(PX_CIRCLE circle);
  std::optional<double> AngleOf(DPOINT point) const;  // none at the centre
  PX_ELEMENT MakeFigure() const;
  void OnArcPoint(DPOINT point);

  int figure_ = CIRCLE;
  int mode_ = 0;
  FixedValue radius_{.check = 0, .edit = RADIUS, .typed = 100};

  std::vector<PX_ELEMENT> elements_;
  std::vector<DPOINT> points_;
  std::vector<PX_CIRCLE> circles_;  // to choose from
  std::vector<PX_NODE*> shown_;     // the same, while they hover
  std::optional<PX_CIRCLE> taken_;  // for an arc
  std::optional<ArcSense> arc_;     // begun on it
};

// ---- what is asked for ----

const char* CDrawTangentCircle::Prompt() const {
  if (arc_) return "円弧終点の位置を指定してください。(ESC=戻る)"_sj;
  if (taken_) return "円弧始点の位置を指定してください。(ESC=戻る)"_sj;
  if (!circles_.empty()) return "円を指定してください。(ESC=戻る)"_sj;
  if (elements_.empty()) return "対象となる要素を指定してください。(ESC=取消)"_sj;
  if (elements_.size() < Given().elements) return "２つ目の要素を指定してください。(ESC=戻る)"_sj;
  if (Given().points == 1) return "通過点の位置を指定してください。(ESC=戻る)"_sj;
  return points_.empty() ? "１つ目の通過点を指定してください。(ESC=戻る)"_sj
                         : "２つ目の通過点を指定してください。(ESC=戻る)"_sj;
}

Awaited CDrawTangentCircle::Awaits() const {
  if (elements_.size() == Given().elements) return {};
  return {PEV_GETELEM | PEV_GRPFIND, PX_KIND_LINE | PX_KIND_CIRCLE | PX_KIND_ARC};
}

void CDrawTangentCircle::DropFigure() {
  elements_.clear();
  points_.clear();
  taken_.reset();
  arc_.reset();
  EndChoice();
}

void CDrawTangentCircle::OnPick(PX_NODE* element, DPOINT /*at*/) {
  elements_.push_back(Read(element));
  Hold(element);
  if (elements_.size() == Given().elements && Given().points == 0) OfferCircles();
}

void CDrawTangentCircle::OnPointEvent(DPOINT point) {
  if (taken_) return OnArcPoint(point);
  if (!circles_.empty()) return Take(circles_[Nearest(point)]);
  points_.push_back(point);
  if (points_.size() == Given().points) OfferCircles();
}

// ---- the choice ----

std::vector<PX_CIRCLE> CDrawTangentCircle::Construct() const {
  switch (Given().check) {
    case BY_POINT: return CirclesTouching(elements_[0], points_[0], radius_.value);
    case BY_TWO_ELEMENTS: return CirclesTouching(elements_[0], elements_[1], radius_.value);
    case BY_ELEMENTS_AND_POINT: return CirclesTouching(elements_[0], elements_[1], points_[0]);
    default: return CirclesTouching(elements_[0], points_[0], points_[1]);
  }
}

void CDrawTangentCircle::OfferCircles() {
  circles_ = Construct();
  if (circles_.empty()) return DropFigure();
  VtTempDBCreate();
  for (const PX_CIRCLE& circle : circles_) {
    const PX_ELEMENT element = MakeCircle(circle.centre, circle.radius);
    shown_.push_back(VtTempAddElement(&element));
  }
  ShowState();
}

void CDrawTangentCircle::EndChoice() {
  circles_.clear();
  shown_.clear();
  VtTempDBDestroy();
  ShowState();
}

std::size_t CDrawTangentCircle::Nearest(DPOINT point) const {
  const auto distance = [&](const PX_CIRCLE& circle) { return geometry::Distance(circle.centre, point); };
  return static_cast<std::size_t>(std::ranges::min_element(circles_, {}, distance) - circles_.begin());
}

void CDrawTangentCircle::Take(PX_CIRCLE circle) {
  if (figure_ == ARC) {
    taken_ = circle;
    EndChoice();
  } else if (AppendFigure(MakeCircle(circle.centre, circle.radius))) {
    DropFigure();
  }
}

// ---- an arc of the circle ----

std::optional<double> CDrawTangentCircle::AngleOf(DPOINT point) const {
  const geometry::Vector out = geometry::From(taken_->centre, point);
  if (Length(out) <= Tolerance()) return {};
  return std::atan2(out.y, out.x);
}

PX_ELEMENT CDrawTangentCircle::MakeFigure() const {
  return MakeArc(taken_->centre, taken_->radius, arc_->StartAngle(), arc_->EndAngle());
}

void CDrawTangentCircle::OnArcPoint(DPOINT point) {
  const std::optional<double> angle = AngleOf(point);
  if (!angle) return;
  if (!arc_) {
    arc_.emplace(*angle);
    return;
  }
  arc_->Follow(*angle);
  const double sweep = geometry::NormalizeAngle(arc_->EndAngle() - arc_->StartAngle());
  const double least = geometry::tolerances.angle;
  if (sweep > least && sweep < geometry::kFullTurn - least && AppendArc(MakeFigure(), arc_->Get() < 0)) DropFigure();
}

int CDrawTangentCircle::RubberBandProc(DPOINT cursor) {
  if (!circles_.empty()) {
    VtTempDispCol(3);
    VtTempDispOne(shown_[Nearest(cursor)], 1);
    return 1;
  }
  if (!taken_) return 0;
  const std::optional<double> angle = AngleOf(cursor);
  if (arc_) {
    if (angle) arc_->Follow(*angle);
    return ShowRubberArc(MakeFigure());
  }
  if (angle) {
    const DPOINT start = geometry::Moved(taken_->centre, geometry::Direction(*angle) * taken_->radius);
    AddRubberElement(MakeLine(taken_->centre, start));
  }
  return ShowRubberBand(MakeCircle(taken_->centre, taken_->radius));
}

// ---- the panel ----

void CDrawTangentCircle::OnPanelEvent(int part, int /*before*/) {
  const auto* const chosen = std::ranges::find(kConstructions, part, &Construction::check);
  if (chosen == std::end(kConstructions)) return;
  mode_ = static_cast<int>(chosen - kConstructions);
  DropFigure();
}

// What is given stays as it is while a circle is chosen.
void CDrawTangentCircle::ShowState() {
  const bool isOpen = circles_.empty() && !taken_;
  for (const Construction& construction : kConstructions) {
    SetValue(construction.check, &construction == &Given());
    Enable(construction.check, isOpen);
  }
  Enable(RADIUS, isOpen && Given().HasRadius());
  Enable(FIGURE, !taken_);
}

const Command<CDrawTangentCircle> kCommand("接円"_sj);

}  // namespace
