// What the user did lately, to be offered again: commands, and the texts typed into fields.
#include "main/system/system.h"

namespace {
constexpr std::size_t kCommands = 10;
constexpr std::size_t kTexts = 20;
constexpr std::size_t kLongestText = 256;
}  // namespace

void PushStackCmd(std::string_view name, int id) {
  auto& [ids, names] = GetCadSystem().localSettings.StackCmd;
  std::erase(ids, 0);  // empty places of older files
  // Places in both lists must belong together from here on, since one index serves for both.
  names.resize(ids.size());
  if (const auto known = std::ranges::find(ids, id); known != ids.end()) {
    // The name goes first: erasing from ids makes known invalid.
    names.erase(names.begin() + (known - ids.begin()));
    ids.erase(known);
  }
  ids.insert(ids.begin(), id);
  names.insert(names.begin(), std::string(name));
  if (ids.size() > kCommands) ids.pop_back(), names.pop_back();
}

bool IsInputHistoryName(std::string_view section) { return !section.starts_with('~'); }

std::vector<std::string> InputHistory(std::string_view section) {
  std::vector<std::string> texts;
  // Reads the keys "0", "1" and so on up to the first empty one, twenty at most.
  while (IsInputHistoryName(section) && texts.size() < kTexts) {
    std::string text = GetRirekiMojiString(section.empty() ? "DATA" : section, std::to_string(texts.size()));
    if (text.empty()) break;
    texts.push_back(std::move(text));
  }
  return texts;
}

void AddInputHistory(std::string_view text, std::string_view section) {
  text = text.substr(0, platform::WholeLength(text, kLongestText));
  // An empty text would end the reading in InputHistory and hide what is older.
  if (text.empty() || text.find_first_of("\r\n") != text.npos || !IsInputHistoryName(section)) return;
  std::vector<std::string> texts = InputHistory(section);
  // A repeated text moves to the front: "b" added to a, b, c gives b, a, c.
  std::erase(texts, text);
  texts.emplace(texts.begin(), text);
  texts.resize(std::min(texts.size(), kTexts));
  // Numbered anew from 0, so that no gap ends the next reading.
  platform::IniFile::Section kept;
  for (std::size_t i = 0; i < texts.size(); ++i) kept.emplace_back(std::to_string(i), texts[i]);
  PutRirekiMojiStrings(section.empty() ? "DATA" : section, kept);
}
