#include "lib/shared/geometry/kernel.h"

using namespace geometry;

bool IsInvalidDouble(double value) { return !std::isfinite(value); }

double SafeAtan2(double y, double x) {
  const double angle = std::atan2(y, x);
  return (y == 0 && x == 0) || IsInvalidDouble(angle) ? 0 : angle;
}

int KoCALEllAngPoint2(DPOINT centre, DPOINT axisEnd, double ratio, double angle, DPOINT* point) {
  if (!IsReady("KoCALEllAngPoint2", kNotReady)) return 0;
  const Ellipse ellipse(centre, axisEnd, ratio);
  if (ellipse.IsTooShort() || !(ellipse.second > 0)) {
    return Fail("KoCALEllAngPoint2", 101, "指定された半径がない！"_sj);
  }
  Put(point, ellipse.InDirection(angle));
  return 1;
}

int KoCALEllAngPoint2(DPOINT centre, double radius, double ratio, double rotation, double angle, DPOINT* point) {
  return KoCALEllAngPoint2(centre, Moved(centre, Direction(rotation) * radius), ratio, angle, point);
}

int KoCALChkEllipse(DPOINT centre, DPOINT axisEnd, double ratio, double start, double end, DPOINT p, int* position) {
  *position = 99;
  if (!IsReady("KoCALChkEllipse", kNotReady)) return 0;
  const Ellipse ellipse(centre, axisEnd, ratio);
  if (ellipse.IsTooShort()) return Fail("KoCALChkEllipse", 101, "指定された半径がない！"_sj);
  const bool onEllipse = std::fabs(ellipse.Aside(ellipse.Inward(p))) <= tolerances.length;
  *position = onEllipse ? Arc{ellipse, start, end}.Position(p) : 0;
  return 1;
}
