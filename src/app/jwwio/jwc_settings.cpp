#include "app/jwwio/jwc_settings.h"

#include "lib/shared/plugin_frame.h"
#include "lib/shared/settings_file.h"
#include "lib/widgets/widgets.h"

using jww::JwcSettings;
using platform::Format;

namespace {

constexpr const char* kLineTypes[] = {"実線"_sj,       "細点線"_sj,   "中点線"_sj,     "長点線"_sj, "１点鎖線"_sj,
                                      "長１点鎖線"_sj, "２点鎖線"_sj, "長２点鎖線"_sj, "補助線"_sj};

// Each value with its place in the file.
template <class Use>
void ForEachValue(JwcSettings& settings, const Use& use) {
  for (int i = 0; i < 6; ++i) use("COLOR", std::to_string(i + 1), settings.colours[i]);
  for (int i = 0; i < 9; ++i) use("LTYPE", std::string(kLineTypes[i]), settings.lineTypes[i]);
  use("STRING", std::string("FONT"), settings.font);
  use("STRING", std::string("ZEN"), settings.wide);
  use("STRING", std::string("HAN"), settings.narrow);
  use("STRING", std::string("MIX"), settings.mixed);
  for (int i = 0; i < 10; ++i) {
    JwcSettings::Kind& kind = settings.kinds[i];
    use("STRING", Format("文字幅%02d"_sj, i + 1), kind.width);
    use("STRING", Format("文字高%02d"_sj, i + 1), kind.height);
    use("STRING", Format("文字間%02d"_sj, i + 1), kind.gap);
    use("STRING", Format("文字色%02d"_sj, i + 1), kind.colour);
  }
  use("LAYER", std::string("DROW"), settings.skipsHidden);
  use("ELL", std::string("ELLFLG"), settings.roundsEllipses);
  use("POINT", std::string("PTFLG"), settings.hasTemporaryPoints);
}

constexpr double kUnits = 10000;  // in which the file has millimetres

struct Reading {
  const SettingsFile& file;
  void operator()(const char* section, const std::string& key, auto& value) const {
    const std::string text = file.Get(section, key.c_str());
    if (text.empty()) return;
    if constexpr (std::is_same_v<decltype(value), std::string&>) {
      value = text;
    } else if constexpr (std::is_same_v<decltype(value), double&>) {
      value = std::atof(text.c_str()) / kUnits;
    } else {
      value = std::atoi(text.c_str());
    }
  }
};

struct Writing {
  const SettingsFile& file;
  void operator()(const char* section, const std::string& key, const auto& value) const {
    if constexpr (std::is_same_v<decltype(value), const std::string&>) {
      file.Set(section, key.c_str(), value);
    } else if constexpr (std::is_same_v<decltype(value), const double&>) {
      file.Set(section, key.c_str(), std::to_string(static_cast<std::int64_t>(value * kUnits)));
    } else {
      file.Set(section, key.c_str(), std::to_string(value));
    }
  }
};

// ---- windows ----

using namespace rows;

void EditLineTypes(JwcSettings& settings) {
  const std::vector<std::string> entries{"実線"_sj,       "細破線"_sj,    "中破線"_sj,     "長破線"_sj,
                                         "疎破線"_sj,     "１点鎖線"_sj,  "長１点鎖線"_sj, "２点鎖線"_sj,
                                         "長２点鎖線"_sj, "作画しない"_sj};
  const int none = static_cast<int>(entries.size()) - 1;
  int chosen[9];
  std::vector<Row> list;
  for (int i = 0; i < 9; ++i) {
    const int own = settings.lineTypes[i];
    chosen[i] = own >= 0 && own < none ? own : none;
    list.push_back(List(100 + i, kLineTypes[i], chosen[i], entries));
  }
  list.push_back(OkCancel());
  if (Dialog("JW-CAD 線種"_sj, std::move(list)).Run() != 1) return;
  for (int i = 0; i < 9; ++i) settings.lineTypes[i] = chosen[i] == none ? -1 : chosen[i];
}

void EditColours(JwcSettings& settings) {
  std::vector<Row> list;
  for (int i = 0; i < 6; ++i) list.push_back(Colour(100 + i, Format("ペン %d"_sj, i + 1), settings.colours[i]));
  list.push_back(Button(300, "規定値"_sj));
  list.push_back(OkCancel());
  Dialog window("JW-CAD 色"_sj, std::move(list));
  window.On(300, [&] {
    std::copy_n(JwcSettings().colours, 6, settings.colours);
    window.Refresh();
  });
  window.Run();
}

}  // namespace

JwcSettings ReadJwcSettings() {
  JwcSettings settings;
  ForEachValue(settings, Reading{SettingsFile::Configured("JWLOAD")});
  return settings;
}

int EditJwcSettings() {
  JwcSettings settings = ReadJwcSettings();
  const auto choose = [](const char* caption, int id, int& value) {
    return Box(caption, {Radio(id, "補正なし"_sj, value, JwcSettings::kAsTheyAre),
                         Radio(id + 1, "幅を半分にする"_sj, value, JwcSettings::kHalfAsWide),
                         Radio(id + 2, "未出力"_sj, value, JwcSettings::kLeftOut)});
  };
  Dialog window("JW-CAD 読込設定"_sj,
                {Beside({choose("全角文字"_sj, 101, settings.wide), choose("半角文字"_sj, 111, settings.narrow),
                         choose("混在文字"_sj, 121, settings.mixed)}),
                 Box("非表示レイヤ"_sj, {Radio(131, "作画"_sj, settings.skipsHidden, 0),
                                         Radio(132, "未処理"_sj, settings.skipsHidden, 1)}),
                 Beside({Button(141, "線種..."_sj), Button(151, "色..."_sj)}), OkCancel("保存"_sj)});
  window.On(141, [&] { EditLineTypes(settings); });
  window.On(151, [&] { EditColours(settings); });
  const int result = window.Run();
  if (result == 1) ForEachValue(settings, Writing{SettingsFile::Configured("JWLOAD")});
  return result;
}

extern "C" EXPORTED int LoadJwcOption(platform::WindowId owner, platform::WindowId /*parent*/) {
  ServeOwner(owner);
  return EditJwcSettings();
}
