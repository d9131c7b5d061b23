// Keys that change what new elements look like: to the next or last value, or to the number that was typed before.
#include "main/server/internal.h"
#include "main/window/window_table.h"

namespace {

template <class Change>
void ChangeAttributes(Change change) {
  PDBINFO* const info = CadWndInfo(GetCurrentCadWnd());
  if (info == nullptr) return;
  change(info->attributes);
  PostEvent(PEV_INFO);
}

struct Range {
  std::int32_t KO_SYS_ATR::*attribute;
  int first;
  int last;
};

constexpr Range kColours{&KO_SYS_ATR::colour, 1, 256};
constexpr Range kLineTypes{&KO_SYS_ATR::lineType, 0, 31};
constexpr Range kLineWidths{&KO_SYS_ATR::lineWidth, 0, 15};
constexpr Range kStartMarks{&KO_SYS_ATR::startMark, 0, 14};
constexpr Range kEndMarks{&KO_SYS_ATR::endMark, 0, 14};

// Behind the last value comes the first one.
void Set(const Range& range, int value) {
  ChangeAttributes([&](KO_SYS_ATR& attributes) {
    attributes.*range.attribute = value > range.last ? range.first : value < range.first ? range.last : value;
  });
}

template <const Range& range, int step>
void Step() {
  if (const PDBINFO* const info = CadWndInfo(GetCurrentCadWnd())) Set(range, info->attributes.*range.attribute + step);
}

template <const Range& range>
void SetTyped() {
  if (const auto typed = TypedNumber(); typed && *typed >= 0) Set(range, static_cast<int>(std::min(*typed, 1e6)));
}

template <double KO_TEXT_STYLE::*size>
void SetTextSize(bool (*isPossible)(double)) {
  const auto typed = TypedNumber();
  if (typed && isPossible(*typed)) ChangeAttributes([&](KO_SYS_ATR& attributes) { attributes.text.*size = *typed; });
}

void SetLayer() {
  constexpr int kLast = 255;  // that keys reach
  const auto typed = TypedNumber();
  PDBINFO* const info = CadWndInfo(GetCurrentCadWnd());
  if (info == nullptr || !typed || *typed < 0 || *typed > kLast) return;
  SetCurrentLayer(*info, info->Db()->pages.current, static_cast<int>(*typed));
  PostEvent(PEV_INFO);
}

constexpr OwnCommand kCommands[] = {
    {3023, Step<kColours, 1>},
    {3024, Step<kLineTypes, 1>},
    {3025, Step<kLineWidths, 1>},
    {3027, Step<kColours, -1>},
    {3028, Step<kLineTypes, -1>},
    {3029, Step<kLineWidths, -1>},
    {3031, SetTyped<kColours>},
    {3032, SetTyped<kLineTypes>},
    {3033, SetTyped<kLineWidths>},
    {3034, Step<kStartMarks, 1>},
    {3035, Step<kEndMarks, 1>},
    {3036, [] { SetTextSize<&KO_TEXT_STYLE::height>([](double height) { return height > 0; }); }},
    {3044, [] { SetTextSize<&KO_TEXT_STYLE::pitch>([](double) { return true; }); }},
    {3045, [] { SetTextSize<&KO_TEXT_STYLE::widthRatio>([](double ratio) { return ratio > 0 && ratio <= 10; }); }},
    {3046, SetLayer},
};

}  // namespace

CommandTable AttributeCommands() { return kCommands; }
