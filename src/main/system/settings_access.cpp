// Settings by section and key: a command asks by name and need not know which file holds the value.
#include "main/system/settings_xml.h"
#include "main/system/system.h"
#include "main/system/user_ini.h"
#include "platform/files.h"

namespace {

constexpr std::string_view kMemoryMacro = "%SYSTEM_MEMORY%";
constexpr std::string_view kSystemSection = "SYSTEM";

constexpr std::size_t kTextSize = 257;  // of the buffers that commands hand over
constexpr std::size_t kPathSize = 260;

bool runningCmdSavesPara = false;

// What follows "//" is a remark.
std::string WithoutRemark(std::string_view text) {
  // Without a remark find gives npos, and substr then takes the whole text. "5 // mm" becomes "5".
  return std::string(platform::Trimmed(text.substr(0, text.find("//"))));
}

UserIni ProgramIni() { return UserIni("NorvoCad.ini", kBaseData); }

// The program's ini file may name other files for some settings.
std::string ConfiguredName(std::string_view key, std::string_view defaultName) {
  // CONFIG is not the SYSTEM section, so this reads the program's ini file. An entry that is there
  // but empty counts as missing.
  const std::string name = GetSysIniString("CONFIG", key);
  return name.empty() ? std::string(defaultName) : name;
}

UserIni CmdParaFile() { return UserIni(ConfiguredName("CMDINI", "sonota.ini"), kSettingsData); }
UserIni InputHistoryFile() { return UserIni(ConfiguredName("DATSTR", "rirekimoji.ini"), kSettingsData); }
UserIni PanelColourFile() { return UserIni(ConfiguredName("PBOXCOL", "bottoncolor.ini"), kSettingsData); }

// ---- the settings objects ----

struct OtherName {
  std::string_view asked;
  std::string_view stored;
};

// Commands ask for some settings by names of their own.
constexpr OtherName kOtherNames[] = {
    {"SYSTEM/PAPERORG", "Setup/bPaperOrg"},
    {"SYSTEM/ZUMENDIR", "SYSTEM/File/ZUMENDIR"},
};

std::string SettingPath(std::string_view section, std::string_view key) {
  const std::string path = std::string(section).append("/").append(key);
  // The whole path must match, in the same case. "SYSTEM" and "PAPERORG" give "SYSTEM/PAPERORG",
  // which becomes "Setup/bPaperOrg"; a path that is not in the table stays as it is.
  const auto* const other = std::ranges::find(kOtherNames, path, &OtherName::asked);
  return other == std::end(kOtherNames) ? path : std::string(other->stored);
}

// Chooses between the two settings objects. Ask it about the result of SettingPath, not about the
// section: "SYSTEM/PAPERORG" turns into a path of the local settings.
bool IsSystemPath(std::string_view path) { return path.starts_with("SYSTEM/"); }

std::string GetSetting(std::string_view section, std::string_view key, std::string_view defaultText) {
  const CCadSystem& system = GetCadSystem();
  const std::string path = SettingPath(section, key);
  // The default stands in for a path that leads to no value. A text that is found but empty is
  // returned empty.
  return (IsSystemPath(path) ? SettingsXml<ConfigDataXml>::Get(system.systemSettings, path)
                             : SettingsXml<LocalSettingsXml>::Get(system.localSettings, path))
      .value_or(std::string(defaultText));
}

// In the running program first, then in its file: so the one always fits the other.
bool SetSetting(std::string_view section, std::string_view key, std::string_view text) {
  CCadSystem& system = GetCadSystem();
  const std::string path = SettingPath(section, key);
  const bool isSystem = IsSystemPath(path);
  // Set fails for a path that leads to no value and for a text that does not fit the member's
  // type. Nothing is saved or applied then.
  if (!(isSystem ? SettingsXml<ConfigDataXml>::Set(system.systemSettings, path, text)
                 : SettingsXml<LocalSettingsXml>::Set(system.localSettings, path, text))) {
    return false;
  }
  // Both savers return 0 for success. The value in memory has changed by now, so it is applied
  // even when the file could not be written, and the caller still learns of the failure.
  const bool isSaved = (isSystem ? system.SaveConfigData() : system.SaveLocalSettings()) == 0;
  system.ApplyConfigData();
  system.ApplyLocalSettings();
  return isSaved;
}

// ---- files by name ----

bool IsSettingsXml(std::string_view file) {
  // A plain path to the same file, without a macro in front, is handled as an ini file. Which of
  // the two names it ends in does not choose the object: section and key do.
  return file.starts_with('%') && (file.ends_with("ConfigData.xml") || file.ends_with("LocalSettings.xml"));
}

// Both macros mean the same files: the program's, and over them the user's own.
std::optional<UserIni> MacroFile(std::string_view file) {
  for (const std::string_view macro : {"%USER_LOCAL_APPDATA%", "%EXE_DIR%"}) {
    if (file.starts_with(macro)) return UserIni(file.substr(macro.size()), kBaseData);
  }
  return std::nullopt;
}

}  // namespace

