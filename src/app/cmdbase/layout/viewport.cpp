// ﾋﾞｭｰﾎﾟｰﾄ設定: frames on the paper through which one sees the model, each at its own scale and angle. The drawing
// changes when the window of a frame is closed by OK.
#include <numbers>

#include "lib/curves/angles.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/drawing_scale.h"
#include "lib/shared/placing.h"
#include "lib/widgets/widgets.h"

using namespace rows;

namespace {

enum Part { CREATE = 1, DELETE, EDIT, ANGLE_GIVEN = 10, ANGLE };

constexpr PanelPart kPanel[] = {
    {PanelPart::CHECK, CREATE, "作成"_sj, {2, 1, 12, 1}},
    {PanelPart::CHECK, DELETE, "削除"_sj, {2, 2, 12, 1}},
    {PanelPart::CHECK, EDIT, "編集"_sj, {2, 3, 12, 1}},
    {PanelPart::CHECK, ANGLE_GIVEN, "角度"_sj, {0, 5, 6, 1}},
    {PanelPart::EDIT, ANGLE, "", {6, 5, 10, 1}, "VIEWPORT_ANG", "角度の入力"_sj, kAngleNumber},
};
constexpr MenuRow kMenu[] = {kSeparator};

enum Mode { CREATES, DELETES, EDITS };

enum class Step {
  kFirstCorner,
  kSecondCorner,
  kDeleted,
  kEdited,
  kNewFirstCorner,
  kNewSecondCorner,
  kAngleStart,  // from here on the model is shown
  kAngleEnd,
  kRangeStart,
  kRangeEnd,
};

constexpr const char* kPrompts[] = {
    "作図するレイアウト枠の始点の位置を指定してください。(ESC=終了)"_sj,
    "作図するレイアウト枠の終点の位置を指定してください。(ESC=始点)"_sj,
    "削除するレイアウト枠を指定してください。"_sj,
    "編集するレイアウト枠を指定してください。(ESC=終了)"_sj,
    "作図するレイアウト枠の始点の位置を指定してください。(ESC=ダイアログ)"_sj,
    "作図するレイアウト枠の終点の位置を指定してください。(ESC=始点)"_sj,
    "表示角度始点の位置を指定してください。(ESC=ダイアログ)"_sj,
    "表示角度終点の位置を指定してください。(ESC=始点)"_sj,
    "表示範囲の始点の位置を指定してください。(ESC=角度始点)"_sj,
    "表示範囲の終点の位置を指定してください。(ESC=始点)"_sj,
};

// ---- a frame as its window shows it ----

struct Frame {
  double x = 0;  // its middle
  double y = 0;
  double height = 0;
  double width = 0;
  int isDrawn = 1;
  double seenX = 0;  // the model's point there
  double seenY = 0;
  double scale = 1;  // of the model, where 1 leaves it at the drawing's own scale
  double angle = 0;  // degrees
  bool operator==(const Frame&) const = default;
};

using geometry::kDegree;

Frame FrameOf(const PX_ELEMENT& element) {
  const PX_VIEWPORT& viewport = element.viewport;
  const double angle = geometry::NormalizeAngle(-viewport.angle);  // the model turns the other way
  const geometry::Vector seen = geometry::Turned({viewport.reference.x, viewport.reference.y}, angle);
  return {.x = (viewport.start.x + viewport.end.x) / 2,
          .y = (viewport.start.y + viewport.end.y) / 2,
          .height = std::fabs(viewport.start.y - viewport.end.y),
          .width = std::fabs(viewport.start.x - viewport.end.x),
          .isDrawn = element.colour != 0,
          .seenX = seen.x,
          .seenY = seen.y,
          .scale = viewport.scale,
          .angle = angle / kDegree};
}

PX_ELEMENT ElementOf(const Frame& frame) {
  constexpr std::uint16_t kFrameColour = 7;
  const double angle = geometry::NormalizeAngle(frame.angle * kDegree);
  const geometry::Vector reference = geometry::Turned({frame.seenX, frame.seenY}, -angle);
  PX_ELEMENT element{};
  element.type = PX_TYPE_VIEWPORT;
  element.paperSpace = 1;
  element.colour = frame.isDrawn != 0 ? kFrameColour : 0;
  element.viewport = {.start = {frame.x - frame.width / 2, frame.y + frame.height / 2, 0},
                      .end = {frame.x + frame.width / 2, frame.y - frame.height / 2, 0},
                      .scale = frame.scale,
                      .angle = 2 * std::numbers::pi - angle,
                      .reference = {reference.x, reference.y, 0}};
  return element;
}

// Where the model's origin is the corner of the sheet, a new frame shows the middle of it.
void SeeMiddleOfSheet(Frame& frame) {
  const PX_DBHEAD head = DrawingHead();
  if (head.originAtCorner == 0) return;
  frame.seenX = head.drawingWidth / 2;
  frame.seenY = head.drawingHeight / 2;
}

// ---- the command ----

class CViewPort final : public DrawCommand {
 public:
  CViewPort() : DrawCommand("VIEWPORT", kPanel, kMenu) {}
  ~CViewPort() override { KoDspPaper(); }
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {{"MODE", mode_}, {"RADFLG", angle_.on}, {nullptr, nullptr, angle_}};
  }
  void OnPanelMade() override;
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return step_ != FirstStep(); }
  void DropFigure() override { Begin(); }
  void StepBack() override;
  bool LocksDrawing() const override { return true; }
  void OnPointEvent(DPOINT point) override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPanelEvent(int part, int before) override;

  Step FirstStep() const;
  void Begin();
  void GoTo(Step step);
  void Ask();  // by the window
  void PickView() { GoTo(angle_.on != 0 ? Step::kRangeStart : Step::kAngleStart); }
  void TakeCorners(DPOINT end);
  void TakeRange(DPOINT end);
  bool IsFlat(geometry::Vector sides) const {
    return std::fabs(sides.x) <= Tolerance() || std::fabs(sides.y) <= Tolerance();
  }
  double Angle() const { return angle_.on != 0 ? angle_.value : frame_.angle * kDegree; }

  int mode_ = CREATES;
  FixedValue angle_{.check = ANGLE_GIVEN, .edit = ANGLE, .angle = true, .any = true};
  Step step_ = Step::kFirstCorner;
  DPOINT start_{};
  Frame frame_;
  PX_NODE* edited_ = nullptr;  // null: it is a new one
};

