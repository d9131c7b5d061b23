/*
 * Numbers points so that one within the tolerance of an earlier point gets that point's number. At
 * asks Find first and adds a point where none is near.
 */
#include "lib/shared/region/joints.h"

using namespace geometry;

int Joints::Find(DPOINT p) const {
  if (points_.empty()) return -1;
  const Vector v = From(points_[0], p);
  // Cells are at least 16 tolerances wide, so the box around p meets at most two each way.
  const Cell low = CellOf(v.x - tolerance_, v.y - tolerance_);
  const Cell high = CellOf(v.x + tolerance_, v.y + tolerance_);
  int nearest = -1;
  double least = tolerance_;
  for (Cell cell = low; cell.first <= high.first; ++cell.first) {
    for (cell.second = low.second; cell.second <= high.second; ++cell.second) {
      const auto found = cells_.find(cell);
      if (found == cells_.end()) continue;
      for (const int joint : found->second) {
        const double distance = Distance((*this)[joint], p);
        if (distance > least) continue;
        least = distance;
        nearest = joint;
      }
    }
  }
  return nearest;
}

int Joints::At(DPOINT p) {
  const int found = Find(p);
  if (found >= 0) return found;
  // Stored first, since the very first point is its own origin.
  points_.push_back(p);
  const Vector v = From(points_[0], p);
  const int joint = static_cast<int>(points_.size()) - 1;
  cells_[CellOf(v.x, v.y)].push_back(joint);
  return joint;
}
