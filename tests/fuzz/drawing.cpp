// Drawings of every generation. What could be read must be saved, too.
#include <QImage>

#include <cstdlib>

#include "fuzz.h"
#include "lib/drawdb/drawdb.h"

void Read(const char* path) {
  static const QImage preview(1, 1, QImage::Format_RGB32);
  for (const auto load : {PXioLoadFileOfVTX, PXioLoadFileOfVTU, PXioLoadFileOfTVS, PXioLoadFileOfGMA}) {
    PX_DB drawing;
    PXioCreateDB(&drawing);
    std::int32_t status = 1;
    const int loaded = load(path, &drawing, &status);
    if (loaded == 1) {
      for (const auto save : {PXioSaveFileOfVTX, PXioSaveFileOfVTU, PXioSaveFileOfTVS}) {
        PXioSetPreview(&drawing, &preview);  // so that none is drawn
        if (save("/dev/shm/fuzz-saved", &drawing, &status) != 1) std::abort();
      }
    }
    PXioDeleteDB(&drawing);
    if (status != PX_FILE_FORM) break;
  }
}
