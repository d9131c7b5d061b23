// Where the program's files and the user's own ones lie.
#include <QFile>
#include <QStandardPaths>

#include <set>

#include "lib/cadapi/cadapi.h"
#include "main/system/system.h"
#include "platform/data_folder.h"
#include "platform/files.h"
#include "platform/modules.h"
#include "platform/ui/message_box.h"

namespace {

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
    // A macro counts only at the very start of the text; what follows it is placed below the
    // macro's folder.
    if (text.starts_with(macro.text)) return platform::PathBelow(macro.folder(), text.substr(macro.text.size()));
  }
  const std::filesystem::path path = platform::PathOf(text);
  // Text without a macro is taken as it is when absolute. A relative path such as "Parts" goes
  // below the data folder in the user's documents, not the working directory.
  return path.is_absolute() ? path : platform::PathBelow(DocumentsDataFolder(), text);
}

void ReportMissingSettings(const std::filesystem::path& path) {
  static std::set<std::filesystem::path> reported;  // a file is read often, but said to be missing once
  // The path is noted before the message opens, so a second read in the meantime stays silent,
  // too.
  if (!reported.insert(path).second) return;
  platform::Ask(0,
                platform::Format("設定ファイル %s がありません。正しくインストールされているか確認してください。"_sj,
                                 platform::NameOf(path).c_str()),
                "エラー"_sj, platform::Icon::Error);
}

platform::DataFolder FolderOf(int dataKind) {
  // Starts as an empty string, so the name is a valid one even if the call writes nothing.
  char name[260] = "";
  Kolib_GetDataPath(dataKind, name, nullptr, 0);
  return platform::DataFolder(name);
}

std::filesystem::path GetInstalledFile(std::string_view name, int dataKind) {
  return FolderOf(dataKind).Installed(name);
}

// The path is returned even when no file is there; callers must be ready for that.
std::filesystem::path GetUserSettingsFile(std::string_view name, int dataKind) {
  const std::filesystem::path file = FolderOf(dataKind).Find(name);
  std::error_code error;
  // This overload does not throw: when the state cannot be learned, the file counts as missing.
  if (!std::filesystem::exists(file, error)) ReportMissingSettings(file);
  return file;
}

std::filesystem::path MakeUserSettingsFile(std::string_view name, int dataKind) {
  return FolderOf(dataKind).OwnCopy(name);
}

std::filesystem::path MakeUserFile(std::string_view name, int dataKind) { return FolderOf(dataKind).Own(name); }
