// The main window and the table of the drawing windows in it.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "main/system/handlers.h"
#include "main/view/view.h"

class QObject;
class QWidget;

// ---- the main window ----

platform::WindowId GetMainFrameWnd();
QWidget* MainFrameWidget();
void ShowErrorBox(std::string_view text);  // logs it, too
void PostCommand(int id);                  // as its menu item would
void ShowPrompt(std::string_view text);    // empty: the idle prompt
std::string CurrentPrompt();
void ShowGuideText(std::string_view text);
std::string CurrentGuideText();
std::optional<double> TypedNumber();  // in the status bar, for the command whose key comes next
void ShowElementCount(int count);
bool IsProgramClosing();
int RequestClose();  // closes the program as its menu item would; 0 when the user or a command prevented it
// Ends the running command and acts when it has returned and no window stands open that waits for an answer, however
// long that takes; at once when there is neither.
void AfterCommand(QObject* context, std::function<void()> action);
void WhenIdle(QObject* context, std::function<void()> action);      // the same, but lets the command go on
void WhenAnswered(QObject* context, std::function<void()> action);  // waits for windows only
bool HasWaitingActions();                                           // of these three
HandlerTable FrameHandlers();                                       // the messages that the main window answers itself
CommandTable FrameCommands();

// ---- the drawing windows ----

CCadwinView* OpenNewCadWnd(std::shared_ptr<PX_DB> drawing = nullptr);  // null: a new one; null when no more fit
CCadwinView* GetCurrentCadWnd();                                       // the active one, null without any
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

// ---- the selection lock ----

int SetSelectionPending();  // clicks go only to the current window's drawing
bool IsSelectionPending();
int ClearSelectionPending();
