// HaisenMoji: one note for several wires that run side by side.
#include "app/cmdelec/layers.h"
#include "app/cmdelec/masters.h"
#include "app/cmdelec/wiring/run_editor.h"
#include "lib/shared/crossing_note_command.h"
#include "lib/shared/layer_name.h"
#include "lib/widgets/widgets.h"

namespace {

enum Part { KINDS = 1, NOTES, MARK = 10, SNAPS };

constexpr PanelPart kPanel[] = {{PanelPart::CHECK, NOTES, "注記"_sj, {0, 0, 8, 1}},
                                {PanelPart::CHECK, KINDS, "特記"_sj, {8, 0, 8, 1}},
                                {PanelPart::PUSH, MARK, "マーカーの形状設定"_sj, {0, 2, 16, 1}},
                                {PanelPart::CHECK, SNAPS, "角度補正"_sj, {8, 4, 8, 1}}};
constexpr MenuRow kMenu[] = {{101, "特記"_sj, KINDS}, kSeparator, {102, "注記"_sj, NOTES}, kSeparator};

class CHaisenMoji final : public CrossingNoteCommand {
 public:
  CHaisenMoji() : CrossingNoteCommand("TOKKI", kPanel, kMenu, ElectricalSettings()) {}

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
  void OnPanelEvent(int part, int before) override;

  std::vector<NotedLine> LinesIn(const DRECT& area) const override;
  std::optional<NoteTexts> ChooseTexts(const CrossingLine& crossed) override;
  NoteStyle Style() const override;
  void EditLook();

  int layer_ = 100;
  std::string layerName_ = "特記・注記"_sj;
  double markWidth_ = 2, markOverrun_ = 2;
  int hasKinds_ = 1, hasNotes_ = 1;
  LineStyle line_{.colour = 1};
  int isUnderlined_ = 1, mark_ = 0, lineEnd_ = 2, snaps_ = 0;
  WireStyle style_;
};

const char* CHaisenMoji::Prompt() const {
  switch (NextStep()) {
    case CORNER: return "始点の位置を指定してください。(ESC=取消)"_sj;
    case OPPOSITE: return "終点の位置を指定してください。(ESC=始点)"_sj;
    case PLACE: return "配置点を指定してください。(ESC=始点)"_sj;
    default: return "作図する方向を指定してください。(ESC=始点)"_sj;
  }
}

std::vector<NotedLine> CHaisenMoji::LinesIn(const DRECT& area) const {
  const ComponentSearch inPlainGroups;
  constexpr PX_SEARCH kGroups = SearchFor(PX_KIND_GROUP);
  KoSET_SERCHMASK(&kGroups);
  std::vector<NotedLine> lines;
  const Mark found(KoSERCH_EW(&area));  // of what the user sees
  for (PX_NODE* const run : found) {
    if (ClassOf(run) == electrical::kRun) lines.push_back({run, ReadRun(run).route.Elements()});
  }
  return lines;
}

// Among those of wires, a conduit alone stands in brackets, too.
std::string TextInList(WireKind kind) {
  if (kind.hasWire != 0 || kind.hasConduit == 0) return TextOfKind(kind);
  kind.hasConduit = 0;
  const std::string earth = TextOfKind(kind);
  return earth + (earth.empty() ? "(" : " (") + kind.conduit + kind.conduitSize + ')';
}

std::optional<NoteTexts> CHaisenMoji::ChooseTexts(const CrossingLine& crossed) {
  OfferedTexts kinds{1000, "特記"_sj, {}, hasKinds_ != 0};
  OfferedTexts notes{1338, "注記"_sj, {}, hasNotes_ != 0};
  for (const NoteCrossing& crossing : crossed.crossings) {
    const auto data = RecordOf<electrical::RunData>(ElectricalDataOf(crossing.group).value());
    kinds.texts.push_back(TextInList(KindOf(data)));
    notes.texts.emplace_back(platform::FieldText(data.note));
  }
  return ChooseNoteTexts(kinds, notes, rows::Check(1209, "下線を付ける"_sj, isUnderlined_),
                         {rows::Button(1339, "文字ｽﾀｲﾙ"_sj, [&] { EditLook(); }),
                          rows::Button(1001, "引出線属性"_sj, [&] { EditLineStyle(line_, "線属性設定"_sj); })});
}

// The texts of all wiring notes look alike.
void CHaisenMoji::EditLook() {
  TextStyle& look = style_.noteText;
  if (!EditTextStyle(look)) return;
  const SettingsFile file = ElectricalSettings();
  file.Set("LINE", "注記文字色"_sj, std::to_string(look.colour));
  file.Set("LINE", "注記文字フォント"_sj, look.font);
  file.Set("LINE", "注記文字高さ"_sj, platform::Format("%g", look.height));
  file.Set("LINE", "注記文字間隔"_sj, platform::Format("%g", look.pitch));
  file.Set("LINE", "注記文字比率"_sj, platform::Format("%g", look.ratio));
}

NoteStyle CHaisenMoji::Style() const {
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
  text.colour = static_cast<std::uint16_t>(style_.noteText.colour);
  text.height = style_.noteText.height;
  text.pitch = style_.noteText.pitch;
  text.widthRatio = style_.noteText.ratio;
  text.style = PX_TEXT_HALF_WIDTH;
  platform::CopyText(text.font, style_.noteText.font);
  return style;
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
