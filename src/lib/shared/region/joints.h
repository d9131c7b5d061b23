// Points that count as one where they lie within the tolerance. They are kept in a grid around the first one, so that
// far from the origin no digits are lost.
#pragma once

#include <unordered_map>

#include "lib/curves/curves.h"

class Joints {
 public:
  explicit Joints(double tolerance) : tolerance_(tolerance), cell_(std::fmax(tolerance, 1e-9) * kCellSize) {}

  int Find(DPOINT p) const;  // -1: none there
  int At(DPOINT p);          // a new one where there was none
  DPOINT operator[](int joint) const { return points_[static_cast<std::size_t>(joint)]; }

 private:
  static constexpr double kCellSize = 16;  // tolerances
  using Cell = std::pair<std::int64_t, std::int64_t>;
  struct Hash {
    std::size_t operator()(const Cell& cell) const {
      return static_cast<std::size_t>(cell.first) * 0x9E3779B97F4A7C15U + static_cast<std::size_t>(cell.second);
    }
  };
  Cell CellOf(double x, double y) const {
    return {static_cast<std::int64_t>(std::floor(x / cell_)), static_cast<std::int64_t>(std::floor(y / cell_))};
  }

  double tolerance_;
  double cell_;
  std::vector<DPOINT> points_;
  std::unordered_map<Cell, std::vector<int>, Hash> cells_;
};
