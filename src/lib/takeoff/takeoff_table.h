// The table of quantities: one template for the drawing, the printed form and the previews of both.
#pragma once

#include <map>
#include <optional>

#include "lib/parts/part_drawing.h"
#include "lib/takeoff/takeoff.h"

struct TakeoffHeading {
  int isShown = 1;
  int upwards = 0;  // rows grow upwards from the point, above the heading
  bool showsLines = true;
  std::string drawing, author, scale, paper, project;
};

class TakeoffTable {
 public:
  TakeoffTable() = default;                        // none
  explicit TakeoffTable(const PartDrawing& look);  // as its layers say: heading, captions and a row, page number
  explicit operator bool() const { return static_cast<bool>(look_); }

  // In millimetres of paper, from its upper left corner; one that grows upwards from its lower left.
  std::vector<ElementTree> Draw(std::span<const TakeoffRow> rows, const TakeoffHeading& heading,
                                std::size_t firstNumber = 1) const;
  std::vector<PartDrawing> Pages(std::span<const TakeoffRow> rows, TakeoffHeading heading) const;

 private:
  using Elements = std::vector<ElementTree>;
  struct Cell {
    ElementTree text;
    double left, right;  // of the room between the lines
  };
  void TakeRow(const Elements& elements);
  void TakeLine(const ElementTree& line, double split, double bottom);
  void AddHeading(const TakeoffHeading& heading, Elements& table) const;
  void AddRow(const TakeoffRow& row, std::size_t number, double top, bool showsLine, Elements& table) const;

  PartDrawing look_;
  // Each from the upper left corner of its block.
  Elements heading_, captions_, row_;
  std::optional<ElementTree> split_, end_;  // lines between rows, and behind the last one
  std::map<std::string, Cell> cells_;
  std::optional<ElementTree> pageNumber_;  // from the heading's corner
  DPOINT corner_{};                        // of the heading, from that of the sheet
  double headingHeight_ = 0, gap_ = 0, captionsHeight_ = 0, rowHeight_ = 0;
};
