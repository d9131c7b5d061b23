// Texts along the pipes of a view.
#pragma once

#include "lib/piping/pipe.h"

struct ViewNotes {
  int tellsKind = 1, tellsLength = 1;  // of level pipes
  int tellsKindOfRisers = 1, tellsLengthOfRisers = 1;
  std::string font = "MSゴシック"_sj;
  int colour = 7;
  double height = 2, widthRatio = 0.8, pitch = 0.8, gap = 0.5;  // on paper
};

std::string NoteOf(const piping::PipeData& pipe, double length, bool isRiser, const ViewNotes& notes);
// Above the middle of the line, so that it can be read. Nothing for an empty text.
std::optional<ElementTree> NoteAlong(const PX_ELEMENT& line, const std::string& text, const ViewNotes& notes,
                                     double drawingScale);
