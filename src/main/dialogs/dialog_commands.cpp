#include "main/dialogs/dialogs.h"
#include "main/view/grid.h"
#include "main/window/window.h"

namespace {

bool HasDrawing() { return GetCurrentCadDb() != nullptr; }

constexpr OwnCommand kDialogCommands[] = {
    {1351, SetUpGrid, HasDrawing, IsGridShown},
    {3310, SetUpLayers, HasDrawing},
    {3311, SetUpLayers, HasDrawing},
    {3313, SetUpLines, HasDrawing},
    {3315, AddLayer, HasDrawing},
};

}  // namespace

CommandTable DialogCommands() { return kDialogCommands; }

void RepaintWindows() {
  for (CCadwinView* view = GetCurrentCadWnd(); view != nullptr; view = GetNextCadWnd(view)) RepaintDrawing(view);
}
