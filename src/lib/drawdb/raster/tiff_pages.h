// The pages of a TIFF file, each with a raster element that shows it.
#pragma once

#include "lib/drawdb/drawdb.h"
#include "lib/drawdb/raster/tiff.h"

struct PX_TIFF_PAGE {
  drawdb::TiffFile file;
  drawdb::TiffPage page;
  PX_ELEMENT element{};
  drawdb::PictureHolder picture;  // the element's
  std::unique_ptr<PX_TIFF_PAGE> next;
};

namespace drawdb {

const PX_TIFF_PAGE* PageAt(const PX_TIFF_PAGE* first, int index);  // null when there is none

}  // namespace drawdb
