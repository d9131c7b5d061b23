#include <set>

#include "main/system/system.h"
#include "platform/files.h"
#include "platform/modules.h"
#include "platform/ui/message_box.h"

namespace {

std::filesystem::path FileIn(std::filesystem::path folder, std::string_view name, int dataKind) {
  return platform::PathBelow(dataKind == kSettingsData ? folder / "SETTEI" : folder, name);
}

bool Exists(const std::filesystem::path& path) {
  std::error_code error;
  return std::filesystem::exists(path, error);
}

void ReportMissing(const std::filesystem::path& path) {
  static std::set<std::filesystem::path> reported;  // a file is read often, but said to be missing once
  if (!reported.insert(path).second) return;
  platform::Ask(0,
                platform::Format("設定ファイル %s がありません。正しくインストールされているか確認してください。"_sj,
                                 platform::NameOf(path).c_str()),
                "エラー"_sj, platform::Icon::Error);
}

}  // namespace

std::filesystem::path GetExeDir() { return platform::ProgramFolder(); }

std::filesystem::path GetUserDataFolder() { return platform::UserFolder(); }

std::filesystem::path GetUserSettingsFile(std::string_view name, int dataKind) {
  const std::filesystem::path own = FileIn(GetUserDataFolder(), name, dataKind);
  if (Exists(own)) return own;
  const std::filesystem::path installed = FileIn(GetExeDir(), name, dataKind);
  if (!Exists(installed)) ReportMissing(installed);
  return installed;
}

std::filesystem::path MakeUserSettingsFile(std::string_view name, int dataKind) {
  const std::filesystem::path own = FileIn(GetUserDataFolder(), name, dataKind);
  if (Exists(own)) return own;
  std::error_code ignored;  // who writes there notices
  std::filesystem::create_directories(own.parent_path(), ignored);
  if (const std::optional<std::string> installed = platform::ReadFile(FileIn(GetExeDir(), name, dataKind))) {
    platform::FileWriter writer(own);
    if (writer.Write(installed->data(), installed->size())) writer.Commit();
  }
  return own;
}
