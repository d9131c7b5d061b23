// Finds and runs the commands that the main program carries out itself.
#include <unordered_map>

#include "main/dialogs/dialogs.h"
#include "main/files/files.h"
#include "main/panels/panels.h"
#include "main/server/internal.h"
#include "main/system/system.h"
#include "platform/ui/message_box.h"

namespace {

constexpr int kFirstMenuRow = 1260;  // of the right mouse button's menu
constexpr int kLastMenuRow = 1299;

// Post leaves the message in the main window's queue, while EndCommand below sends its message.
void Post(std::uint32_t message) { platform::Post(GetMainFrameWnd(), {message}); }
void EndCommand() { platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD}); }

// Without a running plugin command there is no id to keep parameters for, so nothing happens.
void ToggleStoredParameters() {
  if (IsPluginCmdRunning()) KeepCmdPara(RunningCmdId(), !KeepsCmdPara(RunningCmdId()));
}

void SayThereIsNone(const char* text, const char* caption) { platform::Ask(GetMainFrameWnd(), text, caption); }
void SayThereIsNoMemo() { SayThereIsNone("この図面にはメモデータが存在しません"_sj, "メモ"_sj); }

// The mode is a template parameter, not an argument, so that the lambdas capture nothing and the
// entry can stand in a constexpr table.
template <int mode>
constexpr OwnCommand SnapCommand(int id) {
  return {id, [] { ToggleSnapMode(mode); }, nullptr, [] { return (SnapModes() & mode) != 0; }};
}

// The third value tells whether the command is possible now, and null means that it is. 1208 asks
// CanRedo first, while 3018 posts the same message without asking.
constexpr OwnCommand kInputCommands[] = {
    {1208, [] { Post(KOMSG_REDO); }, CanRedo},
    {1209, [] { Post(KOMSG_UNDO); }, CanUndo},
    {1211, [] { PostEvent(PEV_ESC); }},
    {1215, [] { SetSnapModes(KO_SNAP_ANY_POINT); }},
    {1216, [] { SetSnapModes(KO_SNAP_END_OR_CROSSING); }},
    {1217, [] { SetSnapModes(KO_SNAP_ALL); }},
    {1219, [] { PressOkButton(); }},
    {1305, EndCommand},
    {1306, [] { PostEvent(PEV_PARASAVE); }},
    {1307, ToggleStoredParameters, IsPluginCmdRunning, [] { return KeepsCmdPara(RunningCmdId()); }},
    {1311, [] { SayThereIsNone("この図面にメモ情報は含まれていません"_sj, "確認"_sj); }},
    {1313, SayThereIsNoMemo},
    {1318, SayThereIsNoMemo},
    {1335, ToggleInputScale, [] { return GetCurrentCadDb() != nullptr; }, IsInputScaleActive},
    {3018, [] { Post(KOMSG_REDO); }},
    {3019, [] { Post(KOMSG_UNDO); }},
    {3021, [] { PostEvent(PEV_ESC); }},
    {3022, EndCommand},
    {3042, [] { PostCommand(1205); }},
    {3048, [] { PressOkButton(); }},
    // For keys and menus, the buttons of the tool panel.
    {3314, [] { PostCommand(1230); }},
    SnapCommand<KO_SNAP_MIDDLE>(3404),
    SnapCommand<KO_SNAP_ANY_POINT>(3405),
    {3408, [] { PostCommand(1304); }},
    SnapCommand<KO_SNAP_END>(3410),
    SnapCommand<KO_SNAP_CROSSING>(3411),
    SnapCommand<KO_SNAP_ON_LINE>(3412),
    SnapCommand<KO_SNAP_CENTRE>(3418),
    {3516, [] { PostCommand(1351); }},
    {3999, [] { PostCommand(1332); }},
};

// The map holds addresses of table entries, so the tables must outlive it. emplace keeps the first
// entry for an id: on a duplicate, the earlier table in the list wins.
std::unordered_map<int, const OwnCommand*> CollectCommands() {
  std::unordered_map<int, const OwnCommand*> commands;
  for (const CommandTable table : {CommandTable(kInputCommands), ServiceCommands(), AttributeCommands(), ViewCommands(),
                                   FrameCommands(), FileCommands(), DialogCommands()}) {
    for (const OwnCommand& command : table) commands.emplace(command.id, &command);
  }
  return commands;
}

}  // namespace

const OwnCommand* FindOwnCommand(int id) {
  // The map is built once, at the first call, and only read afterwards.
  static const std::unordered_map<int, const OwnCommand*> commands = CollectCommands();
  const auto found = commands.find(id);
  return found == commands.end() ? nullptr : found->second;
}

// The result tells whether the id is known, not whether the command ran: an impossible command
// beeps and still gives 1.
int RunOwnCommand(int id) {
  // Menu rows are numbered from 0, so 1260 selects row 0 and 1299 row 39. They are handled before
  // the tables are searched.
  if (id >= kFirstMenuRow && id <= kLastMenuRow) {
    RightMenuItemSelected(id - kFirstMenuRow);
    return 1;
  }
  const OwnCommand* const command = FindOwnCommand(id);
  if (command == nullptr) return 0;
  const bool isPossible = command->enabled == nullptr || command->enabled();
  isPossible ? command->run() : Beep();
  return 1;
}

// An empty name shows no guide text, and id 0 keeps the command off the stack. The guide text is
// cleared after the run in either case.
void RunNamed(int id, std::string_view name, const char* logText, void (*run)()) {
  WriteSystemLog(2, "[System CMD  ] : %s", logText);
  if (!name.empty()) ShowGuideText(name);
  if (id != 0) PushStackCmd(name, id);
  run();
  ShowGuideText("");
}
