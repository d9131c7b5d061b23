#pragma once

#include "lib/exchange/features.h"

namespace jww {

// An ellipse, or a part of one, as arcs of circles about four centres; whole ones end at their start and 360 degrees.
std::vector<feature::Arc> FourArcs(const feature::EllipseArc& ellipse);

}  // namespace jww
