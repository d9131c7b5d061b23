// The table of the drawing windows and what keeps their documents together.
#pragma once

#include "main/window/window.h"

inline constexpr std::size_t kMostWindows = 256;

bool IsWindowTableFull();
CCadwinView* ShowInWindow(PDBINFO document);  // null when no more fit
void OpenSecondWindow();                      // on the current drawing
void ExitCadWnd(CCadwinView* view);           // the window is going: its document lives on in the others
void CloseEmptyUntitledWnds(const CCadwinView* except);
bool IsSharedDocument(const CCadwinView* view);
void SetDocumentModified(const CCadwinView* view, bool modified);
void SetReferenceMode(const CCadwinView* view, bool on);  // read only

// ---- documents ----

std::shared_ptr<PX_DB> MakeDatabase();  // null when there is no memory
PDBINFO MakeDocument(std::shared_ptr<PX_DB> database);
void SetCurrentLayer(PDBINFO& document, int page, int layer);  // where new elements go

void LockDocumentFile(const PDBINFO& document);
void NoteDocumentFile(const PDBINFO& document);       // it was read or saved just now
bool HasOthersDocumentFile(const PDBINFO& document);  // somebody changed or replaced it since
bool HasLostDocumentFile(const PDBINFO& document);    // it is no longer there
bool ProbeDocumentFile(const std::string& name);      // false when another holds the file
