/*
 * Works out where a line out of a riser runs and which elements show it, without changing the
 * drawing itself. EndingAt follows the cursor, Beside follows a first line; either gives a
 * RiserLine with its end set, or nothing if that cannot be. ThickPart then derives the thick
 * stretch from the end, and arrows, the known line and the leader all rest on it, so the end must
 * be set before any of them is asked for. Lengths of the style are multiplied by style.unit, which
 * the caller has to set to suit the drawing's scale.
 */
#include "app/piping/notes/riser_line.h"

#include "lib/curves/angles.h"
#include "lib/curves/element_figure.h"
#include "lib/piping/profile.h"
#include "lib/records/piping.h"
#include "lib/shared/crossing_note.h"
#include "lib/shared/figures.h"

using namespace geometry;

namespace {

constexpr double kQuarter = std::numbers::pi / 2;

// The usual angle, upwards or downwards, to the right or to the left: straight ahead belongs to the quarter behind it.
Vector WayTowards(DPOINT from, DPOINT cursor, double degrees) {
  // Only the size of both parts is used; the signs come from the cursor's quarter. With 60 degrees
  // and the cursor at 200, quarter is 2, both signs turn negative and the way is 240 degrees.
  const Vector way = Direction(degrees * kDegree);
  const double quarter = std::floor(NormalizeAngle(AngleOf(from, cursor)) / kQuarter);
  return {std::copysign(way.x, quarter == 1 || quarter == 2 ? -1 : 1), std::copysign(way.y, quarter >= 2 ? -1 : 1)};
}

// Where an endless line is on that level.
std::optional<DPOINT> OnLevel(const Line& line, double y) {
  // A level line meets the level nowhere or everywhere, and the division below would be by nearly
  // zero.
  if (std::fabs(line.direction.y) <= tolerances.sine) return {};
  // The rise divided by the rise per unit of length gives the distance along the line. It may be
  // negative or beyond the line's end. From 0,0 at 60 degrees, level 100 is reached after 115.5,
  // at x = 57.7.
  return line.At((y - line.start.y) / line.direction.y);
}

PX_ELEMENT Styled(PX_ELEMENT element, int layer, int colour, int lineWidth = 0) {
  element.layer = static_cast<std::uint16_t>(layer);
  element.colour = static_cast<std::uint16_t>(colour);
  element.lineWidth = static_cast<std::uint8_t>(lineWidth);
  return element;
}

void AddLine(std::vector<PX_ELEMENT>& lines, DPOINT from, DPOINT to) {
  // Lines without length are left out, so callers may pass two equal points, as VisibleParts does
  // when no thin part remains.
  if (Distance(from, to) > tolerances.length) lines.push_back(MakeLine(from, to));
}

}  // namespace

// ---- where it runs ----

bool RiserLine::IsInRiser(DPOINT point) const { return Distance(centre, point) < radius + tolerances.length; }

DPOINT RiserLine::EdgeTowards(DPOINT point) const { return Moved(centre, Line(centre, point).direction * radius); }

// Without a bend the start depends on the end, because the line leaves the circle towards it; the
// end has to be known first.
DPOINT RiserLine::From() const { return bend ? *bend : EdgeTowards(end); }

Line ThickPart(const RiserLine& line, const RiserLineStyle& style) {
  const Line whole(line.From(), line.end);
  const double thick = style.thick * style.unit;
  // A line hardly longer than the thick part is thick as a whole; otherwise a thin rest too short
  // to draw would remain. With thick = 20 and unit = 50, a line of 1500 is thin for 500 and thick
  // for the last 1000.
  if (whole.length <= thick + 2 * tolerances.length) return whole;
  return {whole.At(whole.length - thick), line.end};
}

Line ArrowShaft(const RiserLine& line, const RiserLineStyle& style) {
  const DPOINT at = line.arrow.value_or(line.end);
  return {at, Moved(at, ThickPart(line, style).direction * (style.arrow[1] * style.unit))};
}

