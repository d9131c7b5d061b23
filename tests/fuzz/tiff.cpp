// TIFF files: all their pages, what is noted on them, and the first page written again.
#include <cstdlib>

#include "fuzz.h"
#include "lib/drawdb/drawdb.h"
#include "platform/files.h"

void Read(const char* path) {
  const std::string file = platform::ReadFile(path).value_or("");
  PX_DB drawing;
  PXioCreateDB(&drawing);
  PX_TIFF_PAGE* pages = PXioGetTiffInfo(file.data(), file.size(), 1);
  for (int i = 0; i < PXioGetMultiTiffCount(pages); ++i) PXioGetTiffExtCadData(pages, i, &drawing);
  PXioDelTiffInfo(pages);

  PX_ELEMENT raster{};
  raster.type = PX_TYPE_RASTER;
  raster.picture = PXioCreatePicture(file.data(), file.size());
  if (PXioExpandRstrData(&drawing, &raster, 1) == 1) {
    if (PXioCompRstrData(&drawing, &raster, 0, nullptr) != 1) std::abort();
    if (PXioExpandRstrData(&drawing, &raster, 1) != 1) std::abort();
  }
  PXioFreePicture(raster.picture);
  PXioDeleteDB(&drawing);
}
