/*
 * Tells where points and elements lie against a border of lines and curves, and builds areas,
 * merged outlines and comparisons of regions on that. The constructor splits the border into
 * stretches that only rise or only fall and sorts them into level stripes, so that Find can look
 * through one stripe for the border itself and for crossings to the right. Cut divides an element
 * where it meets the border and asks Find about the middle of each stretch; Clip and the
 * comparisons work on those parts.
 */
#include "lib/shared/region/region.h"

#include "lib/curves/boxes.h"
#include "lib/records/roles.h"
#include "lib/shared/geometry/connected_chain.h"
#include "lib/shared/region/joints.h"

using namespace geometry;

namespace {

constexpr double kHalfTurn = std::numbers::pi;

}  // namespace

// ---- the border ----

Region::Region(std::span<const PX_ELEMENT> border) {
  Joints joints(tolerances.length);  // so that a ray passes no gap between neighbours
  for (const PX_ELEMENT& element : border) {
    if (!HasFigure(element.type)) continue;
    const ElementFigure& figure = figures_.emplace_back(element);
    if (!figure.IsUsable()) {
      figures_.pop_back();
      continue;
    }
    reaches_.push_back(ReachOf(figure));
    const int index = static_cast<int>(figures_.size()) - 1;
    // Ends that nearly meet get the very same height, so the crossing counts of neighbours agree
    // at their joint.
    const DPOINT start = joints[joints.At(figure.At(0))];
    const DPOINT end = joints[joints.At(figure.At(1))];
    if (figure.IsLine()) {
      AddRise({index, start.y, end.y, std::fmin(start.x, end.x), std::fmax(start.x, end.x), 0, 0});
    } else {
      AddCurve(index, start.y, end.y);
    }
  }
  FillRows();
}

// With angles counted from turn, the height of a point is centre.y + height * cos(angle): the
// curve falls from 0 to half a turn and rises from there to a full one. A circle with a = (r, 0)
// and b = (0, r) that starts at 0 runs from -90 to 270 degrees and gives three stretches: up to
// the top, down to the bottom and up to its start.
void Region::AddCurve(int figure, double startY, double endY) {
  const ElementCurve& curve = figures_[static_cast<std::size_t>(figure)].AsCurve();
  const double reach = std::hypot(curve.a.x, curve.b.x);
  const double height = std::hypot(curve.a.y, curve.b.y);
  const double turn = std::atan2(curve.b.y, curve.a.y);
  const double start = curve.start - turn;
  const double end = start + curve.sweep;
  double from = start;
  double fromY = startY;
  while (from < end) {
    // The small addend keeps a start that rounding put just under a multiple of half a turn from
    // giving a stretch of almost no length.
    const double half = std::floor(from / kHalfTurn + 1e-12);  // even ones fall
    const double next = (half + 1) * kHalfTurn;
    const bool falls = std::fmod(half, 2) == 0;
    const double toY = next < end ? curve.centre.y + (falls ? -height : height) : endY;
    AddRise({figure, fromY, toY, curve.centre.x - reach, curve.centre.x + reach, turn, falls ? 1.0 : -1.0});
    from = next;
    fromY = toY;
  }
}

void Region::AddRise(const Rise& rise) {
  const double bottom = std::fmin(rise.fromY, rise.toY);
  const double top = std::fmax(rise.fromY, rise.toY);
  const DRECT own{rise.left, top, rise.right, bottom};
  // The first box replaces the zero extent, which would otherwise pull the origin in.
  extent_ = rises_.empty() ? own : Around(extent_, own);
  rises_.push_back(rise);
}

void Region::FillRows() {
  constexpr std::size_t kMostRows = 256;
  rows_.resize(std::clamp<std::size_t>(rises_.size() / 2, 1, kMostRows));
  for (std::size_t i = 0; i < rises_.size(); ++i) {
    const auto [bottom, top] = std::minmax(rises_[i].fromY, rises_[i].toY);
    // Widened by the tolerance, so that the one row at a point's height also holds the borders
    // that the point just touches. The vectors lie side by side in rows_, so their addresses can
    // be counted through.
    const std::vector<int>* last = &RowOf(top + tolerances.length);
    for (const std::vector<int>* row = &RowOf(bottom - tolerances.length); row <= last; ++row) {
      rows_[static_cast<std::size_t>(row - rows_.data())].push_back(static_cast<int>(i));
    }
  }
}

