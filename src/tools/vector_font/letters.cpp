// Letters come in lines: a number, the count of pairs, then pairs of characters, each a point as its distance from "R".
// The first pair is the room at both sides; " R" lifts the pen.
#include <fstream>
#include <stdexcept>

#include "tools/vector_font/strokes.h"

namespace {

constexpr double kTop = -12;  // of a capital, and the line that it stands on
constexpr double kBase = 9;
constexpr double kGridTop = 2;
constexpr double kGridBase = 20;
constexpr double kWidest = 20;

// Capitals reach from near the top of the cell to a base line that leaves little below: tails are flattened into it.
double Row(double y) {
  const double scale = (kGridBase - kGridTop) / (kBase - kTop);
  return kGridBase + (y - kBase) * (y > kBase ? 0.5 : scale);
}

Glyph ReadLetter(const std::string& line) {
  Glyph glyph(1);
  double left = 100;
  double right = -100;
  for (std::size_t i = 10; i + 1 < line.size(); i += 2) {
    if (line[i] == ' ') {
      glyph.emplace_back();
      continue;
    }
    const QPointF point(line[i] - 'R', line[i + 1] - 'R');
    left = std::min(left, point.x());
    right = std::max(right, point.x());
    glyph.back().push_back(point);
  }
  const double scale = std::min(1.0, kWidest / std::max(right - left, 1.0));
  const double middle = std::round(left + right) / 2;
  for (Stroke& stroke : glyph) {
    for (QPointF& point : stroke) point = {kGrid / 2 + (point.x() - middle) * scale, Row(point.y())};
  }
  return glyph;
}

std::vector<std::string> ReadLines(const std::filesystem::path& path) {
  std::ifstream file(path);
  std::vector<std::string> lines;
  for (std::string line; std::getline(file, line);) lines.push_back(line);
  if (lines.size() < 95) throw std::runtime_error("not a font of 95 characters: " + path.string());
  return lines;
}

}  // namespace

void AddLetters(const std::filesystem::path& folder, Font& font) {
  const std::vector<std::string> latin = ReadLines(folder / "rowmans.jhf");
  for (char16_t i = 1; i < 95; ++i) font[static_cast<char16_t>(u'！' + i - 1)] = ReadLetter(latin[i]);
  const std::vector<std::string> greek = ReadLines(folder / "greeks.jhf");
  for (char16_t i = 0; i < 24; ++i) {
    const auto letter = static_cast<char16_t>(i < 17 ? i : i + 1);  // a sigma for the end of words stands among them
    font[static_cast<char16_t>(u'Α' + letter)] = ReadLetter(greek['A' - ' ' + i]);
    font[static_cast<char16_t>(u'α' + letter)] = ReadLetter(greek['a' - ' ' + i]);
  }
}
