/*
 * Turns parts of a figure, each a letter, a blank and values, into text rows that pile up in
 * rows_. Write picks the shape by the letter, the readers evaluate the values with parameters_,
 * and Outline and Text bring the shape down to lines and characters for Row. Values stay in units
 * of the table until Row multiplies the lengths by size_, so nothing before it may scale them.
 */
#include "tools/parts/figure.h"

#include <numbers>
#include <stdexcept>

#include "lib/curves/curves.h"
#include "platform/number_text.h"
#include "tools/parts/table.h"

namespace parts_table {

namespace {

constexpr int kLineAndArea[] = {0, ShapeMaster::kFilled};  // the outline of what is filled

}  // namespace

void FigureWriter::Write(std::string_view part) {
  const std::string_view rest = part.substr(std::min<std::size_t>(part.size(), 2));
  const auto numbers = [&](std::size_t count) {
    const Numbers values = Read(rest);
    if (values.size() != count) throw std::runtime_error("another number of values: " + std::string(part));
    return values;
  };
  switch (part.empty() ? ' ' : part[0]) {
    case 'L': return Outline(ReadPoints(rest), false);
    case 'P': return Outline(ReadPoints(rest), true);
    case 'F':
      for (const int tag : kLineAndArea) Outline(ReadPoints(rest), true, tag);
      return;
    case 'T': return Text(rest);
    case 'C': return Row("CIRC", numbers(3));
    case 'A': {
      // A full turn becomes a circle without angles: `A 0,0,2,0,360` gives the row of `C 0,0,2`.
      const Numbers v = numbers(5);
      return Row(v[4] - v[3] == 360 ? "CIRC" : "ARC", v[4] - v[3] == 360 ? Numbers{v[0], v[1], v[2]} : v);
    }
    case 'R': {
      // Centre, width and height: `R 0,0,4,2` runs from -2,-1 to 2,1.
      const Numbers v = numbers(4);
      const double x = v[2] / 2;
      const double y = v[3] / 2;
      return Outline(
          {{v[0] - x, v[1] - y, 0}, {v[0] + x, v[1] - y, 0}, {v[0] + x, v[1] + y, 0}, {v[0] - x, v[1] + y, 0}}, true);
    }
    case 'D':
      for (const int tag : kLineAndArea) Row("CIRC", numbers(3), -1, tag);
      return;
    case 'S': {
      const Numbers v = numbers(5);
      const auto end = [&](double degrees) {
        return geometry::Moved({v[0], v[1], 0}, geometry::Direction(degrees / 180 * std::numbers::pi) * v[2]);
      };
      // The arc and the chord from its end back to its start close the shape: `S 0,0,2,0,180` adds
      // the line from -2,0 to 2,0.
      for (const int tag : kLineAndArea) {
        Row("ARC", v, -1, tag);
        Outline({end(v[4]), end(v[3])}, false, tag);
      }
      return;
    }
    default: throw std::runtime_error("no such part: " + std::string(part));
  }
}

void FigureWriter::WritePoints(std::string_view points, int colour, int tag) {
  for (const DPOINT point : ReadPoints(points)) Row("POINT", {point.x, point.y}, colour, tag);
}

FigureWriter::Numbers FigureWriter::Read(std::string_view text) const {
  Numbers values;
  for (const std::string_view word : Split(text, ',')) {
    const std::optional<double> value = EvaluateShapeExpression(word, parameters_);
    if (!value || word.empty()) throw std::runtime_error("no number: " + std::string(text));
    values.push_back(*value);
  }
  return values;
}

std::vector<DPOINT> FigureWriter::ReadPoints(std::string_view text) const {
  std::vector<DPOINT> points;
  for (const std::string_view word : Split(text, ' ')) {
    // Blanks in a row make empty words, which don't count. An expression here can't contain a
    // blank, as it would split the point.
    if (word.empty()) continue;
    const Numbers values = Read(word);
    if (values.size() != 2) throw std::runtime_error("no point: " + std::string(word));
    points.push_back({values[0], values[1], 0});
  }
  return points;
}

// Lengths grow; of an arc the last two values are angles.
void FigureWriter::Row(const char* kind, const Numbers& values, int colour, int tag) {
  constexpr std::size_t kLengths = 3;
  const bool isArc = std::string_view(kind) == "ARC";
  rows_ += platform::Format("%s,%d,-1,-1,%d", kind, colour, tag);
  for (std::size_t i = 0; i < values.size(); ++i) {
    rows_ += ',' + platform::FormatDoubleText(values[i] * (isArc && i >= kLengths ? 1 : size_), 4, true);
  }
  rows_ += '\n';
}

void FigureWriter::Outline(const std::vector<DPOINT>& points, bool isClosed, int tag) {
  // A closed outline has one line more, from the last point to the first by way of the remainder:
  // four points give 4 lines, or 3 when open. No points give none.
  for (std::size_t i = 0; i + 1 < points.size() + (isClosed ? 1 : 0); ++i) {
    const DPOINT to = points[(i + 1) % points.size()];
    Row("LINE", {points[i].x, points[i].y, to.x, to.y}, -1, tag);
  }
}

// Shape masters hang texts from their upper left corner; a character is as wide as high, a narrow one half of it.
void FigureWriter::Text(std::string_view text) {
  std::size_t words = 0;
  for (int comma = 0; comma < 3; ++comma) words = text.find(',', words) + 1;
  const Numbers v = Read(text.substr(0, words - 1));
  const std::string_view characters = text.substr(words);
  // size() counts the bytes of the converted text, two for a wide character and one for a narrow
  // one, so each byte takes half the height.
  const double width = v[2] / 2 * static_cast<double>(platform::FromUtf8(characters).size());
  Row("CHAR", {v[0] - width / 2, v[1] + v[2] / 2, v[2], v[2], 0});
  // Goes in before the line break that Row has just added.
  rows_.insert(rows_.size() - 1, ",\"" + std::string(characters) + '"');
}

}  // namespace parts_table
