// JPEG files as images.
#include "fuzz.h"
#include "lib/drawdb/drawdb.h"

void Read(const char* path) {
  PX_ELEMENT image{};
  if (PXioExpandJpegData(path, &image) == 1) PXioFreePicture(image.picture);
}
