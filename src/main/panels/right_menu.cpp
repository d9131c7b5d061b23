// The menu of the right mouse button: what the running command puts into it, and when it opens.
#include <QAbstractButton>

#include "main/panels/app_panel.h"
#include "main/panels/panels.h"
#include "main/panels/right_menu_window.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "platform/files.h"

namespace {

constexpr std::size_t kMostItems = 39;
constexpr int kFirstItemCommand = 1260;

enum ItemKind : std::int32_t { kItem = 1, kSeparator = 2, kColumnBreak = 4 };

// Bits that add up: a mask of 5 hides the completing row and the command history.
enum Mask : std::int32_t { kNoComplete = 1, kNoCancel = 2, kNoHistory = 4, kNoFileRows = 8 };

struct CommandItem {
  std::int32_t kind;
  std::string text;
  std::int32_t id;
};

struct {
  std::vector<CommandItem> items;  // of the running command
  bool withPanel = false;
  bool completes = false;  // a right click completes the input instead
  std::int32_t mask = 0;
  std::vector<RightMenuRow> fileRows;
  QPointer<RightMenuWindow> window;
} menu;

// Empties the list alone; mask, panel and completing mode stay until they are set again or
// ResetRightMenuItems runs.
std::intptr_t ClearItems(std::intptr_t, std::intptr_t) {
  menu.items.clear();
  return 1;
}

// Refuses the fortieth item with 0. Separators and column breaks count towards the limit, and
// their text is dropped.
std::intptr_t AddItem(std::intptr_t, std::intptr_t lParam) {
  const auto& item = BlockAt<KO_RMENU_ITEM_BLOCK>(lParam);
  if (menu.items.size() >= kMostItems) return 0;
  const std::string_view text = item.kind != kItem || item.text == nullptr ? "" : item.text;
  menu.items.push_back({item.kind, std::string(text.substr(0, platform::WholeLength(text, 79))), item.id});
  return 1;
}

std::intptr_t SetPanelMode(std::intptr_t, std::intptr_t lParam) {
  menu.withPanel = lParam == 1;
  return 1;
}

std::intptr_t SetEnterMode(std::intptr_t, std::intptr_t lParam) {
  menu.completes = lParam == 1;
  return 1;
}

std::intptr_t SetMask(std::intptr_t, std::intptr_t lParam) {
  menu.mask = static_cast<std::int32_t>(lParam);
  return 1;
}

constexpr Handler kHandlers[] = {
    {KOMSG_RMENU_INIT, ClearItems},  {KOMSG_RMENU_MODE, SetPanelMode}, {KOMSG_RMENU_ADD, AddItem},
    {KOMSG_RMENU_RET, SetEnterMode}, {KOMSG_RMENU_SETMSK, SetMask},
};

// The number of a row is its place in the whole list, separators and breaks included: with a
// separator second, the third entry is still 1262. RightMenuItemSelected looks items up by such a
// place.
void AddCommandItems(RightMenuWindow& window) {
  for (std::size_t i = 0; i < menu.items.size(); ++i) {
    const CommandItem& item = menu.items[i];
    switch (item.kind) {
      case kItem: window.AddRow({RightMenuRowKind::Item, item.text, kFirstItemCommand + static_cast<int>(i)}); break;
      case kSeparator: window.AddRow({RightMenuRowKind::Separator, {}}); break;
      case kColumnBreak: window.StartColumn(); break;
    }
  }
  if (!menu.items.empty()) window.AddRow({RightMenuRowKind::Separator, {}});
}

// Number and name stand in two lists, read only as far as both reach; a number of 0 marks an empty
// slot. Without rows, neither the sub-menu nor its separator appears.
void AddLatestCommands(RightMenuWindow& window) {
  const LocalSettingsStackCmd& latest = GetCadSystem().localSettings.StackCmd;
  std::vector<RightMenuRow> rows;
  for (std::size_t i = 0; i < std::min(latest.CmdId.size(), latest.CmdName.size()); ++i) {
    if (latest.CmdId[i] != 0) rows.push_back({RightMenuRowKind::Item, latest.CmdName[i], latest.CmdId[i]});
  }
  if (rows.empty()) return;
  window.AddSubMenu(GetCadSystem().config.LANGUAGE != 0 ? "Stack Command" : "コマンド履歴"_sj, std::move(rows));
  window.AddRow({RightMenuRowKind::Separator, {}});
}

void AddInputRows(RightMenuWindow& window) {
  struct InputRow {
    int command;
    const char* japanese;
    const char* english;
    std::int32_t hiddenBy;
  };
  constexpr InputRow kRows[] = {
      {1219, "完了 - [ ENTER ]"_sj, "OK - [ ENTER ]", kNoComplete},
      {1211, "取消 - [  ESC  ]"_sj, "Cancel - [  ESC  ]", kNoCancel},
      {1305, "コマンド終了"_sj, "End of COMMAND", 0},
  };
  const bool english = GetCadSystem().config.LANGUAGE != 0;
  for (const InputRow& row : kRows) {
    // A row with 0 in hiddenBy passes whatever the mask is, so no mask takes away the row that
    // ends the command.
    if ((menu.mask & row.hiddenBy) == 0) {
      window.AddRow({RightMenuRowKind::Item, english ? row.english : row.japanese, row.command});
    }
  }
  window.AddRow({RightMenuRowKind::Separator, {}});
}

}  // namespace

