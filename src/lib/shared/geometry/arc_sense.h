// Which way an arc runs that follows the cursor about its centre. It turns round when the cursor passes the direction
// in which the arc starts.
#pragma once

#include "lib/curves/curves.h"

class ArcSense {
 public:
  explicit ArcSense(double start = 0) : start_(start), cursor_(start) {}
  ArcSense(double start, double cursor, int sense)
      : start_(start),
        cursor_(cursor),
        turned_(sense * geometry::NormalizeAngle(sense * (cursor - start))),
        sense_(sense) {}

  // An arc of a fixed span, on the cursor's side of its start.
  static ArcSense Spanning(double start, double span, double cursor) {
    const int sense = std::sin(cursor - start) < 0 ? -1 : 1;
    return {start, start + sense * span, sense};
  }

  // The direction of the cursor, as seen from the centre. Gives the sense.
  int Follow(double cursor) {
    turned_ = std::fmod(turned_ + std::remainder(cursor - cursor_, geometry::kFullTurn), geometry::kFullTurn);
    cursor_ = cursor;
    if (turned_ != 0) sense_ = turned_ > 0 ? 1 : -1;
    return sense_;
  }
  int Get() const { return sense_; }  // 1 anticlockwise, -1 clockwise, 0 not known yet

  bool HasLength() const {
    return std::fabs(std::remainder(cursor_ - start_, geometry::kFullTurn)) > geometry::tolerances.angle;
  }

  // The arc from its start to the cursor, anticlockwise.
  double StartAngle() const { return geometry::NormalizeAngle(sense_ < 0 ? cursor_ : start_); }
  double EndAngle() const { return geometry::NormalizeAngle(sense_ < 0 ? start_ : cursor_); }

 private:
  double start_;
  double cursor_;
  double turned_ = 0;  // less than a full turn either way
  int sense_ = 0;
};
