#include "app/cmdarch/stairs/stairs.h"

#include "app/cmdarch/structure/drawing.h"
#include "lib/curves/angles.h"
#include "lib/shared/figures.h"

using namespace geometry;

namespace {

constexpr std::uint8_t kDashed = 1;

// The stairs lie between 0 and their length and width.
struct Plan {
  Plan(const Stairs& stairs, const StairsStyle& style) : origin(stairs.start) {
    const Vector way = From(stairs.start, stairs.end);
    along = Direction(stairs.angle);
    across = geometry::Left(along);
    if (Dot(along, way) < 0) along = along * -1;
    if (Dot(across, way) < 0) across = across * -1;
    length = Dot(along, way);
    width = Dot(across, way);
    divisions = std::max(style.steps, 1) + (stairs.kind == StairsKind::kTurning ? 2 : 0);
    tread = style.hasTread && style.tread > 0 ? style.tread : length / divisions;
    if (style.hasTread && style.tread > 0) length = tread * divisions;
  }

  bool IsSound() const { return length > tolerances.length && width > tolerances.length; }
  DPOINT At(double x, double y) const { return Moved(origin, along * x + across * y); }
  DPOINT At(Vector place) const { return At(place.x, place.y); }
  Vector PlaceOf(DPOINT point) const {
    const Vector way = From(origin, point);
    return {Dot(along, way), Dot(across, way)};
  }

  DPOINT origin;
  Vector along, across;
  double length, width, tread;
  int divisions;
};

struct Flight {
  double from, to;  // across
  double Middle() const { return (from + to) / 2; }
};

struct BreakLine {
  Vector start, end;  // on both sides of the flight
  double Aside(Vector place) const {
    return (end.x - start.x) * (place.y - start.y) - (end.y - start.y) * (place.x - start.x);
  }
  double XAt(double y) const { return start.x + (end.x - start.x) * (y - start.y) / (end.y - start.y); }
};

BreakLine BreakIn(const Flight& flight, const Plan& plan, const std::vector<DPOINT>& points) {
  if (points.size() > 1) {
    Vector first = plan.PlaceOf(points[0]), second = plan.PlaceOf(points[1]);
    if (std::fabs(first.y - flight.from) > std::fabs(first.y - flight.to)) std::swap(first, second);
    return {{first.x, flight.from}, {second.x, flight.to}};
  }
  constexpr double kTilt = 105 * std::numbers::pi / 180;  // against the way up
  const double middle = std::clamp(plan.PlaceOf(points[0]).x, 0.0, plan.length);
  const double over = (flight.to - flight.from) / 2 / std::tan(kTilt);
  return {{middle - over, flight.from}, {middle + over, flight.to}};
}

class Drawing {
 public:
  Drawing(const Plan& plan, const StairsStyle& style) : plan_(plan), look_(Resolved(style.lines)), style_(style) {}

  void Add(Vector from, Vector to, bool isHidden = false, int startMark = 0) {
    PX_ELEMENT line = WithLook(MakeLine(plan_.At(from), plan_.At(to)), look_);
    if (isHidden) line.lineType = kDashed;
    line.startMark = static_cast<std::uint8_t>(startMark);
    if (!ElementFigure(line).AsLine().IsTooShort()) lines.push_back({.element = line});
  }

  // What lies on the other side of the break line than the visible end is hidden.
  void AddTread(double x, const Flight& flight, const BreakLine* line, double visibleEnd) {
    const Vector from{x, flight.from}, to{x, flight.to};
    if (line == nullptr || style_.hidden == StairsStyle::kAsDrawn) return Add(from, to);
    const double side = line->Aside({visibleEnd, flight.Middle()});
    const double a = line->Aside(from) * side, b = line->Aside(to) * side;
    const auto piece = [&](Vector start, Vector end, bool isSeen) {
      if (isSeen || style_.hidden == StairsStyle::kDashed) Add(start, end, !isSeen);
    };
    if (a * b >= 0) return piece(from, to, a + b > 0);
    const Vector cut{x, flight.from + (flight.to - flight.from) * a / (a - b)};
    piece(from, cut, a > 0);
    piece(cut, to, b > 0);
  }

  void AddBreak(const BreakLine& line) {
    const DPOINT start = plan_.At(line.start), end = plan_.At(line.end);
    const Line whole(start, end);
    const Vector aside = geometry::Left(whole.direction);
    const double middle = whole.length / 2;
    const double half = style_.breakSize / 2.0;
    const double height = std::sin(std::numbers::pi / 3) * half;
    const DPOINT low = Moved(whole.At(middle - half / 2), aside * -height);
    const DPOINT high = Moved(whole.At(middle + half / 2), aside * height);
    const auto add = [&](DPOINT from, DPOINT to) { lines.push_back({.element = WithLook(MakeLine(from, to), look_)}); };
    add(whole.At(-style_.breakOver), whole.At(middle - half));
    add(whole.At(whole.length + style_.breakOver), whole.At(middle + half));
    add(whole.At(middle - half), low);
    add(whole.At(middle + half), high);
    add(low, high);
  }

