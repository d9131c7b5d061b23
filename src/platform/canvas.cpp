#include "platform/canvas.h"

#include <QGlyphRun>

#include "platform/fonts.h"

namespace platform {

namespace {

constexpr double kFlatness = 0.2;        // how far a chord may leave its curve, in device pixels
constexpr double kSquareEnds = 4;        // up to this width nobody sees whether a line ends round
constexpr double kLargestRadius = 1e15;  // beyond it numbers do not tell pixels apart
constexpr int kLargestFont = 300;        // pixels; larger characters are this one, magnified

double Length(QPointF vector) { return std::hypot(vector.x(), vector.y()); }

bool IsFinite(QPointF point) { return std::isfinite(point.x()) && std::isfinite(point.y()); }

// The part of a line inside a rectangle, as fractions of the line. False when there is none.
bool Clip(const QRectF& area, QPointF from, QPointF vector, double& begin, double& end) {
  const auto cut = [&](double speed, double room) {  // what lies behind the border that is `room` away
    if (speed == 0) return room >= 0;
    const double at = room / speed;
    if (speed > 0) {
      end = std::min(end, at);
    } else {
      begin = std::max(begin, at);
    }
    return begin <= end;
  };
  begin = 0;
  end = 1;
  return cut(vector.x(), area.right() - from.x()) && cut(-vector.x(), from.x() - area.left()) &&
         cut(vector.y(), area.bottom() - from.y()) && cut(-vector.y(), from.y() - area.top());
}

// Polygons are cut to the device, because the painter's own numbers are too small for what lies far outside.
std::vector<QPointF> ClipPolygon(const QRectF& area, std::span<const QPointF> corners) {
  std::vector<QPointF> inside(corners.begin(), corners.end());
  const auto cut = [&](auto room) {
    std::vector<QPointF> kept;
    for (std::size_t i = 0; i < inside.size(); ++i) {
      const QPointF a = inside[i];
      const QPointF b = inside[(i + 1) % inside.size()];
      const double roomA = room(a);
      const double roomB = room(b);
      if (roomA >= 0) kept.push_back(a);
      if ((roomA < 0) != (roomB < 0)) kept.push_back(a + (b - a) * (roomA / (roomA - roomB)));
    }
    inside = std::move(kept);
  };
  cut([&](QPointF p) { return p.x() - area.left(); });
  cut([&](QPointF p) { return area.right() - p.x(); });
  cut([&](QPointF p) { return p.y() - area.top(); });
  cut([&](QPointF p) { return area.bottom() - p.y(); });
  return inside;
}

}  // namespace

// An arc as centre + u cos t + v sin t.
struct Canvas::Curve {
  QPointF centre, u, v;
  double radius, radiusAcross;

  explicit Curve(const Arc& arc)
      : centre(arc.centre), radius(std::abs(arc.radius)), radiusAcross(std::abs(arc.radiusAcross)) {
    const QPointF direction(std::cos(arc.tilt), -std::sin(arc.tilt));
    u = direction * arc.radius;
    v = QPointF(direction.y(), -direction.x()) * arc.radiusAcross;
  }

  QPointF At(double t) const { return centre + u * std::cos(t) + v * std::sin(t); }

