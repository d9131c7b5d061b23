#include "main/window/key_file.h"

#include <QKeyEvent>

#include "main/system/csv.h"
#include "main/window/definition_lines.h"

namespace {

struct KeyName {
  std::string_view name;
  int key;
};

constexpr KeyName kKeyNames[] = {
    {"VK_BACK", Qt::Key_Backspace},
    {"VK_TAB", Qt::Key_Tab},
    {"VK_CLEAR", Qt::Key_Clear},
    {"VK_RETURN", Qt::Key_Return},
    {"VK_PAUSE", Qt::Key_Pause},
    {"VK_KANA", Qt::Key_Kana_Lock},
    {"VK_KANJI", Qt::Key_Kanji},
    {"VK_ESCAPE", Qt::Key_Escape},
    {"VK_CONVERT", Qt::Key_Henkan},
    {"VK_NONCONVERT", Qt::Key_Muhenkan},
    {"VK_SPACE", Qt::Key_Space},
    {"VK_PRIOR", Qt::Key_PageUp},
    {"VK_NEXT", Qt::Key_PageDown},
    {"VK_END", Qt::Key_End},
    {"VK_HOME", Qt::Key_Home},
    {"VK_LEFT", Qt::Key_Left},
    {"VK_UP", Qt::Key_Up},
    {"VK_RIGHT", Qt::Key_Right},
    {"VK_DOWN", Qt::Key_Down},
    {"VK_SELECT", Qt::Key_Select},
    {"VK_PRINT", Qt::Key_Printer},
    {"VK_EXECUTE", Qt::Key_Execute},
    {"VK_SNAPSHOT", Qt::Key_Print},
    {"VK_INSERT", Qt::Key_Insert},
    {"VK_DELETE", Qt::Key_Delete},
    {"VK_HELP", Qt::Key_Help},
    {"VK_APPS", Qt::Key_Menu},
    {"VK_SLEEP", Qt::Key_Sleep},
    {"VK_MULTIPLY", Qt::Key_Asterisk},
    {"VK_ADD", Qt::Key_Plus},
    {"VK_SUBTRACT", Qt::Key_Minus},
    {"VK_DECIMAL", Qt::Key_Period},
    {"VK_DIVIDE", Qt::Key_Slash},
    {"VK_OEM_PLUS", Qt::Key_Plus},
    {"VK_OEM_COMMA", Qt::Key_Comma},
    {"VK_OEM_MINUS", Qt::Key_Minus},
    {"VK_OEM_PERIOD", Qt::Key_Period},
    {"VK_OEM_1", Qt::Key_Colon},  // these as a Japanese keyboard has them
    {"VK_OEM_2", Qt::Key_Slash},
    {"VK_OEM_3", Qt::Key_At},
    {"VK_OEM_4", Qt::Key_BracketLeft},
    {"VK_OEM_5", Qt::Key_Backslash},
    {"VK_OEM_6", Qt::Key_BracketRight},
    {"VK_OEM_7", Qt::Key_AsciiCircum},
    {"VK_OEM_102", Qt::Key_Underscore},
    {"VK_NUMLOCK", Qt::Key_NumLock},
    {"VK_SCROLL", Qt::Key_ScrollLock},
    {"VK_CAPITAL", Qt::Key_CapsLock},
    {"VK_BROWSER_BACK", Qt::Key_Back},
    {"VK_BROWSER_FORWARD", Qt::Key_Forward},
    {"VK_BROWSER_REFRESH", Qt::Key_Refresh},
    {"VK_BROWSER_STOP", Qt::Key_Stop},
    {"VK_BROWSER_SEARCH", Qt::Key_Search},
    {"VK_BROWSER_FAVORITES", Qt::Key_Favorites},
    {"VK_BROWSER_HOME", Qt::Key_HomePage},
    {"VK_PLAY", Qt::Key_Play},
    {"VK_ZOOM", Qt::Key_Zoom},
};

struct FlagName {
  std::string_view name;
  int flag;
};

constexpr FlagName kFlagNames[] = {
    {"VIRTKEY", KEY_VIRTUAL}, {"SHIFT", KEY_SHIFT},     {"CONTROL", KEY_CONTROL},
    {"ALT", KEY_ALT},         {"NUM", KEY_TYPED_INPUT},
};

int NumberBehind(std::string_view name, std::string_view start, int most) {
  if (!name.starts_with(start)) return -1;
  const std::string digits(name.substr(start.size()));
  if (digits.empty() || digits.size() > 2 || digits.find_first_not_of("0123456789") != std::string::npos) return -1;
  const int number = std::stoi(digits);
  return number <= most ? number : -1;
}

int KeyOfName(std::string_view name) {
  if (name.size() == 1) return static_cast<std::uint8_t>(name[0]);  // Qt's letter and digit keys are their characters
  if (const int n = NumberBehind(name, "VK_F", 24); n > 0) return Qt::Key_F1 + n - 1;
  if (const int n = NumberBehind(name, "VK_NUMPAD", 9); n >= 0) return Qt::Key_0 + n;
  const auto found = std::ranges::find(kKeyNames, name, &KeyName::name);
  return found == std::end(kKeyNames) ? 0 : found->key;
}

KeyEntry ParseEntry(const std::string& line) {
  const std::vector<std::string> fields = CCsvParser(line).fields;
  KeyEntry entry{0, KeyOfName(fields[0]), fields.size() > 1 ? std::atoi(fields[1].c_str()) : 0};
  for (std::size_t i = 2; i < fields.size(); ++i) {
    const std::size_t comment = std::min(fields[i].find(';'), fields[i].find("//"));
    const std::string_view word = platform::Trimmed(std::string_view(fields[i]).substr(0, comment));
    const auto found = std::ranges::find(kFlagNames, word, &FlagName::name);
    if (found != std::end(kFlagNames)) entry.flags |= static_cast<std::uint8_t>(found->flag);
    if (comment != std::string::npos) break;
  }
  if (fields[0].size() > 1) entry.flags |= KEY_VIRTUAL;  // a key with a name is no character, whether the row says so
  return entry;
}

std::vector<KeyEntry> ReadSection(const std::vector<std::string>& lines, const std::string& section) {
  std::vector<KeyEntry> entries;
  auto line = std::ranges::find_if(lines, [&](const std::string& text) { return text.starts_with(section); });
  line = std::find_if(line, lines.end(), [](const std::string& text) { return text.starts_with("BEGIN"); });
  if (line == lines.end()) return entries;
  for (++line; line != lines.end() && !line->starts_with("END"); ++line) {
    const KeyEntry entry = ParseEntry(*line);
    if (entry.key != 0) entries.push_back(entry);
  }
  return entries;
}

bool Matches(const KeyEntry& entry, const QKeyEvent& key) {
  if ((entry.flags & KEY_VIRTUAL) == 0) return key.text() == QChar(entry.key);
  const Qt::KeyboardModifiers modifiers = key.modifiers();
  const int pressed = key.key() == Qt::Key_Enter ? int{Qt::Key_Return} : key.key();
  return entry.key == pressed && modifiers.testFlag(Qt::ShiftModifier) == ((entry.flags & KEY_SHIFT) != 0) &&
         modifiers.testFlag(Qt::ControlModifier) == ((entry.flags & KEY_CONTROL) != 0) &&
         modifiers.testFlag(Qt::AltModifier) == ((entry.flags & KEY_ALT) != 0);
}

int FirstMatch(const std::vector<KeyEntry>& entries, const QKeyEvent& key) {
  const auto found = std::ranges::find_if(entries, [&](const KeyEntry& entry) { return Matches(entry, key); });
  return found == entries.end() ? 0 : found->command;
}

}  // namespace

int CMainAccelerator::Load(const std::filesystem::path& file) {
  if (!accelerators_.empty()) return 1;
  const auto lines = ReadDefinitionLines(file);
  if (!lines) return -1;
  const std::vector<KeyEntry> custom = ReadSection(*lines, "[CustomKey]");
  std::vector<KeyEntry> entries = custom;  // before the system's own keys, which they replace
  std::ranges::copy(ReadSection(*lines, "[SystemKey]"), std::back_inserter(entries));
  for (const KeyEntry& entry : entries) {
    if (entry.command == 0) continue;
    if ((entry.flags & KEY_TYPED_INPUT) != 0) {
      typedInput_.push_back(entry);
    } else if (!custom.empty()) {
      accelerators_.push_back(entry);
    }
  }
  return accelerators_.empty() ? -1 : 0;
}

int CMainAccelerator::CommandOf(const QKeyEvent& key) const { return FirstMatch(accelerators_, key); }

int CMainAccelerator::TypedInputCommandOf(const QKeyEvent& key) const { return FirstMatch(typedInput_, key); }
