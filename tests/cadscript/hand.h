// The hand of a draughtsman: he sees a room, has the snaps of a new user, and comes one or two pixels beside the point
// that he means.
#pragma once

#include "lib/records/geometry_types.h"

// Where the click lands that is to mean this place, once the view and the snaps are ready for it. What no snap catches
// is a free place, which he gives without snaps and as it is.
DPOINT AimAt(DPOINT place);
