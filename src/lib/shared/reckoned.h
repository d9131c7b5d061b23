// Numbers in the windows of commands that open the calculator when they are clicked.
#pragma once

#include "lib/widgets/widgets.h"

// `kind` as parts of panels have it. Where the user has switched the calculator off, he types.
rows::Row Reckoned(rows::Row number, int kind, const char* title);
