// Figures as tables have them, turned into the drawing rows of shape masters (lib/parts/shape_master.h). What is filled
// has its outline twice: as lines, and around the filled area. Texts are UTF-8 here: in code page 932 "掛" ends like
// "|".
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "lib/parts/shape_master.h"

namespace parts_table {

class FigureWriter {
 public:
  // So many drawing units for one of the table; numbers may be expressions over the parameters.
  FigureWriter(double size, ShapeParameters parameters) : size_(size), parameters_(std::move(parameters)) {}

  void Write(std::string_view part);  // "C 0,0,2"; throws std::runtime_error
  void WritePoints(std::string_view points, int colour, int tag);
  const std::string& Rows() const { return rows_; }

 private:
  using Numbers = std::vector<double>;

  Numbers Read(std::string_view text) const;
  std::vector<DPOINT> ReadPoints(std::string_view text) const;
  void Row(const char* kind, const Numbers& values, int colour = -1, int tag = 0);
  void Outline(const std::vector<DPOINT>& points, bool isClosed, int tag = 0);
  void Text(std::string_view text);

  double size_;
  ShapeParameters parameters_;
  std::string rows_;
};

}  // namespace parts_table
