// A folder of the program's data, and over it the user's own one of the same name: a file there stands in place of the
// program's. Only the user's is ever written.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "platform/export.h"

namespace platform {

class EXPORTED DataFolder {
 public:
  explicit DataFolder(std::string_view name = {}) : name_(name) {}
  DataFolder Below(std::string_view name) const;

  std::filesystem::path Find(std::string_view file) const;       // the one that counts; the program's without any
  std::filesystem::path Installed(std::string_view file) const;  // the program's
  std::filesystem::path Own(std::string_view file) const;        // the user's, there or not; its folder is made
  std::filesystem::path OwnCopy(std::string_view file) const;    // the user's; until it was changed, as the program's
  std::vector<std::string> Files(std::string_view extension) const;  // of both, by name; ".hpt"

  // Of an ini file in both: what the user's does not hold is the program's.
  std::string Get(std::string_view file, std::string_view section, std::string_view key,
                  std::string_view defaultText = {}) const;
  std::vector<std::string> Keys(std::string_view file, std::string_view section) const;  // the program's before others
  bool Set(std::string_view file, std::string_view section, std::string_view key, std::string_view text) const;

 private:
  std::filesystem::path Users(std::string_view file) const;

  std::string name_;
};

}  // namespace platform