  int ArrowMark() const { return style_.arrow == StairsStyle::kArrow ? 1 : 2; }

  std::vector<ElementTree> lines;

 private:
  const Plan& plan_;
  const Look look_;
  const StairsStyle& style_;
};

bool HasBreak(const Stairs& stairs, const StairsStyle& style) {
  return style.breakMode != StairsStyle::kNoBreak &&
         stairs.breakPoints.size() >= (style.breakMode == StairsStyle::kGiven ? 2u : 1u);
}

void DrawStraight(Drawing& drawing, const Plan& plan, const Stairs& stairs, const StairsStyle& style) {
  const Flight flight{0, plan.width};
  std::optional<BreakLine> line;
  if (HasBreak(stairs, style)) line = BreakIn(flight, plan, stairs.breakPoints);
  const double up = stairs.up ? plan.PlaceOf(*stairs.up).x : 0;
  const double beginning = line ? line->XAt(flight.Middle()) : up < plan.length / 2 ? plan.length : 0;
  const double end = up < beginning ? 0 : plan.length;
  const BreakLine* const hides = line && stairs.up ? &*line : nullptr;
  for (int i = 0; i <= plan.divisions; ++i) drawing.AddTread(i * plan.tread, flight, hides, end);
  if (line) drawing.AddBreak(*line);
  if (stairs.up && style.arrow != StairsStyle::kNoArrow) {
    drawing.Add({beginning, flight.Middle()}, {end, flight.Middle()}, false, drawing.ArrowMark());
  }
}

void DrawTurning(Drawing& drawing, const Plan& plan, const Stairs& stairs, const StairsStyle& style) {
  const double middle = plan.width / 2, strip = plan.width / 20;
  const Flight flights[] = {{0, middle - strip}, {middle + strip, plan.width}};
  const double x[] = {0, plan.length};
  drawing.Add({x[0], flights[0].to}, {x[1], flights[0].to});
  drawing.Add({x[1], flights[0].to}, {x[1], flights[1].from});
  drawing.Add({x[1], flights[1].from}, {x[0], flights[1].from});
  drawing.Add({x[0], flights[1].from}, {x[0], flights[0].to});

  const bool isBroken = HasBreak(stairs, style);
  const DPOINT chooses = isBroken ? stairs.breakPoints[0] : stairs.up.value_or(stairs.start);
  const int marked = plan.PlaceOf(chooses).y > middle;  // the flight with the break line and the arrow's head
  std::optional<BreakLine> line;
  if (isBroken) line = BreakIn(flights[marked], plan, stairs.breakPoints);
  const double up = stairs.up ? plan.PlaceOf(*stairs.up).x : 0;
  const double turn = up < plan.length / 2 ? 0 : plan.length;
  for (int i = 0; i < 2; ++i) {
    const BreakLine* const hides = line && i == marked && stairs.up ? &*line : nullptr;
    for (int k = 1; k < plan.divisions; ++k) drawing.AddTread(k * plan.tread, flights[i], hides, turn);
  }
  if (line) drawing.AddBreak(*line);
  if (!stairs.up || style.arrow == StairsStyle::kNoArrow) return;
  const double head = flights[marked].Middle(), tail = flights[1 - marked].Middle();
  const double far = plan.length - turn;
  const double over = up < 0 || up > plan.length ? up : turn;  // the way round may lie on a landing outside
  drawing.Add({line ? line->XAt(head) : far, head}, {over, head}, false, drawing.ArrowMark());
  drawing.Add({far + (turn > far ? plan.tread : -plan.tread), tail}, {over, tail});
  drawing.Add({over, head}, {over, tail});
}

ElementTree DrawSpiral(const Stairs& stairs, const StairsStyle& style) {
  constexpr int kMostSteps = 1000;
  architecture::SpiralData data{};
  data.outerRadius = style.outerRadius;
  data.innerRadius = style.innerRadius;
  data.from = style.from;
  data.to = style.to;
  data.goesByAngle = style.goesByAngle;
  data.steps = style.steps;
  data.stepAngle = style.stepAngle;
  data.dashesRest = style.dashesRest;
  data.arrow = style.hasSpiralArrow;
  ElementTree group = GroupOf(architecture::kSpiralStairs, data);
  const DPOINT centre = stairs.start;
  const double rim = style.outerRadius - style.rimGap;
  const double from = style.from * kDegree, to = style.to * kDegree;
  const auto at = [&](double radius, double angle) { return Moved(centre, Direction(angle) * radius); };
  const auto add = [&](const PX_ELEMENT& element, bool isHidden = false) {
    ElementTree& added = group.members.emplace_back(ElementTree{.element = WithLook(element, style.lines)});
    if (isHidden) added.element.lineType = kDashed;
    return &added;
  };
  for (const double radius : {static_cast<double>(style.outerRadius), rim, static_cast<double>(style.innerRadius)}) {
    add(MakeArc(centre, radius, from, to));
    if (style.dashesRest) add(MakeArc(centre, radius, to, from), true);
  }
  for (const double angle : {from, to}) add(MakeLine(centre, at(style.outerRadius, angle)));
  const double sweep = style.Sweep();
  const double step = style.goesByAngle ? std::max(style.stepAngle, 1) : sweep / std::max(style.steps, 1);
  for (int i = 1; i < kMostSteps && step > 0 && i * step < (style.dashesRest ? 360 : sweep) - 1e-6; ++i) {
    const double angle = from + i * step * kDegree;
    const bool isHidden = i * step > sweep + 1e-6;
    if (std::fabs(i * step - sweep) > 1e-6) add(MakeLine(at(style.innerRadius, angle), at(rim, angle)), isHidden);
  }
  if (style.hasSpiralArrow && stairs.up) {
    const double radius = style.outerRadius / 2;  // in whole units
    PX_ELEMENT arrow = MakeArc(centre, radius, from, to);
    const bool atStart = Distance(*stairs.up, at(radius, from)) < Distance(*stairs.up, at(radius, to));
    (atStart ? arrow.startMark : arrow.endMark) = 1;
    add(arrow);
  }
  return group;
}

}  // namespace

