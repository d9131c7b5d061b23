// Where a command id goes, and the ids that the main window carries out itself.
#include <QDesktopServices>
#include <QDockWidget>
#include <QLayout>
#include <QMenuBar>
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

// Beside the first one, in the room that this has.
void OpenWindowBeside() {
  constexpr int kLeast = 100;
  CCadwinView* const first = FindCadWndByFileName({}, GetCurrentCadWnd());
  if (first == nullptr || first->width() < kLeast || first->height() < kLeast || IsSelectionPending()) return;
  if (first->ShowsTiles()) first->ToggleTiles();
  OpenSecondWindow();
  if (GetCurrentCadWnd() == first) return;
  const QRect room = FrameOf(first)->geometry();
  const bool isWide = room.width() >= room.height();
  const QSize half(isWide ? room.width() / 2 : room.width(), isWide ? room.height() : room.height() / 2);
  const QPoint beside(isWide ? half.width() : 0, isWide ? 0 : half.height());
  for (const auto& [view, place] : {std::pair(first, QPoint()), std::pair(GetCurrentCadWnd(), beside)}) {
    FrameOf(view)->showNormal();
    FrameOf(view)->setGeometry({room.topLeft() + place, half});
  }
  ZoomActiveWndToSheet();
}

void Cascade() {
  QMdiArea& area = TheMainFrame()->documents;
  area.cascadeSubWindows();
  for (QMdiSubWindow* const window : area.subWindowList()) {
    if (!window->isMinimized()) window->resize(area.viewport()->size() * 3 / 4);
  }
}

// Side by side along the lower edge.
void ArrangeIcons() {
  QMdiArea& area = TheMainFrame()->documents;
  const QSize room = area.viewport()->size();
  QPoint corner(0, room.height());
  for (QMdiSubWindow* const window : area.subWindowList()) {
    if (!window->isMinimized()) continue;
    if (corner.x() + window->width() > room.width()) corner = {0, corner.y() - window->height()};
    window->move(corner.x(), corner.y() - window->height());
    corner.rx() += window->width();
  }
}

// ---- panels that the user shows and hides ----

QWidget* CmdDock() { return TheMainFrame()->cmdDock; }
QWidget* SecondCmdDock() { return TheMainFrame()->secondCmdDock; }
QWidget* AppDock() { return TheMainFrame()->appDock; }
QWidget* ToolDock() { return TheMainFrame()->toolDock; }
QWidget* MenuBar() { return TheMainFrame()->menuBar(); }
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
    {1200, Cascade},
    {1201, [] { TheMainFrame()->documents.tileSubWindows(); }},
    {1203, OpenSecondWindow},
    {1212, OpenHelp, HasHelp},
    {1213, OpenSecondTiles},
    {1302, [] { GetCadSystem().setup.MsgFg ^= 1; }},
    {1303, [] { TheMainFrame()->layout()->activate(); }},
    {3800, SaveMasterConfigData},
    {4005, [] { RunNamed(0, "", "CLOSE DB WINDOW", [] { CloseCadWnd(GetCurrentCadWnd()); }); }},
    {4006, [] { RunNamed(0, GetMessageText(4012), "QUIT TOVIK", [] { RequestClose(); }); }},
    {4025, OpenWindowBeside, [] { return GetCurrentCadWnd() != nullptr; }},
    {40000, Toggle<CmdDock>, nullptr, IsShown<CmdDock>},
    {40001, Toggle<ToolDock>, nullptr, IsShown<ToolDock>},
    {40002, Toggle<AppDock>, nullptr, IsShown<AppDock>},
    {40003, Toggle<SecondCmdDock>, nullptr, IsShown<SecondCmdDock>},
    {57649, ArrangeIcons},
    {59392, Toggle<MenuBar>, nullptr, IsShown<MenuBar>},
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
  const bool isPlugins = id >= 5000 && FindOwnCommand(id) == nullptr;
  if (isPlugins && GetCurrentCadWnd() == nullptr) return 0;  // they need a drawing
  const bool waitsForOthers = id >= 4000 && id < 5000;
  if (waitsForOthers || (isPlugins && id < 40000)) {
    const std::intptr_t taken = platform::Send(Id(), {KOMSG_RUN_SYSCMD, id, lParam});
    // The program that ordered a task goes on when this one has ended.
    if (taken == 0 && LinkModeOf(GetCadSystem().linkTask) != LinkMode::None) PostCommand(4006);
    return taken;
  }
  PassOnBracket(id, 1);
  const int taken = RunOwnCommand(id);
  if (TheMainFrame() == nullptr) return taken;
  PassOnBracket(id, 0);
  CCadwinView* const view = GetCurrentCadWnd();
  return taken == 0 && view != nullptr ? platform::Send(view->Id(), {WM_COMMAND, id, lParam}) : taken;
}
