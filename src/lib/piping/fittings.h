// Joints where pipes meet: chosen from the masters by what meets there, put in place, and the pipes cut back to them.
#pragma once

#include "lib/piping/edit.h"
#include "lib/piping/masters.h"

struct Meeting {  // of two to four pipes
  struct Arm {    // as seen from the joint
    PX_NODE* pipe = nullptr;
    int end = 0;  // of the pipe
    double way = 0;
    int size = 0;
    double level = 0, slope = 0;  // at the joint; rising from there, in percent
  };
  DPOINT at{};
  std::vector<Arm> arms;  // the first two are those that go through, and then what branches off
  int system = 0;
  int form = piping::kSingleLine;
  int layer = 0;
  std::string kind;  // of the pipes

  int Angle() const;  // between the first two, or to the branch: whole degrees up to 180
};
Meeting MeetingOf(const Network& network, std::span<PX_NODE* const> pipes, DPOINT at);
PX_NODE* JointAt(const Network& network, DPOINT point, int systems);  // null: there is none

enum class Fit { PLACED, NOT_NEEDED, NO_MASTER, NO_ANGLE, NO_SIZE, NO_SHAPE };
struct Fitted {
  Fit result;
  PX_NODE* joint = nullptr;
};

// What the kind of the pipes takes there, in place of a joint that stands there already.
Fitted FitTogether(PipingEdit& edit, const PipingMasters& masters, std::span<PX_NODE* const> pipes, DPOINT at);
// Double lines whose sides meet at their corners, without a master.
Fitted JoinOutlines(PipingEdit& edit, std::span<PX_NODE* const> pipes, DPOINT at);
