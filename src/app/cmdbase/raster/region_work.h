// Deletes, moves or copies what lies in regions of a drawing: elements and the pixels of its scanned sheets. Hidden and
// locked layers take no part.
#pragma once

#include "lib/curves/placement.h"
#include "lib/shared/region/region.h"
#include "platform/messages.h"

struct RegionWork {
  std::vector<PX_ELEMENT> border;
  platform::WindowId source;
  bool takesElements;
  bool takesPixels;
  bool leavesThem;                         // in their place
  std::optional<geometry::Placement> way;  // into the drawing in front, which may be another one
  std::function<bool()> isStopped;

  void Run() const;  // throws std::bad_alloc
};
