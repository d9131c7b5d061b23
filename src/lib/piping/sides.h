// The sides that a plan is looked at from: piping::kFrontView to kRightView.
#pragma once

#include <optional>

#include "lib/curves/placement.h"
#include "lib/records/piping.h"

struct Side {
  geometry::Vector across, towards;  // in the plan: to the right of who looks, and to where he stands
};
const Side& SideOf(int form);
DPOINT SeenFrom(const Side& side, geometry::Vector way, double height);  // z: towards him

// What he sees of a part that lies in the plan like this. Nothing: it doesn't stand square to him.
struct SideOfPart {
  int form;
  bool isMirrored;
};
std::optional<SideOfPart> SideSeen(int form, const geometry::Placement& part);
