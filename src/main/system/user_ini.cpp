#include "main/system/user_ini.h"

#include "main/system/system.h"

UserIni::UserIni(std::string_view name, int dataKind)
    : name_(name),
      dataKind_(dataKind),
      installed_(GetInstalledFile(name, dataKind)),
      own_(GetUserSettingsFile(name, dataKind)) {}

std::string UserIni::Get(std::string_view section, std::string_view key, std::string_view defaultText) const {
  return own_.Get(section, key, installed_.Get(section, key, defaultText));
}

int UserIni::GetInt(std::string_view section, std::string_view key, int defaultValue) const {
  return own_.GetInt(section, key, installed_.GetInt(section, key, defaultValue));
}

double UserIni::GetReal(std::string_view section, std::string_view key, double defaultValue) const {
  return own_.GetReal(section, key, installed_.GetReal(section, key, defaultValue));
}

std::vector<std::string> UserIni::Keys(std::string_view section) const {
  std::vector<std::string> keys = own_.Keys(section);
  for (std::string& key : installed_.Keys(section)) {
    const auto isKey = [&](const std::string& other) { return platform::EqualIgnoringCase(other, key); };
    if (std::ranges::none_of(keys, isKey)) keys.push_back(std::move(key));
  }
  return keys;
}

bool UserIni::Set(std::string_view section, std::string_view key, std::string_view value) {
  own_ = platform::IniFile(MakeUserSettingsFile(name_, dataKind_));
  return own_.Set(section, key, value);
}

bool UserIni::Write(std::string_view section, const platform::IniFile::Section& values) {
  own_ = platform::IniFile(MakeUserSettingsFile(name_, dataKind_));
  return own_.Write(section, values);
}
