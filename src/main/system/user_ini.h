// An ini file of the program with the user's own one over it: a value that the user's does not hold is the program's.
#pragma once

#include <string>
#include <string_view>

#include "platform/ini.h"

class UserIni {
 public:
  UserIni(std::string_view name, int dataKind);

  bool Exists() const { return own_.Exists() || installed_.Exists(); }
  std::string Get(std::string_view section, std::string_view key, std::string_view defaultText = {}) const;
  int GetInt(std::string_view section, std::string_view key, int defaultValue) const;
  double GetReal(std::string_view section, std::string_view key, double defaultValue) const;
  std::vector<std::string> Keys(std::string_view section) const;

  // In the user's.
  bool Set(std::string_view section, std::string_view key, std::string_view value);
  bool Write(std::string_view section, const platform::IniFile::Section& values);  // in place of all that it held

 private:
  std::string name_;
  int dataKind_;
  platform::IniFile installed_;
  platform::IniFile own_;
};
