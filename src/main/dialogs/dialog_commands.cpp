#include "main/dialogs/dialogs.h"
#include "main/window/window.h"

namespace {

bool HasDrawing() { return GetCurrentCadDb() != nullptr; }

constexpr OwnCommand kDialogCommands[] = {
    {1351, SetUpGrid, HasDrawing},
};

}  // namespace

CommandTable DialogCommands() { return kDialogCommands; }
