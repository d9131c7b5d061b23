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

// One like the background is moved away from it, as the user has set it.
std::uint32_t Visible(std::uint32_t colour) {
  const int mode = GetCadSystem().setup.bColorMode;
  if (colour != GetDrawBkColor() || mode == 0) return colour;
  if (mode == 2) return colour ^ 0xFFFFFF;
  std::uint32_t moved = 0;
  for (const int shift : {16, 8, 0}) {
    const std::uint32_t channel = colour >> shift & 0xFF;
    moved |= (channel <= 230 ? channel + 16 : channel - 16) << shift;
  }
  return moved;
}

std::intptr_t GetColours(std::intptr_t wParam, std::intptr_t lParam) {
  constexpr std::intptr_t kVisible = 100;
  std::vector<std::uint32_t> colours = Colours();
  if (wParam == kVisible) std::transform(colours.begin() + 1, colours.end(), colours.begin() + 1, Visible);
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
