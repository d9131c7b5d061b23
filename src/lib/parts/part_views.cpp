#include "lib/parts/part_views.h"

namespace {

std::string FileOf(std::string_view code, PartView view) {
  constexpr const char* kFolders[] = {"Aisome", "背面"_sj, "正面"_sj, "左面"_sj, "右面"_sj, "複線"_sj};
  return std::string(kFolders[static_cast<std::size_t>(view)]) + '/' + std::string(code) + ".okcf";
}

}  // namespace

bool PartViews::Has(std::string_view code, PartView view) const {
  std::error_code error;
  return std::filesystem::exists(folder_.Find(FileOf(code, view)), error);
}

PartDrawing PartViews::Open(std::string_view code, PartView view) const {
  return Has(code, view) ? PartDrawing::Read(folder_.Find(FileOf(code, view))) : PartDrawing();
}

bool PartViews::Set(std::string_view code, PartView view, const PartDrawing& drawing) const {
  return drawing.Save(folder_.Own(FileOf(code, view)));
}

bool PartViews::HasOwn(std::string_view code, PartView view) const {
  std::error_code error;
  return std::filesystem::exists(folder_.Own(FileOf(code, view)), error);
}

bool PartViews::Delete(std::string_view code, PartView view) const {
  std::error_code error;
  return std::filesystem::remove(folder_.Own(FileOf(code, view)), error);
}
