// PJyudan: draws the profile of sewers, each from its first manhole to the last one.
#include "app/piping/sewer/flow_marks.h"
#include "app/piping/sewer/profile_settings.h"
#include "lib/curves/boxes.h"
#include "lib/piping/labels.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/layer_name.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/wording.h"

namespace {

enum Part { ACROSS = 3, UPRIGHT = 5, NUMBER = 7, KIND, STANDARD, DEPTH, GROUND, DONE = 21, SETTINGS = 31 };

constexpr PanelPart kParts[] = {
    {PanelPart::TEXT, 1, "縮尺"_sj, {0, 0, 6, 1}},
    {PanelPart::TEXT, 2, "横 : 1 / "_sj, {0, 1, 7, 1}},
    {PanelPart::EDIT, ACROSS, "", {7, 1, 9, 1}, "縮尺"_sj, "", kWholeNumber},
    {PanelPart::TEXT, 4, "縦 : 1 / "_sj, {0, 2, 7, 1}},
    {PanelPart::EDIT, UPRIGHT, "", {7, 2, 9, 1}, "縮尺"_sj, "", kWholeNumber},
    {PanelPart::PUSH, SETTINGS, "設定"_sj, {8, 3, 8, 1}},
    {PanelPart::TEXT, 6, "注記"_sj, {0, 4, 6, 1}},
    {PanelPart::CHECK, NUMBER, "No", {0, 5, 8, 1}},
    {PanelPart::CHECK, KIND, "種別"_sj, {8, 5, 8, 1}},
    {PanelPart::CHECK, STANDARD, "規格"_sj, {0, 6, 8, 1}},
    {PanelPart::CHECK, DEPTH, "深さ"_sj, {8, 6, 8, 1}},
    {PanelPart::CHECK, GROUND, "GL", {8, 7, 8, 1}},
    {PanelPart::PUSH, DONE, "完了"_sj, {4, 10, 8, 1}},
};

constexpr const char* kCaption = "縦断面図作成"_sj;

void WarnOfNumber() {
  Warn(platform::Format("処理できる桝の数が最大数(%d)を超えています。"_sj, static_cast<int>(kMostManholes)),
       "桝情報設定"_sj);
}

class CPJyudan final : public DrawCommand {
 public:
  CPJyudan() : DrawCommand(kProfileSection, kParts, {}, PipingFile()) {}
  ~CPJyudan() override {
    LightUp(false);
    VtTempDBDestroy();
  }
  int RubberBandProc(DPOINT cursor) override { return corner_ ? ShowRubberFrame(*corner_, cursor) : 0; }

 private:
  std::vector<Parameter> Parameters() override;
  bool Takes(int /*part*/, double typed) const override { return typed >= 1 && typed <= 999998; }
  bool Choose() override { return ShowTheFlow(); }
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return first_ != nullptr || isPlacing_ || !chains_.empty(); }
  bool LocksDrawing() const override { return FigureBegun() && (!isPlacing_ || corner_); }
  void DropFigure() override;
  void StepBack() override;
  void OnUndo() override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  bool ShowTheFlow();
  void AddChain(PX_NODE* last);
  void Number();
  void Draw(const DRECT& range);
  void LightUp(bool on = true);

  PX_NODE* first_ = nullptr;  // manhole of the next chain
  std::vector<SewerChain> chains_;
  Mark lit_;
  bool isPlacing_ = false;
  std::optional<DPOINT> corner_;

  ProfileLook look_ = UsualProfileLook();
  int layer_ = -1;  // from 1 on
  std::string layerName_ = "縦断面図"_sj, layerGroup_ = "機械下水"_sj;
  double markLength_ = 5;
};

std::vector<Parameter> CPJyudan::Parameters() {
  std::vector<Parameter> all = ParametersOf(look_);
  all.emplace_back("縮尺横"_sj, look_.across, ACROSS);
  all.emplace_back("縮尺縦"_sj, look_.upright, UPRIGHT);
  constexpr const char* kNotes[] = {"注記番号"_sj, "注記種別"_sj, "注記規格"_sj, "注記深さ"_sj, "注記GL"_sj};
  for (std::size_t i = 0; i < std::size(kNotes); ++i) {
    all.emplace_back(kNotes[i], look_.notes[i], NUMBER + static_cast<int>(i));
  }
  all.emplace_back("作画レイヤ"_sj, layer_);
  all.emplace_back("作画レイヤ名称"_sj, layerName_);
  all.emplace_back("作画レイヤグループ名称"_sj, layerGroup_);
  return all;
}

bool CPJyudan::ShowTheFlow() {
  const double length = PipingFile().GetReal("PMASU", "流入流出マーク長"_sj, markLength_);
  switch (ShowFlow(length, false)) {
    case Flow::TOO_MANY_MANHOLES: WarnOfNumber(); return false;
    case Flow::UNKNOWN_IN_PART:
      Warn("流入・流出方向が設定されていない管が存在します。\n桝情報設定コマンドで公共桝を選択してください。"_sj,
           kCaption);
      break;
    case Flow::KNOWN: break;
  }
  return true;
}

// ---- chains ----

