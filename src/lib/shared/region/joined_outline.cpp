/*
 * Builds the outline as a row of sides, each with its element's figure and the places where it
 * meets its neighbours. A pick adds a side and joins it to the last; a pick on the first side
 * closes the ring. Joints are tried on copies, the user chooses where the way is not clear, and a
 * failure puts the sides back as they were. Places run from 0 to 1 along the figure, and beyond
 * where it is run on.
 */
#include "lib/shared/region/joined_outline.h"

using namespace geometry;

namespace {

bool IsNear(DPOINT a, DPOINT b) { return Distance(a, b) <= tolerances.length; }

}  // namespace

// An end without a joint is the element's own.
PX_ELEMENT JoinedOutline::Side::Piece() const {
  // On a side that runs backward `from` is the greater place: 0.8 without a next joint gives the
  // part from 0 to 0.8.
  const auto [least, most] = std::minmax({from.value_or(isForward ? 0 : 1), to.value_or(isForward ? 1 : 0)});
  return PartOf(record, least, most);
}

// Ends it at a joint. The first joint tells which way the outline runs: the picked part of the element stays. False
// when nothing would be left of it.
bool JoinedOutline::Side::End(DPOINT joint, bool isNext) {
  double place = figure.PlaceOf(joint);
  // A full turn measured in places: 4 for an arc that sweeps a quarter turn. 0 marks a line.
  const double turn = figure.IsLine() ? 0 : kFullTurn / figure.AsCurve().sweep;
  const std::optional<double>& other = isNext ? from : to;
  if (!other) {
    // With the pick at 0.3, a next side met at 0.9 makes it run forward, from 0 to 0.9; a side
    // before met there makes it run backward, from 0.9 to 0.
    isForward = (place < pick) != isNext;
  } else if (turn != 0) {
    // A point on a curve has many places, a turn apart. Taken is the one less than a turn from the
    // other joint, on the proper side: running forward from 0.5 with a turn of 4, a next joint at
    // -0.2 moves to 3.8.
    const double side = isForward == isNext ? 1 : -1;
    const double length = (place - *other) * side;
    place = *other + side * (length - std::floor(length / turn) * turn);
  }
  (isNext ? to : from) = place;
  const double length = std::fabs(place - other.value_or(isForward == isNext ? 0 : 1)) * figure.SpeedAt(0.5);
  // A joint on top of the other one may come out, by rounding, as no length or as nearly a full
  // turn; both are refused.
  return length > tolerances.length && (turn == 0 || turn * figure.SpeedAt(0.5) - length > tolerances.length);
}

// All ways to join two sides; first those in which they meet as they are.
std::vector<JoinedOutline::Joint> JoinedOutline::JointsOf(const Side& before, const Side& after) {
  std::vector<Joint> joints;
  const auto add = [&](DPOINT p, bool isOnBoth) {
    // End changes its side even when it refuses, so it works on the copies in the joint.
    Joint joint{before, after, isOnBoth};
    if (joint.before.End(p, true) && joint.after.End(p, false)) joints.push_back(joint);
  };
  if (LieOnOne(before.figure, after.figure)) {  // the gap between them closes
    const DPOINT ends[] = {after.figure.At(0), after.figure.At(1)};
    const auto gap = [&](DPOINT end) { return Distance(ElementFigure(before.Piece()).NearestTo(end), end); };
    add(gap(ends[0]) <= gap(ends[1]) ? ends[0] : ends[1], true);
    return joints;
  }
  DPOINT points[4];
  const int count = CrossWhole(before.figure, after.figure, points);
  for (const DPOINT p : std::span(points, static_cast<std::size_t>(count))) {
    add(p, before.figure.Holds(p) && after.figure.Holds(p));
  }
  std::ranges::stable_partition(joints, &Joint::isOnBoth);
  return joints;
}

