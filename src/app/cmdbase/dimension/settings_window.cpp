#include "app/cmdbase/dimension/settings_window.h"

#include "lib/cadapi/cadapi.h"
#include "lib/shared/fonts.h"
#include "lib/widgets/widgets.h"

using namespace rows;

namespace {

constexpr QSize kSample(240, 180);  // pixels
constexpr int kMeasuredColour = 4;
constexpr int kNumberColour = 2;
constexpr double kNumberHeight = 2;
constexpr double kMarkSize = 0.4;
constexpr Limits kAboveZero{.least = 1e-8};

std::vector<std::string> Heights() {
  std::vector<std::string> heights;
  for (double height = 1; height <= 19; height += 0.5) heights.push_back(platform::Format("%.2f", height));
  return heights;
}

// The last values that were chosen, newest first.
class History {
 public:
  History(const SettingsFile& file, const char* key) : file_(file), key_(key) {
    for (int i = 0; i < kLength; ++i) {
      if (const std::string text = file.Get(kSection, KeyOf(i).c_str()); !text.empty()) texts_.push_back(text);
    }
  }

  const std::vector<std::string>& Texts() const { return texts_; }

  void Save(double newest) {
    const std::string text = platform::Format("%.2f", newest);
    std::erase(texts_, text);
    texts_.insert(texts_.begin(), text);
    texts_.resize(kLength);
    for (int i = 0; i < kLength; ++i) file_.Set(kSection, KeyOf(i).c_str(), texts_[static_cast<std::size_t>(i)]);
  }

 private:
  static constexpr int kLength = 10;
  static constexpr const char* kSection = "STRINGATTR";
  std::string KeyOf(int place) const { return platform::Format("%s%02d", key_, place); }

  const SettingsFile& file_;
  const char* key_;
  std::vector<std::string> texts_;
};

}  // namespace

// ---- the sample ----

DimensionFigure DimensionSample::NewFigure() const { return {look_, kMarkSize, look_.NumberText(54.321)}; }

void DimensionSample::Add(const DimensionFigure& figure) {
  for (const PX_ELEMENT& element : figure.Elements()) rows::Draw(picture_, element);
}

void DimensionSample::Add(PX_ELEMENT measured) {
  measured.colour = kMeasuredColour;
  rows::Draw(picture_, measured);
}

void DimensionSample::Number(int number, DPOINT at) {
  const std::string text = std::to_string(number);
  PX_ELEMENT element{};
  element.type = PX_TYPE_TEXT;
  element.text.colour = kNumberColour;
  element.text.alignment = 5;  // the middle
  element.text.height = kNumberHeight;
  element.text.widthRatio = 1;
  element.text.style = PX_TEXT_HALF_WIDTH | PX_TEXT_BOLD;
  element.text.position = at;
  element.characters = text.c_str();
  rows::Draw(picture_, element);
}

// ---- the window ----

void DimensionWindow::Run(DimensionSettings& settings, const SettingsFile& file) const {
  const DimensionSettings before = settings;
  History pitches(file, "StrInterval");
  History ratios(file, "StrRatio");

  std::vector<Row> tabs;
  for (const Page& page : pages) {
    std::vector<Row> lengths;
    for (const Length& length : page.lengths) {
      const bool isLength = length.captionOfLength != nullptr && settings.stubIsLength != 0;
      lengths.push_back(Number(length.id, isLength ? length.captionOfLength : length.caption, settings.*length.value));
    }
    const auto draw = [&settings, &page](PX_DB& picture) {
      DimensionSample sample(settings, picture);
      page.draw(sample);
    };
    tabs.push_back(rows::Page(page.caption, {Beside({Preview(page.sampleId, kSample, draw), Box(nullptr, lengths)})}));
  }

  std::vector<Row> looks{
      Choose(1303, "文字ﾌｫﾝﾄ"_sj, settings.font, BuildFontNameList()),
      Combo(1304, "文字高"_sj, settings.textHeight, Heights(), kAboveZero),
      Combo(1329, "文字間隔"_sj, settings.textPitch, pitches.Texts()),
      Combo(1330, "文字縦横比"_sj, settings.textRatio, ratios.Texts(), kAboveZero),
      List(1309, "小数点桁数"_sj, settings.decimals, {"0", "1", "2", "3", "4", "5"}),
      Check(1003, "ゼロサプレス"_sj, settings.dropsZeros),
  };
  std::vector<Row> lines{
      Colour(1305, "文字色"_sj, settings.textColour),
      Colour(1306, "寸法線色"_sj, settings.lineColour),
      Visible([this] { return hasExtensions; }, Colour(1307, "引出線色"_sj, settings.extensionColour)),
      Picker(1308, "寸法線端"_sj, Pick::StartMark, settings.startMark),
      Visible([this] { return hasTwoMarks; }, Picker(1331, "寸法線端（右）"_sj, Pick::EndMark, settings.endMark)),
  };
  Dialog window(title, {Beside({Box(nullptr, looks), Box(nullptr, lines)}), Box(nullptr, tabs),
                        Button(1302, "既定値"_sj), OkCancel("保存"_sj)});
  window.On(1302, [&] {
    settings.TakeDefaults(defaults, file);
    window.Refresh();
  });
  if (window.Run() != 1) {
    settings = before;
    return;
  }
  pitches.Save(settings.textPitch);
  ratios.Save(settings.textRatio);
  settings.Save(file);
}
