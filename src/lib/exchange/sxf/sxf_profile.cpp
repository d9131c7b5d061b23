#include "lib/exchange/sxf/sxf_profile.h"

#include "lib/exchange/sxf/sxf_file.h"
#include "platform/ini.h"

namespace {

// The drawing's number for each code, from 0 on. Codes of the file's own entries follow those that all know.
constexpr int kColours16[] = {0, 16, 2, 4, 1, 6, 3, 5, 7, 17, 18, 19, 20, 21, 22, 8, 15};
constexpr int kLineTypes16[] = {-1, 0, 3, 4, 5, 7, 14, 9, 6, 8, 10, 11, 12, 13, 15, 16, -1};
constexpr std::array kWidths{-1, 0, 3, 4, 5, 6, 7, 9, 8, 10, -1, 1, 2, 11, 12, 13, 14};
constexpr int kMarks[] = {-1, 12, 3, 6, 7, 8, 5, 2, 13, 1, 4, 11};
constexpr int kPoints[] = {-1, 1, 2, 3, 4, 5, 6, 0};

int ColourOf(int code) {
  if (code < 0 || code > 256) return 0;
  if (code < kFirstOwnColour) return kColours16[code];
  return code <= 250 ? code + 6 : code - 242;
}

int LineTypeOf(int code) {
  if (code < 0 || code > 32) return 0;
  if (code < kFirstOwnLineType) return kLineTypes16[code];
  return code <= 18 ? code - 16 : code - 2;
}

template <class Of>
int CodeWith(Of of, int last, int number) {  // the first that means this number; 0: none
  for (int code = 1; code <= last; ++code) {
    if (of(code) == number) return code;
  }
  return 0;
}

}  // namespace

std::array<Profile::MarkSize, 16> SxfSaveSettings::FactoryMarks(double degrees) {
  const double angle = degrees * std::numbers::pi / 180;
  const Profile::MarkSize arrow{angle, 7.5}, dot{0, 1.25}, box{0, 2.5};
  return {{{}, arrow, dot, box, {0, 5}, arrow, dot, dot, box, arrow, {0, 1, 7.5}, arrow, arrow, {0, 1.8}, {}, {}}};
}

SxfProfile::SxfProfile(const SxfSaveSettings& settings, const std::filesystem::path& styles)
    : settings_(settings), lineWidths_(kWidths) {
  if (styles.empty()) return;
  const platform::IniFile file(styles);
  for (int i = 0; i + 1 < std::ssize(lineWidths_); ++i) {
    int& width = lineWidths_[static_cast<std::size_t>(i + 1)];
    width = std::clamp(file.GetInt("WIDTH", platform::Format("SXFCNV%02d", i), width), -1, kLineWidths - 1);
  }
}

// ---- reading ----

int SxfProfile::Colour(int code) const { return ColourOf(code); }
int SxfProfile::LineType(int code) const { return LineTypeOf(code); }
int SxfProfile::LineWidth(int code) const {
  return code >= 0 && code < std::ssize(lineWidths_) ? lineWidths_[static_cast<std::size_t>(code)] : 0;
}
int SxfProfile::MarkOf(int arrow) const { return arrow >= 0 && arrow < std::ssize(kMarks) ? kMarks[arrow] : 1; }
int SxfProfile::PointOf(int marker) const { return marker >= 0 && marker < std::ssize(kPoints) ? kPoints[marker] : 0; }

