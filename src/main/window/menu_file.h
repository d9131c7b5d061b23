// The menu bar, read from "CadWindow.mnu".
#pragma once

#include <QAction>

#include <filesystem>
#include <vector>

class QMenu;
class QMenuBar;

class CMainMenu {
 public:
  int Build(const std::filesystem::path& file, QMenuBar& bar);  // 0 when done, 1 when it had been done before, -1
  void UpdateState();                                           // which items can be chosen and which are checked, now

 private:
  std::vector<QAction*> actions_;  // owned by their menus; data() is the command id
  QMenu* windowList_ = nullptr;    // the menu that arranges the windows lists them, too
};
