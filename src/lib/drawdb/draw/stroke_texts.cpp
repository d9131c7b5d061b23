#include "lib/drawdb/draw/stroke_texts.h"

#include "lib/drawdb/draw/text_spacing.h"
#include "lib/drawdb/draw/vector_strokes.h"

void DrawStrokes(Pass& pass, const PX_ELEMENT& element, const TextLayout& layout, DPOINT upperLeft) {
  const PX_TEXT& text = element.text;
  const QPointF corner = pass.At(upperLeft);
  const QPointF right = pass.param.zoom * QPointF(std::cos(text.angle), -std::sin(text.angle));
  const QPointF down(-right.y(), right.x());
  const bool raises = (text.style & PX_TEXT_VERTICAL) != 0 && CellKindOf(text) == kOwnCells;
  std::vector<QPointF> points;
  for (const TextCell& cell : layout.cells) {
    const double raise = raises ? RaiseOf(cell.code) / 100 : 0;
    const QPointF place = corner + right * cell.x - down * (cell.y + raise * cell.height);
    const QPointF column = right * (cell.width / kStrokeCell);
    const QPointF row = down * (cell.height / kStrokeCell);
    for (const VectorStroke& stroke : StrokesOf(FullWidth(cell.character))) {
      points.clear();
      for (const QPointF point : stroke) points.push_back(place + point.x() * column + point.y() * row);
      pass.canvas.Polyline(points);
    }
  }
}
