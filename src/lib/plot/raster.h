// Drawing into the pixels of a scanned sheet.
#pragma once

#include <memory>

#include "lib/drawdb/drawdb.h"

namespace plot {

// The raster's pixels, and in black what `look` draws over them, where it lies. Null when `look` stopped it. The raster
// may have no picture yet. Throws std::bad_alloc.
HeldPicture Rasterise(PX_DB& drawing, const PX_DRAWPARAM& look, const PX_ELEMENT& raster);

}  // namespace plot
