#include "platform/data_folder.h"

#include "platform/files.h"
#include "platform/ini.h"
#include "platform/modules.h"
#include "platform/text.h"

namespace fs = std::filesystem;

namespace platform {

namespace {

bool Exists(const fs::path& path) {
  std::error_code error;
  return fs::exists(path, error);
}

}  // namespace

DataFolder DataFolder::Below(std::string_view name) const { return DataFolder(name_ + '/' += name); }

fs::path DataFolder::Installed(std::string_view file) const { return PathBelow(ProgramFolder(), name_ + '/' += file); }

fs::path DataFolder::Users(std::string_view file) const { return PathBelow(UserFolder(), name_ + '/' += file); }

fs::path DataFolder::Find(std::string_view file) const {
  const fs::path own = Users(file);
  return Exists(own) ? own : Installed(file);
}

fs::path DataFolder::Own(std::string_view file) const {
  const fs::path own = Users(file);
  std::error_code ignored;  // who writes there notices
  fs::create_directories(own.parent_path(), ignored);
  return own;
}

fs::path DataFolder::OwnCopy(std::string_view file) const {
  const fs::path own = Own(file);
  if (Exists(own)) return own;
  if (const std::optional<std::string> installed = ReadFile(Installed(file))) {
    FileWriter writer(own);
    if (writer.Write(installed->data(), installed->size())) writer.Commit();
  }
  return own;
}

std::vector<std::string> DataFolder::Files(std::string_view extension) const {
  std::vector<std::string> names;
  const auto take = [&](const fs::path& folder, auto isWanted) {
    std::error_code error;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder, error)) {
      const fs::path name = entry.path().filename();
      if (EqualIgnoringCase(name.extension().string(), extension) && isWanted(NameOf(name)))
        names.push_back(NameOf(name));
    }
  };
  take(Installed(""), [](const std::string&) { return true; });
  take(Users(""), [&](const std::string& name) { return !Exists(Installed(name)); });
  std::ranges::sort(names);
  return names;
}

std::string DataFolder::Get(std::string_view file, std::string_view section, std::string_view key,
                            std::string_view defaultText) const {
  return IniFile(Users(file)).Get(section, key, IniFile(Installed(file)).Get(section, key, defaultText));
}

std::vector<std::string> DataFolder::Keys(std::string_view file, std::string_view section) const {
  std::vector<std::string> keys = IniFile(Installed(file)).Keys(section);
  for (std::string& key : IniFile(Users(file)).Keys(section)) {
    const auto isKey = [&](const std::string& other) { return EqualIgnoringCase(other, key); };
    if (std::ranges::none_of(keys, isKey)) keys.push_back(std::move(key));
  }
  return keys;
}

bool DataFolder::Set(std::string_view file, std::string_view section, std::string_view key,
                     std::string_view text) const {
  return IniFile(OwnCopy(file)).Set(section, key, text);
}

}  // namespace platform
