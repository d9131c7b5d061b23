// The steps by which the user says where something comes, and which way it looks: freely, on a wall, in the fields of a
// frame, on a pipe or at its end. Symbols, fittings and risers take them. A command holds one, and hands on to it what
// it does not take itself.
#pragma once

#include <optional>
#include <vector>

#include "lib/curves/route_foot.h"
#include "lib/shared/angle_steps.h"

struct PlacedSpot {
  DPOINT at;
  double angle;
  bool isLeft = true;  // the cursor, of the pipe there
};

class PlacingSteps {
 public:
  enum Method { FREE, ON_WALL, FIELDS, MIDDLE, AT_END, ON_PIPE };
  enum Turning { FIXED, AUTOMATIC, SHOWN };

  int method = FREE, turning = AUTOMATIC, across = 1, down = 1, isOffset = 0;
  double angle = 0, offset = 200;
  double turn = 0;        // of the thing itself, more than the steps say: a fitting that is flipped has half a turn
  AngleSteps snap;        // of an angle that is shown
  bool fromBase = false;  // its steps count from what it stands on

  // What the next click gives. BASE and REFERENCE are picked: Stand and Measure take them.
  enum Step { BASE, REFERENCE, CORNER, OPPOSITE, PLACE, WAY, ANGLE };
  Step Now() const;
  bool IsBegun() const { return !base_.empty() || corner_ || place_; }
  void Stand(std::vector<PX_ELEMENT> base) { base_ = std::move(base); }  // on a wall, or on the middle of a pipe
  void Measure(std::vector<DPOINT> from) { from_ = std::move(from); }    // the offset, along the base
  void MeasureFrom(const PX_ELEMENT& line);                              // where it meets the base, if it does
  // True: all is given, and Spots tells what this point places. It is not taken, so that the next one begins anew.
  bool Take(DPOINT point);
  bool Shift(DPOINT place);                            // in place of WAY, where the offset is measured in another way
  std::vector<PlacedSpot> Spots(DPOINT cursor) const;  // what hovers, and what the last click places
  const std::vector<PX_ELEMENT>& Base() const { return base_; }
  const std::optional<PlacedSpot>& Place() const { return place_; }                    // once it was given
  std::optional<DPOINT> Corner() const { return opposite_ ? std::nullopt : corner_; }  // of a frame that is drawn now
  void StepBack();
  void Drop(bool keepsBase = false);

 private:
  bool StandsOnBase() const { return method == ON_WALL || method == AT_END || method == ON_PIPE; }
  bool NeedsWay() const { return isOffset != 0 && (method == FREE || method == AT_END); }
  PlacedSpot SpotFor(DPOINT cursor) const;
  PlacedSpot AtEnd(DPOINT cursor) const;
  PlacedSpot OnBase(DPOINT cursor) const;
  std::vector<PlacedSpot> InFields(DPOINT opposite, double angle) const;
  double AngleTowards(DPOINT from, DPOINT cursor) const;

  std::vector<PX_ELEMENT> base_;
  std::vector<DPOINT> from_;
  std::optional<DPOINT> corner_, opposite_;
  std::optional<PlacedSpot> place_;
  bool isShifted_ = false;  // by the offset
};
