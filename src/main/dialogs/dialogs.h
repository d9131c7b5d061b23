// The windows of the main program, a file for each.
#pragma once

#include "lib/records/element.h"
#include "main/server/handlers.h"

CommandTable DialogCommands();  // that open them

void SetUpProgram();  // "環境設定"
void SetUpGrid();
void SetUpCursor();
void SetUpCoordinates();
void SetUpMargins();
void SetUpLines();
void SetUpLayers();
void AddLayer();

void NewDrawing();
bool ShowStartWindow();  // false when the user wants no drawing
void BeginWork();        // the program was started without one
void ChangeDrawingInfo();

void EditPages();
void ManagePages();  // adds and deletes them

void RepaintWindows();   // all drawings look different now
void ShowInfoChanged();  // of the drawing in front, which has to be saved

// Whether new elements shall look as this one, and lie on its layer. Asks the user when the settings say so.
bool MayTakeAttributes(const PX_ELEMENT& element, bool& withLayer);
