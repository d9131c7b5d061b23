// Round pieces of pipes and fittings as they are seen from one side. In such a view z tells how near a point lies, and
// what is nearer hides the rest.
#pragma once

#include <map>
#include <span>
#include <vector>

#include "lib/records/element.h"

struct Barrel {
  DPOINT ends[2]{};
  double radius = 0;

  std::vector<PX_ELEMENT> Sides() const;            // none where it runs along the sight
  std::vector<PX_ELEMENT> EndLines(int end) const;  // a line, the half that shows of an ellipse, or the whole
  std::vector<PX_ELEMENT> Outline() const;
  double NearnessAt(DPOINT point) const;           // of its middle
  bool Covers(DPOINT point, double beyond) const;  // also so far outside of its outline; below 0: only inside
};

void SetNearness(PX_ELEMENT& line, double z);

struct RankedBarrel {
  Barrel barrel;
  int rank;  // of two that are equally near the lower one hides the other
};

class HidingBarrels {
 public:
  explicit HidingBarrels(std::span<const RankedBarrel> barrels);
  std::vector<PX_ELEMENT> Visible(const PX_ELEMENT& line, int rank) const;  // what shows of it

 private:
  struct Boxed {
    DRECT box;
    RankedBarrel ranked;
  };
  std::map<int, std::vector<Boxed>> byWidth_;  // the power of two above it; there by their left sides
};
