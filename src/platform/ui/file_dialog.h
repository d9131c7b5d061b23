// Asks for files. All texts are code page 932.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/export.h"

namespace platform {

enum class FileWish { Open, OpenMany, Save, Folder };

// Nothing when the user cancels. `filter` is "図面 (*.kcf *.okcf)"; a name without an extension gets its first one. The
// dialog begins in `folder`, later where the user went last. Before a file is replaced the user is asked.
EXPORTED std::vector<std::string> AskForFiles(std::string_view title, std::string_view filter, FileWish wish,
                                              std::string_view suggested = {}, std::string_view folder = {});

}  // namespace platform
