// Where the settings are kept. The program comes with a file of each kind; the user's own one is made from it and
// follows it: what changes in the installed file changes in the user's, and nothing else does.
#include <sys/stat.h>

#include <cerrno>
#include <ctime>

#include "lib/drawdb/drawdb.h"
#include "main/system/settings_xml.h"
#include "main/system/system.h"
#include "main/system/user_ini.h"
#include "platform/files.h"
#include "platform/ui/message_box.h"

namespace {

constexpr const char* kConfigData = "ConfigData.xml";
constexpr const char* kLocalSettings = "LocalSettings.xml";
constexpr const char* kLocalIni = "LocalSettings.ini";

// The paths for one kind of settings file. `own` must stay ahead of the three at the end, which
// With makes from it while the object is built. "ConfigData.xml" gives ConfigData.bak,
// ConfigData.broken and ConfigData.installed in the user's folder.
struct Place {
  explicit Place(const char* name) : own(GetUserDataFolder() / name), installed(GetExeDir() / name) {}
  std::filesystem::path With(const char* extension) const {
    return std::filesystem::path(own).replace_extension(extension);
  }

  std::filesystem::path own;
  std::filesystem::path installed;
  std::filesystem::path previous = With(".bak");        // the user's, as it was before it was last written
  std::filesystem::path broken = With(".broken");       // one that could not be read
  std::filesystem::path followed = With(".installed");  // the installed one that the user's has followed so far
};

bool WriteWhole(const std::filesystem::path& path, const std::string& bytes) {
  std::error_code ignored;  // the writing fails then
  std::filesystem::create_directories(path.parent_path(), ignored);
  platform::FileWriter writer(path);
  return writer.Write(bytes.data(), bytes.size()) && writer.Commit();
}

void Report(const char* text, const std::filesystem::path& path, const std::string& reason) {
  platform::Ask(0, platform::Format(text, platform::NameOf(path).c_str(), reason.c_str()), "確認"_sj,
                platform::Icon::Error);
}

template <class File>
int Save(const Place& place, const File& settings) {
  const std::string text = SettingsXml<File>::Write(settings);
  const std::optional<std::string> old = platform::ReadFile(place.own);
  // An unchanged text is not written again; otherwise the previous file would soon hold the same
  // text as the current one.
  if (old == text) return 0;
  if (old) WriteWhole(place.previous, *old);
  if (WriteWhole(place.own, text)) return 0;
  Report("設定ファイル %s の書き出しに失敗しました。(%s)"_sj, place.own, std::strerror(errno));
  return -1;
}

// What a file holds, over what is known without it; nothing when it is missing or broken.
template <class File>
std::optional<File> Read(const std::filesystem::path& path, File settings, std::string& fault) {
  // A missing file leaves `fault` as it was and a broken one fills it. `settings` is a copy, so
  // what was read before a fault is dropped with it.
  const std::optional<std::string> text = platform::ReadFile(path);
  if (!text) return std::nullopt;
  fault = SettingsXml<File>::Read(*text, settings);
  if (fault.empty()) return settings;
  WriteSystemLog(0, "[system      ] : %s: %s", path.c_str(), fault.c_str());
  return std::nullopt;
}

// As this copy of the program last knew the file.
template <class File>
File& Known() {
  static File known;
  return known;
}

// Another copy may have saved settings of its own meanwhile: only what was changed here goes into the file.
template <class File>
int SaveChanges(const Place& place, const File& settings) {
  std::string fault;
  // The file's values stay unless they were changed here since Known was taken. With 3 in Known
  // and 5 in the file, a 3 here leaves the 5, and a 4 here replaces it.
  File saved = Read(place.own, Known<File>(), fault).value_or(settings);
  SettingsXml<File>::Merge(saved, Known<File>(), settings);
  const int result = Save(place, saved);
  // Only after a successful save, or the changes would no longer count as such at the next one.
  if (result == 0) Known<File>() = settings;
  return result;
}

template <class File>
int Load(const Place& place, File& settings) {
  std::string fault;
  std::error_code error;
  const std::optional<File> installed = Read(place.installed, File(), fault);
  if (!std::filesystem::exists(place.installed, error)) ReportMissingSettings(place.installed);

  const File base = installed.value_or(File());
  std::optional<File> own = Read(place.own, base, fault);
  if (!own && std::filesystem::exists(place.own, error)) {
    // The broken file is kept under another name. With it gone, Save finds no old text and does
    // not overwrite the previous file, from which the settings come now.
    std::filesystem::rename(place.own, place.broken, error);
    own = Read(place.previous, base, fault);
    if (own) Save(place, *own);
  }
  if (!own && !fault.empty()) Report("設定ファイル %s の読込みに失敗しました。(%s)"_sj, place.own, fault);

  const std::optional<std::string> text = platform::ReadFile(place.installed);
  // A value that changed from 2 to 3 between the followed and the installed file becomes 3 for the
  // user, even over a 5 of their own; values that are the same in both stay the user's. Without a
  // followed file nothing is merged.
  if (installed && text != platform::ReadFile(place.followed)) {
    const std::optional<File> followed = Read(place.followed, File(), fault);
    if (own && followed) SettingsXml<File>::Merge(*own, *followed, *installed);
    // If the merged settings could not be saved, the followed file stays old and the merge is
    // tried again at the next load.
    if (!own || Save(place, *own) == 0) WriteWhole(place.followed, *text);
  }
  if (!own && !installed) return -1;
  settings = own ? *own : *installed;
  Known<File>() = settings;
  return 0;
}

// ---- the few values that are kept in an ini file ----

struct IniValue {
  const char* section;
  const char* key;
  int LocalSettingsSetup::*member;
};

// LoadLocalSettings reads these. Saving does not go by this table but names its members one by
// one, so a new entry is read but not yet written.
constexpr IniValue kIniValues[] = {
    {"Mouse", "iMouseWheelZoomType", &LocalSettingsSetup::iMouseWheelZoomType},
    {"System", "iDispDrawMode", &LocalSettingsSetup::iDispDrawMode},
    {"System", "iDrawColorMode", &LocalSettingsSetup::iDrawColorMode},
    {"System", "iDrawColor", &LocalSettingsSetup::iDrawColor},
    {"System", "iHighlightColor", &LocalSettingsSetup::iHighlightColor},
    {"System", "iEpsMode", &LocalSettingsSetup::iEpsMode},
    {"System", "iCursorShape", &LocalSettingsSetup::iCursorShape},
};

}  // namespace

