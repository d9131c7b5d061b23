// Ini files in code page 932. A file keeps its comments, its order and its other bytes when a value is written.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "platform/export.h"

namespace platform {

class EXPORTED IniFile {
 public:
  explicit IniFile(std::filesystem::path path) : path_(std::move(path)) {}

  bool Exists() const;

  // Sections and keys are found in any case. A value loses the blanks around it and one pair of quotes.
  std::string Get(std::string_view section, std::string_view key, std::string_view defaultText = {}) const;
  int GetInt(std::string_view section, std::string_view key, int defaultValue) const;
  double GetReal(std::string_view section, std::string_view key, double defaultValue) const;
  std::vector<std::string> Keys(std::string_view section) const;

  bool Set(std::string_view section, std::string_view key, std::string_view value);  // written at once

 private:
  std::string Text() const;  // read each time: others write the file too

  std::filesystem::path path_;
};

}  // namespace platform
