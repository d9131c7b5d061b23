#include "app/cmdelec/wiring/risers.h"

#include "app/cmdelec/wiring/route.h"
#include "lib/shared/figures.h"

namespace {

constexpr double kQuarter = std::numbers::pi / 4;

enum Riser { UP = 9, DOWN, THROUGH, WALL_UP, WALL_DOWN, WALL_THROUGH, UP2, DOWN2, UP3, DOWN3 };

// How the lines of the four that bend run on, where the first one runs to the right.
double BendOf(int mode) {
  switch (mode) {
    case UP2: return 3 * kQuarter;
    case DOWN2: return 5 * kQuarter;
    case UP3: return kQuarter;
    default: return 7 * kQuarter;
  }
}

}  // namespace

ElementTree MakeRiser(int mode, DPOINT place, DPOINT towards, const WireStyle& style) {
  const double scale = DrawingScale();
  const double radius = style.riserRadius / scale;
  const double lead = style.riserLength / scale;
  const bool hasWay = geometry::Distance(place, towards) > 1e-6;
  const bool isUsuallyUp = mode == UP || mode == THROUGH || mode == WALL_UP || mode == WALL_THROUGH;
  double way = hasWay ? std::atan2(towards.y - place.y, towards.x - place.x) : isUsuallyUp ? kQuarter : 5 * kQuarter;

  ElementTree group;
  const auto add = [&](const PX_ELEMENT& shape, int tag) {
    PX_ELEMENT element = style.Look();
    element.type = shape.type;
    if (shape.type == PX_TYPE_CIRCLE) {
      element.circle = shape.circle;
    } else {
      element.line = shape.line;
    }
    group.members.push_back({.element = element, .tag = tag});
  };
  const auto from = [](DPOINT point, double angle, double distance) {
    return geometry::Moved(point, geometry::Direction(angle) * distance);
  };
  const auto barb = [&](DPOINT tip, double angle, double side) {
    const DPOINT back = from(tip, angle, -style.riserEndLength / scale);
    const DPOINT wing = from(back, angle + side * 2 * kQuarter, style.riserEndWidth / scale);
    add(MakeLine(tip, wing), electrical::kEndMark);
    add(MakeLine(wing, back), electrical::kEndMark);
  };

  add(MakeCircle(place, radius), electrical::kWire);
  if (mode == TO_POINT) {
    double length = geometry::Distance(place, towards);
    if (!hasWay) {
      way = kQuarter;
      length = style.hasLength != 0 ? style.length : lead;
    }
    const DPOINT tip = from(place, way, length);
    add(MakeLine(from(place, way, radius), tip), electrical::kWire);
    for (const PX_ELEMENT& line : EndMark(tip, way, style)) add(line, electrical::kEndMark);
  } else if (mode >= UP2 && mode <= DOWN3) {
    const bool goesRight = place.x <= towards.x;
    const double bend = goesRight ? BendOf(mode) : std::numbers::pi - BendOf(mode);
    const double level = goesRight ? 0 : std::numbers::pi;
    const DPOINT corner = from(place, level, lead);
    add(MakeLine(from(place, level, radius), corner), electrical::kWire);
    add(MakeLine(corner, from(corner, bend, lead)), electrical::kWire);
    barb(from(corner, bend, lead), bend, 1);
  } else {
    add(MakeLine(from(place, way, radius), from(place, way, lead)), electrical::kWire);
    barb(from(place, way, lead), way, 1);
    if (mode == THROUGH || mode == WALL_THROUGH) {
      const double edge = mode == THROUGH ? radius : 0.8 * radius;
      add(MakeLine(from(place, way, -edge), from(place, way, -lead)), electrical::kWire);
      barb(from(place, way, -lead), way + std::numbers::pi, 1);
    }
    if (mode == WALL_UP || mode == WALL_DOWN || mode == WALL_THROUGH) {
      add(MakeCircle(place, radius / 2), electrical::kEndMark);
    }
  }
  electrical::RunData data = DataOfRun(style);
  std::ranges::copy(std::string_view("100200000000"), data.head.code);
  data.length = style.riserAdds;
  group.data = DataOf(data);
  return group;
}
