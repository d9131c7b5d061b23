#include "lib/exchange/jww/solids.h"

#include <cmath>
#include <numbers>

#include "lib/curves/angles.h"

namespace jww {

namespace {

using geometry::Moved;
using geometry::Vector;

constexpr double kNear = 1e-4;
constexpr double kTurn = 2 * std::numbers::pi;
using geometry::kDegree;

bool IsNear(double a, double b) { return std::fabs(a - b) <= kNear; }
bool IsNear(DPOINT a, DPOINT b) { return geometry::Distance(a, b) <= kNear; }

enum Style { kPlain = 100, kDisc = 101, kRing = 105, kEvenRing = 106, kOutline = 111 };

// Shapes of a circle or an ellipse tell it in place of their corners.
struct Round {
  DPOINT centre;
  double radius, flatness, tilt, start, sweep;
  double inner;  // the radius inside a ring; for others what shape it is

  explicit Round(const DPOINT (&p)[4], double scale)
      : centre{p[0].x / scale, p[0].y / scale, 0},
        radius(p[1].x / scale),
        flatness(p[1].y),
        tilt(p[2].x),
        start(p[2].y),
        sweep(p[3].x),
        inner(p[3].y) {}

  bool IsWhole() const { return IsNear(std::fabs(sweep), kTurn); }
  bool IsCircle() const { return IsNear(flatness, 1); }

  // Of the ellipse with this radius.
  Vector Turned(double x, double y) const {
    const Vector along = geometry::Direction(IsCircle() ? 0 : tilt);
    return along * x + geometry::Left(along) * (y * (IsCircle() ? 1 : flatness));
  }
  DPOINT At(double r, double angle) const { return Moved(centre, Turned(r * std::cos(angle), r * std::sin(angle))); }
  Vector Slope(double angle) const { return Turned(-std::sin(angle), std::cos(angle)); }

