// Gaps at crossings with pipes that are about to change. They come back where these cross then, as they looked before,
// also in what lies behind a valve.
#pragma once

#include "lib/piping/edit.h"

class KeptGaps {
 public:
  // Closed until then. Those between pipes that change in the same way stay as they are.
  KeptGaps(PipingEdit& edit, std::span<PX_NODE* const> pipes, std::span<PX_NODE* const> alike = {});
  void Open(PipingEdit& edit) const;

 private:
  struct Gap {
    PX_NODE *upper, *lower;
    PipingSettings look;
  };
  std::vector<Gap> gaps_;
};
