// HaisenMoji: one note for several wires that run side by side.
#include "app/cmdelec/layers.h"
#include "app/cmdelec/masters.h"
#include "app/cmdelec/style_windows.h"
#include "app/cmdelec/wiring/run_editor.h"
#include "lib/shared/crossing_note.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/layer_name.h"
#include "lib/widgets/widgets.h"

namespace {

enum Part { KINDS = 1, NOTES, MARK = 10, SNAPS };

constexpr PanelPart kPanel[] = {{PanelPart::CHECK, NOTES, "注記"_sj, {0, 0, 8, 1}},
                                {PanelPart::CHECK, KINDS, "特記"_sj, {8, 0, 8, 1}},
                                {PanelPart::PUSH, MARK, "マーカーの形状設定"_sj, {0, 2, 16, 1}},
                                {PanelPart::CHECK, SNAPS, "角度補正"_sj, {8, 4, 8, 1}}};
constexpr MenuRow kMenu[] = {{101, "特記"_sj, KINDS}, kSeparator, {102, "注記"_sj, NOTES}, kSeparator};

class CHaisenMoji final : public DrawCommand {
 public:
  CHaisenMoji() : DrawCommand("TOKKI", kPanel, kMenu, ElectricalSettings()) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {{"特記レイヤ番号"_sj, layer_},     {"特記レイヤ名称"_sj, layerName_}, {"先端幅"_sj, markWidth_},
            {"先端高さ余長"_sj, markOverrun_}, {"特記"_sj, hasKinds_, KINDS},     {"注記"_sj, hasNotes_, NOTES},
            {"引出線色"_sj, line_.colour},     {"引出線種"_sj, line_.lineType},   {"引出線幅"_sj, line_.lineWidth},
            {"下線"_sj, isUnderlined_},        {"マーカー種別"_sj, mark_},        {"マーカー線端記号"_sj, lineEnd_},
            {"角度補正"_sj, snaps_, SNAPS}};
  }
  bool Choose() override {
    style_.Read();
    NameElectricalLayers();
    NameLayer(layer_ - 1, layerName_.c_str(), "電気"_sj);
    if (hasKinds_ == 0 && hasNotes_ == 0) hasKinds_ = hasNotes_ = 1;
    return true;
  }
  const char* Prompt() const override;
  bool FigureBegun() const override { return corner_.has_value(); }
  void DropFigure() override {
    corner_.reset();
    crossed_.reset();
    place_.reset();
  }
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  void TakeFrame(DPOINT opposite);
  bool ChooseTexts();
  void EditLook();
  std::vector<ElementTree> NoteAt(DPOINT place, DPOINT side) const;

  int layer_ = 100;
  std::string layerName_ = "特記・注記"_sj;
  double markWidth_ = 2, markOverrun_ = 2;
  int hasKinds_ = 1, hasNotes_ = 1;
  LineStyle line_{.colour = 1};
  int isUnderlined_ = 1, mark_ = 0, lineEnd_ = 2, snaps_ = 0;
  WireStyle style_;

  std::optional<DPOINT> corner_;
  std::optional<CrossingLine> crossed_;
  std::optional<DPOINT> place_;
  NoteTexts texts_;
};

const char* CHaisenMoji::Prompt() const {
  if (!corner_) return "始点の位置を指定してください。(ESC=取消)"_sj;
  if (!crossed_) return "終点の位置を指定してください。(ESC=始点)"_sj;
  return place_ ? "作図する方向を指定してください。(ESC=始点)"_sj : "配置点を指定してください。(ESC=始点)"_sj;
}

void CHaisenMoji::OnPointEvent(DPOINT point) {
  if (!corner_) {
    corner_ = point;
  } else if (!crossed_) {
    TakeFrame(point);
  } else if (!place_) {
    place_ = point;
  } else {
    Change change;
    change.Add({.members = NoteAt(*place_, point)});
    change.Commit();
    DropFigure();
  }
}

void CHaisenMoji::TakeFrame(DPOINT opposite) {
  const DPOINT corner = *corner_;
  if (std::fabs(opposite.x - corner.x) <= Tolerance() || std::fabs(opposite.y - corner.y) <= Tolerance()) return;
  std::vector<NotedLine> lines;
  const DRECT area{std::min(corner.x, opposite.x), std::max(corner.y, opposite.y), std::max(corner.x, opposite.x),
                   std::min(corner.y, opposite.y)};
  for (PX_NODE* const run : FindElectrical(area, electrical::kRun)) {
    lines.push_back({run, ReadRun(run).route.Elements()});
  }
  crossed_ = CrossLines(lines, corner, opposite);
  if (!crossed_) return DropFigure();
  for (const NoteCrossing& crossing : crossed_->crossings) Hold(crossing.group);
  if (!ChooseTexts()) DropFigure();
}

