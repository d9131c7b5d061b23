#include "lib/shared/settings_file.h"

#include "lib/cadapi/cadapi.h"

namespace {

std::string ConfiguredName(const char* what) {
  char name[257] = "";
  KoGetSysIni("CONFIG", what, name);
  return name;
}

}  // namespace

SettingsFile::SettingsFile(std::string_view name) : path_("%USER_LOCAL_APPDATA%") { path_ += name; }

SettingsFile SettingsFile::Configured(const char* what) { return SettingsFile(ConfiguredName(what)); }

std::string SettingsFile::Get(const char* section, const char* key, const std::string& defaultText) const {
  char text[257] = "";
  cadapi_GetPrivateProfileString(section, key, defaultText.c_str(), text, sizeof text, path_.c_str());
  return text;
}

bool SettingsFile::Set(const char* section, const char* key, const std::string& text) const {
  return Get(section, key) == text || cadapi_WritePrivateProfileString(section, key, text.c_str(), path_.c_str()) != 0;
}

platform::DataFolder ConfiguredFolder(const char* what) { return platform::DataFolder(ConfiguredName(what)); }
