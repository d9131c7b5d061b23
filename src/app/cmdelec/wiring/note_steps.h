// The steps by which the user says where the notes of a run go: beside it, or at the end of a leader. A command that
// offers this holds one, and hands on to it what it does not take itself.
#pragma once

#include "app/cmdelec/wiring/marks.h"

class NoteSteps {
 public:
  enum Leader { NONE, SHORT, LONG };  // LONG: of as many points as the user gives
  enum Step { OVER, LEADER_START, PLACE, SIDE };

  NoteSteps(const int& leader, const int& snaps) : leader_(leader), snaps_(snaps) {}  // as the panel has them

  void Begin(const Run& run);  // also when the panel has another leader
  void Drop() { step_ = OVER; }
  void StepBack();  // behind the first one they are over
  Step Next() const { return step_; }

  std::optional<NotePlace> At(DPOINT cursor) const;  // to show; nothing before the leader begins
  std::optional<NotePlace> Take(DPOINT point);       // once all is given

 private:
  DPOINT LeaderEnd() const { return place_.leader.empty() ? place_.at : place_.leader.back(); }
  DPOINT NextOfLeader(DPOINT cursor) const;

  const int& leader_;
  const int& snaps_;
  Step step_ = OVER;
  Path route_;
  NotePlace place_;  // as far as it is given
};
