// Settings files, read through the main program or, where there is none, by ourselves.
#include "lib/cadapi/transport.h"
#include "platform/files.h"
#include "platform/ini.h"
#include "platform/modules.h"

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kUserMacro = "%USER_LOCAL_APPDATA%";
constexpr std::string_view kProgramMacro = "%EXE_DIR%";

std::string productName;  // names the user's folder of a program that runs without the main window

bool Remove(std::string& text, std::string_view part) {
  const std::size_t at = text.find(part);
  if (at == std::string::npos) return false;
  text.erase(at, part.size());
  text.erase(0, text.find_first_not_of("/\\"));
  return true;
}

// The user's copy of a settings file of the program, made anew when the program's is younger.
fs::path UserCopy(const fs::path& programs, const fs::path& users) {
  std::error_code error;
  fs::create_directories(users.parent_path(), error);
  if (!fs::exists(programs, error)) return users;
  const bool exists = fs::exists(users, error);
  if (exists && fs::last_write_time(programs, error) <= fs::last_write_time(users, error)) return users;
  if (exists)
    fs::copy_file(users, fs::path(users).replace_extension(".bak"), fs::copy_options::overwrite_existing, error);
  fs::copy_file(programs, users, fs::copy_options::overwrite_existing, error);
  return users;
}

// Where a settings file lies when there is no main program to ask.
fs::path SettingsFile(std::string name) {
  const bool users = Remove(name, kUserMacro);
  const bool programs = Remove(name, kProgramMacro);
  if (!users && !programs) return platform::PathOf(name);
  const fs::path programFile = platform::PathOf(platform::NameOf(platform::ProgramFolder()) + '/' + name);
  if (!users || productName.empty()) return programFile;
  return UserCopy(programFile,
                  platform::PathOf(platform::NameOf(platform::UserFolder()) + '/' + productName + '/' + name));
}

}  // namespace

int cadapi_GetPrivateProfileString(const char* section, const char* key, const char* defaultText, char* output,
                                   int size, const char* file) {
  const auto room = static_cast<std::size_t>(std::max(size, 0));
  if (room == 0) return 0;
  if (MainWindow() == 0) {
    platform::CopyText(output, room, platform::IniFile(SettingsFile(file)).Get(section, key, defaultText));
    return static_cast<int>(std::strlen(output));
  }
  KO_PROFILE_BLOCK block{section, key, defaultText, output, size, file};
  if (Send(KOMSG_GET_PROFILE_STRING, 0, &block) != 0) return static_cast<int>(std::strlen(output));
  platform::CopyText(output, room, defaultText);
  return 0;
}

int cadapi_WritePrivateProfileString(const char* section, const char* key, const char* value, const char* file) {
  if (MainWindow() == 0) return platform::IniFile(SettingsFile(file)).Set(section, key, value);
  KO_PROFILE_BLOCK block{.section = section, .key = key, .text = value, .file = file};
  return Send(KOMSG_WRITE_PROFILE_STRING, 0, &block);
}

const char* cadapi_SetAppProductName(const char* name) {
  productName = name == nullptr ? "" : name;
  return productName.c_str();
}
