#include "lib/piping/bending.h"

#include "lib/curves/angles.h"
#include "lib/curves/route_foot.h"
#include "lib/piping/label_drawing.h"
#include "lib/piping/marks.h"

using namespace geometry;

namespace {

bool AreSame(DPOINT a, DPOINT b) { return Distance(a, b) <= tolerances.length; }

DPOINT MiddleOf(DPOINT a, DPOINT b) { return {(a.x + b.x) / 2, (a.y + b.y) / 2, 0}; }

// What stands on the way of a pipe follows it, and stays as near to where it was as it can.
class Following {
 public:
  Following(const Pipe& before, const Pipe& now, const std::function<DPOINT(DPOINT)>& place)
      : before_(CentreLine(before, true)), now_(CentreLine(now, true)), place_(place) {}

  std::optional<Placement> Beside(DPOINT at) const {  // nothing: it no longer runs there
    const Foot foot = NearestOn(before_, at), next = Next(at, foot);
    const bool isBeyond = next.along <= tolerances.length || next.along >= LengthOf(now_) - tolerances.length;
    return isBeyond ? std::nullopt : std::optional(Moving(foot.at, next.at, next.way - foot.way));
  }

  Placement BesideOrInMiddle(DPOINT at) const {
    if (const std::optional<Placement> placement = Beside(at)) return *placement;
    const Foot foot = NearestOn(before_, at);
    const Foot middle = NearestOn(now_, ElementFigure(now_[Next(at, foot).piece]).At(0.5));
    return Moving(foot.at, middle.at, middle.way - foot.way);
  }

 private:
  Foot Next(DPOINT at, const Foot& foot) const {
    return NearestOn(now_, AreSame(place_(at), at) ? foot.at : place_(foot.at));
  }

  const std::vector<PX_ELEMENT> before_, now_;
  const std::function<DPOINT(DPOINT)>& place_;
};

void Follow(PipeLabel& label, const Following& following) {
  const Placement placement = following.BesideOrInMiddle(label.Base());
  const Vector by = From(label.anchor, placement(label.anchor));
  for (DPOINT* const point : {&label.anchor, &label.bend, &label.places[0], &label.places[1]}) {
    *point = label.hasLeader ? Moved(*point, by) : placement(*point);  // what hangs on a leader stays level
  }
  if (!label.hasLeader) label.angle = placement.Turned(label.angle);
}

// Alone it goes where the user wants it; its leader still begins at the pipe. False: it stays.
bool Move(PipeLabel& label, const std::function<DPOINT(DPOINT)>& place) {
  const auto isHeld = [&](DPOINT point) { return !AreSame(place(point), point); };
  if (!label.hasLeader) {
    bool isMoved = false;
    for (const int i : {0, 1}) {
      isMoved |= !label.texts[i].empty() && isHeld(label.places[i]);
      label.places[i] = place(label.places[i]);
    }
    return isMoved;
  }
  const DPOINT text = label.places[label.texts[0].empty() ? 1 : 0];
  const DPOINT held = isHeld(text) ? text : label.bend;
  const Vector by = From(held, place(held));
  if (!isHeld(held)) return false;
  for (DPOINT* const point : {&label.bend, &label.places[0], &label.places[1]}) *point = Moved(*point, by);
  LeadFromOwnSide(label, DrawingScale());
  return true;
}

bool MoveCourse(Pipe& pipe, const std::function<DPOINT(DPOINT)>& place) {  // false: it stays
  bool isMoved = false;
  for (PipeEnd& end : pipe.ends) {
    const DPOINT held = AreSame(place(end.point), end.point) ? end.connection : end.point;
    const Vector by = From(held, place(held));
    end.point = Moved(end.point, by);
    end.connection = Moved(end.connection, by);
    isMoved |= Length(by) > tolerances.length;
  }
  for (DPOINT& corner : pipe.bends) {
    isMoved |= !AreSame(place(corner), corner);
    corner = place(corner);
  }
  return isMoved;
}

// As it is seen from the other end of the pipe: its edge is round.
void EndOnManholes(const Network& network, Pipe& pipe) {
  for (const int end : {0, 1}) {
    for (const Link& link : network.LinksOf(pipe, end)) {
      if (link.kind != piping::kManhole) continue;
      pipe.ends[end].connection = network.JunctionOf(link.other).EdgeTowards(CornerBefore(pipe, end));
    }
  }
}

void Follow(Pipe& pipe, const Following& following) {
  for (PipeGap& gap : std::exchange(pipe.gaps, {})) {
    const std::optional<Placement> placement = following.Beside(MiddleOf(gap.ends[0], gap.ends[1]));
    if (!placement) continue;
    for (DPOINT& end : gap.ends) end = (*placement)(end);
    for (double& angle : gap.angles) angle = std::fmod(placement->Turned(angle), std::numbers::pi);
    pipe.gaps.push_back(gap);
  }
  for (ElementTree& mark : pipe.marks) {
    const std::vector<DPOINT> cuts = CutsOf(mark);
    if (cuts.size() == 2) Place(mark, following.BesideOrInMiddle(MiddleOf(cuts[0], cuts[1])));
  }
  if (pipe.label) Follow(*pipe.label, following);
}

// It knows what it tells of by the point there.
void BendLabel(PipingEdit& edit, PX_NODE* group, const std::function<DPOINT(DPOINT)>& place) {
  ElementTree tree = ReadTree(group);
  const auto anchor = std::ranges::find(tree.members, int{piping::kLabelAnchorTag}, &ElementTree::tag);
  if (anchor == tree.members.end()) return;
  const DPOINT at = anchor->element.point.position;
  if (!AreSame(place(at), at)) {
    Place(tree, Moving(at, place(at)));
    edit.Put(group, tree);
  } else if (Pipe holder = edit.PipeOf(group); holder.label && Move(*holder.label, place)) {
    edit.Put(holder);
  }
}

}  // namespace

void Bend(PipingEdit& edit, PX_NODE* group, const std::function<DPOINT(DPOINT)>& place) {
  if (edit.Stays(group)) return;
  if (Identify(group).kind == piping::kLabel) return BendLabel(edit, group, place);
  const Pipe before = edit.PipeOf(group);
  Pipe pipe = before;
  if (MoveCourse(pipe, place)) {
    EndOnManholes(edit, pipe);
    Follow(pipe, Following(before, pipe, place));
  } else if (!pipe.label || !Move(*pipe.label, place)) {
    return;
  }
  LengthOf(CentreLine(pipe, true)) > tolerances.length ? void(edit.Put(pipe)) : edit.Delete(group);
}