const std::vector<int>& Region::RowOf(double y) const {
  const double height = extent_.top - extent_.bottom;
  // Heights beyond the extent fall into the first or last row. With an extent from 0 to 100 and 10
  // rows, 37 gives row 3, and 100 gives 10, which is held to 9.
  const double share = height > 0 ? (y - extent_.bottom) / height : 0;
  const double row = std::floor(share * static_cast<double>(rows_.size()));
  return rows_[static_cast<std::size_t>(std::clamp(row, 0.0, static_cast<double>(rows_.size() - 1)))];
}

// ---- where a point lies ----

bool Region::Holds(int figure, DPOINT p) const {
  const ElementFigure& border = figures_[static_cast<std::size_t>(figure)];
  if (border.IsLine()) return std::fabs(border.AsLine().Aside(p)) <= tolerances.length && border.Holds(p);
  const Ellipse& whole = border.Whole();
  const Vector inward = whole.Inward(p);
  if (inward.x == 0 && inward.y == 0) return false;
  // Twice the tolerance against the whole ellipse is a first sieve; the distance to the arc itself
  // decides.
  return std::fabs(whole.Aside(inward)) <= 2 * tolerances.length &&
         Distance(border.NearestTo(p), p) <= tolerances.length;
}

double Region::PlaceAt(const Rise& rise, double y) const {
  const ElementFigure& figure = figures_[static_cast<std::size_t>(rise.figure)];
  if (figure.IsLine()) {
    const Line& line = figure.AsLine();
    const double place = line.start.x + (y - line.start.y) * line.direction.x / line.direction.y;
    // A nearly level line can give a huge quotient, so the place is held between the line's ends.
    return std::fmax(rise.left, std::fmin(place, rise.right));
  }
  const ElementCurve& curve = figure.AsCurve();
  const double height = std::hypot(curve.a.y, curve.b.y);
  // A joint may have moved an end slightly past the crest or trough, where acos has no value
  // without the clamp.
  const double fromTop = std::acos(std::clamp((y - curve.centre.y) / height, -1.0, 1.0));
  return curve.At(rise.turn + rise.side * fromTop).x;
}

bool Region::IsRightOf(const Rise& rise, DPOINT p) const {
  if (p.x < rise.left) return true;
  if (p.x > rise.right) return false;
  const ElementFigure& figure = figures_[static_cast<std::size_t>(rise.figure)];
  // The sign of Aside turns over with the direction of the line, so it is weighed against whether
  // the line rises.
  if (figure.IsLine()) return (figure.AsLine().Aside(p) > 0) == (rise.toY > rise.fromY);
  return PlaceAt(rise, p.y) > p.x;
}

Region::Place Region::Find(DPOINT p) const {
  const double tolerance = tolerances.length;
  if (IsEmpty() || p.x < extent_.left - tolerance || p.x > extent_.right + tolerance ||
      p.y < extent_.bottom - tolerance || p.y > extent_.top + tolerance) {
    return Place::kOutside;
  }
  bool isInside = false;
  for (const int index : RowOf(p.y)) {
    const Rise& rise = rises_[static_cast<std::size_t>(index)];
    if (p.x >= rise.left - tolerance && p.x <= rise.right + tolerance && Holds(rise.figure, p)) return Place::kBorder;
    // An end exactly at the height of p counts as not above it, which keeps the count right at
    // joints. At height 5, stretches from 0 to 5 and on to 9 give one crossing, from 0 to 5 and
    // back none, from 9 to 5 and back two.
    if ((rise.fromY > p.y) != (rise.toY > p.y) && IsRightOf(rise, p)) isInside = !isInside;
  }
  return isInside ? Place::kInside : Place::kOutside;
}

