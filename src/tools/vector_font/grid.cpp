/*
 * Brings each stroke of a glyph to whole grid points, leaving out repeats and points that merely
 * lie on the way between two others. Empty strokes are removed first, so each stroke that is left
 * ends with at least two points.
 */
#include "tools/vector_font/strokes.h"

namespace {

bool InLine(QPointF a, QPointF b, QPointF c) {
  const QPointF first = b - a;
  const QPointF second = c - b;
  // Exact comparison works because the points are rounded already. The dot product keeps a line
  // that turns back: of (0,0), (5,0), (3,0) the middle point stays.
  return first.x() * second.y() == first.y() * second.x() && QPointF::dotProduct(first, second) >= 0;
}

void FitToGrid(Stroke& stroke) {
  Stroke fitted;
  for (const QPointF exact : stroke) {
    const QPointF point(std::clamp(std::round(exact.x()), 0.0, kGrid), std::clamp(std::round(exact.y()), 0.0, kGrid));
    if (!fitted.empty() && fitted.back() == point) continue;
    if (fitted.size() > 1 && InLine(fitted[fitted.size() - 2], fitted.back(), point)) fitted.pop_back();
    fitted.push_back(point);
  }
  if (fitted.size() == 1) fitted.push_back(fitted.front());  // a dot
  stroke = std::move(fitted);
}

}  // namespace

void FitToGrid(Glyph& glyph) {
  std::erase_if(glyph, [](const Stroke& stroke) { return stroke.empty(); });
  for (Stroke& stroke : glyph) FitToGrid(stroke);
}
