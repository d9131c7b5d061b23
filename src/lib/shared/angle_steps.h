// 補正角: the directions that angles snap to.
#pragma once

#include <vector>

#include "lib/records/geometry_types.h"

struct AngleSteps {
  int on = 1;
  double step = 0;  // 0: the sixteen that are usual

  std::vector<double> Directions(double base) const;              // all of them, whether they are on or not
  double Nearest(double base, double angle) const;                // the steps count from `base`
  DPOINT Snapped(DPOINT from, double base, DPOINT cursor) const;  // as far away as the cursor
};
