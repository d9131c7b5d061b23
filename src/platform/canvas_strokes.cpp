// Characters made of lines.
#include "platform/canvas.h"
#include "platform/character_pixels.h"

namespace platform {

namespace {

struct Cell {
  QPointF column, row;  // its two sides

  QPointF At(QPointF point) const { return point.x() * column + point.y() * row; }
};

Coverage PixelsOfStrokes(const std::vector<std::vector<QPointF>>& strokes, const Cell& cell) {
  QRectF around;
  for (const std::vector<QPointF>& stroke : strokes) {
    for (const QPointF point : stroke) around |= QRectF(cell.At(point), QSizeF(1, 1));
  }
  const QRect area = around.toAlignedRect().adjusted(-1, -1, 1, 1);
  QImage picture(area.size(), QImage::Format_RGB32);
  picture.fill(Qt::black);
  {
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);  // small characters are blots without it
    painter.setPen(Qt::white);
    painter.translate(QPointF(0.5, 0.5) - area.topLeft());
    QPolygonF line;
    for (const std::vector<QPointF>& stroke : strokes) {
      line.clear();
      for (const QPointF point : stroke) line << cell.At(point);
      painter.drawPolyline(line);
    }
  }
  return CoverageIn(picture, area.topLeft());
}

}  // namespace

void Canvas::StrokedCharacters(std::span<const QPointF> places, std::u16string_view characters, const TextFace& face,
                               StrokesOfCharacter strokesOf) {
  if (!std::isfinite(face.height * face.widthRatio)) return;
  SetFace(face);
  const bool keeps = faceInPixels_ != nullptr && writesPixels_ && period_ == 0;
  const QPointF right(std::cos(face.angle), -std::sin(face.angle));
  const Cell cell{right * (face.height * face.widthRatio), QPointF(-right.y(), right.x()) * face.height};
  const double reach = std::abs(face.height) * (1 + std::abs(face.widthRatio));
  std::vector<QPointF> points;
  for (std::size_t i = 0; i < std::min(places.size(), characters.size()); ++i) {
    if (!IsNear(area_, places[i], reach)) continue;
    if (keeps) {
      const Coverage& shape = faceInPixels_->Of(characters[i], [&](char16_t character) {
        return PixelsOfStrokes(strokesOf(character), {cell.column * density_, cell.row * density_});
      });
      pixels_.Stamp(shape, (places[i] * density_).toPoint(), pen_.colour);
      continue;
    }
    for (const std::vector<QPointF>& stroke : strokesOf(characters[i])) {
      points.clear();
      for (const QPointF point : stroke) points.push_back(places[i] + cell.At(point));
      Polyline(points);
    }
  }
}

}  // namespace platform
