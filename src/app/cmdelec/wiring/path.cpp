#include "app/cmdelec/wiring/path.h"

#include <algorithm>

#include "lib/shared/wire_joints.h"

using geometry::ElementFigure;

namespace {

double LengthOf(const PX_ELEMENT& element) {
  const ElementFigure figure(element);
  return figure.IsLine() ? figure.AsLine().length : figure.SpeedAt(0);  // of an arc of a circle it is the same all over
}

// Between 0 at the start of the element itself and 1 at its end.
double Share(const Path::Piece& piece, double place) {
  const double share = (place - piece.from) / (piece.to - piece.from);
  return piece.isTurned ? 1 - share : share;
}

PX_ELEMENT Cut(const Path::Piece& piece, double from, double to) {
  const double a = Share(piece, from);
  const double b = Share(piece, to);
  return geometry::PartOf(piece.element, std::min(a, b), std::max(a, b));
}

}  // namespace

void Path::Append(const PX_ELEMENT& element, bool isTurned) {
  const double from = Length();
  Piece piece{element, isTurned, from, from + LengthOf(element), 0};
  if (isTurned && element.type == PX_TYPE_LINE) {
    std::swap(piece.element.line.start, piece.element.line.end);
    piece.isTurned = false;
  }
  if (!pieces_.empty()) {
    const DPOINT start = ElementFigure(piece.element).At(Share(piece, from));
    piece.stretch = pieces_.back().stretch + (geometry::Distance(At(from), start) > kJoint ? 1 : 0);
  }
  pieces_.push_back(piece);
}

void Path::Append(const Path& behind) {
  for (const Piece& piece : behind.pieces_) Append(piece.element, piece.isTurned);
}

void Path::LengthenTo(double length) {
  while (pieces_.size() > 1 && pieces_.back().from >= length) pieces_.pop_back();
  if (pieces_.empty()) return;
  Piece& last = pieces_.back();
  last.element = Cut(last, last.from, length);
  last.to = length;
}

const Path::Piece& Path::PieceAt(double place) const {
  const auto piece = std::ranges::find_if(pieces_, [&](const Piece& each) { return place <= each.to; });
  return piece != pieces_.end() ? *piece : pieces_.back();
}

DPOINT Path::At(double place) const {
  const Piece& piece = PieceAt(place);
  return ElementFigure(piece.element).At(Share(piece, place));
}

double Path::AngleAt(double place) const {
  const Piece& piece = PieceAt(place);
  const geometry::Vector way = ElementFigure(piece.element).TangentAt(Share(piece, place));
  const double sign = piece.isTurned ? -1 : 1;
  return geometry::NormalizeAngle(std::atan2(sign * way.y, sign * way.x));
}

double Path::PlaceOn(const Piece& piece, DPOINT on) const {
  const double share = std::clamp(ElementFigure(piece.element).PlaceOf(on), 0.0, 1.0);
  return piece.from + (piece.isTurned ? 1 - share : share) * (piece.to - piece.from);
}

double Path::Nearest(DPOINT point) const {
  double nearest = 0;
  double least = std::numeric_limits<double>::infinity();
  for (const Piece& piece : pieces_) {
    const DPOINT here = ElementFigure(piece.element).NearestTo(point);
    const double distance = geometry::Distance(here, point);
    if (distance >= least) continue;
    least = distance;
    nearest = PlaceOn(piece, here);
  }
  return nearest;
}

std::vector<PX_ELEMENT> Path::Between(double from, double to) const {
  std::vector<PX_ELEMENT> elements;
  for (const Piece& piece : pieces_) {
    const double start = std::max(from, piece.from);
    const double end = std::min(to, piece.to);
    if (!(end - start > geometry::tolerances.length)) continue;
    elements.push_back(start > piece.from || end < piece.to ? Cut(piece, start, end) : piece.element);
  }
  return elements;
}

std::vector<Path> Path::Stretches() const {
  std::vector<Path> stretches;
  for (const Piece& piece : pieces_) {
    if (piece.stretch == static_cast<int>(stretches.size())) stretches.emplace_back();
    stretches.back().Append(piece.element, piece.isTurned);
  }
  return stretches;
}

double Path::SameShare(double place, const Path& other) const {
  const std::vector<Path> own = Stretches();
  const std::vector<Path> its = other.Stretches();
  if (own.size() != its.size()) return place / Length() * other.Length();
  double before = 0;
  std::size_t i = 0;
  for (; i + 1 < own.size() && place > own[i].Length(); ++i) {
    place -= own[i].Length();
    before += its[i].Length();
  }
  return before + place / own[i].Length() * its[i].Length();
}

Path Path::Part(double from, double to) const {
  Path part;
  for (const Piece& piece : pieces_) {
    const double start = std::max(from, piece.from);
    const double end = std::min(to, piece.to);
    if (end - start > geometry::tolerances.length) part.Append(Cut(piece, start, end), piece.isTurned);
  }
  return part;
}
