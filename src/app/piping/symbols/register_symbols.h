// What the user chooses in the drawing becomes a symbol of the group that he placed symbols from last.
#pragma once

#include <memory>

#include "lib/shared/plugin_frame.h"

// One, with a name that he types; placing goes on then with this symbol. Or one after the other, with the names that
// texts in the drawing have.
std::unique_ptr<CCmdBase> MakeSymbolRegistration(bool isSeries);
