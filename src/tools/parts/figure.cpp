#include "tools/parts/figure.h"

#include <numbers>
#include <stdexcept>

#include "lib/curves/curves.h"
#include "platform/number_text.h"

namespace parts_table {

namespace {

constexpr double kStroke = 0.12;  // from one stroke of a filled figure to the next: thin lines leave no gap on paper

}  // namespace

std::string_view Trim(std::string_view text) {
  constexpr const char* kBlanks = " \t\r";
  text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
  return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

std::vector<std::string_view> Split(std::string_view text, char at) {
  std::vector<std::string_view> pieces;
  for (std::size_t end = 0; end != std::string_view::npos; text.remove_prefix(end + 1)) {
    end = text.find(at);
    pieces.push_back(Trim(text.substr(0, end)));
    if (end == std::string_view::npos) break;
  }
  return pieces;
}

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
    case 'F': return Fill(ReadPoints(rest));
    case 'T': return Text(rest);
    case 'C': return Row("CIRC", numbers(3));
    case 'A': {
      const Numbers v = numbers(5);
      return Row(v[4] - v[3] == 360 ? "CIRC" : "ARC", v[4] - v[3] == 360 ? Numbers{v[0], v[1], v[2]} : v);
    }
    case 'R': {
      const Numbers v = numbers(4);
      const double x = v[2] / 2;
      const double y = v[3] / 2;
      return Outline(
          {{v[0] - x, v[1] - y, 0}, {v[0] + x, v[1] - y, 0}, {v[0] + x, v[1] + y, 0}, {v[0] - x, v[1] + y, 0}}, true);
    }
    case 'D': {
      const Numbers v = numbers(3);
      const int last = 2 * static_cast<int>(std::ceil(v[2] / kStroke + 0.5)) - 1;  // its middle is half a stroke wide
      for (int i = last; i > 0; i -= 2) Row("CIRC", {v[0], v[1], v[2] * i / last});
      return;
    }
    case 'S': {
      constexpr double kStep = 5;
      const Numbers v = numbers(5);
      std::vector<DPOINT> outline;
      for (double angle = v[3]; angle < v[4] + kStep; angle += kStep) {
        const double radians = std::fmin(angle, v[4]) / 180 * std::numbers::pi;
        outline.push_back(geometry::Moved({v[0], v[1], 0}, geometry::Direction(radians) * v[2]));
      }
      return Fill(outline);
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

void FigureWriter::Outline(const std::vector<DPOINT>& points, bool isClosed) {
  for (std::size_t i = 0; i + 1 < points.size() + (isClosed ? 1 : 0); ++i) {
    const DPOINT to = points[(i + 1) % points.size()];
    Row("LINE", {points[i].x, points[i].y, to.x, to.y});
  }
}

void FigureWriter::Fill(const std::vector<DPOINT>& outline) {
  Outline(outline, true);
  const auto [lowest, highest] = std::ranges::minmax(outline, {}, &DPOINT::y);
  for (double y = lowest.y + kStroke; y < highest.y - kStroke / 4; y += kStroke) {
    Numbers crossings;
    for (std::size_t i = 0; i < outline.size(); ++i) {
      const DPOINT a = outline[i];
      const DPOINT b = outline[(i + 1) % outline.size()];
      if ((a.y <= y) != (b.y <= y)) crossings.push_back(a.x + (y - a.y) / (b.y - a.y) * (b.x - a.x));
    }
    std::ranges::sort(crossings);
    for (std::size_t i = 0; i + 1 < crossings.size(); i += 2) Row("LINE", {crossings[i], y, crossings[i + 1], y});
  }
}

// Shape masters hang texts from their upper left corner; a character is as wide as high, a narrow one half of it.
void FigureWriter::Text(std::string_view text) {
  std::size_t words = 0;
  for (int comma = 0; comma < 3; ++comma) words = text.find(',', words) + 1;
  const Numbers v = Read(text.substr(0, words - 1));
  const std::string_view characters = text.substr(words);
  const double width = v[2] / 2 * static_cast<double>(platform::FromUtf8(characters).size());
  Row("CHAR", {v[0] - width / 2, v[1] + v[2] / 2, v[2], v[2], 0});
  rows_.insert(rows_.size() - 1, ",\"" + std::string(characters) + '"');
}

}  // namespace parts_table
