// Round pieces of pipes and fittings as they are seen from one side. In such a view z tells how near a point lies, and
// what is nearer hides the rest.
#pragma once

#include <map>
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

class Barrels {
 public:
  void Add(const Barrel& barrel, int rank);
  // What shows of a line whose own barrels have this rank. Of two that are equally near the lower rank hides the other.
  std::vector<PX_ELEMENT> Visible(const PX_ELEMENT& line, int rank) const;

 private:
  struct Ranked {
    Barrel barrel;
    DRECT box;
    int rank;
  };
  std::map<int, std::multimap<double, Ranked>> byWidth_;  // the power of two above it; there by their left sides
};
