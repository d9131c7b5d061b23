// What opening and saving share.
#pragma once

#include <QApplication>
#include <QFileDialog>

#include <optional>
#include <string>
#include <string_view>

inline constexpr std::string_view kDrawingExtension = ".kcf";

bool IsDrawingName(std::string_view path);  // by its extension, in any case

// Asks for files of a drawing; nothing when the user cancels.
std::vector<std::string> AskForFiles(const char* title, const char* filter, QFileDialog::FileMode mode,
                                     std::string_view suggested);

// The pointer shows that work takes a while.
class WaitCursor {
 public:
  WaitCursor() { QApplication::setOverrideCursor(Qt::WaitCursor); }
  ~WaitCursor() { QApplication::restoreOverrideCursor(); }
  WaitCursor(const WaitCursor&) = delete;
  WaitCursor& operator=(const WaitCursor&) = delete;
};
