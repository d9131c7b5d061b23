// Where pages put their elements, and what the store asks of the numbers of elements.
#pragma once

#include "lib/curves/placement.h"
#include "lib/records/drawing_info.h"

namespace drawdb {

geometry::Placement PlacementOf(const PX_TRANSFORM& transform);

double MarkSizeOf(const PX_ELEMENT& element);  // of the larger one at its ends, or of a point; 0 without any

bool HasUsableNumbers(const PX_ELEMENT& element);  // else nothing could draw it; no drawing takes it

}  // namespace drawdb
