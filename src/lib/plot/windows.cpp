#include "lib/plot/windows.h"

#include <QScrollBar>

#include "lib/drawdb/drawdb.h"
#include "lib/plot/look.h"
#include "lib/widgets/widgets.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace plot {

namespace {

constexpr const char* kCheck = "入力チェック"_sj;

std::string Numbered(const char* key, int number) { return key + std::to_string(number); }

// Rows in two columns.
Row InColumns(std::vector<Row> rows) {
  const auto middle = rows.begin() + static_cast<std::ptrdiff_t>(rows.size() / 2);
  return Beside({Box(nullptr, {rows.begin(), middle}), Box(nullptr, {middle, rows.end()})});
}

// A line with an attribute of its own.
Row Sample(int id, std::function<void(PX_ELEMENT& line, PX_STYLES& styles)> look) {
  return Preview(id, {110, 22}, [look = std::move(look)](PX_DB& drawing) {
    PX_ELEMENT line{};
    line.type = PX_TYPE_LINE;
    line.colour = 7;
    line.line = {{0, 0, 0}, {30, 0, 0}};
    look(line, drawing.info->styles);
    PXioAppendElement(&line, &drawing);
  });
}

bool Refuse(const char* text) {
  platform::Ask(0, text, kCheck, platform::Icon::Warning);
  return false;
}

// ---- line types ----

constexpr int kDashes = 16;
constexpr std::size_t kMostDashes = 14;  // that users may give

std::string DashesOf(Environment& environment, int type) {
  std::string text;
  for (std::size_t i = 0; i < kDashes; ++i) {
    const double dash = environment.Real(Numbered("LTYPE", type), i);
    if (dash > 0) text += (text.empty() ? "" : ",") + platform::Format("%g", dash);
  }
  return text;
}

// Lengths drawn and blank in turn; nothing when the text is none of the kind.
std::optional<std::vector<double>> ReadDashes(const std::string& text) {
  std::vector<double> dashes;
  for (const char* at = text.c_str(); *at != '\0';) {
    char* end = nullptr;
    const double dash = std::strtod(at, &end);
    if (end == at || !(dash > 0) || !std::isfinite(dash) || (*end != ',' && *end != '\0')) return std::nullopt;
    dashes.push_back(dash);
    if (*end == ',' && end[1] == '\0') return std::nullopt;
    at = *end == ',' ? end + 1 : end;
  }
  if (dashes.size() % 2 != 0 || dashes.size() > kMostDashes) return std::nullopt;
  return dashes;
}

}  // namespace

bool ChangeElementSizes(Environment& environment) {
  const Limits aboveZero{.least = 1e-8, .refusal = "０より大きい数値を入力してください"_sj, .title = kCheck};
  return Dialog("要素サイズ（設定後 [変更] ｸﾘｯｸしてください。）"_sj,
                {Number(401, "点 基準サイズ (mm)"_sj, environment.Real("PTERM", 0), aboveZero),
                 Number(403, "線端サイズ x (mm)"_sj, environment.Real("PTERM", 1), aboveZero),
                 Number(404, "線端サイズ y (mm)"_sj, environment.Real("PTERM", 2), aboveZero),
                 Note("※点・線端に個別のスケールが指定されている場合は\n設定値に指定のスケールが計算されます。"_sj),
                 OkCancel("変更"_sj)})
             .Run() == 1;
}

