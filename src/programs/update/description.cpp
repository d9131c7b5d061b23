/*
 * Turns the text of "info.txt" into an UpdateDescription. The format has no keys: a value is known
 * by its line alone, so one stream is read strictly in order, with one reader for short lines and
 * another for the long notes. What remains is taken as the list of files, and without at least one
 * of those the result is empty.
 */
#include "description.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

#include "platform/files.h"
#include "platform/text.h"

namespace {

std::string Upper(std::string text) {
  // Steps by whole characters, since the second byte of a character in code page 932 may lie
  // between 'a' and 'z' and must stay as it is.
  for (std::size_t i = 0; i < text.size(); i += platform::CharacterLength(std::string_view(text).substr(i))) {
    if (text[i] >= 'a' && text[i] <= 'z') text[i] = static_cast<char>(text[i] - 'a' + 'A');
  }
  return text;
}

std::string WithLineBreaks(std::string_view text) {  // for a tab and what stands behind it
  std::string lines;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const bool isTab = text[i] == '\t';
    lines += isTab ? '\n' : text[i];
    // Drops the character behind the tab: a, tab, b, c gives a, line break, c.
    if (isTab) ++i;
  }
  return lines;
}

// Gives nothing for a line that ends before a name; the folder may be missing and is then empty.
std::optional<UpdateFile> ReadFileLine(const std::string& line) {  // disk, kind, name, folder
  std::istringstream fields(line);
  std::string disk, kind, name, folder;
  if (!std::getline(fields, disk, ',') || !std::getline(fields, kind, ',') || !std::getline(fields, name, ','))
    return {};
  std::getline(fields, folder);
  return UpdateFile{std::atoi(disk.c_str()), std::atoi(kind.c_str()) == 1, Upper(name), folder};
}

}  // namespace

std::optional<UpdateDescription> ReadUpdateDescription(const std::filesystem::path& path) {
  const std::optional<std::string> text = platform::ReadFile(path, 1 << 20);
  if (!text) return {};
  std::istringstream lines(*text);
  const auto line = [&lines] {
    std::string next;
    std::getline(lines, next);
    return std::string(platform::Trimmed(next));
  };
  UpdateDescription update;
  for (std::string& edition : update.editions) edition = line();
  update.folder = line();
  update.version = line();
  update.greeting = line();
  update.ini = line();
  line(), line();  // shown nowhere
  update.startNotes[0] = line();
  update.folderNotes[1] = line();
  // In these a tab stands for a line break, so that they are taken as they are.
  const auto longLine = [&lines] {
    std::string next;
    std::getline(lines, next);
    if (next.ends_with('\r')) next.pop_back();
    return WithLineBreaks(next);
  };
  update.targetNote = longLine();
  update.startNotes[1] = longLine();
  update.folderNotes[0] = longLine();
  for (std::string& key : update.editionKeys) key = line();
  // The read that meets the end gives an empty line, which ReadFileLine turns down.
  while (lines) {
    if (auto file = ReadFileLine(line())) update.files.push_back(*file);
  }
  if (update.files.empty()) return {};
  return update;
}
