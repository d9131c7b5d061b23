// An outline followed by hand: from a first piece on, along the only way or the one that the user picks.
#pragma once

#include "lib/shared/region/region_map.h"

class OutlineTrace {
 public:
  enum class State {
    kEmpty,     // waits for the first element
    kAtBranch,  // waits for one of Ways()
    kClosed,
    kCannotClose,    // nothing follows at one end of the first piece; still empty
    kLedNowhere,     // the last step was taken back
    kCrossedItself,  // likewise
  };

  explicit OutlineTrace(RegionMap& map) : map_(map) {}

  State Begin(PX_NODE* element, DPOINT pick);
  State Choose(DPOINT pick);  // the way nearest to it
  bool StepBack();            // to the choice before; false when there was nothing left

  const std::vector<int>& Pieces() const { return outline_; }  // of the map, in order
  const std::vector<int>& Ways() const { return ways_; }
  int WayNear(DPOINT p) const;  // -1: there are none
  std::vector<PX_ELEMENT> Outline() const;

 private:
  struct Branch {
    std::size_t length;  // of the outline when it got here
    int joint;
  };
  State Follow(int piece, int joint);
  State TakeBack(State why);
  std::vector<int> WaysFrom(int joint) const;
  void ReturnTo(const Branch& branch);

  RegionMap& map_;
  std::vector<int> outline_;
  std::vector<int> ways_;
  std::vector<Branch> branches_;
  int start_ = -1;  // the joint where the outline begins
};
