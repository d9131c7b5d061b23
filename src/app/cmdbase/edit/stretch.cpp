// 延長短縮: an end of a line or an arc goes to a point, or to where it meets another element. One is picked, or many
// are chosen and change together.
#include "app/cmdbase/edit/moving_end.h"
#include "app/cmdbase/edit/open_line.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/selection_panel.h"

namespace {

enum Part { REFERENCE = 1, TARGET };
enum Reference { BY_POINT, BY_ELEMENT };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, TARGET, "単独,一括"_sj, {0, 0, 16, 1}},
    {PanelPart::RADIO, REFERENCE, "点基準,要素基準"_sj, {0, 2, 16, 1}},
};

constexpr MenuRow kMenu[] = {
    {21, "単独"_sj, TARGET, 0},
    {22, "一括"_sj, TARGET, 1},
    kSeparator,
    {23, "点基準"_sj, REFERENCE, BY_POINT},
    {24, "要素基準"_sj, REFERENCE, BY_ELEMENT},
    kSeparator,
};

constexpr std::uint32_t kWithEnds = PX_KIND_LINE | PX_KIND_ARC | PX_KIND_ELLIPTIC_ARC;

class CEditStretch final : public DrawCommand {
 public:
  CEditStretch() : DrawCommand("STRECH", kPanel, kMenu) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {{"基準"_sj, reference_, REFERENCE}, {"要素"_sj, many_, TARGET}, {"枠検出モード"_sj, options_}};
  }

  bool Choose() override;
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return picked_ || boundary_; }
  void DropFigure() override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  std::optional<PX_ELEMENT> StretchedTo(DPOINT point, const PX_ELEMENT& element) const;

  int reference_ = BY_POINT;
  int many_ = 0;
  int options_ = KO_SELECT_INSIDE | KO_SELECT_CROSSING;

  std::optional<OpenLine> picked_;
  std::optional<MovingEnd> end_;                     // of what was picked
  std::optional<geometry::ElementFigure> boundary_;  // for the chosen ones
};

// Where the element would meet the boundary: the crossing nearest to a point.
std::optional<DPOINT> Crossing(const geometry::ElementFigure& element, const geometry::ElementFigure& boundary,
                               DPOINT near) {
  DPOINT points[4];
  const int count = CrossWhole(element, boundary, points);
  if (count == 0) return {};
  return *std::min_element(points, points + count, [&](const DPOINT& a, const DPOINT& b) {
    return geometry::Distance(a, near) < geometry::Distance(b, near);
  });
}

bool CEditStretch::Choose() {
  if (!many_) return true;
  if (!ChooseElements(kWithEnds, options_)) return false;
  if (!chosen_) many_ = 0;  // finished without any
  return true;
}

const char* CEditStretch::Prompt() const {
  if (!many_ && !picked_) return "変更する線を指定してください。(ESC=取消)"_sj;
  if (reference_ == BY_POINT) return "線分境界点を指定してください。(ESC=変更要素指示)"_sj;
  return boundary_ ? "延長短縮する側を指定してください。(ESC=境界線指示)"_sj
                   : "境界線を指定してください。(ESC=変更要素指示)"_sj;
}

Awaited CEditStretch::Awaits() const {
  if (!many_ && !picked_) return {PEV_GETELEM | PEV_GRPFIND | PEV_LOCKLAYER, kLinesAndCurves};
  if (reference_ == BY_ELEMENT && !boundary_) return {PEV_GETELEM | PEV_GRPFIND, kLinesAndCurves};
  return {};
}

void CEditStretch::DropFigure() {
  picked_.reset();
  end_.reset();
  boundary_.reset();
}

void CEditStretch::OnPick(PX_NODE* element, DPOINT at) {
  const PX_ELEMENT record = Read(element);
  if (many_) {
    boundary_.emplace(record);
    Hold(element);
  } else if (!picked_) {
    picked_.emplace(element);
    end_.emplace(picked_->Whole(), at);
    Hold(element);
  } else if (const auto crossing = Crossing(end_->Figure(), geometry::ElementFigure(record), at)) {
    OnPointEvent(*crossing);
  }
}

void CEditStretch::OnPointEvent(DPOINT point) {
  Replacement change;
  if (many_) {
    for (PX_NODE* const element : chosen_) {
      if (const auto longer = StretchedTo(point, Read(element))) change.Put(element, *longer);
    }
    change.Commit();
    return StartAgain();
  }
  const auto longer = end_->Follow(point);
  if (!longer) return;
  picked_->Put(change, *longer);
  if (change.Commit()) DropFigure();
}

// One of the chosen elements: to the point, or on the point's side of the boundary.
std::optional<PX_ELEMENT> CEditStretch::StretchedTo(DPOINT point, const PX_ELEMENT& element) const {
  if (!boundary_) return MovingEnd(element, point).Follow(point);
  const geometry::ElementFigure figure(element);
  const auto crossing = Crossing(figure, *boundary_, point);
  if (!crossing) return {};
  DPOINT pick = point;
  if (figure.IsLine() && boundary_->IsLine()) {
    const auto isAcross = [&](DPOINT end) {
      return boundary_->AsLine().Aside(end) * boundary_->AsLine().Aside(point) < 0;
    };
    const bool startAcross = isAcross(element.line.start);
    pick = startAcross == isAcross(element.line.end) ? *crossing : startAcross ? element.line.start : element.line.end;
  }
  return MovingEnd(element, pick).Follow(*crossing);
}

int CEditStretch::RubberBandProc(DPOINT cursor) {
  if (many_ || !end_) return 0;
  const auto longer = end_->Follow(cursor);
  return longer ? ShowRubberBand(*longer) : 0;
}

void CEditStretch::OnPanelEvent(int part, int /*before*/) {
  if (part == TARGET) {
    DropFigure();
    StartAgain();
  }
  if (part == REFERENCE) boundary_.reset();
}

const Command<CEditStretch> kCommand("延長短縮"_sj);

}  // namespace
