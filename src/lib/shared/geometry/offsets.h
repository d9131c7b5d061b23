// Parallel copies of elements and of chains. Their attributes are those of the originals.
#pragma once

#include "lib/records/element.h"

enum class OffsetSide {
  kInner,  // of a curve; left of a line
  kOuter,  // of a curve; right of a line
};

// The side on which a point lies; one on the element itself lies outside, or right.
OffsetSide SideOf(const PX_ELEMENT& element, DPOINT point);

// Of an ellipse both half axes change by the width. Nothing where a curve would shrink away.
std::optional<PX_ELEMENT> OffsetElement(const PX_ELEMENT& element, OffsetSide side, double width);

// All elements of a chain, in its order, offset to one side of it: that on which the point lies of the picked element.
// Neighbours are lengthened or cut to where they meet. What has no room is left out.
std::vector<PX_ELEMENT> OffsetChain(std::span<const PX_ELEMENT> chain, bool isClosed, std::size_t picked, DPOINT point,
                                    double width);
