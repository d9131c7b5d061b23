// The kinds of drawing files, and which of them are at hand.
#include "main/files/drawing_files.h"
#include "main/system/system.h"

namespace {

bool CanRead(std::string_view name) {
  const DrawingFormat* const format = FindDrawingFormat(name);
  if (format == nullptr) return IsScan(name) || name == "*.*";
  return format->load != nullptr || GetCadSystem().commands.HasCmdModule(format->reader);
}

bool CanWrite(std::string_view name) {
  const DrawingFormat* const format = FindDrawingFormat(name);
  if (format == nullptr) return false;
  return format->save != nullptr || GetCadSystem().commands.HasCmdModule(format->writer);
}

// "図面ファイル", "*.kcf;*.DXF" becomes "図面ファイル (*.kcf *.DXF)".
std::string KindsFor(const TwentyTexts& names, const TwentyTexts& patterns, bool (*isOffered)(std::string_view)) {
  std::string kinds;
  for (std::size_t i = 0; i < names.size() && !names[i].empty(); ++i) {
    std::string offered;
    for (std::string_view left = patterns[i]; !left.empty();) {
      const std::size_t end = std::min(left.find(';'), left.size());
      const std::string_view pattern = left.substr(0, end);
      if (isOffered(pattern)) offered.append(" ").append(pattern == "*.*" ? "*" : pattern);
      left.remove_prefix(std::min(end + 1, left.size()));
    }
    if (offered.empty()) continue;
    const std::string name = names[i].substr(0, names[i].find("(*"));  // some repeat the pattern
    kinds += (kinds.empty() ? "" : ";;") + name + " (" + offered.substr(1) + ")";
  }
  return kinds;
}

}  // namespace

const DrawingFormat* FindDrawingFormat(std::string_view path) {
  const std::size_t dot = path.rfind('.');
  if (dot == std::string_view::npos || dot == 0) return nullptr;
  const auto* format = std::ranges::find_if(kDrawingFormats, [&](const DrawingFormat& row) {
    return platform::EqualIgnoringCase(path.substr(dot), row.extension);
  });
  return format != std::end(kDrawingFormats) ? format : nullptr;
}

std::string KindsToRead(const TwentyTexts& names, const TwentyTexts& patterns) {
  return KindsFor(names, patterns, CanRead);
}

std::string KindsToWrite(const TwentyTexts& names, const TwentyTexts& patterns) {
  return KindsFor(names, patterns, CanWrite);
}
