// The "head" chunk of the older generations: one record of fixed size, without pages and styles.
#pragma once

#include "lib/drawdb/file/element_entry.h"
#include "lib/drawdb/file/head.h"

namespace drawdb {

HeadResult LoadOldHead(const platform::RiffReader& chunk, Generation generation, bool acceptNewer, PX_DB& db,
                       LayerScales& scales);
bool SaveOldHead(platform::RiffWriter& file, Generation generation, PX_DB& db);  // false: something was left out

}  // namespace drawdb
