#include "main/dialogs/dialogs.h"
#include "main/server/server.h"
#include "main/window/window.h"

namespace {

bool HasDrawing() { return GetCurrentCadDb() != nullptr; }

constexpr OwnCommand kDialogCommands[] = {
    {1229, SetUpProgram},
    {1351, SetUpGrid, HasDrawing},
    {1354, SetUpCursor},
    {1353, SetUpMargins},
    {3310, SetUpLayers, HasDrawing},
    {3311, SetUpLayers, HasDrawing},
    {3313, SetUpLines, HasDrawing},
    {3315, AddLayer, HasDrawing},
    {3316, ShowCurrentLayers, HasDrawing},
    {3409, ToggleOffsets, HasDrawing, AddsOffsets},
    {3989, EnterPoint, IsCmdBusy},
    {8003, SetUpCoordinates, HasDrawing},
};

}  // namespace

CommandTable DialogCommands() { return kDialogCommands; }

void RepaintWindows() {
  for (CCadwinView* view = GetCurrentCadWnd(); view != nullptr; view = GetNextCadWnd(view)) RepaintDrawing(view);
}
