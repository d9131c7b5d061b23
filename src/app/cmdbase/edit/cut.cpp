// 切断: a line, a circle, an ellipse or an arc falls apart at a point or where another element crosses it. One is
// picked, or many are chosen: they are cut together, also where they cross each other.
#include "app/cmdbase/edit/pieces.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/element_source.h"
#include "lib/shared/long_work.h"
#include "lib/shared/region/joints.h"
#include "lib/shared/selection_panel.h"
#include "lib/shared/wire_joints.h"

namespace {

using geometry::ElementFigure;

enum Part { REFERENCE = 1, TARGET, AT_CROSSINGS };
enum Reference { BY_POINT, BY_ELEMENT };

constexpr PanelPart kPanel[] = {
    {PanelPart::RADIO, TARGET, "単独,一括"_sj, {0, 0, 16, 1}},
    {PanelPart::RADIO, REFERENCE, "点基準,要素基準"_sj, {0, 2, 16, 1}},
    {PanelPart::PUSH, AT_CROSSINGS, "交点切断"_sj, {0, 8, 8, 1}},
};

constexpr MenuRow kMenu[] = {
    {21, "単独"_sj, TARGET, 0},
    {22, "一括"_sj, TARGET, 1},
    kSeparator,
    {23, "点基準"_sj, REFERENCE, BY_POINT},
    {24, "要素基準"_sj, REFERENCE, BY_ELEMENT},
    kSeparator,
    {25, "交点切断"_sj, AT_CROSSINGS},
    kSeparator,
};

using Places = std::vector<double>;

// In the direction of a point; what is closed also on the opposite side.
Places PlacesAt(DPOINT point, const ElementFigure& figure) {
  const bool isEllipse = !figure.IsLine() && figure.Whole().first != figure.Whole().second;
  if (isEllipse && geometry::Distance(point, figure.Whole().centre) <= geometry::tolerances.length) return {};
  const double place = figure.PlaceOf(point);
  return figure.IsClosed() ? Places{place, place + 0.5} : Places{place};
}

void AddCrossings(const ElementFigure& figure, const PX_ELEMENT& other, Places& places) {
  for (const geometry::ElementCrossing& crossing : CrossElements(figure, ElementFigure(other))) {
    if (crossing.IsOnBoth()) places.push_back(crossing.places[0]);
  }
}

// An element in pieces, or nothing when it stays whole.
struct Cut {
  Cut(const PX_ELEMENT& element, const Places& places) : pieces(PiecesBetween(element, places)) {
    if (pieces.size() < 2) pieces.clear();
    for (PX_ELEMENT& piece : pieces) {
      for (std::uint8_t* const mark : {&piece.startMark, &piece.endMark}) {
        if (*mark != kEndless) *mark = 0;
      }
      if (&piece != &pieces.front() || ElementFigure(element).IsClosed()) ends.push_back(ElementFigure(piece).At(0));
    }
  }

  std::vector<PX_ELEMENT> pieces;
  std::vector<DPOINT> ends;  // new ones
};

class CEditCut final : public DrawCommand {
 public:
  CEditCut() : DrawCommand("SPLIT", kPanel, kMenu) {}
  ~CEditCut() override { VtTempDBDestroy(); }
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {{"基準"_sj, reference_, REFERENCE}, {"要素"_sj, beginsWithMany_}, {"枠検出モード"_sj, options_}};
  }

  bool Choose() override;
  void OnPanelMade() override;
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return picked_ != nullptr; }
  void DropFigure() override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  void CutAt(const std::function<Places(const PX_ELEMENT&, const ElementFigure&)>& placesOn);
  void CutAtCrossings();

  int reference_ = BY_POINT;
  int beginsWithMany_ = 0;  // once
  int many_ = 0;
  int options_ = KO_SELECT_INSIDE | KO_SELECT_CROSSING;

  PX_NODE* picked_ = nullptr;
};

bool CEditCut::Choose() {
  many_ |= std::exchange(beginsWithMany_, 0);
  if (!many_) return true;
  if (!ChooseElements(kLinesAndCurves, options_)) return false;
  if (!chosen_) many_ = 0;  // finished without any
  return true;
}

