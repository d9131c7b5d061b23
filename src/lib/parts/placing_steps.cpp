#include "lib/parts/placing_steps.h"

#include <numbers>

#include "lib/curves/angles.h"

namespace {

constexpr double kHalfTurn = std::numbers::pi;
constexpr double kNone = 1e-8;  // millimetres

// Where the base runs at a point of it, anticlockwise on circles; and the points at a distance along it to either side.
struct PlaceOnBase {
  DPOINT at;
  double way;
};

std::vector<PlaceOnBase> Beside(const PX_ELEMENT& piece, const PlaceOnBase& from, double offset) {
  if (std::fabs(offset) < kNone) return {from};
  std::vector<PlaceOnBase> places;
  for (const double by : {offset, -offset}) {
    if (piece.type == PX_TYPE_CIRCLE || piece.type == PX_TYPE_ARC) {
      const DPOINT centre = piece.type == PX_TYPE_CIRCLE ? piece.circle.centre : piece.arc.centre;
      const double radius = piece.type == PX_TYPE_CIRCLE ? piece.circle.radius : piece.arc.radius;
      const geometry::Vector out = geometry::Turned(geometry::From(centre, from.at), by / radius);
      places.push_back({geometry::Moved(centre, out), std::atan2(out.x, -out.y)});
    } else {
      places.push_back({geometry::Moved(from.at, geometry::Direction(from.way) * by), from.way});
    }
  }
  return places;
}

}  // namespace

PlacingSteps::Step PlacingSteps::Now() const {
  if (method == FIELDS || method == MIDDLE) return !corner_ ? CORNER : !opposite_ ? OPPOSITE : ANGLE;
  if (StandsOnBase() && base_.empty()) return BASE;
  if (method != FREE && method != AT_END && isOffset != 0 && from_.empty()) return REFERENCE;
  if (!place_) return PLACE;
  return NeedsWay() && !isShifted_ ? WAY : ANGLE;
}

void PlacingSteps::MeasureFrom(const PX_ELEMENT& line) {
  std::vector<DPOINT> crossings;
  for (const PX_ELEMENT& piece : base_) {
    DPOINT points[4];
    const int count = geometry::CrossWhole(geometry::ElementFigure(piece), geometry::ElementFigure(line), points);
    crossings.insert(crossings.end(), points, points + std::max(count, 0));
  }
  Measure(std::move(crossings));
}

bool PlacingSteps::Take(DPOINT point) {
  const bool asksAngle = turning == SHOWN;
  switch (Now()) {
    case BASE:
    case REFERENCE: return false;
    case CORNER: corner_ = point; return false;
    case OPPOSITE:
      if (geometry::Distance(*corner_, point) < kNone) return false;  // the corner was clicked twice
      if (!asksAngle) return true;
      opposite_ = point;
      return false;
    case PLACE:
      if (!asksAngle && !NeedsWay()) return true;
      place_ = SpotFor(point);
      return false;
    case WAY: return !asksAngle || Shift(Spots(point)[0].at);
    case ANGLE: break;
  }
  return true;
}

bool PlacingSteps::Shift(DPOINT place) {
  place_->at = place;
  isShifted_ = true;
  return turning != SHOWN;
}

std::vector<PlacedSpot> PlacingSteps::Spots(DPOINT cursor) const {
  std::vector<PlacedSpot> spots;
  switch (Now()) {
    case BASE:
    case REFERENCE:
    case CORNER: break;
    case OPPOSITE: spots = InFields(cursor, turning == FIXED ? angle : 0); break;
    case PLACE: spots = {SpotFor(cursor)}; break;
    case WAY: {
      const double way = AngleSteps{}.Nearest(0, geometry::AngleOf(place_->at, cursor));
      spots = {*place_};
      spots[0].at = geometry::Moved(place_->at, geometry::Direction(way) * offset);
      break;
    }
    case ANGLE:
      if (corner_) {
        const DPOINT middle{(corner_->x + opposite_->x) / 2, (corner_->y + opposite_->y) / 2, 0};
        spots = InFields(*opposite_, AngleTowards(middle, cursor));
      } else {
        spots = {*place_};
        if (turning == SHOWN) spots[0].angle = AngleTowards(place_->at, cursor);
      }
      break;
  }
  for (PlacedSpot& spot : spots) spot.angle += turn;
  return spots;
}

