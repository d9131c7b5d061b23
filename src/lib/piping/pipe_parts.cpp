#include "lib/piping/pipe_parts.h"

#include "lib/parts/part_drawing.h"
#include "lib/piping/fittings.h"
#include "lib/piping/label_drawing.h"
#include "lib/piping/looks.h"
#include "lib/shared/figures.h"

namespace {

constexpr int kCentreColour = 1;  // of the marker

double SizeOfSign(const PipingSettings::Fittings& settings, double drawingScale) {
  return (IsSmallScale(drawingScale) ? settings.scale100 : settings.scale50) / drawingScale;
}

void Dress(ElementTree& member, int tag, const PipeLook& own, const PipeLook& usual) {
  const PX_ELEMENT dressed = WithLook(member.element, own, usual);
  for (ElementTree& inner : member.members) Dress(inner, tag, own, usual);
  if (HasMembers(dressed.type)) {
    member.element.layer = dressed.layer;
  } else {
    member.element = dressed;
    member.tag = tag;
  }
}

}  // namespace

std::optional<ElementTree> DrawnPart(const PipingMasters& masters, const Pipe& part, double angle,
                                     const PipingSettings& settings, double drawingScale) {
  const PipeStyle* const style = masters.FindStyle(part.data.head.Code());
  if (style == nullptr || style->IsRun()) return {};
  const bool isDouble = part.IsDoubleLine();
  const PartDrawing shape = PartDrawing::Read(masters.ShapeOf(*style, isDouble ? part.data.nominalSize : 0));
  if (!shape) return {};
  const DPOINT centre = shape.MarkerAt(kCentreColour).value_or(DPOINT{});
  const int system = part.System();
  const PipeLook usual = system >= 0 ? settings.systems[static_cast<std::size_t>(system)].pipe : PipeLook();
  const DPOINT at = part.ends[0].point;
  const double size = isDouble ? 1 : SizeOfSign(settings.fittings, drawingScale);

  ElementTree group{.data = DataOf(part.data)};
  group.element.node = part.node;
  PX_ELEMENT middle = WithLook(MakePoint(at), part.line, usual);
  middle.colour = 0;  // it only tells where the part is, and how it lies
  middle.point.angle = geometry::NormalizeAngle(angle);
  group.members.push_back({.element = middle, .tag = piping::kCentreTag});
  for (ElementTree& member : shape.Placed(geometry::Moving(centre, at, angle, size), {})) {
    Dress(member, isDouble ? piping::kEndLineTag : piping::kLineTag, part.line, usual);
    group.members.push_back(std::move(member));
  }
  if (part.label && !part.label->IsEmpty()) {
    for (ElementTree& text : DrawnLabel(*part.label, drawingScale)) group.members.push_back(std::move(text));
  }
  return group;
}

PX_NODE* RenewPart(PipingEdit& edit, const PipingMasters& masters, PX_NODE* part, const piping::PipeData& data) {
  Pipe now = edit.PipeOf(part);
  const piping::PipeData before = std::exchange(now.data, data);
  const bool looksOther = before.form != data.form || (now.IsDoubleLine() && before.nominalSize != data.nominalSize);
  const ElementTree group = ReadTree(part);
  const auto middle = std::ranges::find(group.members, piping::kCentreTag, &ElementTree::tag);
  std::optional<ElementTree> drawn;
  if (looksOther && middle != group.members.end()) {
    drawn = DrawnPart(masters, now, middle->element.point.angle, edit.Settings(), DrawingScale());
  }
  if (drawn) {
    PX_NODE* const renewed = edit.Put(part, *drawn);
    EndPipesAtRing(edit, renewed);
    return renewed;
  }
  now.data.form = before.form;
  return edit.Put(now);
}

std::optional<ElementTree> DrawnPipeEnd(const PipingMasters& masters, const Pipe& part, double angle,
                                        const Pipe* closed, const PipingSettings& settings, double drawingScale) {
  Pipe shown = part;
  if (closed != nullptr && closed->IsDoubleLine()) {
    shown.data.form = piping::kDoubleLine;
    shown.data.nominalSize = closed->data.nominalSize;
  }
  std::optional<ElementTree> drawn = DrawnPart(masters, shown, angle, settings, drawingScale);
  if (drawn) drawn->data = DataOf(part.data);
  return drawn;
}

std::vector<PX_NODE*> PipeEndsOf(const Network& network, const Pipe& pipe) {
  const Wanted wanted{.kinds = piping::kPipeEnd, .systems = pipe.Systems(), .beside = pipe.node};
  std::vector<PX_NODE*> found = network.At(pipe.ends[0].point, wanted, kSameEnd);
  for (PX_NODE* const node : network.At(pipe.ends[1].point, wanted, kSameEnd)) found.push_back(node);
  return found;
}