std::string GetSysIniString(std::string_view section, std::string_view key, std::string_view defaultText) {
  // SYSTEM is answered from the settings objects, other sections from the program's ini file.
  // Remarks are cut from both, and from the default text too.
  if (section != kSystemSection) return WithoutRemark(ProgramIni().Get(section, key, defaultText));
  if (key == "SYSTEMDIR") return platform::NameOf(GetExeDir()) + "/";
  return WithoutRemark(GetSetting(section, key, defaultText));
}

// `output` gets a value in every case, at least the default. The result is 0 for a file that does
// not exist, 1 for the settings objects whether or not the path was found, and otherwise the
// length of the text, which is 0 for an empty one too.
int GetProfileStringRouted(std::string_view section, std::string_view key, std::string_view defaultText,
                           std::string& output, std::string_view file) {
  output = defaultText;
  if (file.starts_with(kMemoryMacro)) {
    // This macro opens one key only. Others keep the default and still report 1.
    if (file.ends_with("ConfigData.xml") && key == "Menu/AppPanelType") output = GetSetting(section, key, defaultText);
    return 1;
  }
  if (IsSettingsXml(file)) {
    output = GetSetting(section, key, defaultText);
    return 1;
  }
  const std::optional<UserIni> ini = MacroFile(file);
  const platform::IniFile named(platform::PathOf(file));
  if (!(ini ? ini->Exists() : named.Exists())) return 0;
  output = ini ? ini->Get(section, key, defaultText) : named.Get(section, key, defaultText);
  return static_cast<int>(output.size());
}

int WriteProfileStringRouted(std::string_view section, std::string_view key, std::string_view text,
                             std::string_view file) {
  if (file.starts_with(kMemoryMacro)) return 0;
  if (IsSettingsXml(file)) return SetSetting(section, key, text);
  std::optional<UserIni> ini = MacroFile(file);
  platform::IniFile named(platform::PathOf(file));
  // An ini file that does not exist is not created: the result is 0 and nothing is written.
  return ini ? ini->Exists() && ini->Set(section, key, text) : named.Exists() && named.Set(section, key, text);
}

std::string ReadPboxColorString(std::string_view section, std::string_view key) {
  return PanelColourFile().Get(section, key);
}

std::string GetRirekiMojiString(std::string_view section, std::string_view key, std::string_view defaultText) {
  return InputHistoryFile().Get(section, key, defaultText);
}

bool PutRirekiMojiStrings(std::string_view section, const platform::IniFile::Section& texts) {
  return InputHistoryFile().Write(section, texts);
}

// A command without an entry keeps its parameters, as the default is 1; a stored 0 turns that off.
bool KeepsCmdPara(int command) { return CmdParaFile().GetInt("PTNSAVE", std::to_string(command), 1) != 0; }

void KeepCmdPara(int command, bool keeps) { CmdParaFile().Set("PTNSAVE", std::to_string(command), keeps ? "1" : "0"); }

void SetCmdParaSave(bool saves) { runningCmdSavesPara = saves; }

// ---- the messages of the command API ----