std::optional<RiserLine> EndingAt(RiserLine line, const RiserLineStyle& style, DPOINT cursor) {
  const DPOINT base = line.bend.value_or(line.centre);
  const Vector way = WayTowards(base, cursor, style.angle);
  // The cursor is dropped square onto the allowed way. From 0,0 at 60 degrees, a cursor at 100,100
  // gives a length of 136.6 and the end 68.3,118.3. As the way lies in the cursor's own quarter,
  // the length does not turn negative.
  line.end = Moved(base, way * Dot(way, From(base, cursor)));
  // From a bend any real length will do; without one the end has to leave the riser's circle.
  const bool isTooShort = line.bend ? Distance(base, line.end) <= tolerances.length : line.IsInRiser(line.end);
  if (isTooShort) return {};
  return line;
}

// The new line takes its direction and its end level from the first one. OnLevel would also run
// backwards to reach that level, so the caller has to make sure that the riser lies on the proper
// side of it, as CPDspline::OnPick does.
std::optional<RiserLine> Beside(const RiserLine& first, const RiserLineStyle& style, RiserLine next,
                                std::optional<DPOINT> bend) {
  const Line thick = ThickPart(first, style);
  if (bend) {
    const Line through(*bend, Moved(*bend, thick.direction));
    // The clicked point slides along the line's direction to the level of the riser's centre, so
    // the piece from riser to bend is level.
    next.bend = OnLevel(through, next.centre.y).value_or(*bend);
    const std::optional<DPOINT> beside = OnLevel(thick, next.bend->y);
    const double spacing = style.spacing * style.unit;
    if (beside && spacing > tolerances.length) {
      // The sideways distance from the first line, extended to this level, is rounded to whole
      // spacings. With spacing = 10 and unit = 50, a distance of 1180 is 2.36 spacings and becomes
      // 1000.
      next.bend->x = beside->x + spacing * std::round((next.bend->x - beside->x) / spacing);
    }
    if (next.IsInRiser(*next.bend)) return {};
  }
  const DPOINT base = next.bend.value_or(next.centre);
  const std::optional<DPOINT> end = OnLevel({base, Moved(base, thick.direction)}, first.end.y);
  if (!end || next.IsInRiser(*end) || Distance(base, *end) <= tolerances.length) return {};
  next.end = *end;
  return next;
}

// ---- what it looks like ----

// It is made upright, with its tip at 0,0, and then turned.
std::vector<PX_ELEMENT> Arrow(const RiserLineStyle& style, DPOINT tip, double angle) {
  enum Shape { TRIANGLE, SHARP_TRIANGLE, OPEN, HALF_OPEN, FILLED, SHARP_FILLED };
  constexpr int kStrokes = 20;  // of a filled one
  const double length = style.arrow[0] * style.unit;
  const double aside = style.arrowAngles[0] * kDegree;
  const double between = style.arrowAngles[1] * kDegree;
  const Vector down{0, -1};
  // One-sided heads are mirrored when they point to the right, so they lean to the same side of
  // the line, above or below, whether they point right or left.
  const double side = std::cos(angle) > tolerances.sine ? -1 : 1;  // which way it leans
  std::vector<PX_ELEMENT> lines;
  const auto stroke = [&](double way) { return Moved({}, Turned(down, way) * length); };
  if (style.arrowShape == OPEN) {
    AddLine(lines, {}, stroke(-aside));
    AddLine(lines, {}, stroke(aside));
  } else if (style.arrowShape == HALF_OPEN) {
    AddLine(lines, {}, stroke(-aside));
  } else if (style.arrowShape >= TRIANGLE && style.arrowShape <= SHARP_FILLED) {
    DPOINT corner = stroke(side * aside);
    // Way of the second edge, which meets the first at the corner under the angle between. With
    // length 250, angles 30 and 90 and side 1, the corner is 125,-216.5 and the edge meets the
    // axis at 0,-288.7.
    const Vector back = Turned(down, side * (aside - std::numbers::pi + between));
    // If both angles add up to 180 degrees, this edge runs parallel to the axis and has no foot
    // there; a point far along it stands in.
    const bool meets = std::fabs(back.x) > tolerances.sine;
    const DPOINT foot = meets ? DPOINT{0, corner.y - corner.x / back.x * back.y, 0} : Moved(corner, back * 100);
    const bool isSharp = style.arrowShape == SHARP_TRIANGLE || style.arrowShape == SHARP_FILLED;
    // Here the stroke of full length rises from the foot instead of falling from the tip: with the
    // numbers above, the corner moves to 125,-72.2.
    if (isSharp) corner = Moved(foot, Turned({0, 1}, -side * aside) * length);
    AddLine(lines, {}, corner);
    AddLine(lines, corner, foot);
    const bool isFilled = style.arrowShape == FILLED || style.arrowShape == SHARP_FILLED;
    // Level strokes from the axis to the outline fill the head. Dividing by kStrokes + 1 spreads
    // them between tip and foot, with none on either.
    for (int i = 1; isFilled && i <= kStrokes; ++i) {
      const double y = foot.y * i / (kStrokes + 1);
      // Reaching length to both sides is enough, since the corner lies exactly that far from the
      // tip or the foot.
      const ElementFigure level(MakeLine({-length, y, 0}, {length, y, 0}));
      for (const std::size_t each : {0U, 1U}) {
        const std::vector<ElementCrossing> found = CrossElements(ElementFigure(lines[each]), level);
        if (found.empty() || !found[0].IsOnBoth()) continue;
        AddLine(lines, {0, y, 0}, found[0].point);
        break;
      }
    }
  }
  // An upright head already points at 90 degrees, so only the difference is turned.
  return Placed(lines, Moving({}, tip, angle - kQuarter));
}

