// Text files that may come from other programs.
#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "platform/export.h"

namespace platform {

// In code page 932, also what was written as UTF-8. Nothing: it cannot be read.
EXPORTED std::optional<std::string> ReadTextFile(const std::filesystem::path& path);

}  // namespace platform
