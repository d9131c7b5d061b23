// The room around a point, for what is filled, hatched or measured there.
#pragma once

#include <functional>
#include <vector>

#include "lib/records/element.h"

// The pieces of its outline, in order. Nothing when there is none, or when `isStopped`, asked now and then, said so.
std::vector<PX_ELEMENT> RoomAround(DPOINT point, double tolerance, const std::function<bool()>& isStopped);
