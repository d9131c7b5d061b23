#include "lib/shared/settings_file.h"

#include "lib/cadapi/cadapi.h"

SettingsFile::SettingsFile(std::string_view name) : path_("%USER_LOCAL_APPDATA%") { path_ += name; }

SettingsFile SettingsFile::Configured(const char* what) {
  char name[257] = "";
  KoGetSysIni("CONFIG", what, name);
  return SettingsFile(name);
}

std::string SettingsFile::Get(const char* section, const char* key, const std::string& defaultText) const {
  char text[257] = "";
  cadapi_GetPrivateProfileString(section, key, defaultText.c_str(), text, sizeof text, path_.c_str());
  return text;
}

bool SettingsFile::Set(const char* section, const char* key, const std::string& text) const {
  return Get(section, key) == text || cadapi_WritePrivateProfileString(section, key, text.c_str(), path_.c_str()) != 0;
}
