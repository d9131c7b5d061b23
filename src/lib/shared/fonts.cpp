#include "lib/shared/fonts.h"

#include "lib/shared/plugin_frame.h"
#include "platform/text.h"

PX_DICPARAM AskAboutFonts(PX_DIC what, PX_DICPARAM question) {
  platform::Send(OwnerWindow(), {KOMSG_DIC_FUNCTION, what, reinterpret_cast<std::intptr_t>(&question)});
  return question;
}

std::vector<std::string> BuildFontNameList() {
  const auto nameOf = [](PX_DIC what, int first, int second) {
    return std::string(platform::FieldText(AskAboutFonts(what, {.first = first, .second = second}).name));
  };
  std::vector<std::string> fonts;
  const int faces = AskAboutFonts(PX_DIC_FACE_COUNT).first;
  for (int i = 0; i < faces; ++i) fonts.push_back(nameOf(PX_DIC_FACE_NAME, i, 0));
  fonts.emplace_back("VectorFont");
  const int latin = AskAboutFonts(PX_DIC_LIST, {.first = 1}).second;
  const int japanese = AskAboutFonts(PX_DIC_LIST, {.first = 2}).second;
  for (int i = 0; i < latin; ++i) {
    for (int j = 0; j < japanese; ++j) {
      const std::string first = nameOf(PX_DIC_LIST, 3, i);
      const std::string second = nameOf(PX_DIC_LIST, 4, j);
      if (first.empty() || second.empty()) continue;
      fonts.push_back(platform::Format("VectorPF(%-4s:%-4s)", first.c_str(), second.c_str()));
    }
  }
  return fonts;
}

// Older drawings and settings write "ＭＳ ゴシック" also as "MSゴシック".
int FindFontNameIndex(std::string_view name, std::span<const std::string> fonts) {
  const auto isSame = [name](std::string font) {
    if (name == font) return true;
    const std::string_view wide = "ＭＳ "_sj;
    for (std::size_t i = 0; i < font.size(); i += platform::CharacterLength(std::string_view(font).substr(i))) {
      if (std::string_view(font).substr(i).starts_with(wide)) font.replace(i, wide.size(), "MS");
    }
    return name == font;
  };
  const auto found = std::ranges::find_if(fonts, isSame);
  return found == fonts.end() ? -1 : static_cast<int>(found - fonts.begin());
}
