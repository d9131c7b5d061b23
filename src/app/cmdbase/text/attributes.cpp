// 文字属性変更: gives chosen texts a new colour, font, size or alignment.
#include "app/cmdbase/text/new_text.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/fonts.h"
#include "lib/shared/selection_panel.h"

namespace {

enum Part {
  COLOUR_ON = 1,
  FONT_ON,
  HEIGHT_ON,
  PITCH_ON,
  RATIO_ON,
  ALIGNMENT_ON,
  FINISH,
  CANCEL,
  FONT = 12,
  HEIGHT,
  PITCH,
  RATIO,
  ALIGNMENT,
};

constexpr PanelPart kPanel[] = {
    {PanelPart::CHECK, COLOUR_ON, "色彩"_sj, {10, 0, 6, 1}},
    {PanelPart::LIST, FONT, nullptr, {0, 1, 10, 1}},
    {PanelPart::CHECK, FONT_ON, "フォント"_sj, {10, 1, 6, 1}},
    {PanelPart::EDIT, HEIGHT, "", {0, 2, 10, 1}, "STR_H", "高さの入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, HEIGHT_ON, "高さ"_sj, {10, 2, 6, 1}},
    {PanelPart::EDIT, PITCH, "", {0, 3, 10, 1}, "STR_I", "間隔の入力"_sj, kNumberFromZero},
    {PanelPart::CHECK, PITCH_ON, "間隔"_sj, {10, 3, 6, 1}},
    {PanelPart::EDIT, RATIO, "", {0, 4, 10, 1}, "STR_R", "縦横比の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, RATIO_ON, "縦横比"_sj, {10, 4, 6, 1}},
    {PanelPart::LIST, ALIGNMENT, "左上,左中,左下,中上,中中,中下,右上,右中,右下,先,末"_sj, {0, 5, 10, 1}},
    {PanelPart::CHECK, ALIGNMENT_ON, "基点"_sj, {10, 5, 6, 1}},
    {PanelPart::PUSH, CANCEL, "取消"_sj, {0, 7, 8, 1}},
    {PanelPart::PUSH, FINISH, "完了"_sj, {8, 7, 8, 1}},
};

class CEditModAttrText final : public DrawCommand {
 public:
  CEditModAttrText() : DrawCommand("CHG_CHRS", kPanel, {}) {}
  int RubberBandProc(DPOINT) override { return 0; }

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"枠検出モード"_sj, options_},
        {"色彩ボタン"_sj, colourOn_, COLOUR_ON},
        {"フォントボタン"_sj, fontOn_, FONT_ON},
        {"フォント"_sj, font_, FONT},
        {"高さボタン"_sj, "高さ"_sj, height_},
        {"間隔ボタン"_sj, "間隔"_sj, pitch_},
        {"縦横比ボタン"_sj, "縦横比"_sj, ratio_},
        {"基点ボタン"_sj, alignmentOn_, ALIGNMENT_ON},
        {"基点"_sj, alignment_, ALIGNMENT, 1},
    };
  }
  std::vector<std::string> Entries(int /*part*/) override { return fonts_; }

  bool Choose() override { return ChooseTexts(options_); }
  const char* Prompt() const override { return "変更する項目を指定してください。(ESC=要素選択)"_sj; }
  Awaited Awaits() const override { return {.events = 0}; }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}
  void OnPanelEvent(int part, int before) override;

  void ChangeTexts();

  const std::vector<std::string> fonts_ = BuildFontNameList();
  int options_ = KO_SELECT_INSIDE;
  int colourOn_ = 0;
  int fontOn_ = 0;
  std::string font_ = "VectorFont";
  FixedValue height_{.check = HEIGHT_ON, .edit = HEIGHT};
  FixedValue pitch_{.check = PITCH_ON, .edit = PITCH, .any = true, .least = 0};
  FixedValue ratio_{.check = RATIO_ON, .edit = RATIO};
  int alignmentOn_ = 0;
  int alignment_ = 3;
};

void CEditModAttrText::OnPanelEvent(int part, int /*before*/) {
  if (part == FONT) SetValue(FONT_ON, fontOn_ = 1);
  if (part == ALIGNMENT) SetValue(ALIGNMENT_ON, alignmentOn_ = 1);
  if (part == FINISH) ChangeTexts();
  if (part == FINISH || part == CANCEL) StartAgain();
}

// The letters stay where they are.
void MoveAlignment(PX_ELEMENT& element, int alignment) {
  PX_TEXT& text = element.text;
  const PX_DICPARAM shift = AskAboutFonts(PX_DIC_ALIGNMENT_SHIFT, {.first = alignment, .text = &element});
  text.position.x -= shift.a * std::cos(text.angle) - shift.b * std::sin(text.angle);
  text.position.y -= shift.a * std::sin(text.angle) + shift.b * std::cos(text.angle);
  text.alignment = static_cast<std::uint8_t>(alignment);
}

void CEditModAttrText::ChangeTexts() {
  KO_SYS_ATR attributes{};
  KoGET_SYS_ATR(&attributes);
  const double scale = DrawingScale();
  Replacement change(true);
  for (PX_NODE* const chosen : chosen_) {
    PX_ELEMENT element = Read(chosen);
    PX_TEXT& text = element.text;
    if (colourOn_) text.colour = static_cast<std::uint16_t>(attributes.colour);
    if (fontOn_) platform::CopyText(text.font, font_);
    if (height_.on) text.height = height_.value / scale;
    if (pitch_.on) text.pitch = pitch_.value / scale;
    text.widthRatio = ratio_.Or(text.widthRatio);
    if (alignmentOn_) MoveAlignment(element, alignment_);
    change.Put(chosen, element);
  }
  change.Commit();
}

const Command<CEditModAttrText> kCommand("文字属性変更"_sj);

}  // namespace