void Region::CrossLevel(double y, std::vector<double>& places) const {
  places.clear();
  if (IsEmpty()) return;
  for (const int index : RowOf(y)) {
    const Rise& rise = rises_[static_cast<std::size_t>(index)];
    if ((rise.fromY > y) != (rise.toY > y)) places.push_back(PlaceAt(rise, y));
  }
  std::ranges::sort(places);
}

bool Region::HasBorderNear(DPOINT p, double distance) const {
  if (IsEmpty()) return false;
  const auto isNear = [&](int index) {
    const Rise& rise = rises_[static_cast<std::size_t>(index)];
    return p.x >= rise.left - distance && p.x <= rise.right + distance &&
           Distance(figures_[static_cast<std::size_t>(rise.figure)].NearestTo(p), p) <= distance;
  };
  const std::vector<int>* last = &RowOf(p.y + distance);
  for (const std::vector<int>* row = &RowOf(p.y - distance); row <= last; ++row) {
    if (std::ranges::any_of(*row, isNear)) return true;
  }
  return false;
}

// ---- cutting elements ----

Region::Reach Region::ReachOf(const ElementFigure& figure) {
  if (!figure.IsLine()) return {figure.Whole().centre, {0, 0}, std::fmax(figure.Whole().first, figure.Whole().second)};
  const Vector half = figure.AsLine().direction * (figure.AsLine().length / 2);
  return {Moved(figure.AsLine().start, half), half, 0};
}

// Most of the border is far from most elements. This sees it without crossing them.
std::vector<int> Region::BorderNear(const ElementFigure& figure) const {
  std::vector<int> near;
  const auto collect = [&](auto mayTouch) {
    for (std::size_t i = 0; i < reaches_.size(); ++i) {
      if (mayTouch(reaches_[i])) near.push_back(static_cast<int>(i));
    }
  };
  const Reach own = ReachOf(figure);
  if (figure.IsLine()) {
    const Line& line = figure.AsLine();
    collect([&, tolerance = tolerances.length](const Reach& reach) {
      // Seen across the line, a figure reaches no farther from its middle than this. The line
      // counts as endless here, so some figures pass that it never meets.
      return std::fabs(line.Aside(reach.middle)) <=
             std::fabs(Cross(line.direction, reach.half)) + reach.radius + tolerance;
    });
  } else {
    collect([&](const Reach& reach) {
      return Distance(own.middle, reach.middle) <= own.radius + reach.radius + Length(reach.half) + tolerances.length;
    });
  }
  return near;
}

std::vector<Region::Part> Region::Cut(const PX_ELEMENT& element) const {
  const ElementFigure figure(element);
  if (!HasFigure(element.type) || !figure.IsUsable()) return {};
  std::vector<double> places;
  for (const int index : BorderNear(figure)) {
    const ElementFigure& border = figures_[static_cast<std::size_t>(index)];
    const std::vector<ElementCrossing> crossings = CrossElements(figure, border);
    for (const ElementCrossing& crossing : crossings) {
      if (crossing.IsOnBoth()) places.push_back(crossing.places[0]);
    }
    // Figures that run along each other may have no crossing, so the ends of the border that lie
    // on the element become cuts instead.
    if (!crossings.empty()) continue;
    for (const DPOINT end : {border.At(0), border.At(1)}) {  // one may lie along the other
      if (Distance(figure.NearestTo(end), end) <= tolerances.length) places.push_back(figure.PlaceOf(end));
    }
  }
  if (!figure.IsClosed()) places.insert(places.end(), {0, 1});
  for (double& place : places) place = std::clamp(place, 0.0, 1.0);
  std::ranges::sort(places);
  // A closed element is followed from its first cut to the same one a turn later: cuts at 0.2 and
  // 0.7 give 0.2 to 0.7 and 0.7 to 1.2. Without cuts it is one stretch from 0 to 1.
  if (places.empty()) places.push_back(0);
  if (figure.IsClosed()) places.push_back(places[0] + 1);

  std::vector<Part> parts;
  double from = places[0];
  for (const double to : std::span(places).subspan(1)) {
    const double middle = (from + to) / 2;
    const bool isLast = to == places.back();
    // A stretch this short is not asked about. from stays where it is, so the next stretch takes
    // it in; the last one goes to the part before it. On a line of length 10 with a tolerance of
    // 0.001, cuts at 0, 0.4, 0.40001 and 1 are tried as 0 to 0.4 and 0.4 to 1.
    if ((to - from) * figure.SpeedAt(middle) <= tolerances.length) {
      if (isLast && !parts.empty()) parts.back().to = to;
      continue;
    }
    const Place place = Find(figure.At(middle));
    if (parts.empty() || parts.back().place != place) {
      parts.push_back({from, to, place});
    } else {
      parts.back().to = to;
    }
    from = to;
  }
  // The first cut is no boundary if both sides of it lie alike. Inside from 0.1 to 0.4, outside to
  // 0.9 and inside to 1.1 become outside 0.4 to 0.9 and inside 0.9 to 1.4, so places on closed
  // elements may exceed 1.
  if (figure.IsClosed() && parts.size() > 1 && parts.front().place == parts.back().place) {
    parts.back().to = parts.front().to + 1;
    parts.erase(parts.begin());
  }
  return parts;
}

