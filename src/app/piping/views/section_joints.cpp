/*
 * Works out what shows where pipes meet or end when a network is seen from one side. Draw prefers
 * the user's own drawing for that side, then a body with the measures of the plan's fitting, and
 * last one derived from the pipes' widths. The pipes handed to Draw are changed: `hidden` tells
 * the caller how much of each lies under the joint, and OwnView may already set it before Draw
 * completes it. Directions are unit vectors with x and y on the sheet and z towards the viewer, so
 * lengths on the sheet are shortened for slanting pipes. DrawEnd is separate and draws the piece
 * that closes a single pipe.
 */
#include "app/piping/views/section_joints.h"

#include <ranges>

#include "lib/curves/angles.h"
#include "lib/piping/sides.h"
#include "lib/piping/symbols.h"
#include "lib/shared/figures.h"

using namespace geometry;

namespace {

double Dot(DPOINT a, DPOINT b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// Leaves out the depth: a way of (0.6, 0, 0.8) shows with length 0.6.
double SeenLength(DPOINT way) { return std::hypot(way.x, way.y); }

// The pipes as they lie in a plane of their own. Nothing: they don't lie in one.
std::optional<Meeting> Flattened(std::span<const PipeInView> pipes) {
  // Builds two axes at right angles, the first pipe's way and the part of another way that leaves
  // its line, and measures each pipe by them. Ways of (1, 0, 0) and (0, 0, 1) thus become arms at
  // 0 and 90 degrees, as if seen in a plan. There must be at least one pipe.
  constexpr double kBeside = 0.1;
  const DPOINT first = pipes[0].way;
  const auto aside = [&](DPOINT way) {
    const double along = Dot(way, first);
    return DPOINT{way.x - along * first.x, way.y - along * first.y, way.z - along * first.z};
  };
  // Stays zero if all pipes lie in one line; each y is then 0 and the arms point to 0 or 180
  // degrees.
  DPOINT second{};
  for (const PipeInView& pipe : pipes) {
    const DPOINT out = aside(pipe.way);
    const double length = std::sqrt(Dot(out, out));
    // A zero vector means not yet found, so the first pipe that leaves the line by more than
    // kBeside sets the axis.
    if (length > kBeside && Dot(second, second) == 0) second = {out.x / length, out.y / length, out.z / length};
  }
  Meeting meeting{.system = std::max(pipes[0].pipe->System(), 0),
                  .form = piping::kDoubleLine,
                  .kind = std::string(platform::FieldText(pipes[0].pipe->data.kind))};
  for (std::size_t i = 0; i < pipes.size(); ++i) {
    const double x = Dot(pipes[i].way, first), y = Dot(pipes[i].way, second);
    // A way has length 1, so what it loses in the plane is how far it stands out of it. Below 0.9,
    // about 26 degrees out, the pipes count as not flat.
    if (std::hypot(x, y) < 1 - kBeside) return {};
    const int place = static_cast<int>(i);
    // `end` keeps the index of the pipe, because Arrange may change the order of the arms;
    // ArmsOfFitting uses it to find the way back.
    meeting.arms.push_back(
        {.end = place, .way = NormalizeAngle(std::atan2(y, x)), .size = pipes[i].pipe->data.nominalSize});
  }
  meeting.Arrange();
  return meeting;
}

// As it was chosen in the plan.
std::optional<FittingChoice> ChoiceOf(const PipingMasters& masters, const piping::JointData& data) {
  // The degrees are the three characters of the code from index 5; "090" there gives 90.
  constexpr std::size_t kDegrees = 5;
  FittingChoice choice{.row = masters.FindFitting(data.head.Code()), .slope = data.slope};
  if (choice.row == nullptr || choice.row->IsFree()) return {};
  choice.degrees = std::atoi(std::string(data.head.Code().substr(kDegrees, 3)).c_str());
  const auto angle = std::ranges::find(choice.row->angles, choice.degrees, &FittingAngle::degrees);
  if (angle == choice.row->angles.end()) return {};
  for (const FittingSize& size : angle->sizes) {
    // The two sizes may be recorded either way round, but the same order wins: for 100 and 50 an
    // entry 50, 100 is taken only until an entry 100, 50 turns up.
    const bool isSame = size.sizes[0] == data.sizes[0] && size.sizes[1] == data.sizes[1];
    const bool isTurned = size.sizes[0] == data.sizes[1] && size.sizes[1] == data.sizes[0];
    if (isSame || (isTurned && choice.size == nullptr)) choice.size = &size;
  }
  if (choice.size == nullptr) return {};
  return choice;
}

// Goes down through all members, so inner groups take the pipe's look as well.
void Wear(ElementTree& member, const PipeLook& look) {
  member.element.layer = look.LayerOfElements();
  member.element.colour = static_cast<std::uint16_t>(look.colour);
  member.element.lineWidth = static_cast<std::uint8_t>(look.lineWidth);
  for (ElementTree& inner : member.members) Wear(inner, look);
}

}  // namespace

// Drawn by the user for the side of it that shows. Nothing: he has not.
std::optional<SectionJoints::OwnSide> SectionJoints::OpenOwnSide(const Junction& joint) const {
  const auto data = RecordOf<piping::JointData>(joint.data);
  const std::optional<FittingChoice> choice = ChoiceOf(masters_, data);
  if (!choice) return {};
  const auto fileOf = [&](int form) {
    return masters_.ShapeOf(*choice->row, choice->degrees, choice->size, choice->slope, form);
  };
  const auto exists = [&](int form) {
    std::error_code error;
    return std::filesystem::exists(fileOf(form), error);
  };
  constexpr int kSides[] = {piping::kFrontView, piping::kBackView, piping::kLeftView, piping::kRightView};
  // Ends here if the user has drawn none of the four sides, which spares opening and laying the
  // plan's fitting.
  if (std::ranges::none_of(kSides, exists)) return {};
  const std::optional<FittingShape> plan = Open(masters_, *choice, data.form);
  // The side of the fitting that faces the viewer depends on how it is turned in the plan. So it
  // is laid there first, and its placement tells which file is wanted and whether it is mirrored.
  const std::optional<LaidFitting> laid = plan ? Laid(*plan, MeetingAt(network_, joint.node), settings_) : std::nullopt;
  const std::optional<SideOfPart> side = laid ? SideSeen(form_, laid->placement) : std::nullopt;
  if (!side || !exists(side->form)) return {};
  OwnSide own{PartDrawing::Read(fileOf(side->form)), side->isMirrored};
  return own.drawing ? std::optional(own) : std::nullopt;
}

namespace {

double SlopeOf(std::span<const PipeInView> pipes) {  // of the first one that rather runs than rises
  // The quotient makes opposite ways equal: (0.8, 0.6) and (-0.8, -0.6) both give about 37
  // degrees. The comparison also keeps x from being zero.
  for (const PipeInView& pipe : pipes) {
    if (std::fabs(pipe.way.x) > std::fabs(pipe.way.y)) return std::atan(pipe.way.y / pipe.way.x);
  }
  return 0;
}

// False: one of them has no port that looks its way.
bool EndAtPorts(DPOINT at, std::span<const DPOINT> ports, std::span<PipeInView> pipes) {
  // Used as a seen length and as an angle in radians, about 5.7 degrees. A pipe that runs nearly
  // along the line of sight has no usable direction on the sheet, so it needs no port and its
  // `hidden` stays as it was.
  constexpr double kAlongSight = 0.1;
  for (PipeInView& pipe : pipes) {
    if (SeenLength(pipe.way) <= kAlongSight) continue;
    const double way = std::atan2(pipe.way.y, pipe.way.x);
    const auto port = std::ranges::find_if(ports, [&](DPOINT each) {
      return !Line(at, each).IsTooShort() && TurnBetween(AngleOf(at, each), way) <= kAlongSight;
    });
    if (port == ports.end()) return false;
    // Turns the distance on the sheet into a length along the pipe: a port 50 away on a pipe seen
    // at half its length hides 100 of it.
    pipe.hidden = Distance(at, *port) / SeenLength(pipe.way);
  }
  return true;
}

}  // namespace

// Nothing: the user has drawn none, or it doesn't look like what meets there.
std::optional<SectionJoints::Figure> SectionJoints::OwnView(const Junction& joint, std::size_t storey, DPOINT at,
                                                            std::span<PipeInView> pipes) const {
  // Colour 1 marks a middle, colours 2 to 5 mark ports; markers of other colours are ignored.
  constexpr int kCentre = 1, kLastPort = 5;  // colours of markers
  const std::optional<OwnSide> side = OpenOwnSide(joint);
  if (!side) return {};
  // One that connects two levels has two middles, each on a layer of its own.
  const std::vector<PartMarker> markers = side->drawing.Markers();
  std::vector<PartMarker> centres;
  std::ranges::copy_if(markers, std::back_inserter(centres),
                       [](const PartMarker& marker) { return marker.colour == kCentre; });
  if (centres.empty()) return {};
  std::ranges::sort(centres, {}, [](const PartMarker& marker) { return marker.at.y; });
  // Sorted by height, so storey 0 takes the lowest middle. A storey beyond the last one takes the
  // highest.
  const PartMarker& centre = centres[std::min(storey, centres.size() - 1)];
  // With one middle the whole drawing counts; with more, only lines and ports on the layer of the
  // chosen middle.
  const auto belongs = [&](int layer) { return centres.size() == 1 || layer == centre.layer; };

  // Lays the middle on the meeting point and tilts the drawing with the pipes. Mirroring reverses
  // the sense of a turn, hence the changed sign.
  Placement placement = Moving(centre.at, at, SlopeOf(pipes) * (side->isMirrored ? -1 : 1));
  if (side->isMirrored) placement.scaleX = -1;
  Figure figure;
  for (const PartMarker& marker : markers) {
    if (marker.colour > kCentre && marker.colour <= kLastPort && belongs(marker.layer)) {
      figure.ports.push_back(placement(marker.at));
    }
  }
  // Unless each pipe that shows has a port in its direction, the drawing is refused and Draw goes
  // on to the other ways.
  if (!EndAtPorts(at, figure.ports, pipes)) return {};
  // The lines keep their own layers here because belongs compares them; Draw gives them the pipe's
  // layer later.
  for (ElementTree& line : side->drawing.Placed(placement, {.layer = -1})) {
    if (!belongs(line.element.layer)) continue;
    SetNearness(line, at.z);
    figure.lines.push_back(std::move(line));
  }
  return figure;
}

// Nothing: its shape doesn't tell how wide they are, or no such fitting is made.
std::vector<FittingArm> SectionJoints::ArmsOfFitting(const Junction& joint, std::span<const PipeInView> pipes) const {
  // Lays the fitting of the plan on the flattened pipes and reads from it how far each arm reaches
  // and how wide it is. A socket of 0 gives no width, so such a shape is of no use here.
  const std::optional<FittingChoice> choice = ChoiceOf(masters_, RecordOf<piping::JointData>(joint.data));
  const std::optional<FittingShape> own = choice ? Open(masters_, *choice, piping::kDoubleLine) : std::nullopt;
  const std::optional<Meeting> flat = Flattened(pipes);
  if (!own || std::ranges::count(own->sockets, 0) > 0 || !flat) return {};
  const auto lay = [&](const std::optional<FittingShape>& shape) -> std::optional<LaidFitting> {
    // As many ports as pipes are needed, since the arms below are filled port by port.
    return shape && shape->ports.size() == pipes.size() ? Laid(*shape, *flat, settings_) : std::nullopt;
  };
  std::optional<LaidFitting> laid = lay(own);
  if (!laid) {  // pipes that meet at another level there have one of their kind
    FittingChoice usual;
    if (Choose(masters_, *flat, usual) != Fit::DONE || usual.row->IsFree()) return {};
    if (ChooseSize(*flat, settings_.connectionTolerance, usual) != Fit::DONE) return {};
    laid = lay(Open(masters_, usual, piping::kDoubleLine));
  }
  if (!laid) return {};
  std::vector<FittingArm> arms(pipes.size());
  for (std::size_t i = 0; i < arms.size(); ++i) {
    // Ports and sockets follow the arranged arms, while the result follows `pipes`, as Draw reads
    // it by that index. A socket of 114 gives a radius of 57.
    const auto pipe = static_cast<std::size_t>(flat->arms[i].end);
    arms[pipe] = {pipes[pipe].way, Distance(flat->at, laid->ports[i]), laid->sockets[i] / 2, true};
  }
  return arms;
}

namespace {

// The data of what stands in the plan goes on; else it is a provisional fitting.
piping::JointData DataFor(const Junction* joint, std::span<const PipeInView> pipes, int form) {
  piping::JointData data{};
  if (joint != nullptr) {
    data = RecordOf<piping::JointData>(joint->data);
    // Only the first two characters of the code are replaced; the rest still tells which fitting
    // stands in the plan.
    std::ranges::copy(std::string_view("84"), data.head.code);
  } else {
    const Pipe& first = *pipes[0].pipe;
    std::ranges::copy(piping::kMark, data.head.mark);
    std::ranges::copy(std::string_view("842000000000"), data.head.code);
    data.head.code[3] = first.data.head.code[3];
    platform::CopyText(data.name, "仮継手"_sj);
    // Reads two pipes. Without a joint Draw has already returned for fewer than two, because GoOn
    // is true for them.
    for (const std::size_t i : {0, 1}) {
      data.sizes[i] = static_cast<std::int16_t>(OuterDiameter(pipes[i].pipe->data.nominalSize));
    }
  }
  data.form = static_cast<std::int16_t>(form);
  return data;
}

constexpr double kInLine = 1e-4;

// A corner of one pipe, where no fitting stands.
bool IsBend(std::span<const PipeInView> pipes) {
  // A corner with an upright leg doesn't count as a bend, so it is drawn as a fitting and gets
  // data.
  const auto isUpright = [](const PipeInView& pipe) { return std::fabs(pipe.way.y) > 1 - kInLine; };
  return pipes.size() == 2 && pipes[0].pipe == pipes[1].pipe && std::ranges::none_of(pipes, isUpright);
}

double WidthOf(const PipeInView& pipe) { return OuterDiameter(pipe.pipe->data.nominalSize); }

// Somewhat wider than they are, unless something else shows there.
std::vector<FittingArm> ArmsOfPipes(std::span<const PipeInView> pipes, bool isWider) {
  constexpr double kShortest = 1;
  // All arms get the same length, taken from the widest pipe.
  double length = std::ranges::max(pipes | std::views::transform(WidthOf)) * kSleeveLength;
  if (IsBend(pipes)) {
    // The bend starts where its arc touches the pipes, at radius / tan(half the angle between
    // them): the radius itself at 90 degrees, about 0.58 of it at 120. The clamp keeps rounding
    // from taking acos out of its range.
    const double turn = std::acos(std::clamp(Dot(pipes[0].way, pipes[1].way), -1.0, 1.0));
    length = std::max(pipes[0].pipe->radius / std::tan(turn / 2), kShortest);
  }
  std::vector<FittingArm> arms;
  for (const PipeInView& pipe : pipes) {
    // A length already found at the ports of the user's drawing goes before the general one.
    arms.push_back(
        {pipe.way, pipe.hidden > 0 ? pipe.hidden : length, WidthOf(pipe) / 2 * (isWider ? kSleeveWidth : 1)});
  }
  return arms;
}

// True if nothing needs to be drawn: at most one pipe, or two of equal width in opposite
// directions. A change of width in a straight run gives false, so a body is drawn there.
bool GoOn(std::span<const PipeInView> pipes) {
  if (pipes.size() < 2) return true;
  return pipes.size() == 2 && Dot(pipes[0].way, pipes[1].way) < kInLine - 1 && WidthOf(pipes[0]) == WidthOf(pipes[1]);
}

}  // namespace

std::optional<SectionPart> SectionJoints::Draw(PX_NODE* node, std::size_t storey, DPOINT at,
                                               std::span<PipeInView> pipes) const {
  const Junction* const joint = node != nullptr ? &network_.JunctionOf(node) : nullptr;
  const bool isFitting = joint != nullptr && joint->is.kind == piping::kJoint;
  std::optional<Figure> figure = isFitting ? OwnView(*joint, storey, at, pipes) : std::nullopt;
  std::vector<FittingArm> arms;
  if (isFitting && !figure) arms = ArmsOfFitting(*joint, pipes);
  // This holds for a fitting of the plan too: if neither a drawing nor measures were found and the
  // pipes run straight on, nothing is drawn.
  if (arms.empty() && !figure && GoOn(pipes)) return {};
  if (arms.empty()) arms = ArmsOfPipes(pipes, !figure && !IsBend(pipes));

  // Needed even when the user's drawing supplies the lines, since the barrels returned below come
  // from this body.
  FittingBody body = BodyOf(at, arms);
  if (!figure) {
    figure.emplace();
    for (const PX_ELEMENT& line : body.lines) figure->lines.push_back({.element = line, .tag = piping::kRiserMarkTag});
    for (const FittingArm& arm : arms) {
      // Uses only x and y of the way, so the port lies at the arm's end as it appears on the
      // sheet.
      figure->ports.push_back(Moved(at, Vector{arm.way.x, arm.way.y} * arm.length));
    }
  }
  // Both sources of arms keep the order of `pipes`, so the index fits. The caller gets the final
  // covered lengths here.
  for (std::size_t i = 0; i < pipes.size(); ++i) pipes[i].hidden = arms[i].length;

  const PipeLook& look = joint != nullptr ? joint->line : pipes[0].pipe->line;
  ElementTree group{.members = std::move(figure->lines)};
  // A bend belongs to one pipe and is no fitting, so its group carries no joint data.
  if (!IsBend(pipes)) group.data = DataOf(DataFor(joint, pipes, form_));
  // Comes before the points are added; those take only the layer and keep the colour MakePoint
  // gave them.
  for (ElementTree& line : group.members) Wear(line, look);
  const auto addPoint = [&](DPOINT point, int tag) {
    PX_ELEMENT element = MakePoint(point);
    element.layer = look.LayerOfElements();
    group.members.push_back({.element = element, .tag = tag});
  };
  addPoint(at, piping::kCentreTag);
  constexpr std::size_t kMostPorts = 4;
  // Port tags count up from kPortTag, with at most four used; further ports get no point.
  for (std::size_t i = 0; i < std::min(figure->ports.size(), kMostPorts); ++i) {
    addPoint(figure->ports[i], piping::kPortTag + static_cast<int>(i));
  }
  return SectionPart{std::move(group), std::move(body.barrels)};
}

SectionPart SectionJoints::DrawEnd(const Pipe& part, DPOINT at, const PipeInView& pipe) const {
  constexpr double kAcross = 0.5;  // seen shorter than that it is a ring
  const PipeStyle* const style = masters_.FindStyle(part.data.head.Code());
  if (style == nullptr) return {};
  const int size = pipe.pipe->data.nominalSize;
  const Side& side = SideOf(form_);
  // Turns the sheet's x and z back into a direction in the plan, which SideSeen needs to tell
  // which side of the end piece faces the viewer. The height plays no part in it.
  const Vector inPlan = side.across * pipe.way.x + side.towards * pipe.way.z;
  const auto seen = SideSeen(form_, Moving({}, {}, AngleOf(inPlan)));
  PartDrawing shape = seen ? PartDrawing::Read(masters_.ShapeOf(*style, size, seen->form)) : PartDrawing();
  double turn = 0;
  const bool isOwn = static_cast<bool>(shape);
  if (!isOwn) {  // as it looks from above, where the pipe comes from the right
    shape = PartDrawing::Read(masters_.ShapeOf(*style, size));
    turn = std::atan2(pipe.way.y, pipe.way.x);
  }
  if (!shape) return {};

  SectionPart drawn;
  if (isOwn || SeenLength(pipe.way) >= kAcross) {
    drawn.group.members = shape.Placed(Moving(BasePointsOf(shape)[0], at, turn), {});
  } else {
    // The upper edge of the plan shape serves as the radius of the ring.
    const double radius = shape.Extent().top;
    // A negative z means the pipe runs away from the viewer, so its end piece stands in front. A
    // barrel of length 1 towards the viewer covers the end; if the pipe comes towards the viewer
    // there is none.
    if (pipe.way.z < 0) drawn.barrels.push_back({{at, {at.x, at.y, at.z + 1}}, radius});  // it hides the pipe's end
    drawn.group.members.push_back({.element = MakeCircle(at, radius)});
  }
  for (ElementTree& line : drawn.group.members) {
    Wear(line, pipe.pipe->line);
    // One step nearer than the pipe's end, so that the piece lies in front of it.
    SetNearness(line, at.z + 1);
  }
  return drawn;
}
