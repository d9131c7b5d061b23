// A settings file of the program, with the user's own over it: what that one does not hold is the program's.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/data_folder.h"
#include "platform/ini.h"

class SettingsFile {
 public:
  SettingsFile() = default;  // what all commands remember
  explicit SettingsFile(std::string_view name);
  static SettingsFile Configured(const char* what);  // the one that the program's settings name for it, as "DIM"

  std::string Get(const char* section, const char* key, const std::string& defaultText = {}) const;
  int GetInt(const char* section, const char* key, int defaultValue) const;
  double GetReal(const char* section, const char* key, double defaultValue) const;
  // Not of what all commands remember. A whole section costs no more than one value; a key may stand in it twice, and
  // the first one counts.
  std::vector<std::string> Keys(const char* section) const;
  platform::IniFile::Section Read(const char* section) const;
  // Into the user's. What is as it was is not written, and so still follows the program's. False: it could not be, and
  // unless it is what all commands remember, the user was told so.
  bool Set(const char* section, const char* key, const std::string& text) const;

  const std::string& Path() const { return path_; }  // as messages name it; empty: what all commands remember

 private:
  std::string_view Name() const;  // below the folder of the program or the user

  std::string path_;
};

platform::DataFolder ConfiguredFolder(const char* what);  // the one that the program's settings name for it, as "BUHIN"
