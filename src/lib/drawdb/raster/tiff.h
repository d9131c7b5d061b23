// TIFF files of black and white pages.
#pragma once

#include <string_view>

#include "lib/drawdb/db/picture.h"

namespace drawdb {

BitImage DecodeTiff(std::string_view file);  // the first page; without rows where it can't be read

}  // namespace drawdb
