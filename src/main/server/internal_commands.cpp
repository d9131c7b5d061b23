// The commands that act at once, also while a plug-in's command waits: undo, escape, views.
#include "main/dialogs/dialogs.h"
#include "main/panels/panels.h"
#include "main/server/internal.h"

namespace {

constexpr int kFirstMenuRow = 1260;  // of the right mouse button's menu
constexpr int kLastMenuRow = 1299;

void Post(std::uint32_t message) { platform::Post(GetMainFrameWnd(), {message}); }

struct InternalCmd {
  int id;
  void (*run)();
};

constexpr InternalCmd kInternalCmds[] = {
    {1208, [] { Post(KOMSG_REDO); }},
    {1209, [] { Post(KOMSG_UNDO); }},
    {1211, [] { PostEvent(PEV_ESC); }},
    {1219, [] { PressOkButton(); }},
    {1305, [] { platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD}); }},
    {1351, SetUpGrid},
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