void CViewPort::OnPanelMade() {
  if (mode_ != EDITS) mode_ = CREATES;
  Begin();
}

Step CViewPort::FirstStep() const {
  return mode_ == CREATES ? Step::kFirstCorner : mode_ == DELETES ? Step::kDeleted : Step::kEdited;
}

void CViewPort::Begin() {
  edited_ = nullptr;
  for (const int part : {CREATE, DELETE, EDIT}) SetValue(part, part == mode_ + CREATE);
  GoTo(FirstStep());
}

void CViewPort::GoTo(Step step) {
  step_ = step;
  const bool showsModel = step >= Step::kAngleStart;
  if (KoGetSpace() != (showsModel ? 0 : 1)) showsModel ? KoDspModel() : KoDspPaper();
  for (const int part : {ANGLE_GIVEN, ANGLE}) Enable(part, showsModel);
}

const char* CViewPort::Prompt() const {
  if (step_ == Step::kRangeStart && angle_.on != 0) {
    return "表示範囲の始点の位置を指定してください。(ESC=ダイアログ)"_sj;
  }
  return kPrompts[static_cast<int>(step_)];
}

Awaited CViewPort::Awaits() const {
  if (step_ == Step::kDeleted || step_ == Step::kEdited) return {PEV_GETELEM, PX_KIND_VIEWPORT};
  return {};
}

void CViewPort::StepBack() {
  switch (step_) {
    case Step::kNewSecondCorner:
    case Step::kAngleEnd:
    case Step::kRangeEnd: return GoTo(static_cast<Step>(static_cast<int>(step_) - 1));
    case Step::kRangeStart: return angle_.on != 0 ? Ask() : GoTo(Step::kAngleStart);
    case Step::kNewFirstCorner:
    case Step::kAngleStart: return Ask();
    default: return Begin();
  }
}

void CViewPort::OnPanelEvent(int part, int /*before*/) {
  if (part >= ANGLE_GIVEN) return PickView();
  mode_ = part - CREATE;
  Begin();
}

// ---- points ----

void CViewPort::OnPointEvent(DPOINT point) {
  switch (step_) {
    case Step::kSecondCorner:
    case Step::kNewSecondCorner: return TakeCorners(point);
    case Step::kRangeEnd: return TakeRange(point);
    case Step::kAngleEnd: frame_.angle = AngleTo(start_, point) / kDegree; return GoTo(Step::kRangeStart);
    default: start_ = point; return GoTo(static_cast<Step>(static_cast<int>(step_) + 1));
  }
}