std::vector<PX_ELEMENT> Region::Clip(const PX_ELEMENT& element, Place side, bool withBorder) const {
  return Clip(element,
              [&](const Part& part) { return part.place == side || (withBorder && part.place == Place::kBorder); });
}

std::vector<PX_ELEMENT> Region::Clip(const PX_ELEMENT& element, const std::function<bool(const Part&)>& stays) const {
  std::vector<PX_ELEMENT> pieces;
  double from = 0;
  double to = -1;  // nothing yet
  const auto add = [&] {
    if (to > from) pieces.push_back(PartOf(element, from, to));
  };
  for (const Part& part : Cut(element)) {
    if (!stays(part)) continue;
    // Parts that follow each other share the very same number where they meet, so an exact
    // comparison joins the kept ones into one piece.
    if (part.from != to) {
      add();
      from = part.from;
    }
    to = part.to;
  }
  add();
  return pieces;
}

// ---- areas ----

namespace {

double AreaOfLoop(std::span<const PX_ELEMENT> loop) {
  const std::vector<bool> forward = DirectionsAlong(loop);
  const DPOINT origin = ElementFigure(loop[0]).At(0);
  double area = 0;
  for (std::size_t i = 0; i < loop.size(); ++i) {
    const double piece = ElementFigure(loop[i]).AreaFrom(origin);
    // A piece drawn against the direction of the loop sweeps its area with the opposite sign.
    // Which way the loop itself turns drops out at the end.
    area += forward[i] ? piece : -piece;
  }
  return std::fabs(area);
}

// The first element whose middle is off the other border decides, which is enough for loops that
// do not cross.
bool LiesWithin(std::span<const PX_ELEMENT> loop, const Region& other) {
  for (const PX_ELEMENT& element : loop) {
    const Region::Place place = other.Find(ElementFigure(element).At(0.5));
    if (place != Region::Place::kBorder) return place == Region::Place::kInside;
  }
  return false;
}

}  // namespace

double AreaOfLoops(std::span<const PX_ELEMENT> elements) {
  std::vector<std::vector<PX_ELEMENT>> loops;
  bool isNew = true;
  for (const PX_ELEMENT& element : elements) {
    if (!HasFigure(element.type) || !ElementFigure(element).IsUsable()) continue;
    if (isNew) loops.emplace_back();
    loops.back().push_back(element);
    const bool isWhole = element.type == PX_TYPE_CIRCLE || element.type == PX_TYPE_ELLIPSE;
    isNew = element.subType == PX_ROLE_LAST_OF_OUTLINE || (element.subType == PX_ROLE_FIRST_OF_OUTLINE && isWhole);
  }
  std::vector<Region> regions(loops.begin(), loops.end());
  double area = 0;
  for (std::size_t i = 0; i < loops.size(); ++i) {
    bool isHole = false;
    // Each loop around this one turns the sign over: an outer loop of 100, a hole of 30 in it and
    // an island of 5 in the hole give 100 - 30 + 5 = 75.
    for (std::size_t j = 0; j < loops.size(); ++j) isHole ^= i != j && LiesWithin(loops[i], regions[j]);
    area += isHole ? -AreaOfLoop(loops[i]) : AreaOfLoop(loops[i]);
  }
  return area;
}

