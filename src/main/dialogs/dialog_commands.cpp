#include "main/dialogs/dialogs.h"
#include "main/view/grid.h"
#include "main/window/window.h"

namespace {

bool HasDrawing() { return GetCurrentCadDb() != nullptr; }

constexpr OwnCommand kDialogCommands[] = {
    {1351, SetUpGrid, HasDrawing, IsGridShown},
};

}  // namespace

CommandTable DialogCommands() { return kDialogCommands; }
