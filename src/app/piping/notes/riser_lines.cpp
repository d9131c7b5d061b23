// PDspline: lines out of risers, and a leader across them with what the risers are.
#include "app/piping/notes/riser_settings.h"
#include "lib/piping/network.h"
#include "lib/shared/change.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"

namespace {

enum Part { HAS_BEND = 1, SETTINGS, KINDS, INSULATION, DONE, LOOSE };

constexpr PanelPart kPanel[] = {
    {PanelPart::CHECK, HAS_BEND, "折れ"_sj, {0, 0, 8, 1}}, {PanelPart::PUSH, SETTINGS, "設定"_sj, {10, 0, 6, 1}},
    {PanelPart::CHECK, KINDS, "管材"_sj, {0, 1, 8, 1}},    {PanelPart::CHECK, INSULATION, "保温材"_sj, {0, 2, 8, 1}},
    {PanelPart::PUSH, DONE, "完了"_sj, {0, 7, 8, 1}},      {PanelPart::RADIO, LOOSE, "ｸﾞﾙｰﾌﾟ,単要素"_sj, {0, 9, 16, 1}},
};

// Draws up to ten lines out of risers and then a leader across them. Each line passes from OnPick
// through its steps to Draw, which stores it and adds it to drawn_; the first line sets the
// direction and level for the later ones. DONE leads to LEADER, where one click ends the round.
class CPDspline final : public DrawCommand {
 public:
  CPDspline() : DrawCommand("PDSPLIN", kPanel, {}, PipingFile()) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  // BEND is passed only if bends are wanted, END only by the first line, ARROW and ARROW_END as
  // arrowPlace asks. Then RISER follows again.
  enum Step { RISER, BEND, END, ARROW, ARROW_END, LEADER };

  std::vector<Parameter> Parameters() override {
    std::vector<Parameter> parameters = settings_.Parameters();
    parameters.insert(parameters.end(), {{"折れ種別"_sj, settings_.hasBend, HAS_BEND},
                                         {"管材表示"_sj, Style().tellsKinds, KINDS},
                                         {"保温材表示"_sj, Style().tellsInsulation, INSULATION},
                                         {"グループ"_sj, settings_.isLoose, LOOSE}});
    return parameters;
  }
  void OnAttributes() override { OnPanelMade(); }
  void OnPanelMade() override;
  const char* Prompt() const override;
  Awaited Awaits() const override {
    if (step_ != RISER) return {};
    return {PEV_GETELEM, PX_KIND_GROUP, IsPiping({.kinds = piping::kRiser})};
  }
  // With lines drawn, RISER still counts as begun, so that stepping back can take the last one
  // away. With none it does not, and TakeLastBack relies on there being one.
  bool FigureBegun() const override { return step_ != RISER || !drawn_.empty(); }
  // Only forgets the lines; those already stored stay in the drawing.
  void DropFigure() override {
    step_ = RISER;
    drawn_.clear();
  }
  void StepBack() override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  RiserLineStyle& Style() { return settings_.style; }
  const RiserLineStyle& Style() const { return settings_.style; }
  // RISER means here that no click is needed: a further line without a bend follows entirely from
  // the first, and OnPick works it out at once.
  Step FirstStep() const { return settings_.hasBend != 0 ? BEND : drawn_.empty() ? END : RISER; }
  std::optional<RiserLine> After(DPOINT point) const;
  void GoOn();
  void Draw();
  void TakeLastBack();
  void Release() {  // only the riser that is worked on is lit
    step_ = RISER;
    KoDSP_HILIGHT_OFF(riser_);
  }

  // The riser guards against a second pick, the line serves Beside and the leader, and the
  // elements are what a step back has to delete.
  struct Drawn {
    PX_NODE* riser;
    RiserLine line;
    std::vector<PX_NODE*> elements;
  };
  std::vector<PX_NODE*> Store(std::vector<ElementTree> visible, const std::optional<ElementTree>& known) const;

