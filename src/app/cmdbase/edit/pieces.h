// What stays of an element that is cut in places.
#pragma once

#include "lib/curves/element_figure.h"

// From its start to its end; a closed one falls apart into as many pieces as it has places. New ends have no marks.
// Places that cut nothing off don't count: there may be one piece, the whole element.
std::vector<PX_ELEMENT> PiecesBetween(const PX_ELEMENT& element, std::vector<double> places);
