#include "main/files/drawing_files.h"

const DrawingFormat* FindDrawingFormat(std::string_view path) {
  const std::size_t dot = path.rfind('.');
  if (dot == std::string_view::npos || dot == 0) return nullptr;
  const auto* format = std::ranges::find_if(kDrawingFormats, [&](const DrawingFormat& row) {
    return platform::EqualIgnoringCase(path.substr(dot), row.extension);
  });
  return format != std::end(kDrawingFormats) ? format : nullptr;
}
