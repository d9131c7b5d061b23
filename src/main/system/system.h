// What every room uses: settings, texts, log, folders and the registry of commands.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "lib/cadapi/protocol.h"
#include "main/system/handlers.h"
#include "main/system/settings.h"
#include "platform/data_folder.h"
#include "platform/ini.h"

// ---- the program's texts, folders and log ----

const char* GetMessageText(int number);  // "?ERROR?" for a number that is not in the table

int OpenSystemLog();  // for this start, when the settings want one; 0 when it cannot be written
void WriteSystemLog(int level, const char* format, ...) __attribute__((format(printf, 2, 3)));  // [system      ] : …
int WriteSystemLogText(int level, std::string_view text);                                       // of a command

// Work for another program: -1 none, 0 and 99 a drawing, 1 to 5 and 10 a task of their own.
int ReadLinkStartMode();
enum class LinkMode { None, Drawing, Command, Beside };  // the last three without a title bar
LinkMode LinkModeOf(int task);
int LinkCommandOf(int task);  // that carries it out; 0 for none
void TouchFromCadAtr();       // tells that the drawing is saved

std::filesystem::path GetExeDir();                                // read-only
std::filesystem::path GetUserDataFolder();                        // the user's own; made when missing
std::filesystem::path ExpandFolderMacros(std::string_view text);  // "%USER_LOCAL_APPDATA%TEMP"
std::filesystem::path GetBackupFolder();                          // for copies of unsaved drawings

// Settings files, also of other kinds than ini: the user's own where there is one, the program's otherwise. The kind
// names the folder in the program's and the user's, as Kolib_GetDataPath does.
enum DataKind { kBaseData = 0, kSettingsData = 7, kElectricalData = 10 };
platform::DataFolder FolderOf(int dataKind);
std::filesystem::path GetUserSettingsFile(std::string_view name, int dataKind);
std::filesystem::path GetInstalledFile(std::string_view name, int dataKind);
std::filesystem::path MakeUserSettingsFile(std::string_view name, int dataKind);  // to write: the user gets an own one
std::filesystem::path MakeUserFile(std::string_view name, int dataKind);  // to write anew: makes its folder only
void ReportMissingSettings(const std::filesystem::path& installed);       // once for each

// ---- the registry of commands, read from "CadAppCmd.def" ----

class CCadAppCmd {
 public:
  CCadAppCmd();
  ~CCadAppCmd();
  CCadAppCmd(const CCadAppCmd&) = delete;
  CCadAppCmd& operator=(const CCadAppCmd&) = delete;

  int ReadRegistry(const std::filesystem::path& file = GetExeDir() / "CadAppCmd.def");  // 0, or -1 after a message
  int GetCmdLine(int id, std::string& line, int* slot = nullptr) const;  // 1 with a slot, 0 without, -1 unknown
  std::string GetCmdModule(int id) const;  // of its plug-in, as LoadModule takes it; empty for an unknown id
  bool HasCmdModule(int id) const;         // the command is known, and its plug-in there
  // Null when it can't be loaded; the module has no name then when the command is unknown.
  void* LoadCmdLibrary(int id, std::string& module, std::string& arguments);
  void FreeCmdLibrary();
  bool IsReadOnlyCmd(int id) const;
  std::string GetCmdCaption(int id) const;  // empty for an unknown id
  std::string GetCmdName(int id) const;     // likewise
  std::vector<int> GetCmdIds() const;
  int FindCmdByText(std::string_view commandName) const;  // the id of the command with this name, 0 when unknown

 private:
  struct Contents;
  std::unique_ptr<Contents> contents_;
};

// ---- the application object ----

class CCadSystem {
 public:
  // Settings are used where they stand, and stored from there. 0, or -1 after a message.
  int LoadConfigData();
  int SaveConfigData();
  int LoadLocalSettings();
  int SaveLocalSettings();
  int SaveLocalSettingsIni();  // the colour of highlights, which it also hands on
  void ApplyConfigData();      // after a change: brings the values into order and hands them to who keeps a copy
  void ApplyLocalSettings();
  void ApplyTolerances(bool reset = false);  // from their digits, or back to the usual ones

  CCadAppCmd commands;
  int linkTask = -1;               // see ReadLinkStartMode
  bool hasSaved = false;           // a drawing, in this run
  ConfigDataXml systemSettings;    // "ConfigData.xml"
  LocalSettingsXml localSettings;  // "LocalSettings.xml"
  ConfigData& config = systemSettings.SYSTEM;
  LocalSettingsSetup& setup = localSettings.Setup;
  LocalSettingsWindow& window = localSettings.Window;
};

CCadSystem& GetCadSystem();
void SaveMasterConfigData();  // asks first

int SnapModes();  // bits: 1 end or crossing, 4 middle, 8 any point, 16 centre, 32 end, 64 crossing, 128 on a line
void SetSnapModes(int modes);
void ToggleSnapMode(int mode);  // the last one stays on

// ---- what was used lately, the last first ----

void PushStackCmd(std::string_view name, int id);  // localSettings.StackCmd holds them
// The texts typed into fields of one kind. Fields whose name begins with "~" keep none.
bool IsInputHistoryName(std::string_view section);
std::vector<std::string> InputHistory(std::string_view section);
void AddInputHistory(std::string_view text, std::string_view section);

// ---- settings by section and key ----

std::string GetSysIniString(std::string_view section, std::string_view key, std::string_view defaultText = {});

// A file is an ini file, or one of the XML settings files behind a path macro. "%SYSTEM_MEMORY%ConfigData.xml" is the
// running program.
int GetProfileStringRouted(std::string_view section, std::string_view key, std::string_view defaultText,
                           std::string& output, std::string_view file);
int WriteProfileStringRouted(std::string_view section, std::string_view key, std::string_view text,
                             std::string_view file);
std::string ReadPboxColorString(std::string_view section, std::string_view key);
std::string GetRirekiMojiString(std::string_view section, std::string_view key, std::string_view defaultText = {});
bool PutRirekiMojiStrings(std::string_view section, const platform::IniFile::Section& texts);  // all earlier inputs

// Answers the settings messages of the command API.
HandlerTable SettingsHandlers();
bool KeepsCmdPara(int command);  // until it runs again: the user's choice
void KeepCmdPara(int command, bool keeps);
void SetCmdParaSave(bool saves);  // whether the running command wants its parameters stored
