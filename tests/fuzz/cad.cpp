// Drawings of the program before this one.
#include "fuzz.h"
#include "lib/drawdb/drawdb.h"

void Read(const char* path) {
  PX_DB drawing;
  PXioCreateDB(&drawing);
  PXioLoadFileOfCAD(path, &drawing);
  PXioDeleteDB(&drawing);
}
