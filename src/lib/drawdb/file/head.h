// The "head" chunk of a drawing file: everything about a drawing but its elements.
#pragma once

#include "lib/drawdb/drawdb.h"
#include "platform/riff.h"

namespace drawdb {

enum class HeadResult { kRead, kNewer, kBroken };

HeadResult LoadHead(const platform::RiffReader& chunk, bool acceptNewer, PX_DB& db);
void SaveHead(platform::RiffWriter& file, PX_DB& db);

bool IsSound(const PX_DBHEAD_RECORD& info);  // its sizes can be worked with

}  // namespace drawdb
