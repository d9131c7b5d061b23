// Fittings as they are seen from one side: arms that meet in the middle, each with a socket around its end.
#pragma once

#include "lib/piping/barrels.h"

struct FittingArm {
  DPOINT way{};       // of length 1; z: towards the viewer
  double length = 0;  // as long at least
  double half = 0;    // of its width, with the socket
  bool hasSocket = false;
};
inline constexpr double kSleeveWidth = 1.2, kSleeveLength = 1.3;  // of the pipe's width, where no fitting tells more

struct FittingBody {
  std::vector<PX_ELEMENT> lines;  // also those that its own barrels hide
  std::vector<Barrel> barrels;
};
// Makes the arms as long as their corners need.
FittingBody BodyOf(DPOINT centre, std::vector<FittingArm>& arms);
std::vector<PX_ELEMENT> SeenAlone(const FittingBody& body);
