// What opening and saving share.
#pragma once

#include <QApplication>

#include <string>
#include <string_view>

#include "lib/drawdb/drawdb.h"

// A kind of drawing file, known by its extension in any case.
struct DrawingFormat {
  std::string_view extension;
  int (*load)(const char* path, PX_DB* db, std::int32_t* status);
  int (*save)(const char* path, PX_DB* db, std::int32_t* status);
};
inline constexpr DrawingFormat kDrawingFormats[] = {
    {".kcf", PXioLoadFileOfVTX, PXioSaveFileOfVTX},   // drawings
    {".okcf", PXioLoadFileOfVTU, PXioSaveFileOfVTU},  // symbols and parts
};

const DrawingFormat* FindDrawingFormat(std::string_view path);  // null: no drawing

std::string DrawingFolder();  // where the user keeps drawings

// The pointer shows that work takes a while.
class WaitCursor {
 public:
  WaitCursor() { QApplication::setOverrideCursor(Qt::WaitCursor); }
  ~WaitCursor() { QApplication::restoreOverrideCursor(); }
  WaitCursor(const WaitCursor&) = delete;
  WaitCursor& operator=(const WaitCursor&) = delete;
};