// Gives the thin pieces and the arrow only. The thick part comes from KnownLine, so whoever shows
// or stores the line needs both.
std::vector<ElementTree> VisibleParts(const RiserLine& line, const RiserLineStyle& style) {
  constexpr int kArrowTag = 4;
  std::vector<ElementTree> parts;
  const auto add = [&](const std::vector<PX_ELEMENT>& lines, int tag, int lineWidth = 0) {
    for (const PX_ELEMENT& each : lines) {
      parts.push_back({.element = Styled(each, line.layer, style.colour, lineWidth), .tag = tag});
    }
  };
  const Line thick = ThickPart(line, style);
  std::vector<PX_ELEMENT> thin;
  if (line.bend) AddLine(thin, line.EdgeTowards(*line.bend), *line.bend);
  AddLine(thin, line.From(), thick.start);
  add(thin, piping::kLabelLineTag);

  const double way = AngleOf(thick.direction);
  const bool runsUp = thick.direction.y > tolerances.sine;
  switch (style.arrowPlace) {
    case RiserLineStyle::AT_END: add(Arrow(style, line.end, way), kArrowTag, style.arrowWidth); break;
    case RiserLineStyle::AT_START:
      add(Arrow(style, thick.start, way + std::numbers::pi), kArrowTag, style.arrowWidth);
      break;
    case RiserLineStyle::CHOSEN: {
      // The head sits at whichever end of the thick part lies in the chosen direction: on a rising
      // line, up means the line's end, and down means the start with the head turned round.
      const bool isAtEnd = runsUp == line.pointsUp;
      add(Arrow(style, isAtEnd ? line.end : thick.start, isAtEnd ? way : way + std::numbers::pi), kArrowTag,
          style.arrowWidth);
      break;
    }
    default: {
      // Until a place is given, as in the preview of the line's end, the line is shown without an
      // arrow.
      if (!line.arrow) break;
      const Line shaft = ArrowShaft(line, style);
      const bool startsLow = thick.direction.y >= -tolerances.sine;
      const bool isForward = startsLow == line.pointsUp;
      std::vector<PX_ELEMENT> arrow;
      AddLine(arrow, shaft.start, shaft.At(shaft.length));
      add(arrow, kArrowTag, style.arrowWidth);
      add(Arrow(style, isForward ? shaft.start : shaft.At(shaft.length), isForward ? way : way + std::numbers::pi),
          kArrowTag, style.arrowWidth);
    }
  }
  return parts;
}

