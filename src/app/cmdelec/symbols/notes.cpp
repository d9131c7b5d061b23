#include "app/cmdelec/symbols/notes.h"

#include <numbers>

#include "platform/text.h"

void SymbolNotes::LoadInitial(const SettingsFile& settings) {
  const auto text = [&](const char* key, const char* usual) {
    return settings.Get("SYMBOL_傍記文字初期値"_sj, key, usual);
  };
  const auto number = [&](const char* key, const char* usual) { return std::atof(text(key, usual).c_str()); };
  initial_ = {.font = text("フォント名"_sj, "ＭＳ ゴシック"_sj),
              .height = number("高さ"_sj, "1.5"),
              .angle = number("傾き角度"_sj, "0"),
              .ratio = number("縦横比"_sj, "1"),
              .pitch = number("間隔"_sj, "0"),
              .slant = number("スラント角度"_sj, "0"),
              .alignment = static_cast<int>(number("基点タイプ"_sj, "3")),
              .colour = static_cast<int>(number("色"_sj, "16"))};
  constexpr double kLeastHeight = 1e-8;
  if (style.height < kLeastHeight) style.height = 2;
}

PX_ELEMENT SymbolNotes::TextAt(DPOINT at, const char* text, double drawingScale, double growth) const {
  PX_ELEMENT element{};
  element.type = PX_TYPE_TEXT;
  element.characters = text;
  const double size = growth / drawingScale;
  element.text = {.colour = static_cast<std::uint16_t>(initial_.colour),
                  .alignment = 3,  // it begins at the point
                  .angle = initial_.angle,
                  .height = initial_.height * size,
                  .widthRatio = initial_.ratio,
                  .pitch = initial_.pitch * size,
                  .style = PX_TEXT_HALF_WIDTH,
                  .slant = initial_.slant,
                  .position = at};
  platform::CopyText(element.text.font, initial_.font);
  if (overrides.colour != 0) element.text.colour = static_cast<std::uint16_t>(style.colour);
  if (overrides.font != 0 && !style.font.empty()) platform::CopyText(element.text.font, style.font);
  if (overrides.height != 0) {
    element.text.height = style.height / drawingScale;
    element.text.pitch = initial_.pitch / drawingScale;
  }
  return element;
}
