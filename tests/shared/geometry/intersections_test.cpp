/*
 * Tests the functions that cross two figures, all called through Cross. A table of worked cases
 * fixes results, positions and order; random pairs from Pairs then have to pass three independent
 * checks. Each point must lie on both figures, each change of side along a fine walk must have its
 * crossing, and turning both figures must turn the crossings with them.
 */
#include "figures.h"

namespace {

struct Intersections : WithTolerances {};

}  // namespace

TEST_F(Intersections, LieOnTheFiguresAsTheirPositionsSay) {
  struct Case {
    Figure f, g;
    // The number of crossings that lie on both pieces, or -1 for a degenerate figure such as a
    // circle of radius 0. Crossings on extended lines or whole curves add to the positions but not
    // to this.
    int result;
    // For two lines, 1 means off the second, 2 off the first and 3 off both. With a curve
    // involved, an odd value means off a piece, and 2 is added where a line or circle touches; the
    // circle that touches an ellipse at (5, 0) has plain 0.
    std::vector<int> positions;
    DPOINT first;
  };
  const Figure line = LineFrom({0, 0}, {10, 0});
  // Crossings on both pieces come before the others. Two circles of radius 5 with centres 8 apart
  // meet 4 along and 3 to either side, since 25 - 16 = 9, and (4, -3) comes first.
  const Case cases[] = {
      {line, LineFrom({5, -5}, {5, 5}), 1, {0}, {5, 0}},
      {line, LineFrom({15, -5}, {15, 5}), 0, {2}, {15, 0}},
      {line, LineFrom({5, 1}, {5, 5}), 0, {1}, {5, 0}},
      {line, LineFrom({15, 1}, {15, 5}), 0, {3}, {15, 0}},
      {line, LineFrom({10, -5}, {10, 5}), 1, {0}, {10, 0}},
      {line, LineFrom({0, 1}, {10, 1}), 0, {}, {}},
      {line, LineFrom({1, 1}, {1, 1}), -1, {}, {}},
      {line, CircleAt({5, 0}, 2), 2, {0, 0}, {3, 0}},
      {line, CircleAt({9, 0}, 3), 1, {0, 1}, {6, 0}},
      {line, CircleAt({5, 2}, 2), 1, {2}, {5, 0}},
      {line, CircleAt({15, 2}, 2), 0, {3}, {15, 0}},
      {line, CircleAt({5, 3}, 2), 0, {}, {}},
      {line, CircleAt({5, 0}, 20), 0, {1, 1}, {-15, 0}},
      {line, CircleAt({5, 0}, 0), -1, {}, {}},
      {CircleAt({0, 0}, 5), CircleAt({8, 0}, 5), 2, {0, 0}, {4, -3}},
      {CircleAt({0, 0}, 5), CircleAt({8, 0}, 3), 1, {2}, {5, 0}},
      {CircleAt({0, 0}, 5), CircleAt({2, 0}, 3), 1, {2}, {5, 0}},
      {CircleAt({0, 0}, 3), CircleAt({2, 0}, 5), 1, {2}, {-3, 0}},
      {CircleAt({0, 0}, 5), CircleAt({0, 0}, 5), 0, {}, {}},
      {CircleAt({0, 0}, 5), CircleAt({1, 0}, 3), 0, {}, {}},
      {line, ArcAt({5, 0}, 2, kPi / 2, 1.5 * kPi), 1, {0, 1}, {3, 0}},
      {line, ArcAt({5, 0}, 2, 1.5 * kPi, kPi / 2), 1, {0, 1}, {7, 0}},  // the one on it comes first
      {line, ArcAt({5, 0}, 2, 0, 2 * kPi), 2, {0, 0}, {3, 0}},
      {line, ArcAt({5, 0}, 2, 1, 1), -1, {}, {}},
      {line, ArcAt({5, 2}, 2, 0, kPi), 0, {3}, {5, 0}},
      {CircleAt({0, 0}, 5), ArcAt({8, 0}, 5, kPi / 2, kPi), 1, {0, 1}, {4, 3}},
      {ArcAt({0, 0}, 5, 0, kPi), ArcAt({8, 0}, 5, kPi / 2, kPi), 1, {0, 1}, {4, 3}},
      {ArcAt({0, 0}, 5, kPi, 2 * kPi), ArcAt({8, 0}, 5, kPi / 2, kPi), 0, {1, 1}, {}},
      {line, EllipseAt({5, 0}, {5, 4}, 0.5), 2, {0, 0}, {3, 0}},
      {line, EllipseAt({10, 0}, {10, 4}, 0.5), 1, {0, 1}, {8, 0}},
      {line, EllipseAt({5, 2}, {9, 2}, 0.5), 1, {2}, {5, 0}},
      {line, EllipseAt({15, 2}, {19, 2}, 0.5), 0, {3}, {15, 0}},
      {line, EllipseAt({5, 3}, {9, 3}, 0.5), 0, {}, {}},
      {line, EllipseAt({5, 0}, {9, 0}, 1e-9), 0, {}, {}},
      {line, EllipseAt({5, 0}, {5, 0}, 1), -1, {}, {}},
      {line, EllipticArcAt({5, 0}, {9, 0}, 0.5, kPi / 2, 1.5 * kPi), 1, {0, 1}, {1, 0}},
      {CircleAt({0, 0}, 0), EllipseAt({0, 0}, {5, 0}, 0.5), -1, {}, {}},
      {CircleAt({0, 0}, 5), EllipseAt({7, 0}, {9, 0}, 9), 1, {0}, {5, 0}},
      {ArcAt({0, 0}, 5, 0, kPi), EllipseAt({8, 0}, {8, 5}, 1), 1, {0, 1}, {4, 3}},
      {EllipseAt({0, 0}, {10, 0}, 0.5), EllipseAt({0, 0}, {0, 5}, 2), 0, {}, {}},  // the same
      {EllipseAt({0, 0}, {10, 0}, 0.5), EllipseAt({0, 0}, {0, 10}, 0.5), 4, {0, 0, 0, 0}, {}},
      {EllipseAt({0, 0}, {10, 0}, 0.5), EllipticArcAt({0, 0}, {0, 10}, 0.5, 0, 1.5 * kPi), 3, {0, 0, 0, 1}, {}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::Message() << "case " << &c - cases);
    const Crossings found = Cross(c.f, c.g);
    EXPECT_EQ(found.result, c.result);
    ASSERT_EQ(found.count, static_cast<int>(c.positions.size()));
    // Slots past the count must still hold the 99 that Crossings starts with.
    for (int i = 0; i < 4; ++i) EXPECT_EQ(found.points[i].position, i < found.count ? c.positions[i] : 99);
    // The first point is compared only if a crossing lies on both pieces and there are at most
    // two; the rows with more leave it empty.
    if (found.result <= 0 || found.count > 2) continue;
    EXPECT_NEAR(found.points[0].point.x, c.first.x, 1e-12);
    EXPECT_NEAR(found.points[0].point.y, c.first.y, 1e-12);
  }
}

