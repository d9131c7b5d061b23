// What opening and saving share.
#pragma once

#include <QApplication>

#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>

#include "lib/drawdb/drawdb.h"

using DrawingLoader = int (*)(const char* path, PX_DB* db, std::int32_t* status);

// A kind of drawing file, known by its extension in any case.
struct DrawingFormat {
  std::string_view extension;
  DrawingLoader load;
  int (*save)(const char* path, PX_DB* db, std::int32_t* status);
};
inline constexpr DrawingFormat kDrawingFormats[] = {
    {".kcf", PXioLoadFileOfVTX, PXioSaveFileOfVTX},   // drawings
    {".okcf", PXioLoadFileOfVTU, PXioSaveFileOfVTU},  // symbols and parts
};

const DrawingFormat* FindDrawingFormat(std::string_view path);  // null: no drawing

// Older drawings bear the same extensions, so whoever knows the form of the file reads it.
int LoadWith(std::initializer_list<DrawingLoader> loaders, const std::string& name, bool acceptNewer, PX_DB& database,
             int& status);
const char* ReasonOf(int status);  // why a file is not read, for the user

// Scanned sheets: TIFF files in black and white.
bool IsScan(std::string_view path);
std::shared_ptr<PX_DB> LoadScan(const std::string& name, bool withPicture);  // null when it cannot be shown

std::string DrawingFolder();  // where the user keeps drawings

// The pointer shows that work takes a while.
class WaitCursor {
 public:
  WaitCursor() { QApplication::setOverrideCursor(Qt::WaitCursor); }
  ~WaitCursor() { QApplication::restoreOverrideCursor(); }
  WaitCursor(const WaitCursor&) = delete;
  WaitCursor& operator=(const WaitCursor&) = delete;
};