void CEditCut::OnPanelMade() {
  SetValue(TARGET, many_);
  Enable(AT_CROSSINGS, many_ != 0);
}

const char* CEditCut::Prompt() const {
  if (!many_ && !picked_) return "変更する要素を指定してください。(ESC=取消)"_sj;
  return reference_ == BY_POINT ? "切断点を指定してください。(ESC=変更要素指示)"_sj
                                : "切断する要素を指定してください。(ESC=変更要素指示)"_sj;
}

Awaited CEditCut::Awaits() const {
  if (!many_ && !picked_) return {PEV_GETELEM | PEV_GRPFIND | PEV_LOCKLAYER, kLinesAndCurves};
  if (reference_ == BY_ELEMENT) return {PEV_GETELEM | PEV_GRPFIND, kLinesAndCurves};
  return {};
}

void CEditCut::DropFigure() {
  picked_ = nullptr;
  VtTempDBDestroy();
}

void CEditCut::OnPick(PX_NODE* element, DPOINT /*at*/) {
  if (!many_ && !picked_) {
    DropFigure();
    picked_ = element;
    return Hold(element);
  }
  CutAt([cutter = Read(element)](const PX_ELEMENT&, const ElementFigure& figure) {
    Places places;
    AddCrossings(figure, cutter, places);
    return places;
  });
}

void CEditCut::OnPointEvent(DPOINT point) {
  CutAt([point](const PX_ELEMENT&, const ElementFigure& figure) { return PlacesAt(point, figure); });
}

void CEditCut::OnPanelEvent(int part, int /*before*/) {
  if (part == TARGET) {
    many_ = GetValue(TARGET);
    DropFigure();
    StartAgain();
  }
  if (part == AT_CROSSINGS && chosen_) CutAtCrossings();
}

// ---- cutting ----

// What was picked or chosen. The new ends are shown until something else is worked on.
void CEditCut::CutAt(const std::function<Places(const PX_ELEMENT&, const ElementFigure&)>& placesOn) {
  Replacement change;
  std::vector<DPOINT> ends;
  const auto cut = [&](PX_NODE* element) {
    const PX_ELEMENT record = Read(element);
    const Cut result(record, placesOn(record, ElementFigure(record)));
    if (!result.pieces.empty()) change.Put(element, result.pieces);
    ends.insert(ends.end(), result.ends.begin(), result.ends.end());
  };
  if (many_) {
    for (PX_NODE* const element : chosen_) cut(element);
    StartAgain();
  } else {
    cut(picked_);
    std::ranges::for_each(LinesDrawnWith(picked_), cut);
  }
  if (ends.empty() || !change.Commit()) return;
  DropFigure();
  VtTempDBCreate();
  Joints shown(Tolerance());
  for (const DPOINT end : ends) {
    if (shown.Find(end) >= 0) continue;
    shown.At(end);
    PX_ELEMENT point = MakePoint(end);
    point.colour = 7;
    VtTempAddElement(&point);
  }
}

// The chosen elements, wherever they cross each other. Once stopped, what was cut by then stays cut.
void CEditCut::CutAtCrossings() {
  LongWork work("切断処理中"_sj);
  const ElementSource drawing = ActiveDrawing();
  CutAt([&](const PX_ELEMENT& element, const ElementFigure& figure) {
    Places places;
    if (work.IsStopped()) return places;
    constexpr double kFar = 1e10;
    DRECT box{-kFar, kFar, kFar, -kFar};
    if (!figure.RunsOn(false) && !figure.RunsOn(true)) KoCalcElemRect(&box, &element);
    for (PX_NODE* const other : drawing.elementsIn(box)) {
      if (other != element.node && KoMARK_CHECK(chosen_.get(), other)) AddCrossings(figure, Read(other), places);
    }
    return places;
  });
}

int CEditCut::RubberBandProc(DPOINT cursor) {
  if (!picked_ || reference_ != BY_POINT) return 0;
  const PX_ELEMENT element = Read(picked_);
  const Cut cut(element, PlacesAt(cursor, ElementFigure(element)));
  for (const DPOINT end : cut.ends) AddRubberElement(MakePoint(end));
  KoRUB_DSPALL(0);
  return !cut.ends.empty();
}

const Command<CEditCut> kCommand("切断"_sj);

}  // namespace
