// An ini file of the program with the user's own one over it: a value that the user's does not hold is the program's.
#pragma once

#include "platform/data_folder.h"
#include "platform/ini.h"

class UserIni {
 public:
  UserIni(std::string_view name, int dataKind);

  bool Exists() const { return InUse().Exists(); }
  std::string Get(std::string_view section, std::string_view key, std::string_view defaultText = {}) const {
    return folder_.Get(name_, section, key, defaultText);
  }
  int GetInt(std::string_view section, std::string_view key, int defaultValue) const;
  double GetReal(std::string_view section, std::string_view key, double defaultValue) const;
  std::vector<std::string> Keys(std::string_view section) const { return folder_.Keys(name_, section); }

  // In the user's.
  bool Set(std::string_view section, std::string_view key, std::string_view value) {
    return folder_.Set(name_, section, key, value);
  }
  bool Write(std::string_view section, const platform::IniFile::Section& values);  // in place of all that it held

 private:
  platform::IniFile InUse() const { return platform::IniFile(folder_.Find(name_)); }

  std::string name_;
  platform::DataFolder folder_;
  platform::IniFile installed_;
};
