#include "app/cmdelec/wiring/note_steps.h"

#include "lib/shared/angle_steps.h"

void NoteSteps::Begin(const Run& run) {
  route_ = run.route;
  place_ = {};
  step_ = leader_ != NONE ? LEADER_START : PLACE;
}

void NoteSteps::StepBack() {
  if (step_ == PLACE && leader_ != NONE && place_.leader.empty()) {
    step_ = LEADER_START;
  } else if (place_.leader.empty()) {
    step_ = OVER;
  } else {
    place_.leader.pop_back();
    step_ = PLACE;
  }
}

DPOINT NoteSteps::NextOfLeader(DPOINT cursor) const {
  return snaps_ != 0 ? AngleSteps{}.Snapped(LeaderEnd(), 0, cursor) : cursor;
}

std::optional<NotePlace> NoteSteps::At(DPOINT cursor) const {
  if (step_ == LEADER_START) return std::nullopt;
  NotePlace place = place_;
  place.side = cursor;
  if (step_ == PLACE && leader_ == NONE) place.at = cursor;
  if (step_ == PLACE && leader_ != NONE) place.leader.push_back(NextOfLeader(cursor));
  return place;
}

std::optional<NotePlace> NoteSteps::Take(DPOINT point) {
  if (step_ == LEADER_START) {
    if (route_.IsEmpty()) return std::nullopt;
    place_.at = route_.At(route_.Nearest(point));
    step_ = PLACE;
    return std::nullopt;
  }
  if (step_ == SIDE || leader_ == NONE) return At(point);
  if (leader_ == LONG && !place_.leader.empty() && geometry::Distance(point, LeaderEnd()) <= KoGetCursorArea()) {
    step_ = SIDE;
    return std::nullopt;
  }
  const DPOINT next = NextOfLeader(point);
  if (geometry::Distance(next, LeaderEnd()) <= 1e-4) return std::nullopt;
  place_.leader.push_back(next);
  if (leader_ == SHORT) step_ = SIDE;
  return std::nullopt;
}
