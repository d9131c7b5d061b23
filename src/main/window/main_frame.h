// The main window: menu, panels, drawing windows and status bar. It routes commands and answers the messages of the
// API.
#pragma once

#include <QMainWindow>
#include <QMdiArea>

#include <functional>
#include <string>

#include "main/window/key_file.h"
#include "main/window/menu_file.h"
#include "main/window/status_bar.h"
#include "main/window/window.h"
#include "platform/messages.h"

class QDockWidget;
class QMenu;
class QSessionManager;

// Where the drawing windows are. One that fills it goes on doing so.
class DocumentArea final : public QMdiArea {
 public:
  void NoteState();  // of the drawing in front, as long as there is one
  bool isMaximised = false;

 protected:
  void resizeEvent(QResizeEvent* event) override;
};

class CMainFrame final : public QMainWindow, public platform::MessageTarget {
 public:
  CMainFrame();
  ~CMainFrame() override;

  std::intptr_t OnMessage(const platform::Message& message) override;
  std::intptr_t OnCommand(int id, std::intptr_t lParam);

  bool IsClosing() const { return closing_; }
  bool IsPlaced() const { return isPlaced_; }  // where the user left it
  const CMainAccelerator& Keys() const { return keys_; }
  void StartUp();                      // once the window stands
  std::function<bool()> whenStanding;  // then; false: give up
  std::function<void()> whenClosing;   // the drawings are closed
  std::function<void()> whenClosed;

  DocumentArea documents;
  CCadStatusBar statusBar;
  QWidget* cmdPanel = nullptr;
  QWidget* secondCmdPanel = nullptr;
  QWidget* appPanel = nullptr;
  QDockWidget* cmdDock = nullptr;
  QDockWidget* secondCmdDock = nullptr;
  QDockWidget* appDock = nullptr;
  QDockWidget* toolDock = nullptr;

 protected:
  bool eventFilter(QObject* target, QEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dropEvent(QDropEvent* event) override;

 private:
  void DockPanels();
  bool BelongsHere(const QWidget& widget) const;
  bool OnKey(const QKeyEvent& key);
  void EndWithSession(QSessionManager& session);

  CMainAccelerator keys_;
  CMainMenu menu_;
  bool closing_ = false;
  bool isPlaced_ = false;
  const CCadwinView* inFront_ = nullptr;  // when a mouse button was pressed
};

QIcon ProgramIcon();
CMainFrame* TheMainFrame();     // null before and after the main window
void ListWindows(QMenu& menu);  // adds the drawing windows, or brings their list up to date
