// The colours of drawings, and the language of texts, for what plug-ins draw and write themselves.
#include "main/server/internal.h"
#include "main/system/system.h"

namespace {

std::vector<std::uint32_t> Colours() {  // the background, then those with a number
  std::vector<PX_COLOUR> styles(kColours);
  PxioStyleGet(styles.data(), nullptr, nullptr);
  std::vector<std::uint32_t> colours;
  for (const PX_COLOUR& style : styles) {
    colours.push_back(
        static_cast<std::uint32_t>((style.red & 0xFF) << 16 | (style.green & 0xFF) << 8 | (style.blue & 0xFF)));
  }
  colours[0] = GetDrawBkColor();
  return colours;
}

std::intptr_t GetColours(std::intptr_t wParam, std::intptr_t lParam) {
  constexpr std::intptr_t kVisible = 100;
  std::vector<std::uint32_t> colours = Colours();
  if (wParam == kVisible) std::transform(colours.begin() + 1, colours.end(), colours.begin() + 1, VisibleColour);
  std::ranges::copy(colours, reinterpret_cast<std::uint32_t*>(lParam));
  return 1;
}

std::intptr_t GetColour(std::intptr_t, std::intptr_t lParam) {
  return lParam >= 0 && lParam < kColours ? Colours()[static_cast<std::size_t>(lParam)] : 0;
}

std::intptr_t GetLanguage(std::intptr_t, std::intptr_t) { return GetCadSystem().config.LANGUAGE; }

constexpr Handler kHandlers[] = {
    {KOMSG_GET_SYSCOLOR, GetColours},
    {KOMSG_GET_AT_SYSCOLOR, GetColour},
    {KOMSG_LANGUAGE, GetLanguage},
};

}  // namespace

HandlerTable ColourHandlers() { return kHandlers; }