void SxfProfile::WriteTables(const Model& model, PX_DB& drawing) {
  PX_STYLES& styles = drawing.info->styles;
  for (int code = 1; code < kFirstOwnColour; ++code) {
    platform::CopyText(styles.colours[ColourOf(code)].name, kColourNames[code - 1]);
  }
  for (int i = 0; i < std::min(static_cast<int>(model.colours.size()), kOwnColours); ++i) {
    PX_COLOUR& colour = styles.colours[ColourOf(kFirstOwnColour + i)];
    const Model::Colour& own = model.colours[static_cast<std::size_t>(i)];
    colour.red = own.red, colour.green = own.green, colour.blue = own.blue;
  }
  const auto set = [&](int number, std::string_view name, const std::vector<double>& dashes) {
    PX_LINE_TYPE& lineType = styles.lineTypes[number];
    lineType = {};
    platform::CopyText(lineType.name, name);
    constexpr std::size_t kMostDashes = std::extent_v<decltype(PX_LINE_TYPE::dash)>;
    lineType.count = static_cast<std::int32_t>(std::min(dashes.size(), kMostDashes));
    for (int i = 0; i < lineType.count; ++i) lineType.dash[i] = dashes[static_cast<std::size_t>(i)];
  };
  for (int i = 0; i < std::ssize(SxfLineTypes()); ++i) {
    const SxfLineType& known = SxfLineTypes()[static_cast<std::size_t>(i)];
    set(LineTypeOf(i + 1), known.name, known.dashes);
  }
  for (int i = 0; i < std::min(static_cast<int>(model.lineTypes.size()), kOwnLineTypes); ++i) {
    const Model::LineType& own = model.lineTypes[static_cast<std::size_t>(i)];
    set(LineTypeOf(kFirstOwnLineType + i), own.name, own.dashes);
  }
  const auto setWidth = [&](int code, double width) {
    if (const int number = LineWidth(code); number >= 0) styles.widths[number] = width;
  };
  for (int i = 0; i < std::ssize(kKnownWidths); ++i) setWidth(i + 1, kKnownWidths[i]);
  for (int i = 0; i < std::min(static_cast<int>(model.lineWidths.size()), kOwnLineWidths); ++i) {
    setWidth(kFirstOwnLineWidth + i, model.lineWidths[static_cast<std::size_t>(i)]);
  }
}

// ---- writing ----

int SxfProfile::ArrowOf(int mark) const {
  if (mark == 9) mark = settings_.instead[0];
  if (mark == 10) mark = settings_.instead[1];
  if (mark == 0) mark = 2;
  return std::max(CodeWith([](int code) { return kMarks[code]; }, 11, mark), 1);
}

int SxfProfile::MarkerOf(int point) const {
  const int code = CodeWith([](int each) { return kPoints[each]; }, 7, point);
  return code != 0 ? code : 7;
}

Profile::MarkSize SxfProfile::SizeOf(int mark) const {
  return mark >= 0 && mark < std::ssize(settings_.marks) ? settings_.marks[static_cast<std::size_t>(mark)] : MarkSize{};
}

int SxfProfile::Complain(const char* what) {
  if (said_.insert(what).second) report_->Add(0, "定義"_sj, what);
  return 1;
}

// Entries of the file's own stand in this order, whatever is written first.
void SxfProfile::TakeTables(const StylesInUse& used, const PX_DB& drawing, Model& model, Report& report) {
  drawing_ = &drawing;
  model_ = &model;
  report_ = &report;
  if (used.lineTypes.Has(1) || used.lineTypes.Has(2)) CodeOfLineType(1);
  if (used.lineTypes.Has(2)) CodeOfLineType(2);
  for (const auto& [layer, pages] : used.layers) CodeOfLayer(pages.last, layer);
  for (int colour = 23; colour < kColours; ++colour) {
    if (used.colours.Has(colour)) CodeOfColour(colour);
  }
  for (int lineType = 17; lineType < kLineTypes; ++lineType) {
    if (used.lineTypes.Has(lineType)) CodeOfLineType(lineType);
  }
  for (int width = 9; width < kLineWidths; ++width) {
    if (used.lineWidths.Has(width)) CodeOfLineWidth(width);
  }
}

feature::Style SxfProfile::CodesOf(const PX_ELEMENT& element) {
  const bool isText = element.type == PX_TYPE_TEXT;
  const bool hasPen = !isText && element.type != PX_TYPE_POINT && !HasMembers(element.type);
  return {CodeOfLayer(element.page, element.layer), CodeOfColour(isText ? element.text.colour : element.colour),
          hasPen ? CodeOfLineType(element.lineType) : 1, hasPen ? CodeOfLineWidth(element.lineWidth) : 1};
}

int SxfProfile::CodeOfLayer(int page, int layer) {
  if (layer < 0 || layer >= kLayersInFile) layer = 0;
  const auto [place, isNew] = layers_.try_emplace({page, layer});
  if (!isNew) return place->second;
  const PX_DBHEAD* info = PXioGetDbInfoPtr(page, drawing_);
  if (info == nullptr) info = drawing_->info;
  std::string name(platform::FieldText(info->layers.shortTexts[layer]));
  if (const auto own = info->layerNames.find(layer); own != info->layerNames.end()) {
    name += (name.empty() ? "" : " ") + own->second;
  }
  if (name.empty()) name = platform::Format("レイヤ %d"_sj, layer + 1);
  name.resize(platform::WholeLength(name, 230));
  std::vector<Model::Layer>& layers = model_->layers;
  const bool isShown = info->layers.display.Has(layer);
  auto known = std::ranges::find(layers, name, &Model::Layer::name);
  while (known != layers.end() && (known->isShown != 0) != isShown) {  // on another page
    name += isShown ? "(表示)"_sj : "(非表示)"_sj;
    known = std::ranges::find(layers, name, &Model::Layer::name);
  }
  place->second = static_cast<int>(known - layers.begin()) + 1;
  if (known != layers.end()) return place->second;
  if (layers.size() == kLayersInFile)
    return place->second = Complain("レイヤが256を超えたため、最初のレイヤに保存しました。"_sj);
  layers.push_back({.name = name, .isShown = isShown});
  return place->second;
}

