/*
 * Ties command numbers to the functions that carry them out, and passes changes on to the open
 * windows. A table row holds a number and its action, with conditions such as an open drawing
 * where they apply. Actions that set up the program go through Keep, which saves the settings
 * afterwards; those on drawings and pages go through RunNamed with a title and a name.
 */
#include "main/dialogs/dialogs.h"
#include "main/dialogs/layers.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/grid.h"
#include "main/window/window.h"

namespace {

bool HasDrawing() { return GetCurrentCadDb() != nullptr; }

// What the user has set up outlives a crash, and holds for the next program that he starts beside this one.
template <void (*setUp)()>
void Keep() {
  // Must come first, as the save takes what it leaves behind; it saves after a cancel too.
  setUp();
  GetCadSystem().SaveLocalSettings();
}

constexpr OwnCommand kDialogCommands[] = {
    {1229, Keep<SetUpProgram>},
    {1231, EditCommandMenu},
    {1320, TurnRaster, HasDrawing},
    {1351, Keep<SetUpGrid>, HasDrawing, IsGridShown},
    {1354, Keep<SetUpCursor>},
    {1353, Keep<SetUpMargins>},
    {3310, SetUpLayers, HasDrawing},
    {3311, SetUpLayers, HasDrawing},
    {3313, SetUpLines, HasDrawing},
    {3315, AddLayer, HasDrawing},
    {3316, ShowCurrentLayers, HasDrawing},
    {3409, ToggleOffsets, HasDrawing, AddsOffsets},
    {3989, EnterPoint, IsCmdBusy},
    {8003, Keep<SetUpCoordinates>, HasDrawing},
    {57664, ShowVersion},
    {4000, [] { RunNamed(4000, GetMessageText(4007), "NEW DB OPEN", NewDrawing); }},
    {4021, [] { RunNamed(4021, GetMessageText(4008), "DB SET", ChangeDrawingInfo); }, HasDrawing},
    {4037, [] { RunNamed(4037, "ページ登録"_sj, "PAGE APPEND", ManagePages); }, HasDrawing},
    {4038, [] { RunNamed(4038, "ページ情報設定"_sj, "SET PAGEINFO", EditPages); }, HasDrawing},
    {4050, [] { RunNamed(4050, GetMessageText(4018), "STARTUP NEW DB OPEN", [] { ShowStartWindow(); }); }},
};

}  // namespace

CommandTable DialogCommands() { return kDialogCommands; }

// The titles are done window by window, the layers once after them.
void ShowInfoChanged() {
  for (CCadwinView* view = GetCurrentCadWnd(); view != nullptr; view = GetNextCadWnd(view)) RefreshCadWndTitle(view);
  ShowLayersChanged();
}

void RepaintWindows() {
  for (CCadwinView* view = GetCurrentCadWnd(); view != nullptr; view = GetNextCadWnd(view)) RepaintDrawing(view);
}
