// Paisome: draws an isometric view of what a frame holds; with an argument only of one system.
#include "app/piping/views/isometric_view.h"
#include "lib/curves/angles.h"
#include "lib/curves/boxes.h"
#include "lib/piping/edit.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/long_work.h"
#include "lib/shared/message_boxes.h"
#include "platform/number_text.h"

namespace {

enum Part { ANGLE_X = 2, ANGLE_Y = 4, HEIGHT = 6, RATIO_X = 8, RATIO_Y = 10, SCALE = 12 };
constexpr const char* kByFrame = "枠指示"_sj;

constexpr PanelPart kParts[] = {
    {PanelPart::TEXT, 1, "X軸角度"_sj, {0, 0, 8, 1}},
    {PanelPart::COMBO, ANGLE_X, nullptr, {8, 0, 8, 1}, "ｱｲｿﾒ角度"_sj, "数値入力"_sj, 1},
    {PanelPart::TEXT, 3, "Y軸角度"_sj, {0, 1, 8, 1}},
    {PanelPart::COMBO, ANGLE_Y, nullptr, {8, 1, 8, 1}, "ｱｲｿﾒ角度"_sj, "数値入力"_sj, 1},
    {PanelPart::TEXT, 5, "高さ比率"_sj, {0, 2, 8, 1}},
    {PanelPart::COMBO, HEIGHT, nullptr, {8, 2, 8, 1}, "ｱｲｿﾒ比率"_sj, "数値入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, 7, "X軸比率"_sj, {0, 3, 8, 1}},
    {PanelPart::COMBO, RATIO_X, nullptr, {8, 3, 8, 1}, "ｱｲｿﾒ比率"_sj, "数値入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, 9, "Y軸比率"_sj, {0, 4, 8, 1}},
    {PanelPart::COMBO, RATIO_Y, nullptr, {8, 4, 8, 1}, "ｱｲｿﾒ比率"_sj, "数値入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, 11, "倍率"_sj, {0, 5, 8, 1}},
    {PanelPart::COMBO, SCALE, nullptr, {8, 5, 8, 1}, "ｱｲｿﾒ倍率"_sj, "数値入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, 15, "横管"_sj, {0, 7, 4, 1}},
    {PanelPart::CHECK, 13, "管種･径"_sj, {4, 7, 6, 1}},
    {PanelPart::CHECK, 14, "管長"_sj, {10, 7, 6, 1}},
    {PanelPart::TEXT, 18, "立管"_sj, {0, 8, 4, 1}},
    {PanelPart::CHECK, 16, "管種･径"_sj, {4, 8, 6, 1}},
    {PanelPart::CHECK, 17, "管長"_sj, {10, 8, 6, 1}},
};

int SystemsNamed(std::string_view option) {
  if (option == "/JOU") return 1 << piping::kWater;
  if (option == "/GES") return piping::kDrainage;
  if (option == "/GAS") return 1 << piping::kGas;
  return option == "/KUU" ? 1 << piping::kAir : piping::kAllSystems;
}

class CPaisome final : public DrawCommand {
 public:
  CPaisome() : DrawCommand("PAISOME", kParts, {}, PipingFile()) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  enum Step { CORNER, OPPOSITE, BASE, PLACE, SCALE_CORNER, SCALE_OPPOSITE };

  std::vector<Parameter> Parameters() override;
  std::vector<std::string> Entries(int part) override;
  bool Takes(int part, double typed) const override {
    return part == ANGLE_X || part == ANGLE_Y || typed > Tolerance();
  }
  void MakePanel() override {}  // it comes with the base point
  const char* Prompt() const override;
  bool FigureBegun() const override { return step_ != CORNER; }
  bool WorksOnChosen() const override { return false; }
  void DropFigure() override;
  void StepBack() override;
  void OnUndo() override { DropFigure(); }
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  void ShowAngles();
  void TakeFrame(DPOINT opposite);
  void Light(bool on) { on ? KoDSP_HILIGHT_MON(chosen_.get()) : KoDSP_HILIGHT_MOFF(chosen_.get()); }
  void TakeScale(DPOINT opposite);
  Isometry View() const;
  bool Draw(DPOINT place);  // false: the user stopped it

  Step step_ = CORNER;
  DPOINT corners_[2]{}, base_{}, scaleCorner_{};
  Isometry view_;
  FixedValue scale_{.check = 0, .edit = SCALE, .word = kByFrame, .typed = 1, .value = 1};
  double leastScale_ = 0.01, mostScale_ = 100;
  std::string angles_ = "0,30,45,60,90,120,135,150,180", ratios_ = "0.1,0.2,0.5,1.0,2.0,5.0",
              scales_ = "0.1,0.2,0.3,0.4,0.5,0.6,0.7,0.8,0.9,1.0,枠指示"_sj;
  ViewLook look_;
  int layer_ = -1;  // from 1 on
  double flatAngle_ = 10, smallSymbols_ = 0.7;
  double rounding_ = 5;  // on paper
};

std::vector<Parameter> CPaisome::Parameters() {
  ViewNotes& notes = look_.notes;
  return {{"アイソメレイヤ番号"_sj, layer_},
          {"基準角度X"_sj, view_.angles[0], ANGLE_X},
          {"基準角度Y"_sj, view_.angles[1], ANGLE_Y},
          {"作図比率高さ"_sj, view_.ratios[2], HEIGHT},
          {"作図比率X"_sj, view_.ratios[0], RATIO_X},
          {"作図比率Y"_sj, view_.ratios[1], RATIO_Y},
          {nullptr, "作画倍率"_sj, scale_},
          {"基準角度一覧"_sj, angles_},
          {"作画比率一覧"_sj, ratios_},
          {"作画倍率一覧"_sj, scales_},
          {"非変形角度範囲"_sj, flatAngle_},
          {"作画倍率最小値"_sj, leastScale_},
          {"作画倍率最大値"_sj, mostScale_},
          {"横管管種・径"_sj, notes.tellsKind, 13},
          {"横管管長"_sj, notes.tellsLength, 14},
          {"立管管種・径"_sj, notes.tellsKindOfRisers, 16},
          {"立管管長"_sj, notes.tellsLengthOfRisers, 17},
          {"円切断点数"_sj, look_.pieces.circle},
          {"円弧切断点数"_sj, look_.pieces.arc},
          {"楕円切断点数"_sj, look_.pieces.ellipse},
          {"楕円弧切断点数"_sj, look_.pieces.ellipticArc},
          {"注記色"_sj, notes.colour},
          {"注記フォント"_sj, notes.font},
          {"注記高さ"_sj, notes.height},
          {"注記縦横比"_sj, notes.widthRatio},
          {"注記文字間隔"_sj, notes.pitch},
          {"注記文字線間隔"_sj, notes.gap},
          {"1/100倍率"_sj, smallSymbols_},
          {"アイソメ線幅"_sj, look_.lineWidth},
          {"ヘッダ工法丸め"_sj, rounding_}};
}

std::vector<std::string> CPaisome::Entries(int part) {
  return {part == SCALE ? scales_ : part == ANGLE_X || part == ANGLE_Y ? angles_ : ratios_};  // with their commas
}

// ---- the view ----

Isometry CPaisome::View() const {
  Isometry view = view_;
  view.scale = scale_.value;
  return view;
}

bool CPaisome::Draw(DPOINT place) {
  LongWork work("アイソメ図作図中"_sj);
  PipingEdit edit(&work);
  KO_SYS_ATR attributes{};
  KoGET_SYS_ATR(&attributes);
  look_.layer = layer_ > 0 ? layer_ - 1 : attributes.layer;
  look_.flat = flatAngle_ * geometry::kDegree;
  look_.cornerRadius = rounding_ / DrawingScale();
  look_.symbolScale = IsSmallScale(DrawingScale()) ? smallSymbols_ : 1;
  DrawIsometricView(edit, chosen_.Elements(), View().At(base_, place), look_, work);
  return edit.Commit() || !work.IsStopped();
}

int CPaisome::RubberBandProc(DPOINT cursor) {
  if (step_ == OPPOSITE) return ShowRubberFrame(corners_[0], cursor);
  if (step_ == SCALE_OPPOSITE) return ShowRubberFrame(scaleCorner_, cursor);
  if (step_ != PLACE) return 0;
  const Projection projection = View().At(base_, cursor);
  std::vector<PX_ELEMENT> frame;
  for (const PX_ELEMENT& side : MakeFrame(corners_[0], corners_[1])) {
    frame.push_back(MakeLine(projection(side.line.start), projection(side.line.end)));
    frame.back().colour = 3;
  }
  return ShowRubberBand(frame);
}

// The diagonal of that frame is to be as long as the view's.
void CPaisome::TakeScale(DPOINT opposite) {
  const double plan = geometry::Distance(corners_[0], corners_[1]);
  const double ratio = plan > Tolerance() ? geometry::Distance(scaleCorner_, opposite) / plan : 0;
  step_ = PLACE;
  if (ratio <= 0) return Show(scale_, scale_.typed);
  const char* const refusal = ratio < leastScale_  ? "枠指示倍率が小さすぎます｡"_sj
                              : ratio > mostScale_ ? "枠指示倍率が大きすぎます｡"_sj
                                                   : nullptr;
  if (refusal != nullptr) Warn(refusal);
  Show(scale_, refusal != nullptr ? scale_.typed : ratio);
  scale_.on = 1;
}

// ---- events ----

const char* CPaisome::Prompt() const {
  switch (step_) {
    case CORNER: return "配管･ｼﾝﾎﾞﾙ(記号)等の枠始点を指示してください｡(ESC=終了)"_sj;
    case OPPOSITE: return "配管･ｼﾝﾎﾞﾙ(記号)等の枠終点を指示してください｡(ESC=戻る)"_sj;
    case BASE: return "(アイソメ)立面図の配置場所を指示してください(ESC=戻る)"_sj;
    case PLACE: return "(アイソメ)立面図の配置終点を指示してください｡(ESC=戻る)"_sj;
    case SCALE_CORNER: return "枠倍率指示の始点を指示してください(ESC=取消)"_sj;
    case SCALE_OPPOSITE: return "枠倍率指示の終点を指示してください(ESC=取消)"_sj;
  }
  return "";
}

void CPaisome::DropFigure() {
  if (step_ >= PLACE) ClosePanel();
  if (chosen_) ForgetChosen();
  step_ = CORNER;
}

void CPaisome::StepBack() {
  switch (step_) {
    case PLACE:
      ClosePanel();
      Light(true);
      step_ = BASE;
      break;
    case SCALE_CORNER:
      Show(scale_, scale_.typed);
      scale_.on = 1;
      step_ = PLACE;
      break;
    case SCALE_OPPOSITE: step_ = SCALE_CORNER; break;
    default: DropFigure(); break;
  }
}

void CPaisome::TakeFrame(DPOINT opposite) {
  constexpr std::uint32_t kShown = piping::kPipe | piping::kRiser | piping::kJoint | piping::kSymbols;
  corners_[1] = opposite;
  KoRUB_DSPALL(0);  // the frame goes
  const DRECT frame = geometry::Around(corners_[0], opposite);
  const std::vector<PX_NODE*> found = SeenIn(frame, {.kinds = kShown, .systems = SystemsNamed(CmdArgText())});
  if (found.empty()) return DropFigure();
  chosen_.reset(KoMARK_MAKE());
  for (PX_NODE* const element : found) KoSET_MARKINDEX(chosen_.get(), element);
  Light(true);
  step_ = BASE;
}

void CPaisome::OnPointEvent(DPOINT point) {
  switch (step_) {
    case CORNER:
      corners_[0] = point;
      step_ = OPPOSITE;
      break;
    case OPPOSITE: return TakeFrame(point);
    case BASE:
      base_ = point;
      Light(false);
      step_ = PLACE;
      ShowPanel();
      ShowAngles();
      break;
    case PLACE:
      if (Draw(point)) DropFigure();
      break;
    case SCALE_CORNER:
      scaleCorner_ = point;
      step_ = SCALE_OPPOSITE;
      break;
    case SCALE_OPPOSITE: return TakeScale(point);
  }
}

void CPaisome::ShowAngles() {
  SetText(ANGLE_X, platform::Format("%.1f", view_.angles[0]).c_str());
  SetText(ANGLE_Y, platform::Format("%.1f", view_.angles[1]).c_str());
}

void CPaisome::OnPanelEvent(int part, int /*before*/) {
  ShowAngles();
  if (part == SCALE && scale_.on == 0) {
    step_ = SCALE_CORNER;
  } else if (step_ > PLACE) {
    step_ = SCALE_CORNER;
    StepBack();
  }
}

const Command<CPaisome> kCommand("Paisome");

}  // namespace