void RenewPipeEnds(PipingEdit& edit, const PipingMasters& masters, PX_NODE* pipe) {
  const Pipe closed = edit.PipeOf(pipe);
  for (PX_NODE* const node : PipeEndsOf(edit, closed)) {
    const ElementTree group = ReadTree(node);
    const auto middle = std::ranges::find(group.members, piping::kCentreTag, &ElementTree::tag);
    if (middle == group.members.end()) continue;
    const std::optional<ElementTree> drawn =
        DrawnPipeEnd(masters, edit.PipeOf(node), middle->element.point.angle, &closed, edit.Settings(), DrawingScale());
    if (drawn) edit.Put(node, *drawn);
  }
}

namespace {

// Where a riser stands there is room for another one only above or below it.
bool ShareLevels(const Pipe& a, const Pipe& b) {
  const auto [bottom, top] = std::minmax({double{a.data.levels[0]}, double{a.data.levels[1]}});
  const auto [otherBottom, otherTop] = std::minmax({double{b.data.levels[0]}, double{b.data.levels[1]}});
  const bool areSame = bottom == otherBottom && top == otherTop;
  return areSame || std::min(top, otherTop) - std::max(bottom, otherBottom) > geometry::tolerances.length;
}

}  // namespace

PX_NODE* PutPart(PipingEdit& edit, const ElementTree& part) {
  const piping::Identity is = Identify(part.data.value_or(ElementData{}), true);
  const Pipe now = ReadPipe(part, DrawingScale());
  const DPOINT at = now.ends[0].point;
  std::vector<PX_NODE*> there = edit.At(at, {.kinds = is.kind, .systems = is.systems}, kSameEnd);
  std::erase_if(there, [&](PX_NODE* node) {
    const Pipe& its = edit.PipeOf(node);
    return geometry::Distance(its.ends[0].point, at) > kSameEnd ||
           (is.kind == piping::kRiser && !ShareLevels(its, now));
  });
  PX_NODE* const placed = edit.PutNew(there.empty() ? nullptr : there[0], part);
  for (std::size_t i = 1; i < there.size(); ++i) edit.Delete(there[i]);
  if (is.kind != piping::kRiser) return placed;
  if (PX_NODE* const joint = JointAt(edit, at, is.systems)) TakeAway(edit, joint);
  EndPipesAtRing(edit, placed);
  return placed;
}

PX_NODE* RiserAt(const Network& network, DPOINT point, int systems) {
  const std::vector<PX_NODE*> risers = network.At(point, {.kinds = piping::kRiser, .systems = systems}, kSameEnd);
  const auto found = std::ranges::find_if(risers, [&](PX_NODE* riser) {
    return geometry::Distance(network.PipeOf(riser).ends[0].point, point) <= kSameEnd;
  });
  return found != risers.end() ? *found : nullptr;
}

double RingOf(const Network& network, PX_NODE* riser) {
  const DPOINT middle = network.PipeOf(riser).ends[0].point;
  double radius = 0;
  for (const ElementTree& member : ReadTree(riser).members) {
    const PX_ELEMENT& line = member.element;
    const bool isRing = line.type == PX_TYPE_CIRCLE || line.type == PX_TYPE_ARC;
    if (isRing && geometry::Distance(line.circle.centre, middle) <= geometry::tolerances.length) {
      radius = std::max(radius, double{line.circle.radius});
    }
  }
  return radius;
}

void EndPipesAtRing(PipingEdit& edit, PX_NODE* part) {
  constexpr std::uint32_t kEndThemselves = piping::kJoint | piping::kProvisionalJoint | piping::kSymbols;
  if (part == nullptr || Identify(part).kind != piping::kRiser) return;
  const Pipe riser = edit.PipeOf(part);
  const DPOINT middle = riser.ends[0].point;
  const double radius = RingOf(edit, part);
  for (PX_NODE* const node : edit.Ending(middle, riser.Systems(), part)) {
    const Pipe pipe = edit.PipeOf(node);
    const int end = EndNear(pipe, middle);
    const std::vector<Link> links = edit.LinksOf(pipe, end);
    if (std::ranges::any_of(links, [](const Link& link) { return (link.kind & kEndThemselves) != 0; })) continue;
    const geometry::Line way(middle, CornerBefore(pipe, end));
    if (way.length <= radius + geometry::tolerances.length) continue;
    if (const std::optional<Pipe> shorter = WithEnd(pipe, end, middle, way.At(radius))) edit.Put(*shorter);
  }
}
