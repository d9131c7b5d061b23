// Stairs in plan: straight, turning with two flights side by side, and spiral ones.
#pragma once

#include "app/cmdarch/look.h"
#include "lib/shared/element_tree.h"

enum class StairsKind { kStraight, kTurning, kSpiral };

struct StairsStyle {
  enum Break { kAutomatic, kGiven, kNoBreak };
  enum Hidden { kErased, kDashed, kAsDrawn };
  enum Arrow { kPoint, kArrow, kNoArrow };

  Look lines{4, 4, 0, 0};
  int steps = 8;
  int hasTread = 0;
  double tread = 300;
  int breakMode = kNoBreak;
  int hidden = kDashed;
  int arrow = kNoArrow;
  int breakSize = 300;
  int breakOver = 200;

  int outerRadius = 1500, innerRadius = 200;  // of spiral ones
  int from = 0, to = 270;
  int goesByAngle = 0;
  int stepAngle = 30;
  int rimGap = 20;
  int dashesRest = 0;
  int hasSpiralArrow = 0;

  int Sweep() const { return to > from ? to - from : to < from ? to - from + 360 : 0; }
};

struct Stairs {
  StairsKind kind = StairsKind::kStraight;
  DPOINT start{};  // the centre of spiral ones
  DPOINT end{};    // the corner across
  double angle = 0;
  std::vector<DPOINT> breakPoints;  // one for an automatic break line
  std::optional<DPOINT> up;         // where they go up to
};

// None: they have no length or no width.
std::optional<ElementTree> Drawn(const Stairs& stairs, const StairsStyle& style);

// The winding steps of a landing at the end of the stairs that lies towards the point. None: it does not lie beyond.
std::vector<PX_ELEMENT> LandingAt(DPOINT point, const Stairs& stairs, const StairsStyle& style, int steps);