std::optional<ElementTree> Drawn(const Stairs& stairs, const StairsStyle& style) {
  if (stairs.kind == StairsKind::kSpiral) return DrawSpiral(stairs, style);
  const Plan plan(stairs, style);
  if (!plan.IsSound()) return std::nullopt;
  const bool isTurning = stairs.kind == StairsKind::kTurning;
  architecture::FlightData data{};
  data.steps = style.steps;
  data.tread = plan.tread;
  data.breakMode = style.breakMode;
  data.hidden = style.hidden;
  data.arrow = style.arrow;
  ElementTree group = GroupOf(isTurning ? architecture::kTurningStairs : architecture::kStairs, data);
  Drawing drawing(plan, style);
  (isTurning ? DrawTurning : DrawStraight)(drawing, plan, stairs, style);
  group.members = std::move(drawing.lines);
  return group;
}

std::vector<PX_ELEMENT> LandingAt(DPOINT point, const Stairs& stairs, const StairsStyle& style, int steps) {
  const Plan plan(stairs, style);
  const Vector place = plan.PlaceOf(point);
  if (!plan.IsSound() || (place.x >= 0 && place.x <= plan.length)) return {};
  const double edge = place.x < 0 ? 0 : plan.length;
  const double depth = std::fabs(place.x - edge);
  const double out = place.x < 0 ? -1 : 1;
  const bool isTurning = stairs.kind == StairsKind::kTurning;
  const double from = isTurning ? plan.width / 2 : place.y > plan.width / 2 ? plan.width : 0;
  std::vector<PX_ELEMENT> lines;
  const auto add = [&](Vector start, Vector end) {
    lines.push_back(WithLook(MakeLine(plan.At(start), plan.At(end)), style.lines));
  };
  // A ray from the corner, or the middle, to the side of the landing that it meets first.
  const auto addRay = [&](double angle) {
    const Vector way{std::cos(angle), std::sin(angle)};  // outwards, and across
    double length = way.x > 1e-9 ? depth / way.x : plan.width * 2;
    if (way.y > 1e-9) length = std::fmin(length, (plan.width - from) / way.y);
    if (way.y < -1e-9) length = std::fmin(length, from / -way.y);
    add({edge, from}, {edge + out * way.x * length, from + way.y * length});
  };
  const double quarter = std::numbers::pi / 2;
  if (isTurning) {
    add({edge, 0}, {edge, plan.width});
    for (int i = 1; i < steps; ++i) addRay(-quarter + i * 2 * quarter / steps);
  } else {
    add({edge, from}, {edge + out * depth, from});
    const double inwards = from == 0 ? 1 : -1;
    for (int i = 1; i < steps; ++i) addRay(inwards * i * quarter / steps);
  }
  return lines;
}