int SxfProfile::CodeOfColour(int colour) {
  if (colour <= 0 || colour >= kColours) return 0;
  const auto [place, isNew] = colours_.try_emplace(colour);
  if (!isNew) return place->second;
  int& code = place->second = CodeWith(ColourOf, 256, colour);
  if (code != 0 && code < kFirstOwnColour) return code;
  const PX_COLOUR& own = drawing_->info->styles.colours[colour];
  const auto part = [](int value) { return std::clamp(value, 0, 255); };
  const Model::Colour wanted{part(own.red), part(own.green), part(own.blue)};
  std::vector<Model::Colour>& colours = model_->colours;
  const auto known = std::ranges::find(colours, wanted);
  code = kFirstOwnColour + static_cast<int>(known - colours.begin());
  if (known != colours.end()) return code;
  if (colours.size() == kOwnColours) return code = Complain("色が多すぎるため、一部を黒で保存しました。"_sj);
  colours.push_back(wanted);
  return code;
}

int SxfProfile::CodeOfLineType(int lineType) {
  const auto [place, isNew] = lineTypes_.try_emplace(lineType);
  if (!isNew) return place->second;
  int& code = place->second = CodeWith(LineTypeOf, 32, lineType);
  if (code == 0) return code = 1;
  if (code < kFirstOwnLineType) return code;
  constexpr std::int32_t kMostDashes = 8;
  const PX_LINE_TYPE& own = drawing_->info->styles.lineTypes[lineType];
  const auto count = static_cast<std::size_t>(std::clamp(int{own.count}, 0, kMostDashes));
  if (count == 0) return code = 1;
  std::vector<Model::LineType>& lineTypes = model_->lineTypes;
  Model::LineType wanted{std::string(platform::FieldText(own.name)), {}};
  for (std::size_t i = 0; i < count; ++i) wanted.dashes.push_back(double{own.dash[i]});
  const auto isSame = [&](const Model::LineType& each) {
    return (wanted.name.empty() || each.name == wanted.name) &&
           std::ranges::equal(each.dashes, wanted.dashes, [](double a, double b) { return std::fabs(a - b) <= 1e-4; });
  };
  const auto known = std::ranges::find_if(lineTypes, isSame);
  code = kFirstOwnLineType + static_cast<int>(known - lineTypes.begin());
  if (known != lineTypes.end()) return code;
  if (lineTypes.size() == kOwnLineTypes) return code = Complain("線種が多すぎるため、一部を実線で保存しました。"_sj);
  if (wanted.name.empty()) wanted.name = platform::Format("線種 %d"_sj, lineType);
  lineTypes.push_back(std::move(wanted));
  return code;
}

int SxfProfile::CodeOfLineWidth(int lineWidth) {
  if (lineWidth < 0 || lineWidth >= kLineWidths) return 1;
  const auto [place, isNew] = widthCodes_.try_emplace(lineWidth);
  if (!isNew) return place->second;
  int& code = place->second;
  const double width = drawing_->info->styles.widths[lineWidth];
  code = CodeOfWidth(width);
  if (code != 0) return code;
  if (!(width > 0)) return code = 1;
  std::vector<double>& widths = model_->lineWidths;
  const auto known = std::ranges::find_if(widths, [&](double each) { return std::fabs(each - width) < 1e-4; });
  code = kFirstOwnLineWidth + static_cast<int>(known - widths.begin());
  if (known != widths.end()) return code;
  if (widths.size() == kOwnLineWidths) return code = Complain("線幅が多すぎるため、一部を0.13mmで保存しました。"_sj);
  widths.push_back(width);
  return code;
}

int SxfProfile::FontOf(const std::string& name) {
  const std::string font = name.empty() ? "ＭＳ ゴシック"_sj : name;
  std::vector<std::string>& fonts = model_->fonts;
  const auto known = std::ranges::find(fonts, font);
  const int code = static_cast<int>(known - fonts.begin()) + 1;
  if (known == fonts.end()) fonts.push_back(font);
  return code;
}
