#include "lib/piping/marks.h"

#include "lib/curves/angles.h"
#include "lib/curves/route_foot.h"
#include "lib/shared/figures.h"
#include "platform/number_text.h"

using namespace geometry;

// ---- shapes ----

namespace {

DRECT ExtentOf(const ElementTree& tree) {
  const PX_ELEMENT element = tree.Record();
  DRECT extent{};
  KoCalcElemRect(&extent, &element);
  return extent;
}

}  // namespace

std::optional<PipeMarkShape> MarkShape(const PartDrawing& drawing, std::string_view code) {
  constexpr int kCutColour = 7;
  PipeMarkShape shape{.code = std::string(code)};
  if (!drawing) return {};
  int cuts = 0;
  for (const PartMarker& marker : drawing.Markers()) {
    if (marker.colour == kCutColour && cuts < 2) shape.cuts[cuts++] = marker.at;
  }
  if (cuts < 2 || !(Distance(shape.cuts[0], shape.cuts[1]) > tolerances.length)) return {};
  const auto [left, right] = std::minmax({double{shape.cuts[0].x}, double{shape.cuts[1].x}});
  for (ElementTree& part : drawing.Placed({}, {.layer = -1})) {
    if (part.element.type == PX_TYPE_TEXT && part.element.layer == kHintLayer) {
      const double factor = platform::ReadNumber(part.text);
      shape.factor = factor < tolerances.length ? 1 : factor;
    }
    const DRECT extent = ExtentOf(part);  // what reaches beyond the cuts explains the shape
    const bool isBetween = std::min(extent.left, extent.right) >= left - tolerances.length &&
                           std::max(extent.left, extent.right) <= right + tolerances.length;
    if (isBetween) shape.figure.push_back(std::move(part));
  }
  if (shape.figure.empty()) return {};
  return shape;
}

// ---- on a pipe ----

namespace {

struct Span {  // of a pipe's line or arc
  DPOINT cuts[2];
};

// As near to the cursor as the ends of the line allow; on an arc both cuts lie on it.
std::optional<Span> SpanOn(const PX_ELEMENT& piece, double size, DPOINT at) {
  if (piece.type == PX_TYPE_LINE) {
    const Line line(piece.line.start, piece.line.end);
    const double margin = size + 4 * tolerances.length;
    const auto [least, most] = std::minmax({margin, line.length - margin});
    const double middle = std::clamp(line.Along(at), least, most);
    const double from = middle - size / 2;
    const double to = middle + size / 2;
    if (from <= tolerances.length || to >= line.length - tolerances.length) return {};
    return Span{{line.At(from), line.At(to)}};
  }
  const double sine = size / 2 / piece.arc.radius;
  if (piece.type != PX_TYPE_ARC || sine >= 1) return {};
  const Vector out = From(piece.arc.centre, at);
  Span span{};
  const ElementFigure figure(piece);
  for (const int end : {0, 1}) {
    span.cuts[end] = Moved(piece.arc.centre, Turned(out, std::asin(end == 0 ? sine : -sine)));
    const double place = figure.PlaceOf(span.cuts[end]);
    if (!(place > 0 && place < 1)) return {};
  }
  return span;
}

bool Overlaps(const PX_ELEMENT& piece, const Span& span, DPOINT from, DPOINT to) {
  const ElementFigure figure(piece);
  const auto isOnIt = [&](DPOINT p) { return Distance(figure.NearestTo(p), p) <= 10 * tolerances.length; };
  if (!isOnIt(from) || !isOnIt(to)) return false;
  const auto [newLow, newHigh] = std::minmax({figure.PlaceOf(span.cuts[0]), figure.PlaceOf(span.cuts[1])});
  const auto [low, high] = std::minmax({figure.PlaceOf(from), figure.PlaceOf(to)});
  const double touching = 10 * tolerances.length / figure.SpeedAt(0);
  return newLow <= high + touching && low <= newHigh + touching;
}

void Dress(ElementTree& part, const Pipe& pipe, int colour) {
  PX_ELEMENT& element = part.element;
  element.layer = pipe.line.LayerOfElements();
  for (ElementTree& inner : part.members) Dress(inner, pipe, colour);
  if (HasMembers(element.type)) return;
  part.tag = piping::kMarkFigureTag;
  if (element.type == PX_TYPE_TEXT) {
    element.text.colour = static_cast<std::uint16_t>(colour);
  } else if (HasFigure(element.type)) {
    element.colour = static_cast<std::uint16_t>(colour);
    element.lineWidth = static_cast<std::uint8_t>(pipe.line.lineWidth);
  }
}

}  // namespace