void CViewPort::TakeCorners(DPOINT end) {
  const geometry::Vector sides = geometry::From(start_, end);
  if (IsFlat(sides)) return;
  if (step_ == Step::kSecondCorner) {
    frame_ = {};
    SeeMiddleOfSheet(frame_);
  }
  frame_.x = start_.x + sides.x / 2;
  frame_.y = start_.y + sides.y / 2;
  frame_.width = std::fabs(sides.x);
  frame_.height = std::fabs(sides.y);
  Ask();
}

// All of the range is to be seen; its sides run as those of the frame.
void CViewPort::TakeRange(DPOINT end) {
  const geometry::Vector way = geometry::From(start_, end);
  const geometry::Vector sides = geometry::Turned(way, -Angle());
  if (IsFlat(sides)) return;
  frame_.angle = Angle() / kDegree;
  frame_.scale = std::fmin(frame_.width / std::fabs(sides.x), frame_.height / std::fabs(sides.y));
  frame_.seenX = start_.x + way.x / 2;
  frame_.seenY = start_.y + way.y / 2;
  Ask();
}

int CViewPort::RubberBandProc(DPOINT cursor) {
  if (step_ == Step::kAngleEnd) return ShowRubberBand(MakeLine(start_, cursor));
  const bool isRange = step_ == Step::kRangeEnd;
  if (!isRange && step_ != Step::kSecondCorner && step_ != Step::kNewSecondCorner) return 0;
  const double angle = isRange ? Angle() : 0;
  const geometry::Vector sides = geometry::Turned(geometry::From(start_, cursor), -angle);
  const DPOINT along = geometry::Moved(start_, geometry::Turned({sides.x, 0}, angle));
  const DPOINT across = geometry::Moved(start_, geometry::Turned({0, sides.y}, angle));
  return ShowRubberBand(
      std::array{MakeLine(start_, along), MakeLine(along, cursor), MakeLine(cursor, across), MakeLine(across, start_)});
}

// ---- frames ----

void CViewPort::OnPick(PX_NODE* element, DPOINT /*at*/) {
  if (mode_ == DELETES) {
    Replacement change;
    change.Put(element, std::span<const PX_ELEMENT>());
    change.Commit();
    return;
  }
  edited_ = element;
  frame_ = FrameOf(Read(element));
  Hold(element);
  Ask();
}

void CViewPort::Ask() {
  constexpr int kPickFrame = 1460;
  constexpr int kPickView = 1459;
  constexpr Limits kAboveZero{.least = 1e-8};
  if (KoGetSpace() != 1) KoDspPaper();
  KoDSP_MSG("レイアウト枠情報を設定してください。"_sj);
  ShowRubberBand(ElementOf(frame_));
  const double drawingScale = DrawingScale();
  const double scaleBefore = frame_.scale * drawingScale;
  double scale = scaleBefore;  // as one reads it off the paper
  Dialog window("レイアウト枠設定"_sj,
                {Box("枠情報"_sj, {Beside({Number(1445, "中心"_sj, frame_.x), Number(1446, "", frame_.y)}),
                                   Number(1447, "高さ"_sj, frame_.height, kAboveZero),
                                   Number(1448, "幅"_sj, frame_.width, kAboveZero),
                                   Beside({Check(1449, "枠表示"_sj, frame_.isDrawn), Button(kPickFrame, "参照"_sj)})}),
                 Box("表示情報"_sj,
                     {Beside({Number(1453, "中心"_sj, frame_.seenX), Number(1454, "", frame_.seenY)}),
                      Combo(1455, "スケール"_sj, scale,
                            {"1", "1/2", "1/5", "1/10", "1/20", "1/30", "1/50", "1/100", "1/200", "1/500"}, kAboveZero),
                      Number(1458, "角度"_sj, frame_.angle), Button(kPickView, "参照"_sj)}),
                 OkCancel()});
  for (const int pick : {kPickFrame, kPickView}) window.On(pick, [&window, pick] { window.End(pick); });
  const int answer = window.Run();
  if (scale != scaleBefore) frame_.scale = scale / drawingScale;
  KoRUB_DSPALL(0);  // the frame as it was before the window goes
  switch (answer) {
    case kPickFrame: return GoTo(Step::kNewFirstCorner);
    case kPickView: Show(angle_, frame_.angle); return PickView();
    case 1: break;
    default: return Begin();
  }
  Replacement change;
  if (edited_ == nullptr) {
    change.Add(ElementOf(frame_));
  } else if (frame_ != FrameOf(Read(edited_))) {
    change.Put(edited_, ElementOf(frame_));
  }
  if (change.Commit()) KoDSP_ALL();
  Begin();
}

const Command<CViewPort> kCommand("ﾋﾞｭｰﾎﾟｰﾄ設定"_sj);

}  // namespace
