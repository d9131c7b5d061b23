// Where a command id goes, and the ids that the main window carries out itself.
#include <QDesktopServices>
#include <QDockWidget>
#include <QMenu>
#include <QUrl>

#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/window/cad_frame.h"
#include "main/window/main_frame.h"
#include "main/window/window_table.h"
#include "platform/ui/message_box.h"

namespace {

std::filesystem::path HelpFile() { return GetExeDir() / platform::PathOf(GetCadSystem().config.File.HELPFILE); }

bool HasHelp() {
  std::error_code error;
  return std::filesystem::is_regular_file(HelpFile(), error);
}

void OpenHelp() {
  if (HasHelp()) QDesktopServices::openUrl(QUrl::fromLocalFile(platform::ToQt(platform::NameOf(HelpFile()))));
}

// With tiles when that shows them.
void OpenSecondTiles() {
  const CCadwinView* const first = GetCurrentCadWnd();
  const bool showsTiles = first != nullptr && first->ShowsTiles();
  OpenSecondWindow();
  if (showsTiles && GetCurrentCadWnd() != first) GetCurrentCadWnd()->ToggleTiles();
}

// ---- panels that the user shows and hides ----

QWidget* CmdDock() { return TheMainFrame()->cmdDock; }
QWidget* SecondCmdDock() { return TheMainFrame()->secondCmdDock; }
QWidget* AppDock() { return TheMainFrame()->appDock; }
QWidget* ToolDock() { return TheMainFrame()->toolDock; }
QWidget* StatusBar() { return &TheMainFrame()->statusBar; }

template <QWidget* (*panel)()>
void Toggle() {
  panel()->setVisible(!panel()->isVisible());
}

template <QWidget* (*panel)()>
bool IsShown() {
  return panel()->isVisible();
}

constexpr OwnCommand kFrameCommands[] = {
    {1200, [] { TheMainFrame()->documents.cascadeSubWindows(); }},
    {1201, [] { TheMainFrame()->documents.tileSubWindows(); }},
    {1203, OpenSecondWindow},
    {1212, OpenHelp, HasHelp},
    {1213, OpenSecondTiles},
    {3800, SaveMasterConfigData},
    {4005, [] { RunNamed(0, "CLOSE DB WINDOW", [] { CloseCadWnd(GetCurrentCadWnd()); }); }},
    {4006, [] { RunNamed(4012, "QUIT TOVIK", [] { RequestClose(); }); }},
    {40000, Toggle<CmdDock>, nullptr, IsShown<CmdDock>},
    {40001, Toggle<ToolDock>, nullptr, IsShown<ToolDock>},
    {40002, Toggle<AppDock>, nullptr, IsShown<AppDock>},
    {40003, Toggle<SecondCmdDock>, nullptr, IsShown<SecondCmdDock>},
    {59393, Toggle<StatusBar>, nullptr, IsShown<StatusBar>},
};

// Command panels show which command runs.
std::intptr_t PassOnBracket(std::intptr_t wParam, std::intptr_t lParam) {
  for (const QWidget* panel : {TheMainFrame()->cmdPanel, TheMainFrame()->secondCmdPanel}) {
    platform::Send(PanelId(panel), {KOMSG_FRAME_SYSCMD_BRACKET, wParam, lParam});
  }
  RefreshToolPanel();
  return 0;
}

std::intptr_t GetPanel(std::intptr_t wParam, std::intptr_t) {
  const CMainFrame& frame = *TheMainFrame();
  const QWidget* const panels[] = {frame.cmdPanel, frame.toolDock->widget(), frame.appPanel};
  return wParam >= 0 && wParam < std::ssize(panels) ? PanelId(panels[wParam]) : 0;
}

std::intptr_t GetKeys(std::intptr_t, std::intptr_t) { return reinterpret_cast<std::intptr_t>(&TheMainFrame()->Keys()); }

// Windows get their keys without this; who names one gets the one before, to name that again in the end.
std::intptr_t SwapWindowWithKeys(std::intptr_t wParam, std::intptr_t lParam) {
  constexpr int kSwap = 100;
  static std::intptr_t window = 0;
  return wParam == kSwap ? std::exchange(window, lParam) : 0;
}

std::intptr_t StartUp(std::intptr_t, std::intptr_t) {
  TheMainFrame()->StartUp();
  return 0;
}

constexpr Handler kFrameHandlers[] = {
    {KOMSG_FRAME_STARTUP, StartUp},  {KOMSG_FRAME_SYSCMD_BRACKET, PassOnBracket}, {KOMSG_GET_PANEL_WND, GetPanel},
    {KOMSG_GET_FRAME_DATA, GetKeys}, {KOMSG_SWAP_FRAME_PTR, SwapWindowWithKeys},
};

}  // namespace

HandlerTable FrameHandlers() { return kFrameHandlers; }

CommandTable FrameCommands() { return kFrameCommands; }

std::intptr_t CMainFrame::OnMessage(const platform::Message& message) {
  if (message.id == WM_COMMAND) return OnCommand(static_cast<int>(message.wParam & 0xFFFF), message.lParam);
  return AnswerSystemMessage(message);
}

std::intptr_t CMainFrame::OnCommand(int id, std::intptr_t lParam) {
  constexpr int kFirstOfPlugins = 5000;  // which need a drawing
  if (GetCurrentCadWnd() == nullptr && id >= kFirstOfPlugins && FindOwnCommand(id) == nullptr) return 0;
  if (id >= 4000 && id < 40000) return platform::Send(Id(), {KOMSG_RUN_SYSCMD, id, lParam});
  PassOnBracket(id, 1);
  const int taken = RunOwnCommand(id);
  if (TheMainFrame() == nullptr) return taken;
  PassOnBracket(id, 0);
  CCadwinView* const view = GetCurrentCadWnd();
  return taken == 0 && view != nullptr ? platform::Send(view->Id(), {WM_COMMAND, id, lParam}) : taken;
}
