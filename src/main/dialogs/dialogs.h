// The windows of the main program, a file for each.
#pragma once

#include <QPoint>

#include <optional>
#include <string_view>

#include "lib/records/element.h"
#include "main/system/handlers.h"
#include "platform/ui/message_box.h"

CommandTable DialogCommands();  // that open them

void SetUpProgram();  // "環境設定"
void SetUpGrid();
void EditCommandMenu();  // the buttons of "コマンドメニュー"
void SetUpCursor();
void SetUpCoordinates();
void SetUpMargins();
void SetUpLines();
void SetUpLayers();
void AddLayer();
void ShowCurrentLayers();  // beside the program
void SyncCurrentLayers();  // when others may be in front, or another one is chosen
void ShowVersion();

void NewDrawing();
bool ShowStartWindow();  // false when the user wants no drawing
void BeginWork();        // the program was started without one
void ChangeDrawingInfo();

void TurnRaster();  // the first one of the drawing

void EditPages();
void ManagePages();  // adds and deletes them

// Points by numbers: offsets from those that are clicked, as long as the user wants them, or places.
void ToggleOffsets();
bool AddsOffsets();
bool AddOffset(DPOINT& point);  // false: it stays
void TakeOffset(int part);      // of a command's panel: two stand for the offsets
void EnterPoint();

// Asks beside the cursor. The place is for the next question of a row; it begins with none.
platform::Answer AskAtCursor(std::string_view question, bool mayCancel, std::optional<QPoint>& place);

void RepaintWindows();   // all drawings look different now
void ShowInfoChanged();  // of the drawing in front, which has to be saved

// Whether new elements shall look as this one, and lie on its layer. Asks the user when the settings say so.
bool MayTakeAttributes(const PX_ELEMENT& element, bool& withLayer);