TEST_F(Intersections, LieOnBothFiguresNearAndFarFromTheOrigin) {
  for (const double far : {0.0, 1e6, 1e7}) {
    SCOPED_TRACE(far);
    // Allows for coarser doubles far out: at 1e7 it is 1.1e-6.
    const double tolerance = 1e-6 + far * 1e-14;
    Pairs pairs{.origin = {far, -far, 0}};
    int found = 0;
    for (int i = 0; i < 20000; ++i) {
      const auto [f, g] = pairs.Next();
      const Crossings crossings = Cross(f, g);
      // Pairs makes no degenerate figures, so -1 is wrong here, and so is the -2 that Cross gives
      // for kinds in the wrong order.
      ASSERT_GE(crossings.result, 0);
      for (int k = 0; k < crossings.count; ++k) {
        ASSERT_LE(std::fabs(DistanceFrom(f, crossings.points[k].point)), tolerance) << i;
        ASSERT_LE(std::fabs(DistanceFrom(g, crossings.points[k].point)), tolerance) << i;
        ++found;
      }
    }
    EXPECT_GT(found, 10000);
  }
}

TEST_F(Intersections, AreAllThatAFineSubdivisionFinds) {
  constexpr int kSteps = 1000;
  constexpr double kClearlyOff = 5e-6;
  for (const double far : {0.0, 1e6}) {
    Pairs pairs{.origin = {far, far, 0}};
    int checked = 0;
    for (int i = 0; i < 1000; ++i) {
      const auto [f, g] = pairs.Next();
      const Crossings crossings = Cross(f, g);
      std::optional<double> lastParameter;
      double lastSide = 0;
      for (int step = 0; step <= kSteps; ++step) {
        const double parameter = static_cast<double>(step) / kSteps;
        const double side = DistanceFrom(g, PointAt(f, parameter));
        // So close to g the sign of the distance says little. Skipping the sample keeps the last
        // clear one, so the interval searched for a crossing grows beyond one step.
        if (std::fabs(side) < kClearlyOff) continue;
        if (lastParameter && side * lastSide < 0) {
          const DPOINT ends[] = {PointAt(f, *lastParameter), PointAt(f, parameter)};
          const auto isOn = [&](DPOINT p) { return IsOnPiece(f, p) && IsOnPiece(g, p); };
          const bool found = std::any_of(crossings.points, crossings.points + crossings.count, [&](auto& crossing) {
            const double at = ParameterOf(f, crossing.point);
            if (at < *lastParameter - 1e-12 || at > parameter + 1e-12) return false;
            // If just one end of the interval is on both pieces, a piece ends in between and
            // either position will do. Otherwise the position must agree, even meaning on both.
            // Two lines fit this as well, because the walk stays on f and leaves only 0 and 1.
            return isOn(ends[0]) != isOn(ends[1]) || isOn(ends[0]) == (crossing.position % 2 == 0);
          });
          // Two lines that run nearly alike may count as parallel and report no crossing, even
          // where their sides change.
          const bool parallel = f.kind == Figure::Line && g.kind == Figure::Line && crossings.count == 0;
          ASSERT_TRUE(found || parallel) << i << ": " << f.kind << " and " << g.kind << " at " << parameter;
          ++checked;
        }
        lastParameter = parameter;
        lastSide = side;
      }
    }
    EXPECT_GT(checked, 500);
  }
}

