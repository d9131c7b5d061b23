// Shape masters: small text files that describe a figure by key lines and drawing rows. The rows' numbers are
// expressions over parameters with the names A to T, so that one file draws the figure in any size.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "lib/records/element.h"

using ShapeParameters = std::map<char, double>;

// "~" is the root of what follows it, "^" its square. Nothing for an unknown letter. What follows a whole expression is
// ignored; dividing by 0 changes nothing.
std::optional<double> EvaluateShapeExpression(std::string_view text, const ShapeParameters& parameters);

class ShapeMaster {
 public:
  static constexpr int kFrame = 9999;   // marks the lines around a tile
  static constexpr int kFilled = 9998;  // marks rows that stand together and surround a filled area

  struct Item {
    PX_ELEMENT element;  // a colour of 0xFFFF, a line type or a width of 0xFF is the default; texts are the master's
    int flag;
    bool isFixed;  // a K- row: pictures in lists leave it out
  };

  explicit ShapeMaster(std::string_view text = {});

  std::string Text(std::string_view tag) const;  // of KEY1 to KEY5, CODE and NAME; empty without that line
  int Number(std::string_view tag) const;
  ShapeParameters Parameters() const;                                        // as the file has them
  DPOINT Position(const ShapeParameters& parameters, int number = 1) const;  // POS1, the origin, to POS3
  std::vector<Item> Items(const ShapeParameters& parameters) const;

 private:
  using Row = std::vector<std::string>;  // its fields; of a quoted one the first quote stays
  const Row* Find(std::string_view tag) const;

  std::vector<Row> rows_;
};
