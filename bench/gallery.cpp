// The drawings of a folder by their pictures: how many lie there must not matter, only how many are seen.
#include <QCoreApplication>

#include "bench.h"
#include "lib/drawdb/drawdb.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"
#include "platform/modules.h"

namespace {

constexpr int kInView = 16;

QImage ReadPicture() {
  static const std::string file = platform::NameOf(platform::ProgramFolder() / "samples" / "floor_plan.kcf");
  PX_DB drawing;
  PXioCreateDB(&drawing);
  PXioLoadInfoOfVTX(file.c_str(), &drawing, nullptr);
  QImage picture;
  PXioGetPreview(&drawing, &picture);
  PXioDeleteDB(&drawing);
  return picture;
}

void OpenGallery(int files) {
  int read = 0;
  std::vector<rows::Thumbnail> thumbnails;
  for (int i = 0; i < files; ++i) {
    thumbnails.push_back({.name = std::to_string(i), .picture = [&read] {
                            ++read;
                            return ReadPicture();
                          }});
  }
  std::vector<int> chosen;
  Dialog window("", {rows::Gallery(1, chosen, std::move(thumbnails), {176, 124}), rows::OkCancel()});
  window.Open();
  while (read < kInView) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

const bench::Row kRow{"show 400 drawings by their pictures", 2, [] { OpenGallery(400); }, [] { OpenGallery(kInView); }};

}  // namespace
