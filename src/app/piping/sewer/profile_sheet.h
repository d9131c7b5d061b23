// 縦断面図: the longitudinal profile of sewers, with a table of what belongs to each manhole. It needs no drawing.
#pragma once

#include "app/piping/sewer/measure.h"
#include "lib/piping/sewer.h"

struct ProfileLook {
  struct Text {
    std::string font;
    double height;  // counts that of the range
    double pitch, ratio;
    int colour;
  };
  struct Line {  // -1: as the manhole or pipe is drawn
    int colour, lineWidth, lineType;
  };
  struct Row {
    std::string title;
    int place;  // from the top; 0: it isn't drawn
    Measure measure;
  };
  enum TextOf { LEVELS, NOTES, SCALES, TITLES, KIND_TEXT, GRADIENT_TEXT, VALUES, NUMBER_TEXT, TEXTS };
  enum LineOf { MIDDLE, MANHOLE, GROUND, PIPE, TABLE, LINES };
  enum RowOf { KIND, GRADIENT, COVER, BOTTOM, GROUND_LEVEL, DISTANCE, SECTION, TRENCH, NUMBER, ROWS };
  enum NoteOf { NOTE_NUMBER, NOTE_KIND, NOTE_STANDARD, NOTE_DEPTH, NOTE_GROUND, NOTES_OF };

  std::array<Text, TEXTS> texts;
  std::array<Line, LINES> lines;
  std::array<Row, ROWS> rows;
  std::array<int, NOTES_OF> notes{1, 1, 1, 1, 1};  // what the text on a manhole tells
  double across = 100, upright = 20;               // 1/…
  double datum = 10000;                            // counts as the height of the plan's level 0
  Measure datumMeasure{0, 2};
  double boxWidth = 200, trench = 50;             // 0: no boxes
  double referencePlace = 0.2, rowHeight = 0.05;  // of the range's height
  double noteAngle = 45;                          // degrees
  double noteUnit = 10;
  std::string numberFormat = "No.%d";
  int fromOutlet = 0;  // that stands on the left, else the first manhole does
};

std::vector<ElementTree> DrawProfile(std::span<const SewerChain> chains, const ProfileLook& look, const DRECT& range,
                                     double drawingScale);
