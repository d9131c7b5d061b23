#pragma once

#include <functional>

#include "platform/export.h"

namespace platform {

// The system tells a program to end, as at the end of a desktop session: `act` runs between two events, then the
// program ends as it was told.
EXPORTED void BeforeEndSignal(std::function<void()> act);

}  // namespace platform
