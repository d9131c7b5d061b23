// The commands of the file menu.
#include "main/files/files.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/window/window.h"

namespace {

void SaveCurrent(int mode) {
  CloseInputScale();  // plug-ins that write other formats would see its coordinates
  if (CCadwinView* const view = GetCurrentCadWnd()) SaveDrawingFileAs(view, mode);
}

constexpr OwnCommand kFileCommands[] = {
    {4001, [] { RunNamed(4001, GetMessageText(4009), "OPEN FILE OF TOVIK", OpenDrawings); }},
    {4002, [] { RunNamed(4002, GetMessageText(4010), "SAVE FILE OF TOVIK", [] { SaveCurrent(0); }); }},
    {4013, [] { RunNamed(4013, "ﾌｧｲﾙ削除"_sj, "OPEN DEL OF TOVIK", DeleteDrawings); }},
    {4027, [] { RunNamed(0, "", "PLACE FILE OF TOVIK", PlaceDrawing); }},
    {4012, [] { RunNamed(4012, GetMessageText(4011), "SAVE FILE OF TOVIK", [] { SaveCurrent(1); }); }},
};

}  // namespace

bool SaveDuringCommand() {
  CCadwinView* const view = GetCurrentCadWnd();
  const bool needsPlugin = view == nullptr || CadWndInfo(view)->file->savedByCommand;
  if (needsPlugin || IsInputScaleActive()) return false;
  SaveDrawingFileAs(view, 1);
  return true;
}

CommandTable FileCommands() { return kFileCommands; }
