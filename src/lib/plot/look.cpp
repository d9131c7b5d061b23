#include "lib/plot/look.h"

#include "platform/text.h"

namespace plot {

namespace {

std::string Numbered(const char* key, int number) { return key + std::to_string(number); }

constexpr PX_COLOUR kBlack{};

// The name of a colour gives the width of its lines, if it is a number.
void SetColours(Environment& environment, const PX_STYLES& drawing, PX_STYLES& styles) {
  const bool haveWidths = !environment.IsOfRasters() || environment.Whole("TOLMCOLLAY") == 0;  // else layers have
  std::array<int, kColours> pens;
  for (int i = 0; i < kColours; ++i) pens[static_cast<std::size_t>(i)] = environment.Whole(Numbered("ColorToPen", i));
  const bool isMonochrome = IsMonochrome(pens);
  for (int i = 0; i < kColours; ++i) {
    styles.colours[i] = Printed(drawing, i, pens[static_cast<std::size_t>(i)], isMonochrome);
    const std::string& width = environment.Text(Numbered("ColorToWidth", i));
    platform::CopyText(styles.colours[i].name, haveWidths && width != kOwnWidth ? width : "");
  }
}

void SetLineTypes(Environment& environment, PX_STYLES& styles) {
  for (int i = 0; i < kLineTypes; ++i) {
    int count = 0;
    double dash[16]{};
    while (count < 16 && environment.Real(Numbered("LTYPE", i), static_cast<std::size_t>(count)) > 0) {
      dash[count] = environment.Real(Numbered("LTYPE", i), static_cast<std::size_t>(count));
      ++count;
    }
    if (count % 2 != 0) continue;  // it keeps the drawing's own
    styles.lineTypes[i].count = count;
    std::copy_n(dash, count, styles.lineTypes[i].dash);
  }
}

void SetWidths(Environment& environment, PX_STYLES& styles) {
  for (int i = 0; i < kLineWidths; ++i) {
    const double width = std::atof(environment.Text(Numbered("WidthDef", i)).c_str());
    if (width > 0) styles.widths[i] = width;
  }
}

}  // namespace

bool IsMonochrome(std::span<const int> pens) {
  return std::ranges::all_of(pens.subspan(1), [](int pen) { return pen == kBlackPen; });
}

PX_COLOUR Printed(const PX_STYLES& drawing, int colour, int pen, bool isMonochrome) {
  if (pen == kBlackPen && (colour != kBlackPen || isMonochrome)) return kBlack;
  return drawing.colours[pen >= 0 && pen < kColours ? pen : colour];
}

PX_DRAWPARAM LookOf(Environment& environment, const PX_STYLES& drawing, PX_STYLES& styles) {
  styles = drawing;
  SetColours(environment, drawing, styles);
  SetLineTypes(environment, styles);
  SetWidths(environment, styles);

  PX_DRAWPARAM look{};
  look.styles = &styles;
  if (!environment.IsOfRasters()) {
    if (environment.Whole("PMODE1") == 0) look.ownStyles |= PX_OWN_COLOURS;
    if (environment.Whole("PMODE2") == 0) look.ownStyles |= PX_OWN_LINE_TYPES;
    if (environment.Whole("PMODE3") == 0) look.ownStyles |= PX_OWN_WIDTHS;
  }
  look.texts = environment.Whole("漢字"_sj) == 0 ? PX_TEXTS_OUTLINES : PX_TEXTS_STROKES;
  look.font = "ＭＳ ゴシック"_sj;
  look.pointSize = environment.Real("PTERM", 0);
  look.markLength = environment.Real("PTERM", 1);
  look.markWidth = environment.Real("PTERM", 2);
  look.leaveOutColourless = 1;
  look.leaveOutRasters = environment.Whole("RASTEROUT") == 0;
  if (environment.Whole("COLOR_CHANGE") != 0) {
    const auto part = [&](std::size_t field) { return environment.Whole("FLONT_COLOR_RGB", field); };
    look.rasterColour = part(0) << 16 | part(1) << 8 | part(2);
  }
  return look;
}

}  // namespace plot
