#pragma once

#include <vector>

#include "lib/drawdb/drawdb.h"

namespace drawdb {

// What the frame, or everything without one, holds of what is wanted, in drawing order.
std::vector<PX_NODE*> FindInFrame(const PX_DB& db, int space, const DRECT* frame);

}  // namespace drawdb