// 作図選択: which of the texts of the wires are written.
bool CHaisenMoji::ChooseTexts() {
  struct Offered {
    std::string text;
    int isChosen;
  };
  std::vector<Offered> kinds;
  std::vector<Offered> notes;
  for (const NoteCrossing& crossing : crossed_->crossings) {
    const auto data = RecordOf<electrical::RunData>(ElectricalDataOf(crossing.group).value());
    const auto text = [](const auto& field) { return std::string(platform::FieldText(field)); };
    const WireKind kind{.hasWire = data.wire[0] != '\0',
                        .hasConduit = data.conduit[0] != '\0',
                        .hasEarth = data.earthKind[0] != '\0',
                        .wire = text(data.wire),
                        .wireSize = text(data.wireSize),
                        .conduit = text(data.conduit),
                        .conduitSize = text(data.conduitSize),
                        .earth = text(data.earthKind)};
    kinds.push_back({TextOfKind(kind), hasKinds_});
    notes.push_back({text(data.note), hasNotes_});
  }
  const auto listed = [](int first, const char* caption, std::vector<Offered>& offered, int isOn) {
    std::vector<rows::Row> checks;
    for (Offered& one : offered) {
      if (one.text.empty()) one.isChosen = 0;
      if (!one.text.empty()) checks.push_back(rows::Check(first++, one.text, one.isChosen));
    }
    return rows::Enabled([isOn] { return isOn != 0; }, rows::Box(caption, std::move(checks)));
  };
  Dialog window("作図選択"_sj,
                {rows::Beside({listed(2000, "特記"_sj, kinds, hasKinds_), listed(3000, "注記"_sj, notes, hasNotes_)}),
                 rows::Check(1209, "下線を付ける"_sj, isUnderlined_),
                 rows::Beside({rows::Button(1339, "文字ｽﾀｲﾙ"_sj, [&] { EditLook(); }),
                               rows::Button(1001, "引出線属性"_sj, [&] { EditLineStyle(line_, "線属性設定"_sj); })}),
                 rows::OkCancel()});
  const auto isChosen = [](const Offered& one) { return one.isChosen != 0; };
  window.Accepts([&] { return std::ranges::any_of(kinds, isChosen) || std::ranges::any_of(notes, isChosen); });
  if (window.Run() != 1) return false;
  texts_ = {};
  for (const Offered& one : kinds) {
    if (isChosen(one)) texts_.kinds.push_back(one.text);
  }
  for (const Offered& one : notes) {
    if (isChosen(one)) texts_.notes.push_back(one.text);
  }
  return true;
}

// The texts of all wiring notes look alike.
void CHaisenMoji::EditLook() {
  TextStyle look{style_.noteColour, style_.noteFont, style_.noteHeight, style_.notePitch, style_.noteRatio};
  if (!EditTextStyle(look)) return;
  style_.noteColour = look.colour;
  style_.noteFont = look.font;
  style_.noteHeight = look.height;
  style_.notePitch = look.pitch;
  style_.noteRatio = look.ratio;
  const SettingsFile file = ElectricalSettings();
  file.Set("LINE", "注記文字色"_sj, std::to_string(look.colour));
  file.Set("LINE", "注記文字フォント"_sj, look.font);
  file.Set("LINE", "注記文字高さ"_sj, platform::Format("%g", look.height));
  file.Set("LINE", "注記文字間隔"_sj, platform::Format("%g", look.pitch));
  file.Set("LINE", "注記文字比率"_sj, platform::Format("%g", look.ratio));
}

std::vector<ElementTree> CHaisenMoji::NoteAt(DPOINT place, DPOINT side) const {
  WireStyle look = style_;
  look.usesLayer = 1;
  look.layer = layer_;
  look.colour = line_.colour;
  look.lineType = line_.lineType;
  look.lineWidth = line_.lineWidth;
  NoteStyle style{.mark = mark_ == 0 ? NoteStyle::RECTANGLE : NoteStyle::LINE_END,
                  .lineEnd = lineEnd_,
                  .markWidth = markWidth_,
                  .markOverrun = markOverrun_,
                  .isUnderlined = isUnderlined_ != 0,
                  .snapsLeader = snaps_ != 0,
                  .gapAcross = style_.noteGapAcross,
                  .gapAlong = style_.noteGapAlong,
                  .line = look.Look()};
  style.text.layer = style.line.layer;
  PX_TEXT& text = style.text.text;
  text.colour = static_cast<std::uint16_t>(style_.noteColour);
  text.height = style_.noteHeight;
  text.pitch = style_.notePitch;
  text.widthRatio = style_.noteRatio;
  text.style = PX_TEXT_HALF_WIDTH;
  platform::CopyText(text.font, style_.noteFont);
  return MakeCrossingNote(*crossed_, texts_, style, place, side, DrawingScale());
}

int CHaisenMoji::RubberBandProc(DPOINT cursor) {
  if (!corner_) return 0;
  if (!crossed_) return ShowRubberFrame(*corner_, cursor);
  ShowTree({.members = NoteAt(place_.value_or(cursor), cursor)});
  KoRUB_DSPALL(0);
  return 1;
}

void CHaisenMoji::OnPanelEvent(int part, int /*before*/) {
  if ((part == KINDS || part == NOTES) && hasKinds_ == 0 && hasNotes_ == 0) {
    (part == KINDS ? hasKinds_ : hasNotes_) = 1;
    SetValue(part, 1);
  }
  if (part != MARK) return;
  Dialog window("配線文字引き出し線のマーカー形状設定"_sj,
                {rows::Radio(1409, "四角形記号"_sj, mark_, 0),
                 rows::Beside({rows::Radio(1410, "線端記号"_sj, mark_, 1),
                               rows::Picker(1005, "", rows::Pick::StartMark, lineEnd_)}),
                 rows::OkCancel()});
  window.Run();
}

const Command<CHaisenMoji> kCommand("HaisenMoji");

}  // namespace