void CPJyudan::LightUp(bool on) {
  if (lit_) KoDSP_HILIGHT_MOFF(lit_.get());
  lit_.reset();
  if (!on || (chains_.empty() && first_ == nullptr)) return;
  lit_.reset(KoMARK_MAKE());
  if (first_ != nullptr) KoSET_MARKINDEX(lit_.get(), first_);
  for (const SewerChain& chain : chains_) {
    for (const Station& station : chain) {
      KoSET_MARKINDEX(lit_.get(), station.manhole.node);
      if (!station.next) continue;
      for (PX_NODE* const pipe : station.next->pipes) KoSET_MARKINDEX(lit_.get(), pipe);
    }
  }
  KoDSP_HILIGHT_MON(lit_.get());
}

void CPJyudan::AddChain(PX_NODE* last) {
  SewerChain chain = ChainBetween(Network(), first_, last);
  if (chain.empty()) return Warn(Worded("最終桝は起点桝の下流にある桝を指示してください。"_sj), kCaption);
  std::size_t manholes = chain.size();
  for (const SewerChain& other : chains_) manholes += other.size();
  if (manholes >= kMostManholes) return WarnOfNumber();
  chains_.push_back(std::move(chain));
  first_ = nullptr;
}

// From the left.
void CPJyudan::Number() {
  std::vector<Manhole*> manholes;
  for (SewerChain& chain : chains_) {
    for (Station& station : chain) manholes.push_back(&station.manhole);
  }
  if (look_.fromOutlet != 0) std::ranges::reverse(manholes);
  ::Number(Network(), manholes);
}

// ---- the sheet ----

void CPJyudan::Draw(const DRECT& range) {
  const LabelSettings labels = LabelSettings::Stored();
  look_.noteUnit = labels.unit;
  look_.numberFormat = labels.number;
  look_.trenchHoldsWall = kPiping.isMechanical;
  Number();
  KO_SYS_ATR attributes{};
  KoGET_SYS_ATR(&attributes);
  const int layer = layer_ > 0 ? layer_ - 1 : attributes.layer;
  if (layer_ > 1) NameLayer(layer, layerName_.c_str(), layerGroup_.c_str());
  LightUp(false);
  PipingEdit edit;
  for (ElementTree& tree : DrawProfile(chains_, look_, range, DrawingScale())) {
    tree.element.layer = static_cast<std::uint16_t>(layer);
    edit.Add(std::move(tree));
  }
  for (const SewerChain& chain : chains_) {
    for (const Station& station : chain) Put(edit, station.manhole);  // which now have these numbers
  }
  edit.Commit();
}

// ---- events ----

const char* CPJyudan::Prompt() const {
  if (corner_) return "作画範囲終点を指示してください。(ESC=作画範囲始点指示)"_sj;
  if (isPlacing_) return "作画配置場所と範囲始点を指示してください。(ESC=起点桝指示)"_sj;
  if (first_ != nullptr) return "最終桝を指示してください。(ESC=起点桝指示)"_sj;
  return chains_.empty()
             ? "起点桝（敷地内末端桝）を指示してください。(ESC=取消)"_sj
             : "起点桝（敷地内末端桝）を指示してください。(ESC=1つ前の起点桝指示) 完了を押して下さい。（画面右下方）"_sj;
}

Awaited CPJyudan::Awaits() const {
  if (isPlacing_) return {};
  return {.events = PEV_GETELEM,
          .kinds = PX_KIND_GROUP,
          .isWanted = IsPiping({.kinds = piping::kManhole, .systems = piping::kDrainage})};
}

void CPJyudan::DropFigure() {
  first_ = nullptr;
  corner_.reset();
  isPlacing_ = false;
  chains_.clear();
  LightUp();
}

void CPJyudan::StepBack() {
  if (corner_) return corner_.reset();
  if (isPlacing_) return DropFigure();
  first_ != nullptr ? void(first_ = nullptr) : chains_.pop_back();
  LightUp();
}

void CPJyudan::OnUndo() {
  lit_.reset();  // what it held may have gone
  DropFigure();
  StartAgain();
}

void CPJyudan::OnPick(PX_NODE* element, DPOINT /*at*/) {
  if (first_ == nullptr) {
    first_ = element;
  } else if (element != first_) {
    AddChain(element);
  }
  LightUp();
}

void CPJyudan::OnPointEvent(DPOINT point) {
  if (!corner_) {
    corner_ = point;
    return;
  }
  const DRECT range = geometry::Around(*corner_, point);
  if (range.right - range.left <= Tolerance() || range.top - range.bottom <= Tolerance()) return;
  Draw(range);
  DropFigure();
}

void CPJyudan::OnPanelEvent(int part, int /*before*/) {
  if (part >= NUMBER && part <= GROUND && std::ranges::count(look_.notes, 0) == ProfileLook::NOTES_OF) {
    look_.notes[static_cast<std::size_t>(part - NUMBER)] = 1;  // the last one stays
    SetValue(part, 1);
  }
  if (part == DONE && !chains_.empty()) {
    first_ = nullptr;
    isPlacing_ = true;
    LightUp();
  }
  if (part == SETTINGS && EditProfileLook(look_)) SaveParameters();
}

const Command<CPJyudan> kCommand("PJyudan");

}  // namespace
