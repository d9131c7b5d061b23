#include "lib/shared/angle_steps.h"

#include <numbers>
#include <span>

#include "lib/curves/angles.h"
#include "lib/shared/geometry.h"

namespace {

using geometry::kDegree;
constexpr int kUsual[] = {0, 30, 45, 60, 90, 120, 135, 150, 180, 210, 225, 240, 270, 300, 315, 330, 360};

}  // namespace

std::vector<double> AngleSteps::Directions(double base) const {
  constexpr double kWhole = 2 * std::numbers::pi - 0.001;
  constexpr int kMost = 400;
  std::vector<double> directions;
  if (step > 0) {
    for (int i = 0; i < kMost && i * step < kWhole; ++i) directions.push_back(base + i * step);
  } else {
    for (const int direction : std::span(kUsual).first(std::size(kUsual) - 1)) {
      directions.push_back(base + direction * kDegree);
    }
  }
  return directions;
}

double AngleSteps::Nearest(double base, double angle) const {
  if (on == 0) return angle;
  const double turned = KoCALNormalizeAngle(angle - base);
  if (step > 0) return KoCALNormalizeAngle(base + std::round(turned / step) * step);
  const int nearest =
      *std::ranges::min_element(kUsual, {}, [&](int direction) { return std::fabs(direction * kDegree - turned); });
  return KoCALNormalizeAngle(base + nearest * kDegree);
}

DPOINT AngleSteps::Snapped(DPOINT from, double base, DPOINT cursor) const {
  const double distance = std::hypot(cursor.x - from.x, cursor.y - from.y);
  if (on == 0 || distance == 0) return cursor;
  const double angle = Nearest(base, std::atan2(cursor.y - from.y, cursor.x - from.x));
  return geometry::Moved(from, geometry::Direction(angle) * distance);
}
