// Where the program's files and the user's own ones lie.
#include <QFile>
#include <QStandardPaths>

#include <set>

#include "lib/cadapi/cadapi.h"
#include "main/system/system.h"
#include "platform/files.h"
#include "platform/modules.h"
#include "platform/ui/message_box.h"

namespace {

constexpr std::size_t kPathSize = 260;

std::filesystem::path FileIn(const std::filesystem::path& folder, std::string_view name, int dataKind) {
  char path[kPathSize];
  Kolib_GetDataPath(dataKind, path, std::string(name).c_str(), 0);
  return platform::PathBelow(folder, path);
}

bool Exists(const std::filesystem::path& path) {
  std::error_code error;
  return std::filesystem::exists(path, error);
}

std::filesystem::path DocumentsDataFolder() {
  const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
  return std::filesystem::path(QFile::encodeName(documents).toStdString()) / "QV" / "NorvoCad";
}

struct FolderMacro {
  std::string_view text;
  std::filesystem::path (*folder)();
};

constexpr FolderMacro kFolderMacros[] = {
    {"%USER_MYDOCUMENTS%", DocumentsDataFolder},
    {"%USER_LOCAL_APPDATA%", GetUserDataFolder},
    {"%EXECDIR%", GetExeDir},
};

}  // namespace

std::filesystem::path GetExeDir() { return platform::ProgramFolder(); }

std::filesystem::path GetUserDataFolder() { return platform::UserFolder(); }

std::filesystem::path ExpandFolderMacros(std::string_view text) {
  for (const FolderMacro& macro : kFolderMacros) {
    if (text.starts_with(macro.text)) return platform::PathBelow(macro.folder(), text.substr(macro.text.size()));
  }
  const std::filesystem::path path = platform::PathOf(text);
  return path.is_absolute() ? path : platform::PathBelow(DocumentsDataFolder(), text);
}

void ReportMissingSettings(const std::filesystem::path& path) {
  static std::set<std::filesystem::path> reported;  // a file is read often, but said to be missing once
  if (!reported.insert(path).second) return;
  platform::Ask(0,
                platform::Format("設定ファイル %s がありません。正しくインストールされているか確認してください。"_sj,
                                 platform::NameOf(path).c_str()),
                "エラー"_sj, platform::Icon::Error);
}

std::filesystem::path GetInstalledFile(std::string_view name, int dataKind) {
  return FileIn(GetExeDir(), name, dataKind);
}

std::filesystem::path GetUserSettingsFile(std::string_view name, int dataKind) {
  const std::filesystem::path own = FileIn(GetUserDataFolder(), name, dataKind);
  if (Exists(own)) return own;
  const std::filesystem::path installed = GetInstalledFile(name, dataKind);
  if (!Exists(installed)) ReportMissingSettings(installed);
  return installed;
}

std::filesystem::path MakeUserSettingsFile(std::string_view name, int dataKind) {
  const std::filesystem::path own = MakeUserFile(name, dataKind);
  if (Exists(own)) return own;
  if (const std::optional<std::string> installed = platform::ReadFile(GetInstalledFile(name, dataKind))) {
    platform::FileWriter writer(own);
    if (writer.Write(installed->data(), installed->size())) writer.Commit();
  }
  return own;
}

std::filesystem::path MakeUserFile(std::string_view name, int dataKind) {
  const std::filesystem::path own = FileIn(GetUserDataFolder(), name, dataKind);
  std::error_code ignored;  // who writes there notices
  std::filesystem::create_directories(own.parent_path(), ignored);
  return own;
}
