#include "tolerances.h"

#include <random>

namespace {

struct Intersections : WithTolerances {};

// A line, a circle or an arc.
struct Figure {
  enum Kind { Line, Circle, Arc } kind;
  DPOINT a, b;  // the line's ends, or the centre in `a`
  double radius = 0, start = 0, end = 0;
};

struct Crossings {
  int result = 0;
  int count = 0;
  KoCALCrossPoint points[2] = {{{}, 99}, {{}, 99}};
};

Crossings Cross(const Figure& f, const Figure& g) {
  Crossings c;
  int* n = &c.count;
  const auto is = [&](Figure::Kind a, Figure::Kind b) { return f.kind == a && g.kind == b; };
  if (is(Figure::Line, Figure::Line)) c.result = KoCAL2CLL(f.a, f.b, g.a, g.b, c.points, n);
  if (is(Figure::Line, Figure::Circle)) c.result = KoCAL2CLC(f.a, f.b, g.a, g.radius, c.points, n);
  if (is(Figure::Line, Figure::Arc)) c.result = KoCAL2CLA(f.a, f.b, g.a, g.radius, g.start, g.end, c.points, n);
  if (is(Figure::Circle, Figure::Circle)) c.result = KoCAL2CCC(f.a, f.radius, g.a, g.radius, c.points, n);
  if (is(Figure::Circle, Figure::Arc)) c.result = KoCAL2CCA(f.a, f.radius, g.a, g.radius, g.start, g.end, c.points, n);
  if (is(Figure::Arc, Figure::Arc)) {
    c.result = KoCAL2CAA(f.a, f.radius, f.start, f.end, g.a, g.radius, g.start, g.end, c.points, n);
  }
  return c;
}

Figure LineFrom(DPOINT a, DPOINT b) { return {Figure::Line, a, b}; }
Figure CircleAt(DPOINT centre, double radius) { return {Figure::Circle, centre, {}, radius}; }
Figure ArcAt(DPOINT centre, double radius, double start, double end) {
  return {Figure::Arc, centre, {}, radius, start, end};
}

// Measured in more digits than the functions have.
double DistanceFrom(const Figure& figure, DPOINT p) {
  using Exact = long double;
  const Exact x = Exact(p.x) - figure.a.x;
  const Exact y = Exact(p.y) - figure.a.y;
  if (figure.kind != Figure::Line) return static_cast<double>(std::fabs(std::hypot(x, y) - figure.radius));
  const Exact dx = Exact(figure.b.x) - figure.a.x;
  const Exact dy = Exact(figure.b.y) - figure.a.y;
  return static_cast<double>(std::fabs(dx * y - dy * x) / std::hypot(dx, dy));
}

Figure Turned(const Figure& figure, DPOINT about, double angle) {
  Figure turned = figure;
  KoCAL2ROT(&figure.a, 1, about, angle, &turned.a);
  KoCAL2ROT(&figure.b, 1, about, angle, &turned.b);
  turned.start = KoCALNormalizeAngle(figure.start + angle);
  turned.end = KoCALNormalizeAngle(figure.end + angle);
  return turned;
}

// Pairs that cross, miss, touch or run nearly alike, somewhere around `origin`.
struct Pairs {
  std::mt19937 random{7};
  DPOINT origin;

  double Real(double from, double to) { return std::uniform_real_distribution(from, to)(random); }
  DPOINT Near(DPOINT p, double by) { return {p.x + Real(-by, by), p.y + Real(-by, by), 0}; }
  DPOINT Out(DPOINT p, double angle, double by) { return {p.x + by * std::cos(angle), p.y + by * std::sin(angle), 0}; }

