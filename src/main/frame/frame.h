// The main window and the drawing windows in it, as the other rooms of the program see them.
#pragma once

#include <QPointF>
#include <QString>

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "lib/cadapi/protocol.h"
#include "lib/drawdb/drawdb.h"
#include "main/server/handlers.h"
#include "platform/files.h"

class CCadwinView;  // the window that shows a drawing: see cad_view.h
class QObject;
class QWidget;

// ---- what a drawing window knows ----

struct VIEWSTATE {  // the negated drawing point in the middle of the window, and pixels for each drawing unit
  double originX = 0;
  double originY = 0;
  double scale = 1;
};

struct PDBINFO {
  std::shared_ptr<PX_DB> database;  // shared by the windows on one drawing, deleted with the last; null: none
  std::array<VIEWSTATE, 3> views;   // model space, paper space, viewport
  std::array<VIEWSTATE, 3> previousViews;
  int spaceMode = 0;  // index into views
  KO_SYS_ATR attributes{};
  bool modified = false;
  std::string fileName;    // empty until it has one
  int windowNumber = 1;    // among the windows on the same drawing
  int untitledNumber = 0;  // behind "無題"
  int documentId = 0;
  bool referenceMode = false;    // read only, because another user holds the file
  platform::FileLock shareLock;  // keeps others from writing the file

  PX_DB* Db() const { return database.get(); }
  VIEWSTATE& View() { return views[static_cast<std::size_t>(spaceMode)]; }
};

// ---- the main window ----

platform::WindowId GetMainFrameWnd();
QWidget* MainFrameWidget();
void ShowErrorBox(std::string_view text);  // logs it, too
void PostCommand(int id);                  // as its menu item would
void ShowPrompt(std::string_view text);    // empty: the idle prompt
std::string CurrentPrompt();
void ShowGuideText(std::string_view text);
void ShowElementCount(int count);
int RequestClose();  // closes the program as its menu item would; 0 when the user or a command prevented it
// Ends the running command and acts when it has returned, however long that takes; at once when none runs.
void AfterCommand(QObject* context, std::function<void()> action);
HandlerTable FrameHandlers();  // the messages that the main window answers itself

// ---- the drawing windows ----

CCadwinView* OpenNewCadWnd();     // a window with a new drawing; null when no more fit
CCadwinView* GetCurrentCadWnd();  // the active one, null without any
CCadwinView* GetNextCadWnd(const CCadwinView* view);
CCadwinView* CadWndOfId(platform::WindowId window);  // null for an id that is none any more
CCadwinView* SwitchToCadWnd(CCadwinView* view);      // returns the one before
CCadwinView* FindCadWndByDb(const PX_DB* db);
CCadwinView* FindCadWndByFileName(std::string_view name, const CCadwinView* view);
int CountCadWndsOfDocument(const CCadwinView* view);
int CloseCadWnd(CCadwinView* view);  // asks to save; 0 when it stays open

PDBINFO* CadWndInfo(const CCadwinView* view);  // null for null
PX_DB* GetCurrentCadDb();
int GetCadWndElementCount(const CCadwinView* view = nullptr);

int MarkDocumentModified(CCadwinView* view = nullptr);
int ClearDocumentModified();
int SetDocumentFileName(CCadwinView* view, std::string_view name);
int RefreshCadWndTitle(CCadwinView* view);

// ---- seeing and pointing ----

double GetCadWndUnitsPerPixel();
int GetCadWndViewArea(const CCadwinView* view, DRECT& area);
int GetCursorWorldPoint(DPOINT& point);
void SetCursorPosition(CCadwinView* view, QPointF pixel);  // the last mouse position, exact
QPointF ToPixel(const CCadwinView* view, DPOINT point);
DPOINT ToWorld(const CCadwinView* view, QPointF pixel);
int ZoomActiveWndToSheet();
int ZoomOutActiveView(bool moveCursor, double factor);  // closer: the point under the mouse comes to the middle
int ZoomInActiveView(bool moveCursor, double factor);   // farther; a factor of 0 is the usual step
std::uint32_t GetDrawBkColor();                         // 0xRRGGBB

// A view keeps the picture of its drawing. What hovers over it (rubber bands, highlights) is painted from lists, each
// time.
void RepaintDrawing(CCadwinView* view);                                    // the picture is old: draw it anew
void PaintElementInView(CCadwinView* view, PX_NODE* element, int colour);  // adds one element to it; -1: its own colour
void UpdateOverlay(CCadwinView* view);
PX_DRAWPARAM DrawParamOf(const CCadwinView* view);  // for a pass over the whole window

// ---- the selection lock ----

int SetSelectionPending();  // clicks go only to the current window's drawing
bool IsSelectionPending();
int ClearSelectionPending();

// ---- files ----

int OpenDrawingFile(std::string_view path);  // 1 when the file is open, also when it was before
int OpenDrawingFileDialog(int mode);
int SaveDrawingFileAs(CCadwinView* view, int mode);  // 0 new name, 1 asks, 2 does not ask
int SaveDrawingFile(CCadwinView* view, std::string_view path);
