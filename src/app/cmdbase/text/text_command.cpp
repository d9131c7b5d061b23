/*
 * Keeps the look of a text in step between the panel, the stored parameters and the attributes of
 * the drawing in front. Changes in the panel are written to the drawing by TellAttributes, and
 * changes in the drawing come back through OnAttributes. drawing_ decides the direction: a drawing
 * that has just come to the front receives the settings, and one already known supplies them.
 * Style hands the current values to the derived commands.
 */
#include "app/cmdbase/text/text_command.h"

#include <numbers>

#include "lib/shared/settings_file.h"

namespace {

constexpr const char* kSection = "APD_CHAR";

// Those of 文字列, and from the fourth on those of 文字列複.
constexpr PanelPart kPanel[] = {
    {PanelPart::EDIT, TEXT, "", {0, 0, 68, 1}, "STR_STR", "", kJapaneseText, true},
    {PanelPart::LIST, ALIGNMENT, "左上,左中,左下,中上,中中,中下,右上,右中,右下,先,末"_sj, {0, 1, 10, 1}},
    {PanelPart::CHECK, ITALIC, "斜体"_sj, {8, 6, 8, 1}},

    {PanelPart::TEXT, 4, "基点"_sj, {10, 1, 6, 1}},
    {PanelPart::EDIT, ANGLE, "", {0, 2, 10, 1}, "STR_ANG", "角度の入力"_sj, kNumberFromZero},
    {PanelPart::TEXT, 2, "角度"_sj, {10, 2, 6, 1}},
    {PanelPart::EDIT, PITCH, "", {0, 3, 10, 1}, "STR_I", "間隔の入力"_sj, kNumberFromZero},
    {PanelPart::TEXT, 8, "間隔"_sj, {10, 3, 6, 1}},
    {PanelPart::EDIT, HEIGHT, "", {0, 4, 10, 1}, "STR_H", "高さの入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, 10, "高さ"_sj, {10, 4, 6, 1}},
    {PanelPart::EDIT, RATIO, "", {0, 5, 10, 1}, "STR_R", "縦横比の入力"_sj, kPositiveNumber},
    {PanelPart::TEXT, 12, "縦横比"_sj, {10, 5, 6, 1}},
    {PanelPart::CHECK, VERTICAL, "縦書"_sj, {0, 6, 8, 1}},
    {PanelPart::LIST, FONT, nullptr, {0, 7, 16, 1}},

    {PanelPart::LIST, ALIGNMENT, "左上,左中,左下,中上,中中,中下,右上,右中,右下"_sj, {0, 1, 10, 1}},
    {PanelPart::CHECK, ITALIC_OF_LINES, "斜体"_sj, {8, 6, 8, 1}},
    {PanelPart::EDIT, LINE_PITCH, "", {0, 8, 10, 1}, "STR_G", "行間隔の入力"_sj, kAngleNumber},
    {PanelPart::TEXT, 16, "行間隔"_sj, {10, 8, 6, 1}},
};
// Both panels are slices of one table: the first 3 parts belong to one command, the last 4 to the
// other, and those between to both. A part added at either end changes these counts.
constexpr std::ptrdiff_t kOnlyOneLine = 3;
constexpr std::ptrdiff_t kOnlyLines = 4;
// In the order of Kind, which is the index.
constexpr std::span<const PanelPart> kPanels[] = {std::span(kPanel).first(std::size(kPanel) - kOnlyLines),
                                                  std::span(kPanel).subspan(kOnlyOneLine)};

constexpr MenuRow kMenu[] = {{20, "縦書き"_sj, VERTICAL}, kSeparator};

}  // namespace

// The base class is built before kind_ has its value, so the panel is picked with the parameter.
TextCommand::TextCommand(Kind kind) : DrawCommand(kSection, kPanels[kind], kMenu), kind_(kind) {}

std::vector<Parameter> TextCommand::Parameters() {
  return {
      {"縦書"_sj, vertical_, VERTICAL},
      {nullptr, "角度"_sj, angle_},
      {"KITEN", alignment_, ALIGNMENT, 1},
      {nullptr, "TAKASA", height_},
      {nullptr, "KANKAKU", pitch_},
      {nullptr, "TATEYOKOHI", ratio_},
      {"FONT", font_, FONT},
      {"ITALIC", italic_, kind_ == LINES ? ITALIC_OF_LINES : ITALIC},
  };
}

TextStyle TextCommand::Style() const {
  return {.height = height_.value,
          .pitch = pitch_.value,
          .widthRatio = ratio_.value,
          .angle = angle_.value,
          .alignment = alignment_,
          .vertical = vertical_,
          .italic = italic_,
          .slant = slant_,
          .font = font_};
}

void TextCommand::OnPanelMade() {
  // The file holds degrees and the style radians: 15 becomes about 0.262.
  slant_ = SettingsFile().GetReal(kSection, "SLANT", 0) / 180 * std::numbers::pi;
  // Has to be noted here, or OnAttributes would take the present drawing for a new one.
  drawing_ = KoGET_NOWDB();
  TellAttributes();
}

void TextCommand::OnPanelEvent(int part, int /*before*/) {
  // The range leaves out the angle, the direction, the italics and the line pitch, none of which
  // TellAttributes writes.
  if (part >= ALIGNMENT && part <= FONT && part != TEXT) TellAttributes();
}

// ---- the attributes of the drawing in front ----

void TextCommand::TellAttributes() {
  KO_SYS_ATR attributes{};
  // Read first, so that the attributes not set below go back unchanged.
  KoGET_SYS_ATR(&attributes);
  attributes.text.height = height_.value;
  attributes.text.widthRatio = ratio_.value;
  attributes.text.pitch = pitch_.value;
  attributes.text.alignment = static_cast<std::uint8_t>(alignment_);
  platform::CopyText(attributes.text.font, font_);
  KoSET_SYS_ATR(&attributes);
}

void TextCommand::OnAttributes() {
  // The exchange notes the drawing now in front and compares the one before with it, so the panel
  // wins only once for each change of drawing.
  if (std::exchange(drawing_, KoGET_NOWDB()) != KoGET_NOWDB()) return TellAttributes();
  KO_SYS_ATR attributes{};
  KoGET_SYS_ATR(&attributes);
  Show(height_, attributes.text.height);
  Show(ratio_, attributes.text.widthRatio);
  Show(pitch_, attributes.text.pitch);
  ShowEntry(FONT, font_ = platform::FieldText(attributes.text.font));
}
