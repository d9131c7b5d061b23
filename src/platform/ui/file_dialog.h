// Asks for files. All texts are code page 932.
#pragma once

#include <QImage>

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/export.h"

namespace platform {

enum class FileWish { Open, OpenMany, Save, Folder };

// What stands beside the list about the chosen file. Without a picture a note says that there is none.
struct FilePreview {
  QImage picture;
  std::string text;
};

// Below the preview, or beside the list. What it gives is chosen, and closes the window; nothing: the window stays.
struct FileButton {
  std::string_view caption;
  std::function<std::vector<std::string>(const std::vector<std::string>& files)> press;  // that the window lists
};

// What a program adds to the window.
struct FileExtras {
  std::function<FilePreview(const std::string& file)> preview;
  std::vector<FileButton> buttons;
  std::string_view accept;                                             // on the button, where it does not open or save
  std::function<bool(const std::vector<std::string>& files)> confirm;  // otherwise the window stays
};

// Nothing when the user cancels. `filter` is "図面 (*.kcf *.okcf);;DWG (*.dwg)"; a name to save gets the first
// extension of the kind that the user chooses, unless it has one of those. The dialog begins in `folder`, later where
// the user went last from there. Before a file is replaced the user is asked.
EXPORTED std::vector<std::string> AskForFiles(std::string_view title, std::string_view filter, FileWish wish,
                                              std::string_view suggested = {}, std::string_view folder = {},
                                              const FileExtras& extras = {});

// A title as the name of a file without its ending: a slash in it, as in "A/B plan", is none of a path, and it is cut
// to what every disk takes.
EXPORTED std::string AsFileName(std::string_view title);

}  // namespace platform