ElementTree KnownLine(const RiserLine& line, const RiserLineStyle& style) {
  const Line thick = ThickPart(line, style);
  piping::Data data{};
  // System 0 gives 104100000000. The text keeps these 12 characters only while system + 1 has one
  // digit; negative systems have to be kept out before, as ReadRiser does.
  const std::string code = platform::Format("104%d00000000", line.system + 1);
  std::memcpy(data.head.code, code.data(), sizeof data.head.code);
  ElementTree group{.data = OwnDataOf(data)};
  group.members.push_back(
      {.element = Styled(MakeLine(thick.start, line.end), line.layer, style.thickColour, style.thickWidth),
       .tag = piping::kLineTag});
  // Both ends get a port point and a connection point, whose tags count up with the end: 0 is the
  // thick part's start, 1 the line's end, in the same order as the line above.
  for (const int end : {0, 1}) {
    for (const int tag : {int{piping::kPortTag}, int{piping::kConnectionTag}}) {
      const PX_ELEMENT point = MakePoint(end == 0 ? thick.start : line.end);
      group.members.push_back({.element = Styled(point, line.layer, 0), .tag = tag + end});
    }
  }
  return group;
}

// ---- the leader ----

std::vector<PX_ELEMENT> LeaderTip(const RiserLineStyle& style, DPOINT at, double angle) {
  enum Shape { NONE, ARROW, HALF_ARROW, SLASH, SHORT_LINE, RING };
  const bool isRightward = std::cos(angle) > tolerances.sine;
  // Turns angles round for leaders pointing left, so that the half arrow and the short line lie
  // above the leader in either direction.
  const double lean = isRightward ? 1 : -1;
  std::vector<PX_ELEMENT> lines;
  const auto stroke = [&](double way) {
    // Strokes run backwards from the tip, hence the half turn.
    AddLine(lines, at, Moved(at, Direction(angle + std::numbers::pi + way * kDegree) * (style.tips[0] * style.unit)));
  };
  switch (style.tipShape) {
    case ARROW:
      stroke(-style.tipAngles[0]);
      stroke(style.tipAngles[0]);
      break;
    case HALF_ARROW: stroke(-lean * style.tipAngles[0]); break;
    case SLASH: {
      const Vector half = Direction(angle + lean * style.tipAngles[1] * kDegree) * (style.tips[1] * style.unit / 2);
      AddLine(lines, Moved(at, half * -1), Moved(at, half));
      break;
    }
    case SHORT_LINE: {
      const DPOINT start = Moved(at, Direction(angle + lean * kQuarter) * (style.tipGap * style.unit));
      AddLine(lines, start, Moved(start, Direction(angle) * (-style.tips[2] * style.unit)));
      break;
    }
    case RING: lines.push_back(MakeCircle(at, style.tipRadius * style.unit)); break;
    default: break;
  }
  return lines;
}

namespace {

// A row of texts, riser by riser, with a point in the middle of the gap between two.
struct TextRow {
  std::vector<ElementTree> texts;  // from 0,0 on
  double width = 0;
};

TextRow RowOf(std::span<const RiserLine> lines, const RiserLineStyle& style) {
  PX_ELEMENT look{};
  look.type = PX_TYPE_TEXT;
  look.text = {.colour = static_cast<std::uint16_t>(style.textColour),
               .alignment = 3,
               .height = style.height * style.unit,
               .widthRatio = style.widthRatio,
               .pitch = style.pitch * style.unit,
               .style = PX_TEXT_HALF_WIDTH};
  platform::CopyText(look.text.font, style.font);
  TextRow row;
  const auto write = [&](const std::string& text) {
    if (text.empty()) return;
    look.text.position = {row.width, 0, 0};
    row.texts.push_back({.element = look, .tag = piping::kFirstTextTag, .text = text});
    row.width += WidthOfText(text, look.text);
  };
  const double character = look.text.height * look.text.widthRatio;
  // What betweenTexts leaves beside the point's own width, half of it on each side.
  const double half = (style.betweenTexts * style.unit - WidthOfText(".", look.text)) / 2;
  bool isFirst = true;
  for (const RiserLine& line : lines) {
    const bool hasKind = style.tellsKinds != 0 && !line.kind.empty();
    const bool hasInsulation = style.tellsInsulation != 0 && !line.insulation.empty();
    // Skipped before the point is written, so a riser with nothing to tell leaves no doubled or
    // leading point.
    if (!hasKind && !hasInsulation) continue;
    if (!std::exchange(isFirst, false)) {
      row.width += half;
      write(".");
      row.width += half;
    }
    const auto pair = [&](const std::string& kind, const std::string& size) {
      write(kind);
      if (!size.empty()) row.width += character;
      write(size);
    };
    if (hasKind) pair(line.kind, line.size);
    if (hasKind && hasInsulation) row.width += character;
    if (hasInsulation) pair(line.insulation, line.insulationSize);
  }
  return row;
}

}  // namespace

