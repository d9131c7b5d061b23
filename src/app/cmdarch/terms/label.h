// A term as it stands in the drawing: the text, its decoration and its leader.
#pragma once

#include <span>

#include "app/cmdarch/terms/terms.h"
#include "app/cmdarch/text.h"

struct LabelStyle {
  TextLook text;       // its lengths on paper
  int isVertical = 0;  // only without a leader
  int isGrouped = 1;
  double markSize = 1;   // of the leader's start
  double radius = 0;     // of circles; 0: around the text
  double underline = 0;  // twice its length; 0: as long as the text
};

// A group, also where its members are to stand alone. The way leads from the leader's start to where the label hangs,
// on its right or, mirrored, on its left; without a leader it is that one point.
ElementTree LabelAt(std::span<const DPOINT> way, bool isLeft, const std::string& term, const TermSet& set,
                    const Decoration& decoration, const LabelStyle& style, double drawingScale);
