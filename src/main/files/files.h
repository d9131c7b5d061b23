// Opening and saving drawings.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "main/server/handlers.h"

class CCadwinView;

CommandTable FileCommands();

int OpenDrawingFile(std::string_view path);      // 1 when the file is open, also when it was before
void PlaceDrawingFile(const std::string& name);  // into the drawing in front
// Those that the user chooses.
void OpenDrawings();
void PlaceDrawing();
void DeleteDrawings();
void DeleteDrawingFiles(const std::vector<std::string>& files);  // but none in use; says how it went
int SaveDrawingFileAs(CCadwinView* view, int mode);              // 0 new name, 1 asks, 2 does not ask
int SaveDrawingFile(CCadwinView* view, std::string_view path);
int SaveBackupFile(const CCadwinView* view, const std::string& path);  // a copy; the drawing stays unsaved
