// What opening and saving share.
#pragma once

#include <QApplication>

#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "lib/drawdb/drawdb.h"
#include "main/system/settings.h"

class CCadwinView;

using DrawingLoader = int (*)(const char* path, PX_DB* db, std::int32_t* status);

// A kind of drawing file, known by its extension in any case. Drawings of other programs are read and written by
// plug-ins, as commands with these ids.
struct DrawingFormat {
  std::string_view extension;
  DrawingLoader load = nullptr;
  DrawingLoader save = nullptr;
  int reader = 0;
  int writer = 0;
  int chosenReader = 0;  // when the user picks the file; 0: the same
};
inline constexpr int kJwcReader = 5104;
inline constexpr int kDwgReader = 5105;
inline constexpr int kDxfReader = 5103;
inline constexpr DrawingFormat kDrawingFormats[] = {
    {".kcf", PXioLoadFileOfVTX, PXioSaveFileOfVTX},   // drawings
    {".okcf", PXioLoadFileOfVTU, PXioSaveFileOfVTU},  // symbols and parts
    {.extension = ".dwg", .reader = kDwgReader, .writer = 5106},
    {.extension = ".dxf", .reader = kDxfReader, .writer = 5111, .chosenReader = kDwgReader},
    {.extension = ".jwc", .reader = kJwcReader},
    {.extension = ".jwk", .reader = kJwcReader},
    {.extension = ".jww", .reader = 5112, .writer = 5110},
    {.extension = ".sfc", .reader = 5107, .writer = 5108},
    {.extension = ".p21", .reader = 5107, .writer = 5108},
    {.extension = ".pdf", .reader = 5992},
};

const DrawingFormat* FindDrawingFormat(std::string_view path);  // null: no drawing

// What file windows offer: of the kinds in the settings those that can be read, or written, here.
std::string KindsToRead(const TwentyTexts& names, const TwentyTexts& patterns);
std::string KindsToWrite(const TwentyTexts& names, const TwentyTexts& patterns);

// ---- drawings of other programs; all say what fails ----

int OpenWithPlugin(const std::string& name, const DrawingFormat& format, bool isChosen);  // by the user
std::shared_ptr<PX_DB> LoadWithPlugin(const std::string& name, int reader);
int SaveWithPlugin(const std::string& name, int writer, std::int32_t& status);  // the drawing in front
bool ReadJwcHead(const std::string& name, PX_DBHEAD& info);                     // false without a word
void TakeFileDate(const std::string& name, PX_DB& drawing);  // they don't tell when they were saved: their files do
void ChooseLoadSettings();

int ShowOpened(CCadwinView* view);  // takes the place of the empty drawing that the program started with; 0 for null

// ---- the program's own ----

// Older drawings bear the same extensions, so whoever knows the form of the file reads it.
int LoadWith(std::initializer_list<DrawingLoader> loaders, const std::string& name, bool acceptNewer, PX_DB& database,
             int& status);
const char* ReasonOf(int status);  // why a file is not read, for the user

// Scanned sheets: TIFF files in black and white.
bool IsScan(std::string_view path);
std::shared_ptr<PX_DB> LoadScan(const std::string& name, bool withPicture);  // null when it cannot be shown
// Where drawings and scans of the same name go together: the other one, too. 0 when it fails or the user wants neither.
int LoadLinkedImage(const std::string& drawing, bool asks);
std::optional<int> OpenLinkedDrawing(const std::string& scan);  // nothing: there is none
bool HasOpenedScan();                                           // since a command last asked for the next
void KeepEmptyDrawings(bool on);                                // while a command opens others

std::string DrawingFolder();                    // where the user keeps drawings
inline constexpr QSize kPreviewSize(176, 126);  // in files

// The pointer shows that work takes a while.
class WaitCursor {
 public:
  WaitCursor() { QApplication::setOverrideCursor(Qt::WaitCursor); }
  ~WaitCursor() { QApplication::restoreOverrideCursor(); }
  WaitCursor(const WaitCursor&) = delete;
  WaitCursor& operator=(const WaitCursor&) = delete;
};
