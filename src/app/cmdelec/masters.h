// Where electrical work keeps its symbols and lists, and what its commands remember.
#pragma once

#include "lib/shared/settings_file.h"

inline platform::DataFolder ElectricalMasters() { return ConfiguredFolder("VTE.MST"); }
inline SettingsFile ElectricalSettings() { return SettingsFile::Configured("VTE.INI"); }

inline constexpr const char* kSymbolGroups = "symbl.ini";
