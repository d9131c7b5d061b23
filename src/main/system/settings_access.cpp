// Settings by section and key: a command asks by name and need not know which file holds the value.
#include "main/system/system.h"
#include "platform/files.h"
#include "platform/ini.h"

namespace {

constexpr std::string_view kMemoryMacro = "%SYSTEM_MEMORY%";
constexpr std::string_view kSystemSection = "SYSTEM";

constexpr std::size_t kTextSize = 257;  // of the buffers that commands hand over
constexpr std::size_t kPathSize = 260;

bool runningCmdSavesPara = false;

// What follows "//" is a remark.
std::string WithoutRemark(std::string_view text) {
  return std::string(platform::Trimmed(text.substr(0, text.find("//"))));
}

platform::IniFile ProgramIni() { return platform::IniFile(GetUserDataFolder() / "NorvoCad.ini"); }

// The program's ini file may name other files for some settings.
std::string ConfiguredName(std::string_view key, std::string_view defaultName) {
  return GetSysIniString("CONFIG", key, defaultName);
}

platform::IniFile CmdParaFile(bool toWrite) {
  const std::string name = ConfiguredName("CMDINI", "sonota.ini");
  return platform::IniFile(toWrite ? MakeUserSettingsFile(name, kSettingsData)
                                   : GetUserSettingsFile(name, kSettingsData));
}

// Both macros mean the same files: the program's, and over them the user's own.
std::filesystem::path NamedFile(std::string_view file, bool toWrite) {
  for (const std::string_view macro : {"%USER_LOCAL_APPDATA%", "%EXE_DIR%"}) {
    if (!file.starts_with(macro)) continue;
    file.remove_prefix(macro.size());
    return toWrite ? MakeUserSettingsFile(file, kBaseData) : GetUserSettingsFile(file, kBaseData);
  }
  return platform::PathOf(file);
}

int RefuseToStore(std::string_view section, std::string_view key) {
  WriteSystemLog(0, "[system      ] : %s/%s cannot be stored yet", std::string(section).c_str(),
                 std::string(key).c_str());
  return 0;
}

}  // namespace

std::string GetSysIniString(std::string_view section, std::string_view key, std::string_view defaultText) {
  if (section != kSystemSection) return WithoutRemark(ProgramIni().Get(section, key, defaultText));
  return key == "SYSTEMDIR" ? platform::NameOf(GetExeDir()) + "/" : std::string(defaultText);
}

int GetProfileStringRouted(std::string_view section, std::string_view key, std::string_view defaultText,
                           std::string& output, std::string_view file) {
  output = defaultText;
  if (file.starts_with(kMemoryMacro)) {
    if (file.ends_with("ConfigData.xml") && key == "Menu/AppPanelType") {
      output = std::to_string(GetCadSystem().config.Menu.AppPanelType);
    }
    return 1;
  }
  output = platform::IniFile(NamedFile(file, false)).Get(section, key, defaultText);
  return static_cast<int>(output.size());
}

int WriteProfileStringRouted(std::string_view section, std::string_view key, std::string_view text,
                             std::string_view file) {
  if (file.starts_with(kMemoryMacro) || file.ends_with(".xml")) return RefuseToStore(section, key);
  return platform::IniFile(NamedFile(file, true)).Set(section, key, text);
}

std::string ReadPboxColorString(std::string_view section, std::string_view key) {
  const std::string name = ConfiguredName("PBOXCOL", "bottoncolor.ini");
  return platform::IniFile(GetUserSettingsFile(name, kSettingsData)).Get(section, key);
}

void SetCmdParaSave(bool saves) { runningCmdSavesPara = saves; }

// ---- the messages of the command API ----

namespace {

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
    if (end + key.size() + 2 > block.output + kTextSize) break;
    end = std::copy_n(key.c_str(), key.size() + 1, end);
  }
  *end = '\0';
  return 1;
}

std::intptr_t SetSysIni(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_CONFIG_BLOCK>(lParam);
  if (Text(block.section) == kSystemSection) return RefuseToStore(block.section, Text(block.key));
  return ProgramIni().Set(Text(block.section), Text(block.key), Text(block.text));
}

std::intptr_t GetConfigPath(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_CONFIG_BLOCK>(lParam);
  const std::string name = ConfiguredName(Text(block.key), "");
  std::filesystem::path path;
  if (platform::EqualIgnoringCase(std::filesystem::path(name).extension().string(), ".ini")) {
    path = GetUserSettingsFile(name, kBaseData);
  } else if (!name.empty()) {
    path = platform::PathBelow(GetExeDir(), name);
  }
  platform::CopyText(block.output, kPathSize, platform::NameOf(path));
  return 1;
}

std::intptr_t GetCmdPara(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_CONFIG_BLOCK>(lParam);
  platform::CopyText(block.output, kTextSize,
                     CmdParaFile(false).Get(Text(block.section), Text(block.key), Text(block.text)));
  return 1;
}

std::intptr_t SetCmdPara(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_CONFIG_BLOCK>(lParam);
  return CmdParaFile(true).Set(Text(block.section), Text(block.key), Text(block.text));
}

// Whether a command is to store its parameters: it must want to, and its number must not be set to 0.
std::intptr_t AsksToSaveCmdPara(std::intptr_t id, std::intptr_t) {
  return runningCmdSavesPara ? CmdParaFile(false).GetInt("PTNSAVE", std::to_string(id), 1) : 0;
}

std::intptr_t GetSystem(std::intptr_t, std::intptr_t) { return reinterpret_cast<std::intptr_t>(&GetCadSystem()); }

std::intptr_t GetProfileString(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<KO_PROFILE_BLOCK>(lParam);
  if (block.size <= 0) return 0;
  std::string output;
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
