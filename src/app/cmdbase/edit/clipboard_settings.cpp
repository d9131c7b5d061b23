#include "app/cmdbase/edit/clipboard_settings.h"

#include <numeric>

#include "lib/cadapi/cadapi.h"
#include "lib/shared/settings_file.h"
#include "lib/widgets/widgets.h"

using namespace rows;

namespace {

constexpr const char* kSection = "CLIP_OUT";
constexpr const char* kBackgroundKey = "radio";
constexpr int kBlack = 16;
constexpr int kWhite = 7;

std::string KeyOf(std::size_t colour) { return platform::Format("color%zu", colour); }

void AskForColours(ClipboardSettings& settings) {
  constexpr std::size_t kShown = 16;
  std::array<int, 257> colours = settings.colourOf;
  std::array<int, kShown> shown;
  int hasBackground = settings.hasBackground;
  std::size_t first = 1;
  const auto show = [&] { std::copy_n(colours.begin() + first, kShown, shown.begin()); };
  const auto keep = [&] { std::ranges::copy(shown, colours.begin() + first); };
  const auto turn = [&](std::size_t to) {
    keep();
    if (to >= 1 && to < colours.size()) first = to;
    show();
  };
  show();

  std::vector<Row> list;
  for (std::size_t i = 0; i < kShown; ++i) {
    list.push_back(Colour(
        201 + static_cast<int>(i), [&, i] { return platform::Format("%3zu", first + i); }, shown[i]));
  }
  Dialog window("色の設定"_sj,
                {Box(nullptr, std::move(list)),
                 Beside({Button(101, "前ページ"_sj, [&] { turn(first - kShown); }),
                         Button(102, "次ページ"_sj, [&] { turn(first + kShown); })}),
                 Beside({Button(103, "カラー"_sj,
                                [&] {
                                  std::iota(colours.begin() + 1, colours.end(), 1);
                                  show();
                                }),
                         Button(104, "モノクロ"_sj,
                                [&] {
                                  std::fill(colours.begin() + 1, colours.end(), kBlack);
                                  show();
                                })}),
                 Beside({Radio(105, "背景あり"_sj, hasBackground, 1), Radio(106, "背景なし"_sj, hasBackground, 0)}),
                 Enabled([&] { return hasBackground != 0; }, Colour(107, "背景"_sj, colours[0])), OkCancel()});
  window.On(106, [&] { colours[0] = kWhite; });
  if (window.Run() != 1) return;
  keep();
  settings.colourOf = colours;
  settings.hasBackground = hasBackground;
  SettingsFile().Set(kSection, kBackgroundKey, platform::Format("%d", hasBackground).c_str());
  for (std::size_t i = 0; i < colours.size(); ++i) {
    SettingsFile().Set(kSection, KeyOf(i).c_str(), platform::Format("%d", colours[i]).c_str());
  }
}

}  // namespace

ClipboardSettings::ClipboardSettings() : hasBackground(SettingsFile().GetInt(kSection, kBackgroundKey, 0)) {
  for (std::size_t i = 0; i < colourOf.size(); ++i) {
    colourOf[i] =
        std::clamp(SettingsFile().GetInt(kSection, KeyOf(i).c_str(), static_cast<int>(i)), i == 0 ? 0 : 1, 256);
  }
}

int ClipboardSettings::ColourOf(int colour) const {
  return colours == STANDARD ? colour : colours == MONOCHROME ? kBlack : colourOf[static_cast<std::size_t>(colour)];
}

bool AskForClipboard(ClipboardSettings& settings) {
  std::vector<std::string> zooms;
  for (int i = 1; i <= 10; ++i) zooms.push_back(std::to_string(i));
  Dialog window("クリップボード転送"_sj,
                {Box("色"_sj, {Radio(101, "標準色"_sj, settings.colours, ClipboardSettings::STANDARD),
                               Radio(102, "モノクロ"_sj, settings.colours, ClipboardSettings::MONOCHROME),
                               Beside({Radio(103, "指定色"_sj, settings.colours, ClipboardSettings::CHOSEN),
                                       Enabled([&] { return settings.colours == ClipboardSettings::CHOSEN; },
                                               Button(104, "設定"_sj, [&] { AskForColours(settings); }))})}),
                 Box("形式"_sj, {Radio(105, "ビットマップ形式でのみ出力"_sj, settings.form, ClipboardSettings::BITMAP),
                                 Radio(106, "メタファイル形式でのみ出力"_sj, settings.form, ClipboardSettings::LINES),
                                 Radio(107, "両方の形式で出力"_sj, settings.form, ClipboardSettings::BOTH)}),
                 List(108, "倍率"_sj, settings.zoom, zooms), OkCancel("転送"_sj)});
  return window.Run() == 1;
}
