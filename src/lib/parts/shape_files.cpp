#include "lib/parts/shape_files.h"

#include "platform/files.h"
#include "platform/text.h"

std::vector<ShapeFile> FindShapes(const platform::DataFolder& folder, std::string_view extension,
                                  std::string_view kind) {
  constexpr std::size_t kMostBytes = 1 << 20;
  const std::string first = "KEY1," + std::string(kind);
  std::vector<ShapeFile> found;
  for (const std::string& name : folder.Files(extension)) {
    const std::string text = platform::ReadFile(folder.Find(name), kMostBytes).value_or("");
    const std::string_view line = platform::Trimmed(std::string_view(text).substr(0, text.find('\n')));
    if (platform::EqualIgnoringCase(line, first)) found.push_back({name, ShapeMaster(text)});
  }
  return found;
}