int CCadSystem::LoadConfigData() { return Load(Place(kConfigData), systemSettings); }

int CCadSystem::SaveConfigData() { return SaveChanges(Place(kConfigData), systemSettings); }

int CCadSystem::LoadLocalSettings() {
  const int result = Load(Place(kLocalSettings), localSettings);
  const UserIni ini(kLocalIni, kBaseData);
  // Such a value replaces the one from the XML file, and a missing key gives the built-in default
  // rather than the XML's value.
  for (const auto& [section, key, member] : kIniValues) {
    setup.*member = ini.GetInt(section, key, LocalSettingsSetup().*member);
  }
  Known<LocalSettingsXml>() = localSettings;
  return result;
}

int CCadSystem::SaveLocalSettings() {
  // Copied first, because SaveChanges puts the current settings into Known when it succeeds, and
  // `keep` would then find no difference.
  const LocalSettingsSetup known = Known<LocalSettingsXml>().Setup;
  const int result = SaveChanges(Place(kLocalSettings), localSettings);
  UserIni ini(kLocalIni, kBaseData);
  const auto keep = [&](const char* key, int LocalSettingsSetup::*member) {
    if (setup.*member != known.*member) ini.Set("System", key, std::to_string(setup.*member));
  };
  if (setup.iDrawColorMode == 1) keep("iDrawColor", &LocalSettingsSetup::iDrawColor);
  keep("iCursorShape", &LocalSettingsSetup::iCursorShape);
  // A negative mode is stored as 0 and changes in memory only when the ini file took it.
  if (setup.iEpsMode < 0 && ini.Set("System", "iEpsMode", "0")) setup.iEpsMode = 0;
  return result;
}

int CCadSystem::SaveLocalSettingsIni() {
  NxSetHighlightColor(setup.iHighlightColor);
  return UserIni(kLocalIni, kBaseData).Set("System", "iHighlightColor", std::to_string(setup.iHighlightColor)) ? 0 : -1;
}

void SaveMasterConfigData() {
  const std::filesystem::path path = Place(kConfigData).own;
  std::tm time{};
  struct stat status;
  if (stat(path.c_str(), &status) == 0) localtime_r(&status.st_mtime, &time);
  // No date has day 0, so it marks a time that could not be read. tm counts years from 1900 and
  // months from 0: 124 and 2 mean March 2024.
  const bool isKnown = time.tm_mday != 0;
  const std::string question =
      platform::Format("%s を更新します。\n前回更新日時 %d/%d/%d %d:%d:%d"_sj, platform::NameOf(path).c_str(),
                       isKnown ? time.tm_year + 1900 : 0, isKnown ? time.tm_mon + 1 : 0, time.tm_mday, time.tm_hour,
                       time.tm_min, time.tm_sec);
  if (platform::Ask(0, question, "確認"_sj, platform::Icon::Question, platform::Buttons::OkCancel) ==
      platform::Answer::Ok) {
    GetCadSystem().SaveConfigData();
  }
}