bool ChangeLineTypes(Environment& environment, const PX_STYLES& drawing) {
  std::array<std::string, kLineTypes> texts;
  std::vector<Row> rows;
  for (int i = 0; i < kLineTypes; ++i) {
    const auto at = static_cast<std::size_t>(i);
    texts[at] = DashesOf(environment, i);
    rows.push_back(
        Beside({Sample(1001 + i, [i](PX_ELEMENT& line, PX_STYLES&) { line.lineType = static_cast<std::uint8_t>(i); }),
                Text(600 + i, "", texts[at], 80)}));
  }
  const auto reset = [&] {
    for (int i = 0; i < kLineTypes; ++i) {
      std::string& text = texts[static_cast<std::size_t>(i)] = "";
      const PX_LINE_TYPE& type = drawing.lineTypes[i];
      for (int k = 0; k < type.count; ++k) text += (k == 0 ? "" : ",") + platform::Format("%g", type.dash[k]);
    }
  };
  Dialog window("線種設定"_sj,
                {InColumns(std::move(rows)), Beside({Button(1033, "初期化"_sj, reset), OkCancel("変更"_sj)})});
  window.Accepts([&] {
    for (std::size_t i = 0; i < texts.size(); ++i) {
      if (ReadDashes(texts[i])) continue;
      window.Focus(600 + static_cast<int>(i));
      return Refuse("入力されたピッチが異常です\n実線長,空白長の組み合わせで入力してください。"_sj);
    }
    return true;
  });
  if (window.Run() != 1) return false;
  for (int i = 0; i < kLineTypes; ++i) {
    std::vector<double> dashes = *ReadDashes(texts[static_cast<std::size_t>(i)]);
    dashes.resize(kDashes);
    for (std::size_t k = 0; k < kDashes; ++k) environment.Real(Numbered("LTYPE", i), k) = dashes[k];
  }
  return true;
}

// ---- line widths ----

bool ChangeLineWidths(Environment& environment, const PX_STYLES& drawing) {
  std::array<double, kLineWidths> values;
  std::vector<Row> rows;
  const Limits aboveZero{.least = 1e-8, .refusal = "入力された線幅が異常です"_sj, .title = kCheck};
  for (int i = 0; i < kLineWidths; ++i) {
    const auto at = static_cast<std::size_t>(i);
    values[at] = std::atof(environment.Text(Numbered("WidthDef", i)).c_str());
    rows.push_back(
        Beside({Sample(1001 + i, [i](PX_ELEMENT& line, PX_STYLES&) { line.lineWidth = static_cast<std::uint8_t>(i); }),
                Number(i == 0 ? 1000 : 1016 + i, "", values[at], aboveZero)}));
  }
  const auto reset = [&] { std::copy_n(drawing.widths, kLineWidths, values.begin()); };
  Dialog window("線幅の設定"_sj,
                {InColumns(std::move(rows)), Beside({Button(1033, "初期化"_sj, reset), OkCancel("変更"_sj)})});
  if (window.Run() != 1) return false;
  for (int i = 0; i < kLineWidths; ++i) {
    environment.Text(Numbered("WidthDef", i)) = platform::Format("%g", values[static_cast<std::size_t>(i)]);
  }
  return true;
}

// ---- colours ----

namespace {

constexpr int kShownColours = 16;

constexpr const char* kWidthNames[] = {
    kOwnWidth, "0.10mm", "0.13mm", "0.18mm", "0.20mm", "0.25mm", "0.30mm", "0.35mm", "0.40mm", "0.50mm",
    "0.60mm",  "0.70mm", "0.80mm", "0.90mm", "1.00mm", "1.20mm", "1.40mm", "1.60mm", "1.80mm", "2.00mm",
    "2.20mm",  "2.40mm", "2.50mm", "2.60mm", "2.80mm", "3.00mm", "3.20mm", "3.40mm", "3.60mm",
};

// What lines of a colour come out as. A window shows a few colours at a time.
struct ColourRow {
  int colour = 0;
  int pen = 0;
  std::string width;
};

}  // namespace

