// The windows of the main program, a file for each.
#pragma once

#include "main/server/handlers.h"

CommandTable DialogCommands();  // that open them

void SetUpGrid();
