// Opening and saving drawings.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "main/system/handlers.h"

class CCadwinView;

CommandTable FileCommands();
HandlerTable FileHandlers();

int OpenDrawingFile(std::string_view path, bool isChosen = false);      // by the user; 1 when it is open, or was before
int OpenDrawingForCommand(const std::string& name);                     // which goes on with it
std::shared_ptr<PX_DB> LoadDrawing(const std::string& name);            // of any kind; null after a message
void PlaceDrawingFile(const std::string& name, bool isSymbol = false);  // into the drawing in front
// Those that the user chooses.
void OpenDrawings();
void PlaceDrawing();
std::vector<std::string> ChooseReferences();  // for pages that show other drawings
void DeleteDrawings();
void DeleteDrawingFiles(const std::vector<std::string>& files);  // but none in use; says how it went
bool SaveDuringCommand();                                        // which goes on; false where it has to end first
int SaveDrawingFileAs(CCadwinView* view, int mode);              // 0 and 4 new name, 1 asks, 2 and 3 do not
int SaveDrawingFile(CCadwinView* view, std::string_view path);
bool SaveReference(int page, PX_DB& drawing);                               // into the file that the page shows
bool SaveCopy(const CCadwinView* view, const std::filesystem::path& path);  // it stays unsaved
bool OpenCopy(const std::filesystem::path& path, const std::string& name);  // of the drawing that had this name
