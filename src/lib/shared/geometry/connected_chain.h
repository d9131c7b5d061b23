// Lines and arcs that meet end to end, followed from one of them both ways.
#pragma once

#include "lib/curves/curves.h"
#include "lib/shared/element_source.h"

struct ConnectedChain {
  std::vector<PX_NODE*> elements;   // from one end of the chain to the other
  std::vector<PX_ELEMENT> records;  // of each
  std::size_t picked = 0;           // where it began
  bool isClosed = false;
  DPOINT ends[2];  // of an open chain, in the same order
};

// What the walk asks of the drawing and its user.
struct ChainGuide {
  ElementSource drawing;
  std::function<PX_NODE*(std::span<PX_NODE* const>)> choose;      // where the chain branches; null gives up
  std::function<void(PX_NODE*, const PX_ELEMENT&)> onFound = {};  // each element, the first included
};

// Begins with the end of the picked element that lies nearer to the pick. Nothing when the user gave up.
std::optional<ConnectedChain> FollowChain(PX_NODE* picked, DPOINT pick, const ChainGuide& guide);

// For each element of a chain whether the way along it runs from the element's start to its end.
std::vector<bool> DirectionsAlong(std::span<const PX_ELEMENT> chain);