  Feature Arc(double r, double from, double over) const {
    const auto degrees = [](double angle) { return geometry::NormalizeAngle(angle) / kDegree; };
    const int isClockwise = over < 0;
    if (IsCircle()) return feature::Arc{{}, centre, r, isClockwise, degrees(from), degrees(from + over)};
    return feature::EllipseArc{
        {}, centre, r, r * flatness, isClockwise, tilt / kDegree, degrees(from), degrees(from + over)};
  }
  std::vector<Feature> Whole(double r) const {
    return {Arc(r, start, std::numbers::pi), Arc(r, start + std::numbers::pi, std::numbers::pi)};
  }
};

Feature Lines(std::vector<DPOINT> points) { return feature::Polyline{{0, 1, 1, 1}, std::move(points)}; }

// Where the tangents at both ends meet; where they never do, the shape ends at its chord.
std::vector<DPOINT> AlongTangents(const Round& round, DPOINT from, DPOINT to) {
  const Vector a = round.Slope(round.start), b = round.Slope(round.start + round.sweep);
  const double sine = geometry::Cross(a, b);
  if (std::fabs(sine) < 1e-9 * geometry::Length(a) * geometry::Length(b)) return {to, from};
  return {to, Moved(from, a * (geometry::Cross(geometry::From(from, to), b) / sine)), from};
}

SolidShape RoundShape(const Round& round, int style, double scale) {
  const DPOINT from = round.At(round.radius, round.start), to = round.At(round.radius, round.start + round.sweep);
  const Feature arc = round.Arc(round.radius, round.start, round.sweep);
  if (style == kOutline) {
    if (!round.IsWhole()) return {{arc}, {}, true};
    if (round.IsCircle()) return {{feature::Circle{{}, round.centre, round.radius}}, {}, true};
    const double minor = round.radius * round.flatness;
    return {{feature::Ellipse{{}, round.centre, round.radius, minor, round.tilt / kDegree}}, {}, true};
  }
  const bool isDisc = style == kDisc && IsNear(round.inner, 100);
  if (style == kRing || style == kEvenRing) {
    const double inner = round.inner / scale;
    const bool hasNoHole = style == kEvenRing && round.flatness * round.radius - (round.radius - inner) <= kNear;
    if (hasNoHole) return {round.Whole(round.radius), {}};
    if (round.IsWhole()) return {round.Whole(round.radius), round.Whole(inner)};
    const double end = round.start + round.sweep;
    return {{arc, Lines({to, round.At(inner, end)}), round.Arc(inner, end, -round.sweep),
             Lines({round.At(inner, round.start), from})},
            {}};
  }
  if (isDisc || (round.IsWhole() && (IsNear(round.inner, 0) || IsNear(round.inner, 5))))
    return {round.Whole(round.radius), {}};
  if (IsNear(round.inner, 0)) return {{Lines({round.centre, from}), arc, Lines({to, round.centre})}, {}};
  if (IsNear(round.inner, 5)) return {{arc, Lines({to, from})}, {}};
  if (IsNear(round.inner, -1)) return {{arc, Lines(AlongTangents(round, from, to))}, {}};
  return {};
}

}  // namespace

SolidShape ShapeOf(const Solid& solid, double scale) {
  const int style = solid.head.style;
  if (style > kPlain) {
    const bool isKnown = style == kDisc || style == kRing || style == kEvenRing || style == kOutline;
    return isKnown ? RoundShape(Round(solid.corners, scale), style, scale) : SolidShape();
  }
  DPOINT p[4];
  for (int i = 0; i < 4; ++i) p[i] = {solid.corners[i].x / scale, solid.corners[i].y / scale, 0};
  const auto isSame = [&](int a, int b) { return IsNear(solid.corners[a], solid.corners[b]); };
  if (!isSame(2, 3)) return {{Lines({p[0], p[1], p[2], p[3], p[0]})}, {}};
  if (isSame(0, 2) || isSame(1, 2)) return {{feature::Line{{}, p[0], p[1]}}, {}, true};
  return {{Lines({p[0], p[1], p[2], p[0]})}, {}};
}

// ---- shapes that are written ----

namespace {

// An arc and what closes it.
std::optional<Solid> RoundWithin(const Items& outline) {
  if (outline.size() != 2) return {};
  const feature::Arc* arcs[2];
  for (std::size_t i = 0; i < 2; ++i) arcs[i] = std::get_if<feature::Arc>(&outline[i].feature);
  const feature::Arc* const arc = arcs[0] != nullptr ? arcs[0] : arcs[1];
  if (arc == nullptr) return {};
  const bool isWhole = arcs[0] != nullptr && arcs[1] != nullptr;
  if (isWhole && (!IsNear(arcs[0]->centre, arcs[1]->centre) || !IsNear(arcs[0]->radius, arcs[1]->radius))) return {};
  const auto* const chord = std::get_if<feature::Polyline>(&outline[arc == arcs[0] ? 1 : 0].feature);
  if (!isWhole && (chord == nullptr || chord->points.size() != 2)) return {};
  constexpr double kWhole = 100, kByChord = 5;
  Solid solid;
  solid.head.style = kDisc;
  solid.corners[0] = arc->centre;
  solid.corners[1] = {arc->radius, 1, 0};
  solid.corners[2] = {0, isWhole ? 0 : arc->start * kDegree, 0};
  solid.corners[3] = {isWhole ? kTurn : SweepOf(*arc), isWhole ? kWhole : kByChord, 0};
  return solid;
}

void AddCorners(const Feature& piece, std::vector<DPOINT>& corners) {
  constexpr double kStep = 10 * kDegree;
  const auto add = [&](const auto& arc, const auto& at) {
    const double sweep = SweepOf(arc);
    const int steps = std::max(1, static_cast<int>(std::ceil(std::fabs(sweep) / kStep)));
    for (int i = 0; i <= steps; ++i) corners.push_back(at(arc.start * kDegree + sweep * i / steps));
  };
  if (const auto* const arc = std::get_if<feature::Arc>(&piece)) {
    add(*arc, [&](double angle) { return Moved(arc->centre, geometry::Direction(angle) * arc->radius); });
  } else if (const auto* const part = std::get_if<feature::EllipseArc>(&piece)) {
    const Vector axis = geometry::Direction(part->tilt * kDegree);
    add(*part, [&](double angle) {
      const Vector on = geometry::Direction(angle);
      return Moved(part->centre, axis * (part->radiusX * on.x) + geometry::Left(axis) * (part->radiusY * on.y));
    });
  } else if (const auto* const line = std::get_if<feature::Polyline>(&piece)) {
    corners.insert(corners.end(), line->points.begin(), line->points.end());
  } else if (const auto* const spline = std::get_if<feature::Spline>(&piece)) {
    corners.insert(corners.end(), spline->points.begin(), spline->points.end());
  }
}

}  // namespace

// Between two levels on which corners lie, the area consists of pieces with four corners.
std::vector<Solid> SolidsWithin(std::span<const Items* const> outlines) {
  if (outlines.size() == 1) {
    if (const std::optional<Solid> round = RoundWithin(*outlines[0])) return {*round};
  }
  std::vector<std::pair<DPOINT, DPOINT>> sides;  // upwards
  std::vector<double> levels;
  for (const Items* const outline : outlines) {
    std::vector<DPOINT> corners;
    for (const Item& item : *outline) AddCorners(item.feature, corners);
    for (std::size_t i = 0; i < corners.size(); ++i) {
      const DPOINT a = corners[i], b = corners[(i + 1) % corners.size()];
      sides.push_back(a.y < b.y ? std::pair(a, b) : std::pair(b, a));
      levels.push_back(a.y);
    }
  }
  std::ranges::sort(levels);
  std::vector<Solid> solids;
  for (std::size_t i = 0; i + 1 < levels.size(); ++i) {
    const double low = levels[i], high = levels[i + 1];
    if (high - low <= kNear) continue;
    std::vector<std::pair<double, double>> ends;  // of the sides between them
    for (const auto& [start, end] : sides) {
      if (start.y > low || end.y < high) continue;
      const auto at = [&](double y) { return start.x + (end.x - start.x) * (y - start.y) / (end.y - start.y); };
      ends.emplace_back(at(low), at(high));
    }
    std::ranges::sort(ends, {}, [](const auto& side) { return side.first + side.second; });
    for (std::size_t k = 0; k + 1 < ends.size(); k += 2) {
      const auto& [left, right] = std::pair(ends[k], ends[k + 1]);
      Solid& solid = solids.emplace_back();
      const DPOINT corners[] = {
          {left.first, low, 0}, {right.first, low, 0}, {right.second, high, 0}, {left.second, high, 0}};
      std::ranges::copy(corners, solid.corners);
    }
  }
  return solids;
}

}  // namespace jww
