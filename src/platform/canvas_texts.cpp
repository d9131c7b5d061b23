// Texts.
#include <QGlyphRun>
#include <QPaintEngine>
#include <QPainterPath>

#include "platform/canvas.h"
#include "platform/character_pixels.h"
#include "platform/fonts.h"

namespace platform {

namespace {

constexpr int kLargestFont = 300;    // pixels; larger characters are this one, magnified
constexpr double kLargestKept = 64;  // pixels; larger characters are few
constexpr double kHuge = 4000;       // pixels; of larger ones most lies outside

// A text's own directions, as if it were written upright in the font's size.
QTransform UprightOf(const TextFace& face, int fontSize) {
  QTransform upright;
  upright.rotateRadians(-face.angle);
  upright.scale(face.height / fontSize * face.widthRatio, face.height / fontSize);
  return upright;
}

std::vector<std::vector<QPointF>> OutlinesOf(const QPainterPath& shape, const QTransform& placed) {
  std::vector<std::vector<QPointF>> outlines;
  for (const QPolygonF& polygon : shape.toSubpathPolygons(placed))
    outlines.emplace_back(polygon.begin(), polygon.end());
  return outlines;
}

}  // namespace

void Canvas::Text(QPointF upperLeft, std::string_view text, const TextFace& face) {
  const QString characters = ToQt(text);
  SetFace(face);
  SetFont();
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
  fontSize_ = 0;
  faceInPixels_.reset();
  if (!pixels_.IsOpen() || !(face.height * std::max(face.widthRatio, 1.0) * density_ <= kLargestKept)) return;
  TextFace inPixels = face;
  inPixels.height *= density_;
  faceInPixels_ = PixelsOf(inPixels);
}

void Canvas::SetFont() {
  if (fontSize_ != 0) return;
  fontSize_ = std::clamp(static_cast<int>(std::lround(face_.height * density_)), 1, kLargestFont);
  font_ = FontOf(face_.name, fontSize_);
  thickens_ = face_.bold && painter_.paintEngine()->type() == QPaintEngine::Raster && !HasBold(font_);
  font_.setBold(face_.bold && !thickens_);
  font_.setItalic(face_.italic);
  font_.setStyleStrategy(QFont::NoSubpixelAntialias);
  rawFont_ = QRawFont::fromFont(font_);
}

void Canvas::Characters(std::span<const QPointF> places, std::u16string_view characters, const TextFace& face) {
  Flush();
  if (!(face.height > 0 && face.widthRatio > 0) || !std::isfinite(face.height * face.widthRatio)) return;
  SetFace(face);
  if (faceInPixels_ == nullptr) {
    SetFont();
    GivePen();
    if (IsPaper() || thickens_ || face.height * density_ < kHuge) return PaintCharacters(painter_, places, characters);
    for (std::size_t i = 0; i < std::min(places.size(), characters.size()); ++i) {
      const QChar character(characters[i]);
      quint32 glyph = 0;
      int count = 1;
      if (!rawFont_.glyphIndexesForChars(&character, 1, &glyph, &count) || glyph == 0) {
        PaintCharacters(painter_, places.subspan(i, 1), characters.substr(i, 1));
        continue;
      }
      const QTransform placed = QTransform::fromTranslate(0, rawFont_.ascent()) * UprightOf(face, fontSize_) *
                                QTransform::fromTranslate(places[i].x(), places[i].y());
      FillArea(OutlinesOf(rawFont_.pathForGlyph(glyph), placed), {.evenOdd = false});
    }
    return;
  }
  for (std::size_t i = 0; i < std::min(places.size(), characters.size()); ++i) {
    if (!IsNear(area_, places[i], 2 * face.height * std::max(face.widthRatio, 1.0))) continue;
    const Coverage& shape = faceInPixels_->Of(characters[i], [this](char16_t c) {
      SetFont();
      return MakePixels(c);
    });
    pixels_.Stamp(shape, (places[i] * density_).toPoint(), pen_.colour);
  }
}

Coverage Canvas::MakePixels(char16_t character) const {
  const double height = face_.height * density_;
  QTransform turned;
  turned.rotateRadians(-face_.angle);
  const QRect cell = turned.mapRect(QRectF(0, 0, height * face_.widthRatio, height)).toAlignedRect();
  const int margin = static_cast<int>(height) / 2 + 2;
  const QRect area = cell.adjusted(-margin, -margin, margin, margin);
  QImage picture(area.size(), QImage::Format_RGB32);
  picture.fill(Qt::black);
  {
    QPainter painter(&picture);
    painter.setPen(Qt::white);
    painter.translate(-area.topLeft());
    painter.scale(density_, density_);
    const QPointF origin;
    PaintCharacters(painter, {&origin, 1}, {&character, 1});
  }
  return CoverageIn(picture, area.topLeft());
}

void Canvas::PaintCharacters(QPainter& painter, std::span<const QPointF> places, std::u16string_view characters) const {
  const double reach = 2 * face_.height * std::max(face_.widthRatio, 1.0);

  const QTransform upright = UprightOf(face_, fontSize_);
  const QTransform back = upright.inverted();
  const QPointF origin = places.empty() ? QPointF() : places[0];
  const double ascent = rawFont_.ascent();

  QList<quint32> glyphs;
  QList<QPointF> positions;
  const QTransform device = painter.transform();
  painter.setTransform(upright * QTransform::fromTranslate(origin.x(), origin.y()) * device);
  for (std::size_t i = 0; i < std::min(places.size(), characters.size()); ++i) {
    if (&painter == &painter_ && !IsNear(area_, places[i], reach)) continue;
    const QPointF position = back.map(places[i] - origin) + QPointF(0, ascent);
    const QChar character(characters[i]);
    quint32 glyph = 0;
    int count = 1;
    if (rawFont_.glyphIndexesForChars(&character, 1, &glyph, &count) && glyph != 0) {
      glyphs.push_back(glyph);
      positions.push_back(position);
    } else {  // another font may have it
      painter.setFont(font_);
      painter.drawText(position, QString(character));
    }
  }
  if (thickens_) {
    Thicken(painter, glyphs, positions);
  } else {
    QGlyphRun run;
    run.setRawFont(rawFont_);
    run.setGlyphIndexes(glyphs);
    run.setPositions(positions);
    painter.drawGlyphRun({}, run);
  }
  painter.setTransform(device);
}

// A face without a bold one gets thicker strokes. Qt does so only for small characters.
void Canvas::Thicken(QPainter& painter, const QList<quint32>& glyphs, const QList<QPointF>& positions) const {
  constexpr double kPartOfHeight = 1.0 / 24;
  QPainterPath outlines;
  outlines.setFillRule(Qt::WindingFill);
  for (qsizetype i = 0; i < glyphs.size(); ++i) {
    outlines.addPath(rawFont_.pathForGlyph(glyphs[i]).translated(positions[i]));
  }
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  const QColor colour = painter.pen().color();
  painter.setPen(QPen(colour, fontSize_ * kPartOfHeight, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
  painter.setBrush(colour);
  painter.drawPath(outlines);
  painter.restore();
}

}  // namespace platform
