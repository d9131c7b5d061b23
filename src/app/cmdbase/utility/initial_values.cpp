// 初期値設定 and "InitValue": change values that stand in settings files, without the user having to know where. Files
// below "SETTEI" describe them: "settei.ini" lists menus, a menu has sections, and a section the values with what they
// may be. The build writes those of "InitValue", what commands remember.
#include "lib/cadapi/cadapi.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/plugin_frame.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"
#include "platform/ini.h"
#include "platform/modules.h"
#include "platform/number_text.h"

using namespace rows;

namespace {

using Values = std::map<std::string, std::string>;

struct Setting {
  std::string caption;
  std::string file, section, key;  // where its value stands
  std::string kind, low, high;     // "NUM" between both, "STR" of at most `low` bytes, others are free
  std::string factory;             // as long as none is stored

  bool IsComplete() const { return !file.empty() && !section.empty() && !key.empty(); }
};

struct Section {
  std::string name;
  std::vector<Setting> settings;
};

Values ReadValues(const platform::IniFile& file, const std::string& section) {
  const platform::IniFile::Section values = file.Read(section);
  return {values.begin(), values.end()};
}

std::string Get(const Values& values, const char* key, int number) {
  const auto value = values.find(platform::Format(key, number));
  return value == values.end() ? std::string() : value->second;
}

// A file without a macro lies in the folder.
std::vector<Section> ReadSections(const platform::IniFile& file, const std::filesystem::path& folder) {
  constexpr int kMost = 999;
  std::vector<Section> sections;
  const Values names = ReadValues(file, "SEC");
  for (int i = 1; i <= kMost && !Get(names, "%04d", i).empty(); ++i) {
    sections.push_back({.name = Get(names, "%04d", i)});
    const Values values = ReadValues(file, sections.back().name);
    for (int k = 1; k <= kMost && !Get(values, "NAME_%04d", k).empty(); ++k) {
      std::string target = Get(values, "FILE_%04d", k);
      if (!target.empty() && !target.starts_with('%')) target = platform::NameOf(platform::PathBelow(folder, target));
      sections.back().settings.push_back({Get(values, "NAME_%04d", k), target, Get(values, "SEC_%04d", k),
                                          Get(values, "KEY_%04d", k), Get(values, "ATTR_%04d", k),
                                          Get(values, "LOW_%04d", k), Get(values, "HIG_%04d", k),
                                          Get(values, "INIT_%04d", k)});
    }
  }
  return sections;
}

// ---- one value ----

bool IsNumber(const Setting& setting) { return setting.kind.starts_with("NUM"); }
bool IsText(const Setting& setting) { return setting.kind.starts_with("STR"); }

std::string ValueOf(const Setting& setting) {
  char value[256] = "";
  if (!setting.IsComplete()) return value;
  cadapi_GetPrivateProfileString(setting.section.c_str(), setting.key.c_str(), setting.factory.c_str(), value,
                                 sizeof value, setting.file.c_str());
  const bool hasZeros = IsNumber(setting) && std::strchr(value, '.') != nullptr;
  return hasZeros ? platform::FormatDoubleText(std::atof(value), 15, true) : value;
}

// "0～100"; empty for any number.
std::string Range(const Setting& setting) {
  return setting.low.empty() && setting.high.empty() ? "" : setting.low + "～"_sj + setting.high;
}

std::string Prompt(const Setting& setting) {
  const std::string range = Range(setting);
  if (IsNumber(setting)) return "数値を入力してください。"_sj + (range.empty() ? "" : "(" + range + ")");
  if (!IsText(setting)) return {};
  return "文字を入力してください。"_sj + (setting.low.empty() ? "" : "(半角"_sj + setting.low + "文字以内)"_sj);
}

// Why a value is not taken; empty when it is.
std::string Refusal(const Setting& setting, const std::string& value) {
  const auto bound = [](const std::string& text) { return std::atof(text.c_str()); };
  if (IsNumber(setting)) {
    bool isPlain = false;
    const double number = platform::ToQt(value).toDouble(&isPlain);
    isPlain = isPlain && value.find_first_not_of("0123456789+-.") == value.npos;
    const bool fits = (setting.low.empty() || number >= bound(setting.low)) &&
                      (setting.high.empty() || number <= bound(setting.high));
    if (!isPlain || !fits) {
      const std::string range = Range(setting);
      return (range.empty() ? "" : range + "の"_sj) + "数値を入力してください！"_sj;
    }
  }
  if (IsText(setting) && !setting.low.empty() && value.size() > static_cast<std::size_t>(bound(setting.low))) {
    return platform::Format("半角%s文字以内で入力してください！"_sj, setting.low.c_str());
  }
  return {};
}

void Change(const Section& section, const Setting& setting) {
  constexpr int kValue = 1310;
  std::string value = ValueOf(setting);
  const std::string before = value;
  Dialog window(section.name, {Note(setting.caption), Note(Prompt(setting)), Text(kValue, "", value, 255), OkCancel()});
  window.Accepts([&] {
    if (IsNumber(setting)) value = value.empty() ? "0" : platform::PlainNumber(value);
    const std::string refusal = Refusal(setting, value);
    if (refusal.empty()) return true;
    Warn(refusal, "失敗"_sj);
    window.Focus(kValue);
    return false;
  });
  if (window.Run() != 1 || value == before) return;
  if (cadapi_WritePrivateProfileString(setting.section.c_str(), setting.key.c_str(), value.c_str(),
                                       setting.file.c_str()) == 0) {
    Warn("設定値を保存できませんでした。"_sj, "失敗"_sj);
  }
}

// ---- a menu's values ----

// False: the user wants another menu.
bool ShowMenu(const std::string& name, const std::filesystem::path& file, const std::filesystem::path& targets) {
  const auto refuse = [&] {
    Warn("初期値ファイルの読み込みに失敗しました。\n("_sj + platform::NameOf(file) + ")", "失敗"_sj);
    return false;
  };
  const std::vector<Section> sections = ReadSections(platform::IniFile(file), targets);
  if (sections.empty()) return refuse();
  int section = 0;
  int place = 0;
  const auto here = [&]() -> const Section& { return sections[static_cast<std::size_t>(section)]; };
  const auto chosen = [&]() -> const Setting* {
    const std::vector<Setting>& settings = here().settings;
    const auto index = static_cast<std::size_t>(place);
    return index < settings.size() ? &settings[index] : nullptr;
  };
  std::vector<std::string> names;
  for (const Section& one : sections) names.push_back(one.name);
  const auto captions = [&] {
    std::vector<std::string> texts;
    for (const Setting& setting : here().settings) texts.push_back(setting.caption);
    return texts;
  };
  const auto value = [&] { return "設定値："_sj + (chosen() != nullptr ? ValueOf(*chosen()) : std::string()); };
  const auto change = [&] { chosen()->IsComplete() ? Change(here(), *chosen()) : void(refuse()); };
  Dialog window(name + "（下記設定後 [OK] ｸﾘｯｸしてください。）"_sj,
                {Beside({List(1427, "", section, names, 14), OnDoubleClick(1429, List(1428, "", place, captions, 14))}),
                 Note(value),
                 Beside({Enabled([&] { return chosen() != nullptr; }, Button(1429, "設定値変更"_sj, change)),
                         Button(2, "ﾒﾆｭｰへ戻る"_sj), Button(1, "OK")})});
  window.On(1427, [&] { place = 0; });
  return window.Run() == 1;
}

struct Menus {
  const char* caption;
  const char* folder;  // below "SETTEI/OptionMenu"
  int most;
  bool findsTargetsThere;  // files without a macro; else in the program's folder
};

constexpr Menus kProgram{"動作設定（設定する項目をｸﾘｯｸしてください。）"_sj, "System", 8, true};
constexpr Menus kCommands{"初期値設定（設定する項目をｸﾘｯｸしてください。）"_sj, "AppCommand", 14, false};

class CSetOption final : public CCmdBase {
 public:
  explicit CSetOption(const Menus& menus) : menus_(menus) {}

