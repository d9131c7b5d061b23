// Plug-ins and the folders of the program.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/export.h"

namespace platform {

EXPORTED std::filesystem::path ProgramFolder();  // where the running program lies
EXPORTED std::filesystem::path UserFolder();     // the user's own data of this program; made when missing

// Loads a plug-in of the program's folder by its registered name, "cmdbase.dll"; null when there is none. The name may
// hold folders below the program's, but nothing outside is ever loaded.
EXPORTED void* LoadModule(std::string_view name);
EXPORTED bool HasModule(std::string_view name);
EXPORTED void FreeModule(void* module);
EXPORTED void* FindFunction(void* module, const char* name);

}  // namespace platform
