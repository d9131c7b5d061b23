// The plug-in for water, drainage, gas and air conditioning.
#include "lib/piping/profile.h"

const PipingProfile kPiping{.version = "02", .connectionTolerance = 5};
