// The text files that define keys and menus: lines of code page 932, with comments behind ";" or "//" at their start.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

std::optional<std::vector<std::string>> ReadDefinitionLines(const std::filesystem::path& file);  // none: cannot be read
