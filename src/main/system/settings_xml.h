// Settings as the text of their XML files, and by their names. `File` is what one file holds: ConfigDataXml or
// LocalSettingsXml.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "main/system/settings.h"

template <class File>
struct SettingsXml {
  static std::string Write(const File& settings);

  // Takes every member that the text holds; the others keep their values. Returns why the text is no settings file, or
  // nothing. Then `settings` holds what stood before the fault.
  static std::string Read(std::string_view text, File& settings);

  // Brings the users' settings up to what changed between two installed files.
  static void Merge(File& users, const File& before, const File& installed);

  // A path names a member in each element, as "SYSTEM/Menu/AppPanelType".
  static std::optional<std::string> Get(const File& settings, std::string_view path);
  static bool Set(File& settings, std::string_view path, std::string_view text);
};

extern template struct SettingsXml<ConfigDataXml>;
extern template struct SettingsXml<LocalSettingsXml>;
