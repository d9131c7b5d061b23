#pragma once

#include <string>

#include "lib/drawdb/drawdb.h"

// Has a plug-in that reads or writes drawings run a command on one: 0 when it succeeds, and what it says otherwise;
// -1 where there is no such plug-in. Notes tell what a saved file lacks, a line each.
int RunIn(const char* plugin, const std::string& command, PX_DB* drawing = nullptr, std::string* notes = nullptr);
