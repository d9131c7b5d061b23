#include "lib/shared/geometry/corner.h"

#include "lib/shared/geometry.h"

namespace geometry {

namespace {

Corner::Side SideOf(const PX_ELEMENT& element, DPOINT corner, DPOINT pick) {
  const Line line(element.line.start, element.line.end);
  const double along = line.Along(corner);
  const bool isEndless[] = {element.startMark == kEndless, element.endMark == kEndless};
  const bool isAcross =
      (isEndless[0] || along > tolerances.length) && (isEndless[1] || along < line.length - tolerances.length);
  const bool keepsStart = isAcross ? line.Along(pick) <= along : along >= line.length / 2;
  const double length = isEndless[!keepsStart] ? HUGE_VAL : keepsStart ? along : line.length - along;
  return {keepsStart, line.direction * (keepsStart ? -1 : 1), length};
}

}  // namespace

std::optional<Corner> FindCorner(const PX_ELEMENT& line1, DPOINT pick1, const PX_ELEMENT& line2, DPOINT pick2) {
  KoCALCrossPoint crossing;
  int count = 0;
  KoCAL2CLL(line1.line.start, line1.line.end, line2.line.start, line2.line.end, &crossing, &count);
  if (count == 0) return std::nullopt;
  return Corner{crossing.point, {SideOf(line1, crossing.point, pick1), SideOf(line2, crossing.point, pick2)}};
}

double Corner::HalfAngle() const {
  const Vector a = sides[0].direction;
  const Vector b = sides[1].direction;
  return std::fabs(std::atan2(Cross(a, b), Dot(a, b))) / 2;
}

double Corner::DistanceBeside(DPOINT p) const {
  const Vector out = From(point, p);
  const bool isNearerToSecond = std::fabs(Cross(sides[1].direction, out)) < std::fabs(Cross(sides[0].direction, out));
  return Dot(sides[isNearerToSecond].direction, out);
}

PX_ELEMENT Corner::Rounded(double distance) const {
  const double half = HalfAngle();
  const Vector middle = sides[0].direction + sides[1].direction;
  const DPOINT centre = Moved(point, middle * (distance / (std::cos(half) * Length(middle))));
  const auto directionTo = [&](int side) {
    const Vector out = From(centre, At(side, distance));
    return NormalizeAngle(std::atan2(out.y, out.x));
  };
  const bool turnsLeft = Cross(sides[0].direction, sides[1].direction) > 0;
  PX_ELEMENT arc{};
  arc.type = PX_TYPE_ARC;
  arc.arc = {.centre = centre,
             .radius = distance * std::tan(half),
             .startAngle = directionTo(turnsLeft),
             .endAngle = directionTo(!turnsLeft)};
  return arc;
}

PX_ELEMENT CutAtCorner(const PX_ELEMENT& line, const Corner& corner, int side, double distance) {
  PX_ELEMENT cut = line;
  const auto& [keepsStart, direction, length] = corner.sides[side];
  DPOINT PX_LINE::*const moving = keepsStart ? &PX_LINE::end : &PX_LINE::start;
  DPOINT PX_LINE::*const staying = keepsStart ? &PX_LINE::start : &PX_LINE::end;
  const DPOINT end = corner.At(side, distance);
  cut.line.*moving = {end.x, end.y, (line.line.*moving).z};
  if (length == HUGE_VAL && Dot(direction, From(end, line.line.*staying)) <= tolerances.length) {
    const DPOINT beyond = Moved(end, direction * Distance(line.line.start, line.line.end));  // where it runs on
    cut.line.*staying = {beyond.x, beyond.y, (line.line.*staying).z};
  }
  std::uint8_t& mark = keepsStart ? cut.endMark : cut.startMark;
  if (mark == kEndless) mark = 0;
  return cut;
}

}  // namespace geometry
