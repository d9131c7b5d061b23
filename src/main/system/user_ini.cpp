#include "main/system/user_ini.h"

#include "main/system/system.h"

UserIni::UserIni(std::string_view name, int dataKind)
    : name_(name), folder_(FolderOf(dataKind)), installed_(folder_.Installed(name)) {
  if (!Exists()) ReportMissingSettings(folder_.Installed(name));
}

int UserIni::GetInt(std::string_view section, std::string_view key, int defaultValue) const {
  return InUse().GetInt(section, key, installed_.GetInt(section, key, defaultValue));
}

double UserIni::GetReal(std::string_view section, std::string_view key, double defaultValue) const {
  return InUse().GetReal(section, key, installed_.GetReal(section, key, defaultValue));
}

bool UserIni::Write(std::string_view section, const platform::IniFile::Section& values) {
  return platform::IniFile(folder_.OwnCopy(name_)).Write(section, values);
}