// ---- outlines ----

namespace {

// Makes the first element as long as both, if the second runs on from one of its ends.
bool Lengthen(PX_ELEMENT& element, const PX_ELEMENT& next) {
  const ElementFigure a(element);
  const ElementFigure b(next);
  if (a.IsClosed() || b.IsClosed() || !LieOnOne(a, b)) return false;
  // The length of next in places of element: 10 followed by 5 gives 0.5, so the result runs from 0
  // to 1.5, or from -0.5 to 1.
  const double length = a.IsLine() ? b.AsLine().length / a.AsLine().length : b.AsCurve().sweep / a.AsCurve().sweep;
  // Arcs that together come round to a full turn stay two, since a single one would start and end
  // at the same point.
  if (!a.IsLine() && (1 + length) * a.AsCurve().sweep > kFullTurn - tolerances.angle) return false;
  const auto isNear = [](DPOINT p, DPOINT q) { return Distance(p, q) <= tolerances.length; };
  const auto endsAt = [&](DPOINT p, int end) {
    // A line may be drawn either way, so both ends of next are tried; an arc has to go on in its
    // own sense.
    return isNear(b.At(end), p) || (a.IsLine() && isNear(b.At(1 - end), p));
  };
  const bool atEnd = endsAt(a.At(1), 0);
  if (!atEnd && !endsAt(a.At(0), 1)) return false;
  element = PartOf(element, atEnd ? 0 : -length, atEnd ? 1 + length : 1);
  return true;
}

}  // namespace

std::vector<PX_ELEMENT> Merged(std::span<const PX_ELEMENT> outline) {
  std::vector<PX_ELEMENT> merged;
  for (const PX_ELEMENT& piece : outline) {
    // A piece is tried against the last one kept. An outline may also begin in the middle of a
    // line, so its end is tried against its front afterwards.
    if (merged.empty() || !Lengthen(merged.back(), piece)) merged.push_back(piece);
  }
  while (merged.size() > 2 && Lengthen(merged.front(), merged.back())) merged.pop_back();
  return merged;
}

// ---- several regions ----

namespace {

struct Sides {
  bool inside = false;
  bool outside = false;
};

// Where a border runs that does not only follow the region's.
Sides SidesOf(std::span<const PX_ELEMENT> border, const Region& region) {
  Sides sides;
  for (const PX_ELEMENT& element : border) {
    for (const Region::Part& part : region.Cut(element)) {
      sides.inside |= part.place == Region::Place::kInside;
      sides.outside |= part.place == Region::Place::kOutside;
    }
  }
  return sides;
}

}  // namespace

bool IsOneOf(std::span<const PX_ELEMENT> border, std::span<const std::vector<PX_ELEMENT>> older) {
  return std::ranges::any_of(older, [&](const std::vector<PX_ELEMENT>& region) {
    const Sides beside = SidesOf(border, Region(region));
    return !beside.inside && !beside.outside;
  });
}

// The older ones count as one region here. Parts on both sides of it mean a crossing; parts on one
// side alone are allowed. A border with neither runs along older borders throughout: it may fill a
// gap between several, but must not follow a single one.
bool MayStandBeside(std::span<const PX_ELEMENT> border, std::span<const std::vector<PX_ELEMENT>> older) {
  std::vector<PX_ELEMENT> all;
  for (const std::vector<PX_ELEMENT>& region : older) all.insert(all.end(), region.begin(), region.end());
  const Sides sides = SidesOf(border, Region(all));
  return sides.inside || sides.outside ? !(sides.inside && sides.outside) : !IsOneOf(border, older);
}
