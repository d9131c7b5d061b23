#include "lib/shared/settings_file.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "lib/cadapi/cadapi.h"
#include "lib/shared/message_boxes.h"

namespace {

constexpr std::string_view kUserFolder = "%USER_LOCAL_APPDATA%";

std::string ConfiguredName(const char* what) {
  char name[257] = "";
  KoGetSysIni("CONFIG", what, name);
  return name;
}

// Says it once, not for each value, until one can be stored again.
void TellLoss(bool isLost) {
  static bool wasLost = false;
  if (isLost && !std::exchange(wasLost, true)) {
    Warn("設定を保存できませんでした。\nディスクの空き容量と、フォルダの書き込みの許可を確認してください。"_sj,
         "失敗"_sj);
  }
  wasLost = isLost;
}

}  // namespace

SettingsFile::SettingsFile(std::string_view name) : path_(kUserFolder) { path_ += name; }

SettingsFile SettingsFile::Configured(const char* what) { return SettingsFile(ConfiguredName(what)); }

std::string SettingsFile::Get(const char* section, const char* key, const std::string& defaultText) const {
  char text[257] = "";
  if (path_.empty()) {
    KoCmdParaGet(section, key, defaultText.c_str(), text);
  } else {
    cadapi_GetPrivateProfileString(section, key, defaultText.c_str(), text, sizeof text, path_.c_str());
  }
  return text;
}

int SettingsFile::GetInt(const char* section, const char* key, int defaultValue) const {
  const std::string text = Get(section, key);
  return text.empty() ? defaultValue : std::atoi(text.c_str());
}

double SettingsFile::GetReal(const char* section, const char* key, double defaultValue) const {
  const std::string text = Get(section, key);
  return text.empty() ? defaultValue : std::atof(text.c_str());
}

std::string_view SettingsFile::Name() const {
  return std::string_view(path_).substr(std::min(kUserFolder.size(), path_.size()));
}

std::vector<std::string> SettingsFile::Keys(const char* section) const {
  return platform::DataFolder().Keys(Name(), section);
}

platform::IniFile::Section SettingsFile::Read(const char* section) const {
  const platform::DataFolder folder;
  platform::IniFile::Section values = platform::IniFile(folder.Find(Name())).Read(section);
  for (auto& value : platform::IniFile(folder.Installed(Name())).Read(section)) values.push_back(std::move(value));
  return values;
}

bool SettingsFile::Set(const char* section, const char* key, const std::string& text) const {
  if (Get(section, key) == text) return true;
  if (path_.empty()) return KoCmdParaSet(section, key, text.c_str()) != 0;
  const bool isStored = cadapi_WritePrivateProfileString(section, key, text.c_str(), path_.c_str()) != 0;
  TellLoss(!isStored);
  return isStored;
}

platform::DataFolder ConfiguredFolder(const char* what) { return platform::DataFolder(ConfiguredName(what)); }