  RiserSettings settings_;
  Step step_ = RISER;
  PX_NODE* riser_ = nullptr;
  RiserLine line_;            // of that one
  std::vector<Drawn> drawn_;  // in the order in which they were given
};

// The first circle or arc among the members gives centre and radius; a riser without either gives
// nothing. The texts are copied, so they outlive the network read here.
std::optional<RiserLine> ReadRiser(PX_NODE* riser) {
  const Network network;
  const Pipe& pipe = network.PipeOf(riser);
  const auto text = [](const auto& field) { return std::string(platform::FieldText(field)); };
  for (const ElementTree& member : ReadTree(riser).members) {
    const PX_ELEMENT& element = member.element;
    if (element.type != PX_TYPE_CIRCLE && element.type != PX_TYPE_ARC) continue;
    const bool isArc = element.type == PX_TYPE_ARC;
    return RiserLine{.centre = isArc ? element.arc.centre : element.circle.centre,
                     .radius = isArc ? element.arc.radius : element.circle.radius,
                     .layer = element.layer,
                     .system = std::max(pipe.System(), 0),
                     .kind = text(pipe.data.kind),
                     .size = text(pipe.data.size),
                     .insulation = text(pipe.data.insulation),
                     .insulationSize = text(pipe.data.insulationSize)};
  }
  return {};
}

void CPDspline::OnPanelMade() {
  const double scale = DrawingScale();
  // Turns paper lengths into drawing units: a scale of 0.02 gives 50, times smallScaleFactor if
  // the scale counts as small.
  Style().unit = (IsSmallScale(scale) ? settings_.smallScaleFactor : 1) / scale;
}

// ---- its steps ----

const char* CPDspline::Prompt() const {
  switch (step_) {
    case RISER:
      return drawn_.empty() ? "立管を指示して下さい。(ESC=終了)"_sj
                            : "立管を指示して下さい。または、画面右下方の完了を押して下さい。(ESC=前立管指示)"_sj;
    case BEND: return "折れ点を指示して下さい。(ESC=立管指示)"_sj;
    case END: return "管表示線の位置を指示して下さい。(ESC=折れ点指示)"_sj;
    case ARROW: return "矢印の位置を指示して下さい。(ESC=管表示線位置)"_sj;
    case ARROW_END: return "矢印位置を指示してください(ESC=管表示線指示)"_sj;
    default: return "引出線の作画位置を指示して下さい。(ESC=前立管指示)"_sj;
  }
}

void CPDspline::OnPick(PX_NODE* element, DPOINT /*at*/) {
  constexpr std::size_t kMost = 10;
  if (drawn_.size() == kMost) return Warn("最大選択数です。完了ボタンを押してください。"_sj);
  const std::optional<RiserLine> riser = ReadRiser(element);
  if (!drawn_.empty()) {
    const RiserLine& first = drawn_.front().line;
    const double level = first.end.y;
    const bool endsAbove = level > ThickPart(first, Style()).start.y;
    const double reach = riser ? riser->radius + Tolerance() : 0;
    // The first line's end level must lie beyond the whole circle, on the side to which that line
    // runs. If it rises to 3000, a riser of radius 50 at 2900 will do, but one at 2960 reaches
    // above the level and is refused, leaving the tolerance aside.
    const bool isNear = riser && (endsAbove ? level > riser->centre.y + reach : level < riser->centre.y - reach);
    if (!isNear) return Warn("この位置の立管は選択できません。"_sj);
    if (std::ranges::find(drawn_, element, &Drawn::riser) != drawn_.end()) {
      return Warn("既に選択されている立管です。"_sj);
    }
  }
  if (!riser) return;
  // Set before anything below can fail, because Release puts out the light of riser_.
  riser_ = element;
  line_ = *riser;
  Hold(element);
  step_ = FirstStep();
  if (step_ == RISER) {
    const std::optional<RiserLine> beside = Beside(drawn_.front().line, Style(), line_, {});
    // No line fits from this riser; it is let go, and another can be picked.
    if (!beside) return Release();
    line_ = *beside;
    GoOn();
  }
}

// What a click there makes of the line.
std::optional<RiserLine> CPDspline::After(DPOINT point) const {
  RiserLine line = line_;
  switch (step_) {
    case BEND:
      // For a further line the bend settles the end too, so it needs no END step.
      if (!drawn_.empty()) return Beside(drawn_.front().line, Style(), line, point);
      if (line.IsInRiser(point)) return {};
      line.bend = point;
      return line;
    case END: return EndingAt(line, Style(), point);
    case ARROW: {
      const geometry::Line whole(line.From(), line.end);
      line.arrow = whole.At(whole.Along(point));
      return line;
    }
    case ARROW_END: {
      const bool isBeside = Style().arrowPlace == RiserLineStyle::BESIDE;
      const geometry::Line part = isBeside ? ArrowShaft(line, Style()) : ThickPart(line, Style());
      // Only the height counts: at the middle of the part or above it, the arrow points up.
      line.pointsUp = point.y >= part.At(part.length / 2).y;
      return line;
    }
    default: return {};
  }
}

void CPDspline::OnPointEvent(DPOINT point) {
  if (step_ == LEADER) {
    std::vector<RiserLine> lines;
    for (const Drawn& one : drawn_) lines.push_back(one.line);
    Store(LeaderAcross(std::move(lines), Style(), point), {});
    return DropFigure();
  }
  const std::optional<RiserLine> line = After(point);
  if (!line) return;
  line_ = *line;
  if (step_ == BEND && drawn_.empty()) {
    step_ = END;
  } else if (step_ == ARROW) {
    step_ = ARROW_END;
  } else if (step_ == ARROW_END) {
    Draw();
  } else {
    GoOn();
  }
}

// The line is there; its arrow may need a place.
void CPDspline::GoOn() {
  switch (Style().arrowPlace) {
    case RiserLineStyle::BESIDE: step_ = ARROW; return;
    case RiserLineStyle::CHOSEN: step_ = ARROW_END; return;
    default: return Draw();
  }
}

void CPDspline::StepBack() {
  const bool isFirst = drawn_.empty();
  switch (step_) {
    case RISER: return TakeLastBack();
    case END:
      // Without a bend, END was the first step, so going back lets the riser go.
      if (settings_.hasBend == 0) return Release();
      step_ = BEND;
      line_.bend.reset();
      return;
    case ARROW_END:
      if (Style().arrowPlace == RiserLineStyle::BESIDE) {
        step_ = ARROW;
        line_.arrow.reset();
        return;
      }
      [[fallthrough]];
    case ARROW:
      // Only the first line came through END. A further one goes back to its bend or, having none,
      // to picking the riser.
      step_ = isFirst ? END : FirstStep();
      if (step_ == RISER) Release();
      return;
    case BEND: return Release();
    // From the leader back to picking: the lines stay, and more can be added.
    default: step_ = RISER; return;
  }
}

// ---- in the drawing ----

std::vector<PX_NODE*> CPDspline::Store(std::vector<ElementTree> visible,
                                       const std::optional<ElementTree>& known) const {
  // The visible parts become one group or stand singly, as isLoose tells; the known line is added
  // on its own either way, so piping finds it in both cases. Nodes are returned only if the commit
  // succeeded.
  Change change;
  if (settings_.isLoose == 0) {
    if (!visible.empty()) change.Add({.members = std::move(visible)});
  } else {
    for (const ElementTree& part : visible) change.Add(part);
  }
  if (known) change.Add(*known);
  std::vector<PX_NODE*> made(change.New().begin(), change.New().end());
  if (!change.Commit()) made.clear();
  return made;
}

void CPDspline::Draw() {
  const std::vector<PX_NODE*> made = Store(VisibleParts(line_, Style()), KnownLine(line_, Style()));
  // A line that was not stored is not remembered, so drawn_ matches what stands in the drawing.
  if (!made.empty()) drawn_.push_back({riser_, line_, made});
  Release();
}

void CPDspline::TakeLastBack() {
  Change change;
  for (PX_NODE* const element : drawn_.back().elements) change.Delete(element);
  // Taken off the list only when the deletion went through; otherwise the line is still there and
  // still counts.
  if (change.Commit()) drawn_.pop_back();
}

int CPDspline::RubberBandProc(DPOINT cursor) {
  if (step_ == RISER) return 0;
  std::vector<ElementTree> parts;
  if (step_ == LEADER) {
    std::vector<RiserLine> lines;
    for (const Drawn& one : drawn_) lines.push_back(one.line);
    parts = LeaderAcross(std::move(lines), Style(), cursor);
  } else if (step_ == BEND && drawn_.empty()) {
    if (line_.IsInRiser(cursor)) return 0;
    return ShowRubberBand(MakeLine(line_.EdgeTowards(cursor), cursor));
  } else if (const std::optional<RiserLine> line = After(cursor)) {
    parts = VisibleParts(*line, Style());
    // The thick part is missing from VisibleParts and has to be added for the preview.
    parts.push_back(KnownLine(*line, Style()));
  }
  for (const ElementTree& part : parts) ShowTree(part);
  KoRUB_DSPALL(0);
  return 1;
}

void CPDspline::OnPanelEvent(int part, int /*before*/) {
  switch (part) {
    // FirstStep and StepBack read hasBend, so steps taken under the other choice would no longer
    // fit.
    case HAS_BEND: return DropFigure();
    case SETTINGS: settings_.Edit(); return;
    case DONE:
      if (drawn_.empty()) return;
      // A riser picked but not finished is given up here. As drawn_ is not empty, riser_ has been
      // set.
      Release();
      // With neither texts wanted, there is nothing for a leader to tell, and the round ends
      // without one.
      if (Style().tellsKinds == 0 && Style().tellsInsulation == 0) return DropFigure();
      step_ = LEADER;
      return;
    default: return;
  }
}

const Command<CPDspline> kCommand("PDspline");

}  // namespace
