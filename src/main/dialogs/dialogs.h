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

void RepaintWindows();  // all drawings look different now

// Whether new elements shall look as this one, and lie on its layer. Asks the user when the settings say so.
bool MayTakeAttributes(const PX_ELEMENT& element, bool& withLayer);
