// Drawing into the pixels of a scanned sheet.
#pragma once

#include <memory>

#include "lib/drawdb/drawdb.h"

namespace plot {

struct FreePicture {
  void operator()(PX_PICTURE* picture) const { PXioFreePicture(picture); }
};
using Picture = std::unique_ptr<PX_PICTURE, FreePicture>;

// The raster's pixels, and in black what `look` draws over them, where it lies. Null when `look` stopped it. The raster
// may have no picture yet. Throws std::bad_alloc.
Picture Rasterise(PX_DB& drawing, const PX_DRAWPARAM& look, const PX_ELEMENT& raster);

}  // namespace plot
