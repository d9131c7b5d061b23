// Lines and circles that touch others. Arcs count as their circles, elliptic arcs as their ellipses, lines run on.
#pragma once

#include "lib/records/element.h"

// Where the tangents from a point touch a curve: two points, or none from a point that does not lie outside it.
int TangentsFromPoint(DPOINT from, const PX_ELEMENT& curve, DPOINT touches[2]);

// Of these the one nearer to the pick.
std::optional<DPOINT> TangentFromPoint(DPOINT from, const PX_ELEMENT& curve, DPOINT pick);

// The line that touches two curves, nearest to where they were picked. Two circles picked on different sides of the
// line through their centres have it cross between them.
std::optional<PX_LINE> CommonTangent(const PX_ELEMENT& curve1, DPOINT pick1, const PX_ELEMENT& curve2, DPOINT pick2);

// All circles that touch lines or circles and pass through points.
std::vector<PX_CIRCLE> CirclesTouching(const PX_ELEMENT& first, const PX_ELEMENT& second, double radius);
std::vector<PX_CIRCLE> CirclesTouching(const PX_ELEMENT& element, DPOINT through, double radius);
std::vector<PX_CIRCLE> CirclesTouching(const PX_ELEMENT& first, const PX_ELEMENT& second, DPOINT through);
std::vector<PX_CIRCLE> CirclesTouching(const PX_ELEMENT& element, DPOINT through1, DPOINT through2);
