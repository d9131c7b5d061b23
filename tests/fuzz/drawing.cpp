// Drawings of every generation. What could be read must be drawn and saved, too.
#include <QGuiApplication>
#include <QImage>

#include <cstdio>
#include <cstdlib>
#include <string>

#include "fuzz.h"
#include "lib/drawdb/drawdb.h"
#include "platform/canvas.h"

namespace {

// The sheet, and a corner of it from nearby.
void Draw(PX_DB& drawing) {
  static QImage picture(400, 300, QImage::Format_RGB32);
  for (const double zoom : {0.5, 50.0}) {
    PX_DRAWPARAM param{};
    param.zoom = zoom;
    param.drawingScale = 1;
    param.drawHidden = 1;
    param.centreX = 200;
    param.centreY = 150;
    param.visible = {-200 / zoom, 150 / zoom, 200 / zoom, -150 / zoom};
    platform::Canvas canvas(picture);
    PXioDraw(&drawing, &param, &canvas);
  }
}

}  // namespace

void Read(const char* path) {
  static int count = 0;
  static char* const noArguments[] = {nullptr};
  static const QGuiApplication application(count, const_cast<char**>(noArguments));  // texts need it
  static const std::string saved = std::string(path) + "-saved";
  for (const auto load : {PXioLoadFileOfVTX, PXioLoadFileOfVTU, PXioLoadFileOfTVS, PXioLoadFileOfGMA}) {
    PX_DB drawing;
    PXioCreateDB(&drawing);
    std::int32_t status = 1;
    const int loaded = load(path, &drawing, &status);
    if (loaded == 1) {
      Draw(drawing);
      for (const auto save : {PXioSaveFileOfVTX, PXioSaveFileOfVTU, PXioSaveFileOfTVS}) {
        PXioSetPreview(&drawing, nullptr);  // so that one is drawn
        if (save(saved.c_str(), &drawing, &status) != 1) std::abort();
      }
    }
    PXioDeleteDB(&drawing);
    if (status != PX_FILE_FORM) break;
  }
  std::remove(saved.c_str());
}
