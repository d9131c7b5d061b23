// 点: points where the user clicks, or those that divide a span or an element into equal parts.
#include "lib/curves/element_figure.h"
#include "lib/shared/draw_command.h"
#include "lib/widgets/widgets.h"

using namespace geometry;

namespace {

enum Part { FREE = 1, DIVIDING, COUNT, CHOOSE_MARKER, MARKER, ELEMENT };

constexpr PanelPart kPanel[] = {
    {PanelPart::CHECK, FREE, "自由点"_sj, {10, 0, 6, 1}},
    {PanelPart::EDIT, COUNT, "", {0, 1, 10, 1}, "PT_BUN", "分割点の入力"_sj, kWholeNumber},
    {PanelPart::CHECK, DIVIDING, "分割点"_sj, {10, 1, 6, 1}},
    {PanelPart::LIST, MARKER, "X,asterisk,circle,dot,plus,square,triangle", {0, 2, 10, 1}},
    {PanelPart::PUSH, CHOOSE_MARKER, "点種別"_sj, {10, 2, 6, 1}},
    {PanelPart::CHECK, ELEMENT, "要素指定"_sj, {10, 3, 6, 1}},
};

constexpr MenuRow kMenu[] = {{21, "自由点"_sj, FREE}, {22, "分割点"_sj, DIVIDING}, kSeparator};

class CDrawPoint final : public DrawCommand {
 public:
  CDrawPoint() : DrawCommand("POINT", kPanel, kMenu) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"モード"_sj, free_, FREE},
        {"分割数"_sj, count_, COUNT},
        {"点種別"_sj, marker_, MARKER},
        {"要素指定"_sj, onElement_, ELEMENT},
        {"PSCALE", size_, InWords{"点の大きさ (倍)"_sj, 0.01, 1000}},
        {"PANGLE", angle_, InWords{"点の角度"_sj, 0, 360}},
    };
  }

  void OnPanelMade() override { ChooseMode(free_ != 0); }
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return begun_; }
  void DropFigure() override { begun_ = false; }
  void OnPointEvent(DPOINT cursor) override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPanelEvent(int part, int before) override;

  void ChooseMode(bool free);
  PX_ELEMENT PointAt(DPOINT position) const;
  std::vector<PX_ELEMENT> PointsAlong(const PX_ELEMENT& element) const;

  int free_ = 1;
  int count_ = 0;      // of the parts between the points
  int onElement_ = 0;  // which is picked; else between two points
  int marker_ = 0;
  double size_ = 1;
  double angle_ = 0;  // degrees

  bool begun_ = false;
  DPOINT start_{};
};

const char* CDrawPoint::Prompt() const {
  if (free_) return "作図する位置を指定してください。(ESC=取消)"_sj;
  if (onElement_) return "分割点を作図する線分・円・円弧を指定してください。(ESC=取消)"_sj;
  return begun_ ? "２つ目の位置を指定してください。(ESC=第１点)"_sj : "１つ目の位置を指定してください。(ESC=取消)"_sj;
}

Awaited CDrawPoint::Awaits() const {
  if (free_ || !onElement_) return {};
  return {PEV_GETELEM | PEV_GRPFIND, PX_KIND_LINE | PX_KIND_CIRCLE | PX_KIND_ARC};
}

PX_ELEMENT CDrawPoint::PointAt(DPOINT position) const {
  PX_ELEMENT point = MakePoint(position);
  point.point.marker = static_cast<std::uint8_t>(marker_);
  point.point.angle = std::max(angle_, 0.0) / 180 * std::numbers::pi;
  point.point.size = size_ > 0 ? size_ : 1;
  return point;
}

// Both ends included; on a circle they are one.
std::vector<PX_ELEMENT> CDrawPoint::PointsAlong(const PX_ELEMENT& element) const {
  const ElementFigure figure(element);
  std::vector<PX_ELEMENT> points;
  for (int i = 0; i < count_ + !figure.IsClosed(); ++i) {
    points.push_back(PointAt(figure.At(static_cast<double>(i) / count_)));
  }
  return points;
}

void CDrawPoint::OnPointEvent(DPOINT cursor) {
  if (free_) {
    AppendFigure(PointAt(cursor));
  } else if (!begun_) {
    start_ = cursor;
    begun_ = true;
  } else if (Distance(start_, cursor) > Tolerance() && AppendFigure(PointsAlong(MakeLine(start_, cursor)))) {
    DropFigure();
  }
}

void CDrawPoint::OnPick(PX_NODE* element, DPOINT /*at*/) { AppendFigure(PointsAlong(Read(element))); }

int CDrawPoint::RubberBandProc(DPOINT cursor) {
  if (!begun_) return 0;
  const PX_ELEMENT span = MakeLine(start_, cursor);
  AddRubberElement(span);
  return ShowRubberBand(PointsAlong(span));
}

// ---- the panel ----

void CDrawPoint::OnPanelEvent(int part, int /*before*/) {
  switch (part) {
    case FREE: ChooseMode(true); break;
    case DIVIDING:
    case COUNT: ChooseMode(false); break;
    case ELEMENT: DropFigure(); break;
    case CHOOSE_MARKER:
      Dialog("点種別設定"_sj, {rows::Picker(100, "点種別"_sj, rows::Pick::Marker, marker_), rows::OkCancel()}).Run();
      SetValue(MARKER, marker_);
      break;
    default: break;
  }
}

// To divide takes a number of parts.
void CDrawPoint::ChooseMode(bool free) {
  if (count_ < 2 || count_ > 99) {
    count_ = 0;
    SetText(COUNT, "");
  }
  free_ = free || count_ == 0;
  SetValue(FREE, free_);
  SetValue(DIVIDING, !free_);
  Enable(ELEMENT, !free_);
  DropFigure();
}

const Command<CDrawPoint> kCommand("点"_sj);

}  // namespace