HandlerTable RightMenuHandlers() { return kHandlers; }

int LoadRightMenuFile() {
  const std::optional<std::string> file =
      platform::ReadFile(GetUserSettingsFile(GetCadSystem().config.File.RMENU, kSettingsData));
  if (!file.has_value()) return 0;
  // Replaced only after the file was read; a failed read leaves the former rows in use.
  menu.fileRows = ParseRightMenu(*file);
  return 1;
}

// Builds a fresh window and opens it. Two steps are tied to their places: the panel copy sets
// where the first column begins, and the snap buttons do not move the place for the next row, so
// rows added after them would cover them.
void ShowRightClickMenu(CCadwinView* view, QPointF position, bool asked) {
  const int mode = GetCadSystem().config.Menu.RightMenuMode;  // 0: no menu, 1: without the panel
  if (mode == 0) return;
  // Posts the same number as the first input row. A caller that sets asked gets the menu even
  // then.
  if (menu.completes && !asked) return PostCommand(1219);
  if ((EventState().acceptMask & PEV_CALLBACK) != 0) UpdateTempDraw(view, 1);

  delete menu.window;
  menu.window = new RightMenuWindow(view);
  PanelBox* const box = BoxInAppPanel();
  if (mode != 1 && menu.withPanel && box != nullptr && !box->parts.empty()) menu.window->AddPanelCopy(*box);
  if (IsPluginCmdRunning()) AddCommandItems(*menu.window);
  if ((menu.mask & kNoHistory) == 0) AddLatestCommands(*menu.window);
  if (IsPluginCmdRunning()) AddInputRows(*menu.window);
  if ((menu.mask & kNoFileRows) == 0) {
    for (const RightMenuRow& row : menu.fileRows) menu.window->AddRow(row);
  }
  if (GetCadSystem().config.RMENU_SNAP == 1) {
    menu.window->AddRow({RightMenuRowKind::Separator, {}});
    menu.window->AddSnapButtons();
  }
  menu.window->ShowAt(view->mapToGlobal(position).toPoint());
}

int CloseRightPopupMenu() {
  // The pointer can outlive the closing, since deletion waits for the event loop, hence the second
  // test.
  if (menu.window == nullptr || !menu.window->isVisible()) return 0;
  menu.window->close();
  return 1;
}

void RightMenuItemSelected(int row) {
  if (row < 0 || row >= static_cast<int>(menu.items.size())) return;
  // The command hears the id it gave in AddItem, not the row's number in the menu.
  PostPartEvent(PEV_PBOX, PBOX_EV_PUSH, menu.items[static_cast<std::size_t>(row)].id, 0);
}

void ResetRightMenuItems(int mode) {
  menu.withPanel = mode == 1;
  menu.items.clear();
  menu.completes = false;
  menu.mask = 0;
}

// Searches the buttons, so the snap buttons can be picked too, but not the entries of an open
// sub-menu, which are actions.
bool PickMenuRow(std::string_view text) {
  if (menu.window == nullptr) return false;
  for (auto* const row : menu.window->findChildren<QAbstractButton*>()) {
    if (row->text() != platform::ToQt(text) || !row->isEnabled()) continue;
    row->click();
    return true;
  }
  return false;
}
