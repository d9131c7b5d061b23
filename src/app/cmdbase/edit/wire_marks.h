// Where on a wire its marks stand. Its line may be bent; they go along as they are: ticks together, an arrow with the
// end of the wire, both sides of a gap with what crosses there. So does the number of its circuit, frame and text.
#pragma once

#include <optional>
#include <vector>

#include "lib/cadapi/cadapi.h"

class WireMarks {
 public:
  explicit WireMarks(PX_NODE* group);  // of any kind, or null: only wires and their numbers have some

  std::optional<DPOINT> PlaceOf(PX_NODE* member, const PX_ELEMENT& record) const;  // nothing: it is no mark
  DPOINT GapAt(DPOINT point) const;  // the middle of the gap that begins or ends there, else the point

 private:
  bool IsSide(DPOINT point) const;

  enum { OTHER, WIRE, NUMBER } kind_ = OTHER;
  std::optional<DRECT> together_;  // ticks, or the texts of a number
  std::optional<DPOINT> end_;
  std::vector<DPOINT> sides_;  // of gaps
  std::vector<DPOINT> middles_;
};
