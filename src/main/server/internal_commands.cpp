// The commands that act at once, also while a plug-in's command waits: undo, escape, views.
#include "main/panels/panels.h"
#include "main/server/internal.h"

bool PressOkButton();

namespace {

constexpr int kFirstMenuRow = 1260;  // of the right mouse button's menu
constexpr int kLastMenuRow = 1299;

void Post(std::uint32_t message) { platform::Post(GetMainFrameWnd(), {message}); }

void RepaintView() {
  if (CCadwinView* const view = GetCurrentCadWnd()) RepaintDrawing(view);
  PostEvent(PEV_RUBBER);
}

void ShowPreviousView() {
  CCadwinView* const view = GetCurrentCadWnd();
  PDBINFO* const info = CadWndInfo(view);
  if (info == nullptr) return;
  std::swap(info->View(), info->previousViews[static_cast<std::size_t>(info->spaceMode)]);
  RepaintView();
}

struct InternalCmd {
  int id;
  void (*run)();
};

constexpr InternalCmd kInternalCmds[] = {
    {1204, [] { Post(KOMSG_DSP_REFRESH_VIEW); }},
    {1208, [] { Post(KOMSG_REDO); }},
    {1209, [] { Post(KOMSG_UNDO); }},
    {1211, [] { PostEvent(PEV_ESC); }},
    {1219, [] { PressOkButton(); }},
    {1305, [] { platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD}); }},
    {1306, [] { PostEvent(PEV_PARASAVE); }},
    {1314, RepaintView},
    {1333, ShowPreviousView},
};

}  // namespace

int ExecInternalCommand(int id, std::intptr_t) {
  if (id >= kFirstMenuRow && id <= kLastMenuRow) {
    RightMenuItemSelected(id - kFirstMenuRow);
    return 1;
  }
  for (const InternalCmd& command : kInternalCmds) {
    if (command.id != id) continue;
    command.run();
    return 1;
  }
  return 0;
}
