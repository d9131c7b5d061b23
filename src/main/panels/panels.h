// The panels around the drawing: the buttons that start commands, the parameters of the running command, and the menu
// of the right mouse button.
#pragma once

#include <QPointF>
#include <QWidget>

#include <optional>
#include <string>
#include <vector>

#include "lib/cadapi/protocol.h"
#include "main/system/handlers.h"

class CCadwinView;

QWidget* CreateCmdPanel(int index, QWidget* parent);  // "コマンドメニュー"; pages from "CmdPanel.def"
int GetCmdPanelPage(const QWidget* panel);
platform::WindowId PanelId(const QWidget* panel);  // 0 for null; those with commands take KOMSG_FRAME_SYSCMD_BRACKET

QWidget* CreateAppPanel(QWidget* parent);  // "作図メニュー"

QWidget* CreateToolPanel(QWidget* parent);  // "基本操作"
void RefreshToolPanel();                    // soon, after anything that it shows was changed
void ShowCursorPlace(DPOINT point);
bool WorkTool(int id, std::string_view value);  // as its user does

// Panel boxes: the parameters of a command.
HandlerTable PanelBoxHandlers();
void PboxResetAll();
int CountPanelBoxes();     // that commands have taken
bool IsPartBeingEdited();  // keys belong to an edit field
void AcceptInlineInput();  // which it takes as ENTER does, when one is open
bool PressOkButton();      // "OK" or "完了" of the docked box, for ENTER; false when it has none
// Works a part as its user does: a text for an edit or combo, "on" or "off" for a check button, else the entry's text.
bool WorkPart(int id, std::string_view value);
struct ShownPart {
  std::string text;        // that works it likewise
  std::int32_t value = 0;  // of a check, radio row or list
  bool operator==(const ShownPart&) const = default;
};
std::optional<ShownPart> ShownByPart(int id);

// The pop-up of the right mouse button.
HandlerTable RightMenuHandlers();
int LoadRightMenuFile();  // 0 when the file is missing or bad
void ShowRightClickMenu(CCadwinView* view, QPointF position, bool asked);
int CloseRightPopupMenu();                // 1 when it was open
bool PickMenuRow(std::string_view text);  // clicks a row of the open menu; false without such a row
void RightMenuItemSelected(int row);
void ResetRightMenuItems(int mode);  // forgets what a command put there; 1 shows the panel in it