  Figure Any() {
    const DPOINT p = Near(origin, 1000);
    switch (random() % 3) {
      case 0: return LineFrom(p, Near(origin, 1000));
      case 1: return CircleAt(p, Real(1, 1000));
      default: return ArcAt(p, Real(1, 1000), Real(0, 3), Real(3.1, 6.2));
    }
  }
  std::pair<Figure, Figure> Next() {
    Figure f = Any();
    Figure g = Any();
    const double gap = std::pow(10, Real(-9, -2)) * (random() % 2 == 0 ? 1 : -1);  // around the tolerance
    if (random() % 2 == 0) {
      const double angle = Real(0, 2 * kPi);
      if (f.kind != Figure::Line && g.kind != Figure::Line) {
        const double apart = random() % 2 == 0 ? f.radius + g.radius : std::fabs(f.radius - g.radius);
        g.a = Out(f.a, angle, apart + gap);
      } else if (f.kind == Figure::Line && g.kind == Figure::Line) {
        g = LineFrom(Near(f.a, 1e-2), Near(f.b, 1));
      } else {
        const Figure& round = f.kind == Figure::Line ? g : f;
        const DPOINT foot = Out(round.a, angle, round.radius + gap);
        (f.kind == Figure::Line ? f : g) =
            LineFrom(Out(foot, angle + kPi / 2, Real(-500, 100)), Out(foot, angle + kPi / 2, Real(200, 500)));
      }
    }
    return f.kind <= g.kind ? std::pair{f, g} : std::pair{g, f};
  }
};

}  // namespace

TEST_F(Intersections, LieOnTheFiguresAsTheirPositionsSay) {
  struct Case {
    Figure f, g;
    int result;
    std::vector<int> positions;
    DPOINT first;
  };
  const Figure line = LineFrom({0, 0}, {10, 0});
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
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::Message() << "case " << &c - cases);
    const Crossings found = Cross(c.f, c.g);
    EXPECT_EQ(found.result, c.result);
    ASSERT_EQ(found.count, static_cast<int>(c.positions.size()));
    for (int i = 0; i < 2; ++i) EXPECT_EQ(found.points[i].position, i < found.count ? c.positions[i] : 99);
    if (found.result <= 0) continue;
    EXPECT_NEAR(found.points[0].point.x, c.first.x, 1e-12);
    EXPECT_NEAR(found.points[0].point.y, c.first.y, 1e-12);
  }
}

TEST_F(Intersections, LieOnBothFiguresNearAndFarFromTheOrigin) {
  for (const double far : {0.0, 1e6, 1e7}) {
    SCOPED_TRACE(far);
    const double tolerance = 1e-6 + far * 1e-14;
    Pairs pairs{.origin = {far, -far, 0}};
    int found = 0;
    for (int i = 0; i < 20000; ++i) {
      const auto [f, g] = pairs.Next();
      const Crossings crossings = Cross(f, g);
      ASSERT_GE(crossings.result, 0);
      for (int k = 0; k < crossings.count; ++k) {
        ASSERT_LE(DistanceFrom(f, crossings.points[k].point), tolerance) << i;
        ASSERT_LE(DistanceFrom(g, crossings.points[k].point), tolerance) << i;
        ++found;
      }
    }
    EXPECT_GT(found, 10000);
  }
}

TEST_F(Intersections, TurnWithTheWholeFigure) {
  Pairs pairs{.origin = {1e6, 1e6, 0}};
  int compared = 0;
  for (int i = 0; i < 5000; ++i) {
    const Figure f = pairs.Any();
    const Figure g = pairs.Any();
    if (f.kind > g.kind) continue;
    const double angle = pairs.Real(0, 2 * kPi);
    const Crossings before = Cross(f, g);
    const Crossings after = Cross(Turned(f, pairs.origin, angle), Turned(g, pairs.origin, angle));
    ASSERT_EQ(after.result, before.result) << i;
    ASSERT_EQ(after.count, before.count) << i;
    for (int k = 0; k < before.count; ++k) {
      DPOINT expected{};
      KoCAL2ROT(&before.points[k].point, 1, pairs.origin, angle, &expected);
      ASSERT_NEAR(after.points[k].point.x, expected.x, 1e-3) << i;
      ASSERT_NEAR(after.points[k].point.y, expected.y, 1e-3) << i;
      ++compared;
    }
  }
  EXPECT_GT(compared, 1000);
}
