// What the record of a raster element says about its picture.
#pragma once

#include "lib/drawdb/drawdb.h"
#include "lib/drawdb/raster/tiff.h"

namespace drawdb {

inline constexpr std::uint16_t kWasRead = 0x0100;  // in the record's last word

void Describe(const TiffPage& page, PX_RASTER& raster);  // its pixels and resolution
void SetSize(PX_ELEMENT& element);                       // by its pixels and resolution
void WriteTiff(const PX_ELEMENT& raster);                // where the picture has only pixels yet

}  // namespace drawdb
