// A scanned sheet becomes a drawing: its picture lies on paper of its size.
#include "main/files/drawing_files.h"
#include "main/system/papers.h"
#include "main/window/window_table.h"
#include "platform/files.h"

namespace {

// The smallest sheet that is not outdone by the picture in both directions; A0 for what is larger still.
Paper PaperFor(double width, double height) {
  constexpr int kSizes = 7;
  constexpr double kRounding = 1;  // a scanned A4 often is a pixel longer than one
  const int largest = width > height ? 0 : kSizes;
  int chosen = largest;
  for (int number = largest; number < largest + kSizes; ++number) {
    const Paper paper = PaperOf(number);
    if (paper.width + kRounding < width && paper.height + kRounding < height) break;
    chosen = number;
  }
  return PaperOf(chosen);
}

}  // namespace

bool IsScan(std::string_view path) {
  constexpr std::string_view kExtension = ".tif";
  return path.size() > kExtension.size() &&
         platform::EqualIgnoringCase(path.substr(path.size() - kExtension.size()), kExtension);
}

std::shared_ptr<PX_DB> LoadScan(const std::string& name, bool withPicture) {
  const std::optional<std::string> file = platform::ReadFile(platform::PathOf(name));
  std::shared_ptr<PX_DB> drawing = MakeDatabase();
  if (!file || drawing == nullptr) return nullptr;
  const HeldPicture picture(PXioCreatePicture(file->data(), file->size()));
  PX_ELEMENT element{};
  element.type = PX_TYPE_RASTER;
  element.picture = picture.get();
  if (PXioExpandRstrData(drawing.get(), &element, withPicture ? 1 : 0) == 0) return nullptr;

  PX_RASTER& raster = element.raster;
  const Paper paper = PaperFor(raster.width, raster.height);
  PX_DBHEAD& info = *drawing->info;
  info.scale = 1;
  info.paperCode = paper.code;
  info.drawingWidth = info.paperWidth = paper.width;
  info.drawingHeight = info.paperHeight = paper.height;
  if (!withPicture) return drawing;
  if (info.originAtCorner != 0) raster.centre = {raster.width / 2, raster.height / 2, 0};
  return PXioAppendElementEx1(&element, drawing.get()) != nullptr ? drawing : nullptr;
}
