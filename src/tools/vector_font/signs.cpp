// Reads the table of signs; its own first lines tell how they are written.
#include <QStringList>

#include <fstream>
#include <numbers>
#include <stdexcept>

#include "tools/vector_font/strokes.h"

namespace {

// Throws unless there are exactly `count` parts and each is a number. A separator too many leaves
// an empty part, which fails as well.
std::vector<double> ReadNumbers(const QString& text, const QString& separator, qsizetype count) {
  std::vector<double> numbers;
  bool valid = true;
  for (const QString& number : text.split(separator)) {
    bool read = false;
    numbers.push_back(number.toDouble(&read));
    valid = valid && read;
  }
  if (!valid || std::ssize(numbers) != count) throw std::runtime_error("numbers expected: " + text.toStdString());
  return numbers;
}

// "3,4-10,4" is a line of two points. As the minus sign separates points, a coordinate can't be
// negative.
Stroke ReadPoints(const QString& text) {
  Stroke stroke;
  for (const QString& point : text.split(u'-')) {
    const std::vector<double> numbers = ReadNumbers(point, QStringLiteral(","), 2);
    stroke.emplace_back(numbers[0], numbers[1]);
  }
  return stroke;
}

// Takes "x,y,radius" and, after a colon, the angles of an arc in degrees as "from..to"; without
// them the circle is whole. Small circles get 8 steps and those with a radius of 3 or more get 16.
Stroke ReadCircle(const QString& text) {
  const QStringList parts = text.split(u':');
  const std::vector<double> circle = ReadNumbers(parts[0], QStringLiteral(","), 3);
  const std::vector<double> span =
      parts.size() > 1 ? ReadNumbers(parts[1], QStringLiteral(".."), 2) : std::vector<double>{0, 360};
  const double step = circle[2] < 3 ? 45 : 22.5;
  // Rounded up, so that no step is longer than intended and the last point falls on the end of the
  // span: 100 degrees at 22.5 make 5 steps of 20.
  const int steps = static_cast<int>(std::ceil((span[1] - span[0]) / step));
  Stroke stroke;
  for (int i = 0; i <= steps; ++i) {
    const double angle = (span[0] + (span[1] - span[0]) * i / steps) * std::numbers::pi / 180;
    // The sine is subtracted because y runs downwards, so angles grow counterclockwise as seen.
    stroke.emplace_back(circle[0] + circle[2] * std::cos(angle), circle[1] - circle[2] * std::sin(angle));
  }
  return stroke;
}

// The outline and a line in every row of the grid inside it.
Glyph Filled(Stroke outline) {
  // Closes the outline, so that the edge from the last point to the first is drawn and counts as a
  // border too.
  outline.push_back(outline.front());
  Glyph glyph = {outline};
  for (double y = 1; y < kGrid; ++y) {
    std::vector<double> borders;
    for (std::size_t i = 1; i < outline.size(); ++i) {
      const QPointF from = outline[i - 1];
      const QPointF to = outline[i];
      // An edge counts only if it starts on one side of the row and ends on the other, with a
      // point on the row taken as below it. An edge from y 2 to 5 is crossed in rows 3, 4 and 5.
      // So a corner between two edges isn't counted twice when the outline passes through it, and
      // level edges, which would divide by zero, are skipped.
      if ((from.y() < y) == (to.y() < y)) continue;
      borders.push_back(from.x() + (y - from.y()) * (to.x() - from.x()) / (to.y() - from.y()));
    }
    std::sort(borders.begin(), borders.end());
    // Between the first and second border is inside, between the second and third outside: 3, 8,
    // 12, 20 give lines from 3 to 8 and from 12 to 20.
    for (std::size_t i = 1; i < borders.size(); i += 2) glyph.push_back({{borders[i - 1], y}, {borders[i], y}});
  }
  return glyph;
}

// The character may be followed by one separator and a box of left, top, right and bottom that its
// whole cell is squeezed into: with 6,6,18,18 the point (24, 0) moves to (18, 6). It works on a
// copy, so the other character keeps its shape.
Glyph ReadOther(const QString& text, const Font& font) {
  const auto other = font.find(text[0].unicode());
  if (other == font.end()) throw std::runtime_error("made from an unknown character: " + text.toStdString());
  Glyph glyph = other->second;
  if (text.size() == 1) return glyph;
  const std::vector<double> box = ReadNumbers(text.mid(2), QStringLiteral(","), 4);
  for (Stroke& stroke : glyph) {
    for (QPointF& point : stroke) {
      point = {box[0] + point.x() * (box[2] - box[0]) / kGrid, box[1] + point.y() * (box[3] - box[1]) / kGrid};
    }
  }
  return glyph;
}

Glyph ReadStrokes(const QString& word, const Font& font) {
  const QString rest = word.mid(1);
  switch (word[0].unicode()) {
    case u'o': return {ReadCircle(rest)};
    case u'.': {
      const QPointF dot = ReadPoints(rest)[0];
      return {{dot, dot + QPointF(1, 0), dot + QPointF(1, 1), dot + QPointF(0, 1), dot}};
    }
    // Only the first stroke of what follows serves as the outline.
    case u'#': return Filled(ReadStrokes(rest, font)[0]);
    case u'@': return ReadOther(rest, font);
    default: return {ReadPoints(word)};
  }
}

}  // namespace

void AddSigns(const std::filesystem::path& table, Font& font) {
  std::ifstream file(table);
  if (!file) throw std::runtime_error("cannot read " + table.string());
  for (std::string line; std::getline(file, line);) {
    QStringList words = QString::fromStdString(line).simplified().split(u' ', Qt::SkipEmptyParts);
    if (words.isEmpty() || words[0].size() != 1) continue;  // words explain what follows
    Glyph glyph;
    for (const QString& word : words.sliced(1)) {
      const Glyph strokes = ReadStrokes(word, font);
      glyph.insert(glyph.end(), strokes.begin(), strokes.end());
    }
    // Stored only after all its words are read, so a sign may be built from the glyph that the
    // font had for it before, which is then replaced. Signs further down can use the new one.
    font[words[0][0].unicode()] = std::move(glyph);
  }
}
