// Definition files: XML whose values are found by section and key. A section is the way from the document's element,
// "CmdGroup/Base"; the document's own name does not matter.
#pragma once

#include <QDomDocument>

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

  // Sets the first element at the section and key. With `create` a missing one is made, and one that has a text
  // already gets a neighbour, as the next entry of a list.
  bool SetValue(std::string_view section, std::string_view key, std::string_view text, bool create = false);
  bool SetValueAt(std::string_view section, std::string_view key, std::string_view text, int index);  // below 0: adds
  void SetValueList(std::string_view section, std::string_view key, const std::vector<std::string>& texts);
  void RemoveEmptyElements();
  bool SaveIndented(const std::filesystem::path& path) const;  // in code page 932; false after a message

 private:
  std::vector<QDomElement> Select(std::string_view path) const;

  QDomDocument document_;
  std::string error_;
};