namespace {

// A string_view may not be made from a null pointer, so a field that a command left null is read
// as empty text.
std::string_view Text(const char* text) { return text == nullptr ? std::string_view() : text; }

std::intptr_t GetSysIni(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_CONFIG_BLOCK>(lParam);
  platform::CopyText(block.output, kTextSize, GetSysIniString(Text(block.section), Text(block.key)));
  return 1;
}

// The names one behind the other, each ended by a zero, and one more zero.
std::intptr_t GetSysIniKeys(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_CONFIG_BLOCK>(lParam);
  char* end = block.output;
  for (const std::string& key : ProgramIni().Keys(Text(block.section))) {
    // Room for the key, its zero and the zero that closes the list: a key of 10 letters needs 12
    // bytes. The first key that does not fit ends the list, so the names in the buffer are whole.
    if (end + key.size() + 2 > block.output + kTextSize) break;
    end = std::copy_n(key.c_str(), key.size() + 1, end);
  }
  *end = '\0';
  return 1;
}

std::intptr_t SetSysIni(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_CONFIG_BLOCK>(lParam);
  if (Text(block.section) == kSystemSection) return SetSetting(kSystemSection, Text(block.key), Text(block.text));
  return ProgramIni().Set(Text(block.section), Text(block.key), Text(block.text));
}

std::intptr_t GetConfigPath(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_CONFIG_BLOCK>(lParam);
  // The key is looked up in CONFIG. Without an entry `name` is empty, neither branch below is
  // taken and the path stays empty.
  const std::string name = ConfiguredName(Text(block.key), "");
  std::filesystem::path path;
  if (platform::EqualIgnoringCase(std::filesystem::path(name).extension().string(), ".ini")) {
    path = MakeUserSettingsFile(name, kBaseData);  // which the command may write
  } else if (!name.empty()) {
    path = platform::PathBelow(GetExeDir(), name);
  }
  platform::CopyText(block.output, kPathSize, platform::NameOf(path));
  return 1;
}

std::intptr_t GetCmdPara(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_CONFIG_BLOCK>(lParam);
  platform::CopyText(block.output, kTextSize,
                     CmdParaFile().Get(Text(block.section), Text(block.key), Text(block.text)));
  return 1;
}

std::intptr_t SetCmdPara(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_CONFIG_BLOCK>(lParam);
  return CmdParaFile().Set(Text(block.section), Text(block.key), Text(block.text));
}

// Whether a command is to store its parameters: it must want to, and its number must not be set to 0.
std::intptr_t AsksToSaveCmdPara(std::intptr_t id, std::intptr_t) {
  return runningCmdSavesPara ? KeepsCmdPara(static_cast<int>(id)) : 0;
}

std::intptr_t GetSystem(std::intptr_t, std::intptr_t) { return reinterpret_cast<std::intptr_t>(&GetCadSystem()); }

std::intptr_t GetProfileString(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_PROFILE_BLOCK>(lParam);
  // Checked before the cast below, which would turn a negative size into a huge one.
  if (block.size <= 0) return 0;
  std::string output;
  // Counted before the copying, so for an ini file the result can be greater than the buffer's
  // size.
  const int result =
      GetProfileStringRouted(Text(block.section), Text(block.key), Text(block.text), output, Text(block.file));
  platform::CopyText(block.output, static_cast<std::size_t>(block.size), output);
  return result;
}

std::intptr_t WriteProfileString(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_PROFILE_BLOCK>(lParam);
  return WriteProfileStringRouted(Text(block.section), Text(block.key), Text(block.text), Text(block.file));
}

constexpr Handler kHandlers[] = {
    {KOMSG_GET_SYS_INI, GetSysIni},
    {KOMSG_GET_SYS_INI_KEY, GetSysIniKeys},
    {KOMSG_SET_SYS_INI, SetSysIni},
    {KOMSG_GET_CONFIG_PATH, GetConfigPath},
    {KOMSG_CMDPARA_GET, GetCmdPara},
    {KOMSG_CMDPARA_SET, SetCmdPara},
    {KOMSG_CMDPARA_SAVE, AsksToSaveCmdPara},
    {KOMSG_GET_SYSTEM, GetSystem},
    {KOMSG_GET_PROFILE_STRING, GetProfileString},
    {KOMSG_WRITE_PROFILE_STRING, WriteProfileString},
};

}  // namespace

HandlerTable SettingsHandlers() { return kHandlers; }