bool ChangeColours(Environment& environment, const PX_STYLES& drawing) {
  std::array<ColourRow, kColours> all;
  for (int i = 0; i < kColours; ++i) {
    all[static_cast<std::size_t>(i)] = {i, environment.Whole(Numbered("ColorToPen", i)),
                                        environment.Text(Numbered("ColorToWidth", i))};
  }
  std::array<ColourRow, kShownColours> shown;
  QScrollBar bar(Qt::Vertical);
  bar.setRange(0, kColours - 1 - kShownColours);
  bar.setPageStep(kShownColours);
  const auto first = [&] { return all.begin() + 1 + bar.value(); };
  const auto show = [&] { std::copy_n(first(), kShownColours, shown.begin()); };
  show();

  const If hasPens = [&] { return !environment.IsOfRasters(); };  // all that is drawn into rasters is black
  // What each pen would print the row's colour in.
  const auto inksFor = [&](const ColourRow& row) {
    std::array<int, kColours> pens;
    std::ranges::transform(all, pens.begin(), &ColourRow::pen);
    const bool isMonochrome = IsMonochrome(pens);
    std::vector<std::uint32_t> inks;
    for (int pen = 1; pen < kColours; ++pen) {
      const PX_COLOUR ink = Printed(drawing, row.colour, pen, isMonochrome);
      inks.push_back(static_cast<std::uint32_t>((ink.red & 0xFF) << 16 | (ink.green & 0xFF) << 8 | (ink.blue & 0xFF)));
    }
    return inks;
  };
  std::vector<std::string> widthNames(std::begin(kWidthNames), std::end(kWidthNames));
  if (environment.IsOfRasters()) widthNames[1] = kDefaultWidth;
  std::vector<Row> rows;
  for (int i = 0; i < kShownColours; ++i) {
    ColourRow& row = shown[static_cast<std::size_t>(i)];
    rows.push_back(Beside({Note([&row] { return std::to_string(row.colour); }),
                           Sample(15000 + i,
                                  [&row](PX_ELEMENT& line, PX_STYLES& styles) {
                                    line.colour = static_cast<std::uint16_t>(row.colour);
                                    styles.widths[0] = 3;
                                  }),
                           Visible(hasPens, Colour(15016 + i, "", row.pen, 1, [&] { return inksFor(row); })),
                           ChooseInSteps(7001 + i, "", row.width, widthNames)}));
  }
  std::string widthOfAll = kOwnWidth;
  // Changes what the colours come out as.
  const auto forAll = [&](auto change) {
    return [&, change] {
      for (ColourRow& row : all) change(row);
      show();
    };
  };
  const auto ownPen = [&](int colour) {
    const PX_COLOUR& own = drawing.colours[colour];
    return own.red == 255 && own.green == 255 && own.blue == 255 ? kBlackPen : colour;
  };
  Dialog window(
      "色とペンの設定"_sj,
      {Beside({Box(nullptr, std::move(rows)), Own(1036, bar)}),
       Visible(hasPens,
               Beside({Button(5000, "ﾓﾉｸﾛ"_sj, forAll([](ColourRow& row) { row.pen = kBlackPen; })),
                       Button(5001, "ｶﾗｰ"_sj, forAll([](ColourRow& row) { row.pen = row.colour; })),
                       Button(5002, "標準"_sj, forAll([&](ColourRow& row) { row.pen = ownPen(row.colour); }))})),
       Beside({ChooseInSteps(7500, "線幅"_sj, widthOfAll, widthNames),
               Button(7510, "すべてに適用"_sj, forAll([&](ColourRow& row) { row.width = widthOfAll; }))}),
       OkCancel("変更"_sj)});
  const auto take = [&] { std::copy_n(shown.begin(), kShownColours, first()); };
  for (int i = 0; i < kShownColours; ++i) {
    window.On(15016 + i, take);
    window.On(7001 + i, take);
  }
  QObject::connect(&bar, &QScrollBar::valueChanged, [&] {
    show();
    window.Refresh();
  });
  if (window.Run() != 1) return false;
  for (const ColourRow& row : all) {
    environment.Whole(Numbered("ColorToPen", row.colour)) = row.pen;
    environment.Text(Numbered("ColorToWidth", row.colour)) = row.width;
  }
  return true;
}

}  // namespace plot
