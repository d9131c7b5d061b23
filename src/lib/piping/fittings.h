// Joints where pipes meet: chosen from the masters, put in place, and the pipes cut back to them. FitTogether does it
// all; who lets the user choose, turn or see a fitting first takes the steps one by one.
#pragma once

#include "lib/parts/part_drawing.h"
#include "lib/piping/edit.h"
#include "lib/piping/fitting_body.h"
#include "lib/piping/masters.h"

// ---- where ----

struct Meeting {  // of two to four pipes, or where a joint stands or hovers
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
  PipeLook line;
  bool isDrawn = false;  // the joint stands already, and keeps its look
  std::string kind;      // of the pipes

  int Angle() const;  // between the first two, or to the branch: whole degrees up to 180
  void Arrange();     // the arms, so that the first two go through
};
Meeting MeetingOf(const Network& network, std::span<PX_NODE* const> pipes, DPOINT at);
Meeting MeetingAt(const Network& network, PX_NODE* joint);  // an arm for each of its ports
// Null: there is none.
PX_NODE* JointAt(const Network& network, DPOINT point, int systems, PX_NODE* beside = nullptr);
// Also those of the joint there.
std::vector<PX_NODE*> PipesAt(const Network& network, DPOINT point, int systems, PX_NODE* beside = nullptr);
// What is to stand on a pipe moves along it, so that it doesn't lie over what the pipe ends at: close beside that, or
// to its middle, where it is a straight one of the kinds that it may replace. Its own middle lies there then.
DPOINT MoveClear(const Network& network, const Pipe& pipe, ElementTree& part, std::uint32_t replaced);

// ---- what ----

enum class Fit { DONE, NOT_NEEDED, NO_MASTER, NO_ANGLE, NO_SIZE, NO_SHAPE };

struct FittingChoice {
  const FittingRow* row = nullptr;  // of the masters: for one event
  int degrees = 0;                  // between the pipes
  const FittingSize* size = nullptr;
  int slope = 0;  // degrees, in steps of 5
  std::string name, material;
};
Fit Choose(const PipingMasters& masters, const Meeting& meeting, FittingChoice& choice);  // what their kind takes there
Fit ChooseSize(const Meeting& meeting, int tolerance, FittingChoice& choice);             // of a row that is given

// What it looks like, with its middle and its ends. Those of a free bend or branch are there without a drawing.
struct FittingShape {
  PartDrawing drawing;
  DPOINT centre{};
  std::vector<DPOINT> ports;
  std::vector<double> sockets;  // how wide they are there; 0: it doesn't say
};
// From its sides, too. Where it has no shape for that, its sockets tell.
std::optional<FittingShape> Open(const PipingMasters& masters, const FittingChoice& choice, int form);

// With an arm for each of its ends. The first one looks that way, or they all look to as many pipes as can be.
Meeting MeetingFor(const FittingShape& shape, const FittingChoice& choice, Meeting at, double way);
Meeting MeetingFor(const FittingShape& shape, const FittingChoice& choice, const Meeting& around);

// Turned, and mirrored where it must be, so that its ends look along the arms. Nothing: it can't be.
struct LaidFitting {
  geometry::Placement placement;
  std::vector<DPOINT> ports;    // by arm, as the next ones
  std::vector<double> sockets;  // how wide they are; 0: the shape doesn't say
};
std::optional<LaidFitting> Laid(const FittingShape& shape, const Meeting& meeting, const PipingSettings& settings);
std::optional<ElementTree> Placed(const FittingShape& shape, const FittingChoice& choice, const Meeting& meeting,
                                  const PipingSettings& settings);

// ---- in the drawing ----

// In place of a joint that stood there. Pipes that run through are divided, what a corner leaves over goes, and each
// ends at the port that looks its way.
// Null: something of it is locked, and all stays.
PX_NODE* Insert(PipingEdit& edit, const ElementTree& fitting, std::span<PX_NODE* const> pipes);
// Its pipes, which it gives, reach to its middle then.
std::vector<PX_NODE*> TakeAway(PipingEdit& edit, PX_NODE* joint);

struct Fitted {
  Fit result;
  PX_NODE* joint = nullptr;
};
Fitted FitTogether(PipingEdit& edit, const PipingMasters& masters, std::span<PX_NODE* const> pipes, DPOINT at);
// Double lines whose sides meet at their corners, without a master.
Fitted JoinOutlines(PipingEdit& edit, std::span<PX_NODE* const> pipes, DPOINT at);
// As its new data tell, in another form or size. Where there is no shape for that it looks as before, and in another
// form it stays what it was.
Fitted Renew(PipingEdit& edit, const PipingMasters& masters, PX_NODE* joint, const piping::JointData& data);