  void Execute() override {
    const std::filesystem::path program = platform::ProgramFolder();
    const std::filesystem::path folder = program / "SETTEI" / "OptionMenu" / menus_.folder;
    const Values list = ReadValues(platform::IniFile(folder / "settei.ini"), "INIFILE");
    std::vector<Row> buttons, more;
    Dialog* shown = nullptr;
    for (int i = 1; i <= menus_.most; ++i) {
      const std::string name = Get(list, "NAME_%02d", i);
      const std::string file = Get(list, "FILE_%02d", i);
      if (name.empty() || file.empty()) continue;
      constexpr int kFirstButton = 1413;
      (i > menus_.most / 2 ? more : buttons).push_back(Button(kFirstButton + i, name, [=, this, &shown] {
        const bool isDone =
            ShowMenu(name, platform::PathBelow(folder, file), menus_.findsTargetsThere ? folder : program);
        if (isDone) shown->End(1);
      }));
    }
    if (!more.empty()) buttons = {Beside({Box(nullptr, std::move(buttons)), Box(nullptr, std::move(more))})};
    buttons.push_back(Button(1, "閉じる"_sj));
    Dialog window(menus_.caption, std::move(buttons));
    shown = &window;
    window.Run();
    KoDSP_ALL();  // it may look different now
  }

 private:
  const Menus& menus_;
};

const Command<CSetOption> kCommand("初期値設定"_sj, std::cref(kProgram));
const Command<CSetOption> kCommandValues("InitValue", std::cref(kCommands));

}  // namespace
