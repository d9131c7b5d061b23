#include "lib/drawdb/draw/stroke_texts.h"

#include "lib/drawdb/draw/text_spacing.h"
#include "lib/drawdb/draw/vector_strokes.h"

namespace {

struct EqualCells {
  double width, height;
  std::vector<QPointF> places;
  std::u16string characters;
};

EqualCells& WithSizeOf(const TextCell& cell, std::vector<EqualCells>& all) {
  for (EqualCells& cells : all) {
    if (cells.width == cell.width && cells.height == cell.height) return cells;
  }
  return all.emplace_back(EqualCells{cell.width, cell.height, {}, {}});
}

}  // namespace

void DrawStrokes(Pass& pass, const PX_ELEMENT& element, const TextLayout& layout, DPOINT upperLeft) {
  const PX_TEXT& text = element.text;
  const QPointF corner = pass.At(upperLeft);
  const QPointF right = pass.param.zoom * QPointF(std::cos(text.angle), -std::sin(text.angle));
  const QPointF up(right.y(), -right.x());
  const bool raises = (text.style & PX_TEXT_VERTICAL) != 0 && CellKindOf(text) == kOwnCells;
  std::vector<EqualCells> groups;
  for (const TextCell& cell : layout.cells) {
    const double raise = raises ? RaiseOf(cell.code) / 100 * cell.height : 0;
    EqualCells& cells = WithSizeOf(cell, groups);
    cells.places.reserve(layout.cells.size());
    cells.places.push_back(corner + right * cell.x + up * (cell.y + raise));
    cells.characters.push_back(FullWidth(cell.character));
  }
  for (const EqualCells& cells : groups) {
    const platform::TextFace face{.name = "VectorFont",
                                  .height = cells.height * pass.param.zoom,
                                  .widthRatio = cells.width / cells.height,
                                  .angle = text.angle};
    pass.canvas.StrokedCharacters(cells.places, cells.characters, face, StrokesOf);
  }
}
