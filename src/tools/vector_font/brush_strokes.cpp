// Kanji and kana come as the centre lines of a brush, in a cell of 109 units. A plotter font has straight strokes,
// level where the brush only nearly is, that meet where they met.
#include <QFile>
#include <QLineF>
#include <QXmlStreamReader>

#include <numbers>
#include <numeric>
#include <stdexcept>

#include "tools/vector_font/strokes.h"

namespace {

constexpr double kCell = 109;
constexpr double kEnlarged = 1.07;  // the brush leaves a wide margin
constexpr double kDetail = 1.2;     // bends below it are the brush's
constexpr double kSameWay = 0.97;   // cosine between pieces that lead on
constexpr double kTouch = 5;        // so near, an end touches
constexpr int kSteps = 12;          // of a curve

struct Habit {
  double level;  // degrees: so near to an axis a piece is meant to lie on it
  double tick;   // longest, where the brush comes down and where it leaves
  double press;  // longest, in a corner
};
constexpr Habit kHiragana = {9, 7, 0};
constexpr Habit kKatakana = {9, 7, 13};
constexpr Habit kKanji = {14, 9, 13};
constexpr Habit kKanjiStraight = {25, 12, 13};
constexpr std::u16string_view kStraight = u"㇐㇑㇕";  // strokes that are known to lie on the axes

// The path of one stroke: "M31,33c0.9,0.9,2.8,1.8,5.3,1.8".
class PathReader {
 public:
  explicit PathReader(const QString& path) : path_(path) {}

  Stroke Read() {
    char command = 0;
    for (SkipSeparators(); at_ < path_.size(); SkipSeparators()) {
      if (path_[at_].isLetter()) command = path_[at_++].toLatin1();
      const QPointF origin = command >= 'a' ? Last() : QPointF();
      switch (command) {
        case 'M':
        case 'm': stroke_.push_back(origin + Point()); break;
        case 'C':
        case 'c': {
          const QPointF first = origin + Point();
          const QPointF second = origin + Point();
          Curve(first, second, origin + Point());
          break;
        }
        case 'S':
        case 's': {
          const QPointF second = origin + Point();
          Curve(2 * Last() - control_, second, origin + Point());
          break;
        }
        default: throw std::runtime_error("unknown command in a path: " + path_.toStdString());
      }
    }
    return stroke_;
  }

 private:
  QPointF Last() const { return stroke_.empty() ? QPointF() : stroke_.back(); }

  void SkipSeparators() {
    while (at_ < path_.size() && (path_[at_].isSpace() || path_[at_] == u',')) ++at_;
  }

  double Number() {
    SkipSeparators();
    const qsizetype start = at_;
    if (at_ < path_.size() && path_[at_] == u'-') ++at_;
    for (bool dot = false; at_ < path_.size(); ++at_) {
      if (path_[at_] == u'.' && !dot) {
        dot = true;
      } else if (!path_[at_].isDigit()) {
        break;
      }
    }
    bool valid = false;
    const double number = QStringView(path_).sliced(start, at_ - start).toDouble(&valid);
    if (!valid) throw std::runtime_error("a number is missing in a path: " + path_.toStdString());
    return number;
  }

  QPointF Point() {
    const double x = Number();
    return {x, Number()};
  }

  void Curve(QPointF first, QPointF second, QPointF end) {
    const QPointF start = Last();
    for (int i = 1; i <= kSteps; ++i) {
      const double t = static_cast<double>(i) / kSteps;
      const double s = 1 - t;
      stroke_.push_back(s * s * s * start + 3 * s * s * t * first + 3 * s * t * t * second + t * t * t * end);
    }
    control_ = second;
  }