std::vector<ElementTree> LeaderAcross(std::vector<RiserLine> lines, const RiserLineStyle& style, DPOINT cursor) {
  constexpr int kTipTag = 4;
  // Read before sorting, so it is the layer of the line given last, not of the rightmost. The list
  // must not be empty.
  const int layer = lines.back().layer;
  // The texts are to follow the lines from left to right, whatever order they were picked in.
  std::ranges::stable_sort(lines, {}, [](const RiserLine& line) { return line.end.x; });
  double top = HUGE_VAL;
  double bottom = -HUGE_VAL;
  for (const RiserLine& line : lines) {
    const auto [low, high] = std::minmax({double{ThickPart(line, style).start.y}, double{line.end.y}});
    // Finds the band of heights that all thick parts share: the lowest of their upper ends and the
    // highest of their lower ones. Parts from 100 to 900 and from 300 to 1100 share 300 to 900,
    // and a cursor at 1000 puts the leader at 900. If they share nothing, bottom wins.
    top = std::min(top, high);
    bottom = std::max(bottom, low);
  }
  const double y = std::max(std::min(double{cursor.y}, top), bottom);
  std::vector<DPOINT> crossings;
  for (const RiserLine& line : lines) {
    crossings.push_back(OnLevel(ThickPart(line, style), y).value_or(DPOINT{line.end.x, y, 0}));
  }
  const auto [left, right] = std::ranges::minmax(crossings, {}, &DPOINT::x);
  // The side is judged from the middle between the outermost crossings, so a cursor between the
  // lines also decides it.
  const bool goesLeft = cursor.x < (left.x + right.x) / 2;
  const DPOINT near = goesLeft ? left : right;
  const DPOINT far = goesLeft ? right : left;
  TextRow row = RowOf(lines, style);
  const double out = goesLeft ? near.x - cursor.x : cursor.x - near.x;
  // The leader goes past the nearest line by at least the width of the texts. With that line at
  // 1000 and a width of 600, a cursor at 1200 ends it at 1600, and one at 1900 at 1900.
  const DPOINT end{near.x + std::copysign(std::max(out, row.width), goesLeft ? -1 : 1), y, 0};

  std::vector<ElementTree> parts;
  const auto add = [&](const PX_ELEMENT& element, int tag) {
    parts.push_back({.element = Styled(element, layer, style.leaderColour), .tag = tag});
  };
  if (Distance(far, end) > tolerances.length) add(MakeLine(far, end), piping::kLabelLineTag);
  for (const DPOINT at : crossings) {
    for (const PX_ELEMENT& line : LeaderTip(style, at, goesLeft ? 0 : std::numbers::pi)) add(line, kTipTag);
  }
  // Texts are flush with the leader's outer end, so a longer leader leaves its gap next to the
  // lines.
  const DPOINT start{goesLeft ? end.x : end.x - row.width, y + style.toText * style.unit, 0};
  for (ElementTree& text : row.texts) {
    Place(text, Moving({}, start));
    text.element.layer = static_cast<std::uint16_t>(layer);
    parts.push_back(std::move(text));
  }
  return parts;
}
