// Finds and runs the commands that the main program carries out itself.
#include <unordered_map>

#include "main/dialogs/dialogs.h"
#include "main/files/files.h"
#include "main/panels/panels.h"
#include "main/server/internal.h"
#include "main/system/system.h"

namespace {

constexpr int kFirstMenuRow = 1260;  // of the right mouse button's menu
constexpr int kLastMenuRow = 1299;

void Post(std::uint32_t message) { platform::Post(GetMainFrameWnd(), {message}); }
void EndCommand() { platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD}); }

constexpr OwnCommand kInputCommands[] = {
    {1208, [] { Post(KOMSG_REDO); }, CanRedo},
    {1209, [] { Post(KOMSG_UNDO); }, CanUndo},
    {1211, [] { PostEvent(PEV_ESC); }},
    {1219, [] { PressOkButton(); }},
    {1305, EndCommand},
    {3018, [] { Post(KOMSG_REDO); }},
    {3019, [] { Post(KOMSG_UNDO); }},
    {3021, [] { PostEvent(PEV_ESC); }},
    {3022, EndCommand},
};

std::unordered_map<int, const OwnCommand*> CollectCommands() {
  std::unordered_map<int, const OwnCommand*> commands;
  for (const CommandTable table : {CommandTable(kInputCommands), ServiceCommands(), ViewCommands(), FrameCommands(),
                                   FileCommands(), DialogCommands()}) {
    for (const OwnCommand& command : table) commands.emplace(command.id, &command);
  }
  return commands;
}

}  // namespace

const OwnCommand* FindOwnCommand(int id) {
  static const std::unordered_map<int, const OwnCommand*> commands = CollectCommands();
  const auto found = commands.find(id);
  return found == commands.end() ? nullptr : found->second;
}

int RunOwnCommand(int id) {
  if (id >= kFirstMenuRow && id <= kLastMenuRow) {
    RightMenuItemSelected(id - kFirstMenuRow);
    return 1;
  }
  const OwnCommand* const command = FindOwnCommand(id);
  if (command == nullptr) return 0;
  command->run();
  return 1;
}

void RunNamed(int name, const char* logText, void (*run)()) {
  WriteSystemLog(2, "[System CMD  ] : %s", logText);
  if (name != 0) ShowGuideText(GetMessageText(name));
  run();
  ShowGuideText("");
}
