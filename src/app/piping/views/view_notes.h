// Texts along the pipes of a view.
#pragma once

#include <map>

#include "lib/piping/pipe.h"

struct ViewNotes {
  int tellsKind = 1, tellsLength = 1;  // of level pipes
  int tellsKindOfRisers = 1, tellsLengthOfRisers = 1;
  std::string font = "MSゴシック"_sj;
  int colour = 7;
  double height = 2, widthRatio = 0.8, pitch = 0.8, gap = 0.5;  // on paper
};

std::string NoteOf(const piping::PipeData& pipe, double length, bool isRiser, const ViewNotes& notes);

// The notes of one view. Each stands above the middle of its line, so that it can be read; where something lies there
// it moves along the line or below it. Their letters all stand as close as the shortest line needs.
class NotePlaces {
 public:
  NotePlaces(const ViewNotes& notes, double drawingScale);
  void KeepClearOf(const PX_ELEMENT& line);
  void MakeRoom(const PX_ELEMENT& line, const std::string& text);  // for all of them, before the first is placed
  std::optional<ElementTree> Along(const PX_ELEMENT& line, const std::string& text);  // nothing for an empty text

 private:
  struct Stroke {
    DPOINT ends[2]{};
    double half = 0;  // of its width
    int cost = 0;     // of a note that lies on it, for each length like its height
  };
  using Cell = std::pair<std::int64_t, std::int64_t>;
  std::vector<Cell> CellsAlong(const Stroke& stroke) const;
  void Add(const Stroke& stroke);
  double CostOf(const Stroke& note) const;

  const ViewNotes& notes_;
  const double scale_, height_, cell_, letter_;
  double pitch_;  // between letters
  std::vector<Stroke> strokes_;
  std::map<Cell, std::vector<std::size_t>> cells_;  // with the strokes in each
};