  double LengthOf(double from, double to) const {
    const double span = to - from;
    if (radius == radiusAcross) return radius * std::abs(span);
    if (std::abs(span) > 0.4) return LengthOf(from, from + span / 2) + LengthOf(from + span / 2, to);
    const auto speed = [&](double place) {
      const double t = from + span * (1 + place) / 2;
      return std::hypot(radius * std::sin(t), radiusAcross * std::cos(t));
    };
    constexpr double kPlace = 0.7745966692414834;  // Gauss's, for three points
    return std::abs(span) * (5 * speed(-kPlace) + 8 * speed(0) + 5 * speed(kPlace)) / 18;
  }
};

// ---- the device ----

Canvas::Canvas(QImage& picture) : own_(std::make_unique<QPainter>(&picture)), painter_(*own_) { Begin(); }

Canvas::Canvas(QPainter& painter) : painter_(painter) { Begin(); }

Canvas::~Canvas() {
  Flush();
  painter_.restore();
}

void Canvas::Begin() {
  painter_.save();
  painter_.setRenderHint(QPainter::Antialiasing, false);
  painter_.setRenderHint(QPainter::TextAntialiasing, true);
  device_ = painter_.window();
  if (painter_.hasClipping()) device_ &= painter_.clipBoundingRect();
  SetArea(device_);
  SetPen({.colour = 1});  // another than the first, which thereby reaches the painter
  SetPen({});
}

void Canvas::SetArea(const QRectF& area) {
  area_ = area;
  const double margin = std::max(pen_.width, 1.0) + 1;
  reach_ = area.adjusted(-margin, -margin, margin, margin);
}

void Canvas::SetClip(const QRectF& part) {
  Flush();
  SetArea(device_ & part);
  painter_.setClipRect(area_);
}

void Canvas::ClearClip() { SetClip(device_); }

void Canvas::Flush() {
  EndRun();
  if (!lines_.empty()) painter_.drawLines(lines_.data(), static_cast<int>(lines_.size()));
  lines_.clear();
}

// ---- lines ----

void Canvas::SetPen(const Pen& pen) {
  if (pen.colour == pen_.colour && pen.width == pen_.width && pen.dashes == pen_.dashes &&
      pen.flatEnds == pen_.flatEnds) {
    return;
  }
  Flush();
  pen_ = pen;

  // Dashes whose gaps would not be seen are a solid line.
  period_ = 0;
  double widestGap = 0;
  for (std::size_t i = 0; i < pen.dashes.size(); ++i) {
    period_ += pen.dashes[i];
    if (i % 2 == 1) widestGap = std::max(widestGap, pen.dashes[i]);
  }
  if (widestGap < 1 || !std::isfinite(period_)) period_ = 0;

  const bool flat = !IsThin() && (pen.flatEnds || period_ > 0);
  const Qt::PenCapStyle ends = flat ? Qt::FlatCap : pen.width <= kSquareEnds ? Qt::SquareCap : Qt::RoundCap;
  painter_.setPen(QPen(QColor(pen.colour), IsThin() ? 0 : pen.width, Qt::SolidLine, ends, Qt::BevelJoin));
  SetArea(area_);
}

void Canvas::Line(QPointF from, QPointF to) {
  AddLine(from, to, 0);
  EndRun();
}

void Canvas::Polyline(std::span<const QPointF> points) {
  double distance = 0;
  for (std::size_t i = 1; i < points.size(); ++i) {
    AddLine(points[i - 1], points[i], distance);
    if (period_ > 0) distance += Length(points[i] - points[i - 1]);
  }
  EndRun();
}

void Canvas::Draw(const Arc& arc) {
  const Curve curve(arc);
  if (!(std::max(curve.radius, curve.radiusAcross) <= kLargestRadius)) return;
  const double end = arc.start + arc.sweep;
  const QPointF from = curve.At(arc.start);
  const QPointF to = curve.At(end);
  double distance = 0;
  if (IsFinite(from) && IsFinite(to)) AddCurve(curve, arc.start, end, from, to, distance);
  EndRun();
}

// Halves the curve until its pieces are as good as straight; what lies outside is only measured, for the dashes.
void Canvas::AddCurve(const Curve& curve, double from, double to, QPointF start, QPointF end, double& distance) {
  const double bulge = std::max(curve.radius, curve.radiusAcross) * (to - from) * (to - from) / 8;
  const auto [left, right] = std::minmax({start.x(), end.x()});
  const auto [top, bottom] = std::minmax({start.y(), end.y()});
  const bool visible = left - bulge <= reach_.right() && right + bulge >= reach_.left() &&
                       top - bulge <= reach_.bottom() && bottom + bulge >= reach_.top();
  if (visible && bulge > kFlatness) {
    const double middle = (from + to) / 2;
    if (middle == from || middle == to) return;  // the angles are too large for their difference
    const QPointF point = curve.At(middle);
    AddCurve(curve, from, middle, start, point, distance);
    AddCurve(curve, middle, to, point, end, distance);
    return;
  }
  if (visible) AddLine(start, end, distance);
  if (period_ > 0) distance += curve.LengthOf(from, to);
}

void Canvas::AddLine(QPointF from, QPointF to, double distance) {
  const QPointF vector = to - from;
  double begin;
  double end;
  if (!IsFinite(from) || !IsFinite(vector) || !Clip(reach_, from, vector, begin, end)) return;
  const QPointF visibleFrom = begin > 0 ? from + vector * begin : from;
  const QPointF visibleTo = end < 1 ? from + vector * end : to;
  if (period_ > 0) {
    AddDashes(visibleFrom, visibleTo, distance + begin * Length(vector));
  } else {
    AddStroke(visibleFrom, visibleTo);
  }
}

void Canvas::AddDashes(QPointF from, QPointF to, double distance) {
  const double length = Length(to - from);
  if (length == 0) return AddStroke(from, to);
  const QPointF direction = (to - from) / length;
  std::size_t dash = 0;
  double left = std::fmod(distance, period_);  // first of what lies behind, then of the dash
  while (left >= pen_.dashes[dash] && dash + 1 < pen_.dashes.size()) left -= pen_.dashes[dash++];
  left = pen_.dashes[dash] - left;

  for (double at = 0; at < length;) {
    const double next = std::min(length, at + std::max(left, 0.0));
    // A thin line fills the pixels at both its ends, so a dash is one shorter; none vanishes.
    if (dash % 2 == 0 && IsThin()) {
      AddStroke(from + direction * at, next == length ? to : from + direction * std::max(at, next - 1));
    } else if (dash % 2 == 0) {
      AddStroke(from + direction * at, from + direction * std::max(at + 1, next));
    }
    at = next;
    dash = (dash + 1) % pen_.dashes.size();
    left = pen_.dashes[dash];
  }
}

void Canvas::AddStroke(QPointF from, QPointF to) {
  if (IsThin()) {
    lines_.emplace_back(from, to);
    return;
  }
  if (run_.empty() || run_.back() != from) {
    EndRun();
    run_.push_back(from);
  }
  run_.push_back(to);
}

void Canvas::EndRun() {
  if (run_.size() == 2) lines_.emplace_back(run_[0], run_[1]);  // many of these go out in one call
  if (run_.size() > 2) painter_.drawPolyline(run_.data(), static_cast<int>(run_.size()));
  run_.clear();
}

// ---- areas ----

void Canvas::Fill(std::uint32_t colour) {
  Flush();
  painter_.fillRect(area_, QColor(colour));
}

void Canvas::FillPolygon(std::span<const QPointF> corners) {
  Flush();
  if (!std::all_of(corners.begin(), corners.end(), IsFinite)) return;
  const std::vector<QPointF> visible = ClipPolygon(reach_, corners);
  if (visible.size() < 3) return;
  painter_.save();
  painter_.setPen(QPen(QColor(pen_.colour), 0));  // the rim belongs to the area, however thin it is
  painter_.setBrush(QColor(pen_.colour));
  painter_.drawPolygon(visible.data(), static_cast<int>(visible.size()));
  painter_.restore();
}

void Canvas::FillDisc(QPointF centre, double radius) {
  const double corners =
      std::clamp(std::ceil(std::numbers::pi / std::sqrt(2 * kFlatness / std::max(radius, 1.0))), 8.0, 4096.0);
  const Curve circle({.centre = centre, .radius = radius});
  std::vector<QPointF> rim;
  for (double i = 0; i < corners; ++i) rim.push_back(circle.At(2 * std::numbers::pi * i / corners));
  FillPolygon(rim);
}

// ---- texts ----

void Canvas::Text(QPointF upperLeft, std::string_view text, const TextFace& face) {
  const QString characters = ToQt(text);
  SetFace(face);
  const QFontMetricsF metrics(font_);
  const double scale = face.height / fontSize_ * face.widthRatio;
  const QPointF direction(std::cos(face.angle), -std::sin(face.angle));
  std::vector<QPointF> places;
  for (qsizetype i = 0; i < characters.size(); ++i) {
    places.push_back(upperLeft + direction * (scale * metrics.horizontalAdvance(characters.left(i))));
  }
  Characters(places, characters.toStdU16String(), face);
}

void Canvas::SetFace(const TextFace& face) {
  if (face == face_) return;
  face_ = face;
  fontSize_ = std::clamp(static_cast<int>(std::lround(face.height)), 1, kLargestFont);
  font_ = FontOf(face.name, fontSize_);
  font_.setBold(face.bold);
  font_.setItalic(face.italic);
  rawFont_ = QRawFont::fromFont(font_);
}

void Canvas::Characters(std::span<const QPointF> places, std::u16string_view characters, const TextFace& face) {
  Flush();
  if (!(face.height > 0 && face.widthRatio > 0) || !std::isfinite(face.height * face.widthRatio)) return;
  SetFace(face);
  const double reach = 2 * face.height * std::max(face.widthRatio, 1.0);
  const QRectF near = area_.adjusted(-reach, -reach, reach, reach);

  // The text's own directions, as if it were written upright in the font's size.
  QTransform upright;
  upright.rotateRadians(-face.angle);
  upright.scale(face.height / fontSize_ * face.widthRatio, face.height / fontSize_);
  const QTransform back = upright.inverted();
  const QPointF origin = places.empty() ? QPointF() : places[0];
  const double ascent = rawFont_.ascent();

  QList<quint32> glyphs;
  QList<QPointF> positions;
  const QTransform device = painter_.transform();
  painter_.setTransform(upright * QTransform::fromTranslate(origin.x(), origin.y()) * device);
  for (std::size_t i = 0; i < std::min(places.size(), characters.size()); ++i) {
    if (!near.contains(places[i])) continue;
    const QPointF position = back.map(places[i] - origin) + QPointF(0, ascent);
    const QChar character(characters[i]);
    quint32 glyph = 0;
    int count = 1;
    if (rawFont_.glyphIndexesForChars(&character, 1, &glyph, &count) && glyph != 0) {
      glyphs.push_back(glyph);
      positions.push_back(position);
    } else {  // another font may have it
      painter_.setFont(font_);
      painter_.drawText(position, QString(character));
    }
  }
  QGlyphRun run;
  run.setRawFont(rawFont_);
  run.setGlyphIndexes(glyphs);
  run.setPositions(positions);
  painter_.drawGlyphRun({}, run);
  painter_.setTransform(device);
}

}  // namespace platform
