#include "lib/shared/geometry.h"

#include <random>

#include "bench.h"

namespace {

struct Line {
  DPOINT start;
  DPOINT end;
};

constexpr int kPairs = 1'000'000;

// Each line crosses the next one.
std::vector<Line> RandomLines() {
  std::mt19937 random{1};
  std::uniform_real_distribution<double> within(1e6, 1e6 + 1000);
  std::vector<Line> lines(kPairs + 1);
  for (Line& line : lines) line = {{within(random), within(random), 0}, {within(random), within(random), 0}};
  return lines;
}

const std::vector<Line> kLines = RandomLines();
std::vector<KoCALCrossPoint> crossings(kPairs);

void Intersections() {
  const double tolerances[] = {1e-6, 1e-4};
  KoCAL_INIT(tolerances);
  for (int i = 0; i < kPairs; ++i) {
    const Line& a = kLines[i];
    const Line& b = kLines[i + 1];
    int count = 0;
    KoCAL2CLL(a.start, a.end, b.start, b.end, &crossings[i], &count);
  }
  bench::Use(crossings);
}

// Solves the equations of both lines, a x + b y = c, and asks nothing.
void BareFormula() {
  for (int i = 0; i < kPairs; ++i) {
    const auto& [p1, p2] = kLines[i];
    const auto& [p3, p4] = kLines[i + 1];
    const double a1 = p2.y - p1.y;
    const double b1 = p1.x - p2.x;
    const double c1 = a1 * p1.x + b1 * p1.y;
    const double a2 = p4.y - p3.y;
    const double b2 = p3.x - p4.x;
    const double c2 = a2 * p3.x + b2 * p3.y;
    const double determinant = a1 * b2 - a2 * b1;
    crossings[i].point = {(c1 * b2 - c2 * b1) / determinant, (a1 * c2 - a2 * c1) / determinant, 0};
  }
  bench::Use(crossings);
}

const bench::Row kIntersections{"a million line intersections", 3, Intersections, BareFormula};

}  // namespace
