// Definition files: XML whose values are found by section and key. A section is the way from the document's element,
// "CmdGroup/Base"; the document's own name does not matter.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

class CDefFile {
 public:
  explicit CDefFile(const std::filesystem::path& path);

  bool IsLoaded() const { return error_.empty(); }
  const std::string& ErrorText() const { return error_; }

  std::string GetValue(std::string_view section, std::string_view key, std::string_view defaultText = {}) const;
  std::vector<std::string> GetValueList(std::string_view section, std::string_view key) const;
  std::vector<std::string> GetChildNames(std::string_view section) const;

 private:
  struct Element {
    std::string name;
    std::string text;
    std::vector<Element> children;
  };

  static void Select(const Element& from, std::string_view path, std::vector<const Element*>& found);
  std::vector<const Element*> Select(std::string_view path) const;

  Element document_;
  std::string error_;
};
