// Where a command id goes, and the ids that the main window carries out itself.
#include <QDockWidget>
#include <QMenu>

#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/view/view_commands.h"
#include "main/window/cad_frame.h"
#include "main/window/main_frame.h"
#include "main/window/window_table.h"
#include "platform/ui/message_box.h"

namespace {

// ---- the ids of the main window ----

constexpr int kCmdPanelCommand = 40000;
constexpr int kAppPanelCommand = 40002;
constexpr int kStatusBarCommand = 59393;
constexpr int kAboutCommand = 57664;
constexpr int kFirstDrawingCommand = 5000;  // and above: needs a drawing

bool WorksWithoutDrawing(int id) {
  return id < kFirstDrawingCommand || id == kCmdPanelCommand || id == kAppPanelCommand || id == kStatusBarCommand ||
         id == kAboutCommand;
}

void ShowAbout() {
  platform::Ask(GetMainFrameWnd(), GetCadSystem().config.TT, "バージョン情報"_sj, platform::Icon::Information);
}

struct OwnCommand {
  int id;
  void (*run)();
};

constexpr OwnCommand kOwnCommands[] = {
    {1200, [] { TheMainFrame()->documents.cascadeSubWindows(); }},
    {1201, [] { TheMainFrame()->documents.tileSubWindows(); }},
    {1203, OpenSecondWindow},
    {3800, SaveMasterConfigData},
    {4000, [] { OpenNewCadWnd(); }},
    {4005, [] { CloseCadWnd(GetCurrentCadWnd()); }},
    {4006, [] { RequestClose(); }},
    {kAboutCommand, ShowAbout},
};

// Command panels show which command runs.
std::intptr_t PassOnBracket(std::intptr_t wParam, std::intptr_t lParam) {
  platform::Send(CmdPanelId(TheMainFrame()->cmdPanel), {KOMSG_FRAME_SYSCMD_BRACKET, wParam, lParam});
  return 0;
}

std::intptr_t StartUp(std::intptr_t, std::intptr_t) {
  TheMainFrame()->StartUp();
  return 0;
}

constexpr Handler kFrameHandlers[] = {
    {KOMSG_FRAME_STARTUP, StartUp},
    {KOMSG_FRAME_SYSCMD_BRACKET, PassOnBracket},
};

int RunBracketed(int (*run)(int, std::intptr_t), int id, std::intptr_t lParam) {
  PassOnBracket(id, 1);
  const int result = run(id, lParam);
  if (TheMainFrame() != nullptr) PassOnBracket(id, 0);
  return result;
}

}  // namespace

HandlerTable FrameHandlers() { return kFrameHandlers; }

std::intptr_t CMainFrame::OnMessage(const platform::Message& message) {
  if (message.id == WM_COMMAND) return OnCommand(static_cast<int>(message.wParam & 0xFFFF), message.lParam);
  return AnswerSystemMessage(message);
}

std::intptr_t CMainFrame::OnCommand(int id, std::intptr_t lParam) {
  CCadwinView* const view = GetCurrentCadWnd();
  if (view == nullptr && !WorksWithoutDrawing(id)) return 0;
  if (id >= 4000 && id < 40000) {
    if (platform::Send(Id(), {KOMSG_RUN_SYSCMD, id, lParam}) == 1) return 1;
  } else if (id >= 1200 && id <= 1500) {
    if (RunBracketed(ExecInternalCommand, id, lParam) == 1) return 1;
    RunViewCommand(id, lParam);
  } else if (id >= 3000 && id < 4000) {
    RunBracketed(RunViewCommand, id, lParam);
  } else if (view != nullptr) {
    platform::Send(view->Id(), {WM_COMMAND, id, lParam});
  }
  return OnOwnCommand(id) ? 1 : 0;
}

bool CMainFrame::OnOwnCommand(int id) {
  if (QWidget* const panel = PanelOf(id); panel != nullptr) {
    panel->setVisible(!panel->isVisible());
    return true;
  }
  const auto own = std::ranges::find(kOwnCommands, id, &OwnCommand::id);
  if (own == std::end(kOwnCommands)) return false;
  own->run();
  return true;
}

QWidget* CMainFrame::PanelOf(int command) const {
  if (command == kCmdPanelCommand) return cmdDock_;
  if (command == kAppPanelCommand) return appDock_;
  if (command == kStatusBarCommand) return const_cast<CCadStatusBar*>(&statusBar);
  return nullptr;
}

bool IsPanelShown(int command) {
  const QWidget* const panel = TheMainFrame() == nullptr ? nullptr : TheMainFrame()->PanelOf(command);
  return panel != nullptr && panel->isVisible();
}