TEST_F(Intersections, TurnWithTheWholeFigure) {
  Pairs pairs{.origin = {1e6, 1e6, 0}};
  int compared = 0;
  for (int i = 0; i < 5000; ++i) {
    const Figure f = pairs.Any();
    const Figure g = pairs.Any();
    // Cross takes the kinds in rising order only, which leaves about 15 of 25 combinations.
    if (f.kind > g.kind) continue;
    const double angle = pairs.Real(0, 2 * kPi);
    const Crossings before = Cross(f, g);
    const Crossings after = Cross(Turned(f, pairs.origin, angle), Turned(g, pairs.origin, angle));
    ASSERT_EQ(after.result, before.result) << i;
    ASSERT_EQ(after.count, before.count) << i;
    for (int k = 0; k < before.count; ++k) {
      DPOINT expected{};
      KoCAL2ROT(&before.points[k].point, 1, pairs.origin, angle, &expected);
      // Looser than the distance checks, because where figures meet at a shallow angle a tiny
      // rounding moves the crossing far along them. Comparing by index also demands the same order
      // after the turn.
      ASSERT_NEAR(after.points[k].point.x, expected.x, 1e-3) << i;
      ASSERT_NEAR(after.points[k].point.y, expected.y, 1e-3) << i;
      ++compared;
    }
  }
  EXPECT_GT(compared, 1000);
}
