// 部分削除: two points part a line, a circle, an ellipse or an arc, and the part that is clicked goes.
#include "app/cmdbase/edit/pieces.h"
#include "app/cmdbase/edit/wire_marks.h"
#include "lib/shared/draw_command.h"

namespace {

using geometry::ElementFigure;

class CEditBreak final : public DrawCommand {
 public:
  CEditBreak() : DrawCommand("BREAK", {}, {}) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return picked_ != nullptr; }
  void DropFigure() override;
  void StepBack() override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;

  double PlaceNear(DPOINT point) const;
  std::size_t PieceNear(DPOINT point) const;

  PX_NODE* picked_ = nullptr;
  PX_ELEMENT element_{};
  std::vector<double> places_;      // up to two
  std::vector<PX_ELEMENT> pieces_;  // with both
};

const char* CEditBreak::Prompt() const {
  if (!picked_) return "変更する線を指定してください。(ESC=取消)"_sj;
  constexpr const char* kPrompts[] = {
      "開始点の位置を指定してください。(ESC=要素指示)"_sj,
      "終了点の位置を指定してください。(ESC=開始点指示)"_sj,
      "削除する部分を指定してください。(ESC=終了点指示)"_sj,
  };
  return kPrompts[places_.size()];
}

Awaited CEditBreak::Awaits() const {
  return picked_ ? Awaited{} : Awaited{PEV_GETELEM | PEV_GRPFIND | PEV_LOCKLAYER, kLinesAndCurves};
}

void CEditBreak::DropFigure() {
  picked_ = nullptr;
  places_.clear();
}

void CEditBreak::StepBack() { places_.empty() ? DropFigure() : places_.pop_back(); }

void CEditBreak::OnPick(PX_NODE* element, DPOINT /*at*/) {
  picked_ = element;
  element_ = Read(element);
  Hold(element);
}

void CEditBreak::OnPointEvent(DPOINT point) {
  if (places_.size() < 2) {
    places_.push_back(PlaceNear(point));
    if (places_.size() < 2) return;
    pieces_ = PiecesBetween(element_, places_);
    // A closed one has no parts yet when both points are the same.
    if (pieces_.size() < 2 && ElementFigure(element_).IsClosed()) places_.pop_back();
    return;
  }
  std::vector<PX_ELEMENT> left = pieces_;
  left.erase(left.begin() + static_cast<std::ptrdiff_t>(PieceNear(point)));
  Replacement change;
  std::vector<PX_NODE*> lines = LinesDrawnWith(picked_);
  lines.push_back(picked_);
  for (PX_NODE* const line : lines) {
    KeepMarksOn(change, {&line, 1}, left);
    change.Put(line, left);
  }
  if (change.Commit()) DropFigure();
}

double CEditBreak::PlaceNear(DPOINT point) const {
  const ElementFigure figure(element_);
  return figure.PlaceOf(figure.NearestTo(point));
}

std::size_t CEditBreak::PieceNear(DPOINT point) const {
  const auto distance = [&](const PX_ELEMENT& piece) {
    return geometry::Distance(point, ElementFigure(piece).NearestTo(point));
  };
  return static_cast<std::size_t>(std::ranges::min_element(pieces_, {}, distance) - pieces_.begin());
}

// The points on the element, then the part that a click would take away.
int CEditBreak::RubberBandProc(DPOINT cursor) {
  if (!picked_) return 0;
  if (places_.size() == 2) return ShowRubberBand(pieces_[PieceNear(cursor)]);
  std::vector<double> places = places_;
  places.push_back(PlaceNear(cursor));
  for (const double place : places) AddRubberElement(MakePoint(ElementFigure(element_).At(place)));
  KoRUB_DSPALL(0);
  return 1;
}

const Command<CEditBreak> kCommand("部分削除"_sj);

}  // namespace
