// 接線: a line from a point to a circle or an ellipse that it touches, or one that touches two of them.
#include "lib/shared/draw_command.h"
#include "lib/shared/geometry/tangents.h"
#include "lib/shared/message_boxes.h"

namespace {

enum Mode { FROM_POINT, BETWEEN_CURVES };
enum Part { FROM_POINT_CHECK = 1, BETWEEN_CURVES_CHECK };  // one of them holds

constexpr PanelPart kPanel[] = {
    {PanelPart::CHECK, FROM_POINT_CHECK, "点→円"_sj, {0, 0, 8, 1}},
    {PanelPart::CHECK, BETWEEN_CURVES_CHECK, "円→円"_sj, {8, 0, 8, 1}},
};

constexpr MenuRow kMenu[] = {{25, "点→円"_sj, FROM_POINT_CHECK}, {26, "円→円"_sj, BETWEEN_CURVES_CHECK}, kSeparator};

class CDrawTangentLine final : public DrawCommand {
 public:
  CDrawTangentLine() : DrawCommand("TANLIN", kPanel, kMenu) {}
  int RubberBandProc(DPOINT /*cursor*/) override { return 0; }

 private:
  std::vector<Parameter> Parameters() override { return {{"mode", mode_, InWords{"0:点→円 1:円→円"_sj}}}; }

  void OnPanelMade() override { ShowMode(); }
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return start_ || first_; }
  void DropFigure() override;
  void OnPointEvent(DPOINT point) override { start_ = point; }
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPanelEvent(int part, int before) override;

  void ShowMode();
  std::optional<PX_LINE> TangentTo(const PX_ELEMENT& curve, DPOINT pick) const;

  int mode_ = FROM_POINT;
  std::optional<DPOINT> start_;
  std::optional<PX_ELEMENT> first_;
  DPOINT firstPick_{};
};

const char* CDrawTangentLine::Prompt() const {
  if (first_) return "２つ目の要素を指定してください。(ESC=戻る)"_sj;
  if (start_) return "対象となる要素を指定してください。(ESC=戻る)"_sj;
  return mode_ == FROM_POINT ? "始点の位置を指定してください。(ESC=終了)"_sj
                             : "対象となる要素を指定してください。(ESC=終了)"_sj;
}

Awaited CDrawTangentLine::Awaits() const {
  if (mode_ == FROM_POINT && !start_) return {};
  return {PEV_GETELEM | PEV_GRPFIND, PX_KIND_CIRCLE | PX_KIND_ARC | PX_KIND_ELLIPSE | PX_KIND_ELLIPTIC_ARC};
}

void CDrawTangentLine::DropFigure() {
  start_.reset();
  first_.reset();
}

void CDrawTangentLine::OnPick(PX_NODE* element, DPOINT at) {
  const PX_ELEMENT curve = Read(element);
  if (mode_ == BETWEEN_CURVES && !first_) {
    first_ = curve;
    firstPick_ = at;
    return Hold(element);
  }
  if (const std::optional<PX_LINE> tangent = TangentTo(curve, at)) {
    AppendFigure(MakeLine(tangent->start, tangent->end));
  } else {
    Warn("接線がありません"_sj, "接線"_sj);
  }
  DropFigure();
}

std::optional<PX_LINE> CDrawTangentLine::TangentTo(const PX_ELEMENT& curve, DPOINT pick) const {
  if (first_) return CommonTangent(*first_, firstPick_, curve, pick);
  const std::optional<DPOINT> touch = TangentFromPoint(*start_, curve, pick);
  return touch ? std::optional(PX_LINE{*start_, *touch}) : std::nullopt;
}

void CDrawTangentLine::OnPanelEvent(int part, int /*before*/) {
  mode_ = part == FROM_POINT_CHECK ? FROM_POINT : BETWEEN_CURVES;
  ShowMode();
  DropFigure();
}

void CDrawTangentLine::ShowMode() {
  SetValue(FROM_POINT_CHECK, mode_ == FROM_POINT);
  SetValue(BETWEEN_CURVES_CHECK, mode_ == BETWEEN_CURVES);
}

const Command<CDrawTangentLine> kCommand("接線"_sj);

}  // namespace