void PlacingSteps::StepBack() {
  if (opposite_) {
    opposite_.reset();
  } else if (place_ && (method == FREE || method == AT_END)) {
    place_.reset();
    isShifted_ = false;
  } else {
    Drop();
  }
}

void PlacingSteps::Drop(bool keepsBase) {
  if (!keepsBase) {
    base_.clear();
    from_.clear();
  }
  corner_.reset();
  opposite_.reset();
  place_.reset();
  isShifted_ = false;
}

// ---- where a click comes to lie ----

PlacedSpot PlacingSteps::SpotFor(DPOINT cursor) const {
  PlacedSpot spot = method == AT_END ? AtEnd(cursor) : StandsOnBase() ? OnBase(cursor) : PlacedSpot{cursor, 0};
  if (turning != AUTOMATIC) spot.angle = turning == FIXED ? angle : 0;
  return spot;
}

PlacedSpot PlacingSteps::AtEnd(DPOINT cursor) const {
  const auto [start, end] = geometry::EndsOf(base_);
  if (geometry::Distance(start.at, cursor) < geometry::Distance(end.at, cursor)) {
    return {start.at, geometry::NormalizeAngle(start.way + kHalfTurn)};  // out of the pipe
  }
  return {end.at, end.way};
}

// On a wall its upper side looks to where the user clicked.
PlacedSpot PlacingSteps::OnBase(DPOINT cursor) const {
  const geometry::Foot foot = geometry::NearestOn(base_, cursor);
  PlaceOnBase place{foot.at, foot.way};
  if (isOffset != 0) {
    std::vector<PlaceOnBase> places;
    for (const DPOINT from : from_) {
      const geometry::Foot there = geometry::NearestOn(base_, from);
      const std::vector<PlaceOnBase> both = Beside(base_[there.piece], {from, there.way}, offset);
      places.insert(places.end(), both.begin(), both.end());
    }
    place = *std::ranges::min_element(places, {},
                                      [&](const PlaceOnBase& one) { return geometry::Distance(one.at, cursor); });
  }
  const bool isLeft = geometry::Cross(geometry::Direction(place.way), geometry::From(place.at, cursor)) >= 0;
  const double angle = method == ON_WALL && !isLeft ? place.way + kHalfTurn : place.way;
  return {place.at, geometry::NormalizeAngle(angle), isLeft};
}

// Rows from below, and in each from the left. A frame that is only a line has one.
std::vector<PlacedSpot> PlacingSteps::InFields(DPOINT opposite, double angle) const {
  const DPOINT least{std::fmin(corner_->x, opposite.x), std::fmin(corner_->y, opposite.y), 0};
  const double width = std::fabs(corner_->x - opposite.x);
  const double height = std::fabs(corner_->y - opposite.y);
  const int columns = method == MIDDLE || width < kNone ? 1 : across;
  const int rows = method == MIDDLE || height < kNone ? 1 : down;
  std::vector<PlacedSpot> spots;
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) {
      spots.push_back({{least.x + (column + 0.5) * width / columns, least.y + (row + 0.5) * height / rows, 0}, angle});
    }
  }
  return spots;
}

double PlacingSteps::AngleTowards(DPOINT from, DPOINT cursor) const {
  const double base = fromBase && !base_.empty() ? geometry::NearestOn(base_, from).way : 0;
  const double angle = geometry::AngleOf(from, cursor);
  return geometry::NormalizeAngle(snap.Nearest(base, angle));
}
