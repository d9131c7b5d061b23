// A smooth curve through given points, made of cubic pieces. Its handles are a third of the neighbouring chords long.
#pragma once

#include "lib/records/geometry_types.h"

enum class CurveEnds {
  kRelaxed,   // towards the neighbour's handle
  kParallel,  // as the curve runs at the neighbour
  kClosed,    // it comes back to its first point
};

// The first point, then of each piece its two handles and the point where it ends.
std::vector<DPOINT> ControlPolygon(std::span<const DPOINT> points, CurveEnds ends);

// Points along the curve, `steps` to each piece. Points closer than the tolerance are one; the last one always counts.
std::vector<DPOINT> PointsOnCurve(std::span<const DPOINT> polygon, int steps);