  QString path_;
  qsizetype at_ = 0;
  Stroke stroke_;
  QPointF control_;
};

double Length(QPointF p) { return std::hypot(p.x(), p.y()); }

QPointF NearestOn(QPointF point, QPointF from, QPointF to) {
  const QPointF along = to - from;
  const double square = QPointF::dotProduct(along, along);
  return square > 0 ? from + std::clamp(QPointF::dotProduct(point - from, along) / square, 0.0, 1.0) * along : from;
}

// Keeps the points that lie away from the line between their neighbours.
void Simplify(std::span<const QPointF> points, Stroke& kept) {
  std::size_t farthest = 0;
  double distance = kDetail;
  for (std::size_t i = 1; i + 1 < points.size(); ++i) {
    const double away = Length(points[i] - NearestOn(points[i], points.front(), points.back()));
    if (away > distance) {
      distance = away;
      farthest = i;
    }
  }
  if (farthest == 0) {
    kept.push_back(points.back());
    return;
  }
  Simplify(points.first(farthest + 1), kept);
  Simplify(points.subspan(farthest), kept);
}

// A brush comes down beside its stroke and leaves it with a flick. Hooks that belong to the character are longer.
void TrimStart(Stroke& stroke, double tick) {
  if (stroke.size() < 3) return;
  const QPointF first = stroke[1] - stroke[0];
  const QPointF second = stroke[2] - stroke[1];
  const double length = Length(first);
  const bool turns = QPointF::dotProduct(first, second) < kSameWay * length * Length(second);
  if (length < tick && length < Length(second) / 3 && turns) {
    const QPointF along = second / Length(second);
    stroke[1] -= along * std::max(0.0, QPointF::dotProduct(first, along));  // as far as it reached
    stroke.erase(stroke.begin());
  }
}

void Trim(Stroke& stroke, double tick) {
  TrimStart(stroke, tick);
  std::reverse(stroke.begin(), stroke.end());
  TrimStart(stroke, tick);
  std::reverse(stroke.begin(), stroke.end());
}

// Where it turns, a brush presses down: bends close together that are one corner.
void SharpenCorners(Stroke& stroke, double most) {
  for (std::size_t i = 1; i + 2 < stroke.size(); ++i) {
    std::size_t last = i + 1;
    while (last + 2 < stroke.size() && Length(stroke[last + 1] - stroke[i]) <= most) ++last;
    const double press = Length(stroke[last] - stroke[i]);
    const QLineF before(stroke[i - 1], stroke[i]);
    const QLineF after(stroke[last], stroke[last + 1]);
    if (press > most || press > before.length() / 2 || press > after.length() / 2) continue;
    QPointF corner;
    if (before.intersects(after, &corner) == QLineF::NoIntersection) continue;
    if (Length(corner - stroke[i]) > most || Length(corner - stroke[last]) > most) continue;
    stroke[i] = corner;
    stroke.erase(stroke.begin() + static_cast<std::ptrdiff_t>(i) + 1,
                 stroke.begin() + static_cast<std::ptrdiff_t>(last) + 1);
  }
}

// Lays pieces on the axes. The longest go first; what they settled holds for their neighbours.
void Level(Stroke& stroke, double most) {
  std::vector<std::size_t> pieces(stroke.size() - 1);
  std::iota(pieces.begin(), pieces.end(), 0);
  const auto length = [&](std::size_t i) { return Length(stroke[i + 1] - stroke[i]); };
  std::stable_sort(pieces.begin(), pieces.end(), [&](std::size_t a, std::size_t b) { return length(a) > length(b); });
  std::vector<std::array<bool, 2>> settled(stroke.size());
  const auto align = [&](std::size_t i, std::size_t axis) {
    const auto value = [&](std::size_t k) -> double& { return axis == 0 ? stroke[k].rx() : stroke[k].ry(); };
    const bool from = settled[i][axis];
    const bool to = settled[i + 1][axis];
    if (from && to) return;
    const double common = from ? value(i) : to ? value(i + 1) : (value(i) + value(i + 1)) / 2;
    value(i) = value(i + 1) = common;
    settled[i][axis] = settled[i + 1][axis] = true;
  };
  for (const std::size_t i : pieces) {
    const QPointF piece = stroke[i + 1] - stroke[i];
    const double steep = std::atan2(std::abs(piece.y()), std::abs(piece.x()));
    if (steep < most) align(i, 1);
    if (steep > std::numbers::pi / 2 - most) align(i, 0);
  }
}

// The point of the others that a stroke's end touches, if it does.
std::optional<QPointF> Touched(const Glyph& glyph, const Stroke& own, QPointF end, double reach) {
  std::optional<QPointF> touched;
  double distance = reach;
  for (const Stroke& other : glyph) {
    if (&other == &own) continue;
    for (std::size_t i = 1; i < other.size(); ++i) {
      const QPointF near = NearestOn(end, other[i - 1], other[i]);
      if (Length(near - end) >= distance) continue;
      distance = Length(near - end);
      touched = near;
    }
  }
  return touched;
}

// Ends that touched another stroke before it was levelled do so again; level strokes stay level.
void Join(Glyph& glyph) {
  const Glyph before = glyph;
  for (std::size_t i = 0; i < glyph.size(); ++i) {
    Stroke& stroke = glyph[i];
    if (stroke.size() < 2) continue;
    const auto join = [&](QPointF& end, const QPointF inner) {
      const std::optional<QPointF> touched = Touched(before, before[i], end, std::min(kTouch, Length(end - inner) / 5));
      if (!touched) return;
      const bool level = end.y() == inner.y();
      const bool upright = end.x() == inner.x();
      if (!upright) end.rx() = touched->x();
      if (!level) end.ry() = touched->y();
    };
    join(stroke.front(), stroke[1]);
    join(stroke.back(), stroke[stroke.size() - 2]);
  }
}

}  // namespace

Glyph ReadBrushStrokes(const std::filesystem::path& svg, char16_t character) {
  const Habit& habit = character < u'\u30A0' ? kHiragana : character < u'\u3400' ? kKatakana : kKanji;
  QFile file(QString::fromStdString(svg.string()));
  if (!file.open(QIODevice::ReadOnly)) throw std::runtime_error("cannot read " + svg.string());
  Glyph glyph;
  QXmlStreamReader xml(&file);
  while (!xml.atEnd()) {
    if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"path") continue;
    const Stroke path = PathReader(xml.attributes().value(QLatin1String("d")).toString()).Read();
    Stroke stroke = {path.front()};
    Simplify(path, stroke);
    const QStringView kind = xml.attributes().value(QLatin1String("kvg:type"));
    const bool straight = !kind.isEmpty() && kStraight.find(kind[0].unicode()) != kStraight.npos;
    const Habit& own = straight ? kKanjiStraight : habit;
    Trim(stroke, own.tick);
    SharpenCorners(stroke, own.press);
    Level(stroke, own.level * std::numbers::pi / 180);
    glyph.push_back(std::move(stroke));
  }
  if (xml.hasError()) throw std::runtime_error(svg.string() + ": " + xml.errorString().toStdString());
  Join(glyph);
  for (Stroke& stroke : glyph) {
    for (QPointF& point : stroke) {
      point = (point - QPointF(kCell, kCell) / 2) * (kEnlarged * kGrid / kCell) + QPointF(kGrid, kGrid) / 2;
    }
  }
  return glyph;
}
