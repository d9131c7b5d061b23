// The steps by which the user places a riser: on a free place, on a wire or a line, or beside it where he says so; then
// the way that it leads.
#pragma once

#include "app/cmdelec/wiring/path.h"
#include "app/cmdelec/wiring/style.h"

class RiserSteps {
 public:
  enum Step { PLACE, SIDE, WAY };

  Step Next() const { return step_; }
  void Drop() { *this = {}; }
  void StepBack();

  ElementTree At(DPOINT cursor, const WireStyle& style) const;            // to show
  std::optional<ElementTree> Take(DPOINT point, const WireStyle& style);  // once all is given

 private:
  void TakePlace(DPOINT point);
  DPOINT Beside(DPOINT cursor, const WireStyle& style) const;

  Step step_ = PLACE;
  DPOINT place_{};
  Path line_;  // that it lies beside
};