JoinedOutline::State JoinedOutline::Join(Side& before, Side& after, bool alwaysAsks, const Question& question) {
  const std::vector<Joint> joints = JointsOf(before, after);
  if (joints.empty()) return State::kNotMet;
  // A single joint on both elements stands first, as JointsOf has sorted them, so it can be taken
  // unasked.
  const bool isClear = joints.size() == 1 || std::ranges::count(joints, true, &Joint::isOnBoth) == 1;
  std::size_t chosen = 0;
  while (alwaysAsks || !isClear) {
    const int answer = question(std::array{joints[chosen].before.Piece(), joints[chosen].after.Piece()});
    if (answer == 1) break;
    if (answer != 0) return State::kNothingNew;
    chosen = (chosen + 1) % joints.size();
  }
  before = joints[chosen].before;
  after = joints[chosen].after;
  return State::kTaken;
}

// Sides that follow each other may meet at their joint only, others nowhere.
bool JoinedOutline::CrossesOthers(std::size_t side) const {
  const std::size_t count = sides_.size();
  const ElementFigure piece(sides_[side].Piece());
  for (std::size_t i = 0; i < count; ++i) {
    if (i == side || !sides_[i].IsWhole()) continue;
    const bool isNext = i == (side + 1) % count;
    const bool isBefore = side == (i + 1) % count;
    for (const ElementCrossing& crossing : CrossElements(piece, ElementFigure(sides_[i].Piece()))) {
      const auto isAt = [&](double place) { return IsNear(sides_[side].figure.At(place), crossing.point); };
      const bool isJoint = (isNext && isAt(*sides_[side].to)) || (isBefore && isAt(*sides_[side].from));
      if (crossing.IsOnBoth() && !isJoint) return true;
    }
  }
  return false;
}

JoinedOutline::State JoinedOutline::Close(const Question& question) {
  const auto goesElsewhere = [&](const Side& side) {
    return !side.figure.IsLine() ||
           std::fabs(Cross(side.figure.TangentAt(0), sides_[0].figure.TangentAt(0))) > tolerances.sine;
  };
  if (sides_.size() < 2 || std::ranges::none_of(sides_, goesElsewhere)) return State::kNoArea;
  const std::vector<Side> open = sides_;
  const bool areLines = sides_.front().figure.IsLine() && sides_.back().figure.IsLine();
  State state = Join(sides_.back(), sides_.front(), !areLines, question);
  // Two lines that are joined already end here: their one crossing would leave a piece of no
  // length, which End refuses.
  if (state == State::kNotMet) state = State::kNoArea;
  if (state == State::kTaken)
    state = CrossesOthers(0) || CrossesOthers(sides_.size() - 1) ? State::kCrosses : State::kClosed;
  if (state != State::kClosed) sides_ = open;
  return state;
}

JoinedOutline::State JoinedOutline::Pick(PX_NODE* element, const PX_ELEMENT& record, DPOINT at,
                                         const Question& question) {
  const ElementFigure figure(record);
  if (!figure.IsUsable() || (figure.IsClosed() && !sides_.empty())) return State::kNothingNew;
  const DPOINT on = figure.NearestTo(at);
  for (const Side& side : sides_) {
    // Only the part kept in the outline counts; what was cut off the same element may be picked as
    // a new side.
    if (side.element != element || !IsNear(ElementFigure(side.Piece()).NearestTo(on), on)) continue;
    return &side == &sides_.front() ? Close(question) : State::kNothingNew;
  }
  // Join also changes the side before, so taking off the new side alone would not undo a failure.
  const std::vector<Side> open = sides_;
  sides_.push_back({element, record, figure, figure.PlaceOf(on)});
  if (figure.IsClosed()) return State::kClosed;
  if (sides_.size() == 1) return State::kTaken;

  const std::size_t before = sides_.size() - 2;
  State state = Join(sides_[before], sides_.back(), false, question);
  if (state == State::kTaken && sides_[before].IsWhole() && CrossesOthers(before)) state = State::kCrosses;
  if (state != State::kTaken) sides_ = open;
  return state;
}

bool JoinedOutline::StepBack() {
  if (sides_.empty()) return false;
  sides_.pop_back();
  // Without this joint the side runs to its own end again, until the next pick.
  if (!sides_.empty()) sides_.back().to.reset();
  return true;
}

std::vector<PX_ELEMENT> JoinedOutline::Pieces() const {
  std::vector<PX_ELEMENT> pieces;
  for (const Side& side : sides_) pieces.push_back(side.Piece());
  return pieces;
}