std::optional<ElementTree> MarkAt(const Pipe& pipe, const PipeMarkShape& shape, double size, int colour,
                                  DPOINT cursor) {
  const std::vector<PX_ELEMENT> route = CentreLine(pipe, true);
  if (route.empty()) return {};
  const Foot foot = NearestOn(route, cursor);
  const PX_ELEMENT& piece = route[foot.piece];
  const std::optional<Span> span = SpanOn(piece, size * shape.factor, foot.at);
  if (!span) return {};
  for (const ElementTree& other : pipe.marks) {
    const std::vector<DPOINT> cuts = CutsOf(other);
    if (cuts.size() == 2 && Overlaps(piece, *span, cuts[0], cuts[1])) return {};
  }
  for (const PipeGap& gap : pipe.gaps) {
    if (Overlaps(piece, *span, gap.ends[0], gap.ends[1])) return {};
  }

  piping::Data data{};
  const std::string code = platform::Format("300%d0000", pipe.System() + 1) + shape.code.substr(8, 4);
  std::memcpy(data.head.code, code.data(), std::min(code.size(), sizeof data.head.code));
  ElementTree mark{.tag = piping::kMarkTag, .data = OwnDataOf(data)};

  // It is read from below or from the right.
  const Line along(span->cuts[0], span->cuts[1]);
  double angle = NormalizeAngle(AngleOf(along.direction));
  const bool isReversed =
      angle > std::numbers::pi / 2 + tolerances.angle && angle < std::numbers::pi * 3 / 2 + tolerances.angle;
  if (isReversed) angle = NormalizeAngle(angle + std::numbers::pi);
  const Line own(shape.cuts[0], shape.cuts[1]);
  const Placement placement =
      Moving(own.At(own.length / 2), along.At(along.length / 2), angle, along.length / own.length);
  for (ElementTree part : shape.figure) {
    Place(part, placement);
    Dress(part, pipe, colour >= 0 ? colour : pipe.line.colour);
    mark.members.push_back(std::move(part));
  }
  for (const DPOINT cut : span->cuts) {
    PX_ELEMENT point = MakePoint(cut);
    point.layer = pipe.line.LayerOfElements();
    mark.members.push_back({.element = point, .tag = piping::kMarkCutTag});
  }
  return mark;
}

std::vector<DPOINT> CutsOf(const ElementTree& mark) {
  std::vector<DPOINT> cuts;
  for (const ElementTree& member : mark.members) {
    const bool isCut = member.tag == piping::kMarkCutTag || member.tag == piping::kGapMarkTag;
    if (isCut && member.element.type == PX_TYPE_POINT && cuts.size() < 2) {
      cuts.push_back(member.element.point.position);
    }
  }
  return cuts;
}

const ElementTree* FindMark(const Pipe& pipe, DPOINT cursor, double reach) {
  const ElementTree* nearest = nullptr;
  double least = HUGE_VAL;
  for (const ElementTree& mark : pipe.marks) {
    const std::vector<DPOINT> cuts = CutsOf(mark);
    if (cuts.size() < 2) continue;
    const Line line(cuts[0], cuts[1]);
    const double distance = Distance(line.At(line.length / 2), cursor);
    if (distance > line.length / 2 + reach || distance >= least) continue;
    nearest = &mark;
    least = distance;
  }
  return nearest;
}
