// The application object and what it owns: settings, texts, log, folders and the registry of commands.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "lib/cadapi/protocol.h"
#include "main/server/handlers.h"
#include "main/system/settings.h"

// ---- the program's texts, folders and log ----

const char* GetMessageText(int number);  // "?ERROR?" for a number that is not in the table
void WriteSystemLog(int level, const char* format, ...) __attribute__((format(printf, 2, 3)));  // [system      ] : …

std::filesystem::path GetExeDir();          // read-only
std::filesystem::path GetUserDataFolder();  // the user's own; made when missing

// Settings files, also of other kinds than ini: the user's own where there is one, the program's otherwise.
enum DataKind { kBaseData = 0, kSettingsData = 7 };  // in the folder itself, or in its "SETTEI"
std::filesystem::path GetUserSettingsFile(std::string_view name, int dataKind);
std::filesystem::path MakeUserSettingsFile(std::string_view name, int dataKind);  // to write: the user gets an own one

// ---- the registry of commands, read from "CadAppCmd.def" ----

class CCadAppCmd {
 public:
  CCadAppCmd();
  ~CCadAppCmd();
  CCadAppCmd(const CCadAppCmd&) = delete;
  CCadAppCmd& operator=(const CCadAppCmd&) = delete;

  int ReadRegistry(const std::filesystem::path& file = GetExeDir() / "CadAppCmd.def");  // 0, or -1 after a message
  int GetCmdLine(int id, std::string& line, int* slot = nullptr) const;       // 1 with a slot, 0 without, -1 unknown
  void* LoadCmdLibrary(int id, std::string& module, std::string& arguments);  // null after a message
  void FreeCmdLibrary();
  bool IsReadOnlyCmd(int id) const;
  std::string GetCmdCaption(int id) const;  // empty for an unknown id
  std::vector<int> GetCmdIds() const;
  int FindCmdByText(std::string_view commandName) const;  // the id of the command with this name, 0 when unknown

 private:
  struct Contents;
  std::unique_ptr<Contents> contents_;
};

// ---- the application object ----

class CCadSystem {
 public:
  int Init(const std::string& commandLine);           // first stage; 0 to go on
  int SubInitialize(const std::string& commandLine);  // second stage, once the main window stands; negative: give up
  int Terminate();

  CCadAppCmd commands;
  ConfigData config;
  LocalSettingsSetup setup;
  LocalSettingsWindow window;
};

CCadSystem& GetCadSystem();

// ---- settings by section and key ----

std::string GetSysIniString(std::string_view section, std::string_view key, std::string_view defaultText = {});

// A file is an ini file; its name may begin with a path macro. "%SYSTEM_MEMORY%ConfigData.xml" is the running program.
int GetProfileStringRouted(std::string_view section, std::string_view key, std::string_view defaultText,
                           std::string& output, std::string_view file);
int WriteProfileStringRouted(std::string_view section, std::string_view key, std::string_view text,
                             std::string_view file);
std::string ReadPboxColorString(std::string_view section, std::string_view key);

// Answers the settings messages of the command API.
HandlerTable SettingsHandlers();
void SetCmdParaSave(bool saves);  // whether the running command wants its parameters stored
