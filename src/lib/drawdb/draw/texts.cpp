#include <numbers>

#include "lib/drawdb/draw/element_drawing.h"
#include "lib/drawdb/draw/text_box.h"
#include "platform/fonts.h"

namespace {

constexpr double kUnreadable = 4;  // device pixels

std::string FaceOf(const Pass& pass, const PX_TEXT& text) {
  const std::string_view name = platform::FieldText(text.font);
  if (platform::IsFace(name)) return std::string(name);
  return pass.param.font != nullptr ? pass.param.font : "";
}

}  // namespace

void DrawText(Pass& pass, const PX_ELEMENT& element) {
  const PX_TEXT& text = element.text;
  const TextLayout layout = LayOut(element);
  if (layout.cells.empty()) return;
  const std::array<DPOINT, 4> corners = BoxCorners(element, layout);
  std::array<QPointF, 5> box;
  for (std::size_t i = 0; i < box.size(); ++i) box[i] = pass.At(corners[i % 4]);

  const double zoom = pass.param.zoom;
  if (layout.width * zoom < kUnreadable && layout.height * zoom < kUnreadable) {
    pass.canvas.Line(box[0], box[0] + QPointF(1, 0));
    return;
  }
  if (pass.param.sketch != 0) {
    pass.canvas.Polyline(box);
    return;
  }

  const platform::TextFace face{.name = FaceOf(pass, text),
                                .height = layout.faceHeight * zoom,
                                .widthRatio = layout.faceRatio,
                                .angle = text.angle,
                                .bold = (text.style & PX_TEXT_BOLD) != 0,
                                .italic = (text.style & PX_TEXT_ITALIC) != 0 || std::abs(text.slant) >= 1e-4};
  const QPointF right(zoom * std::cos(text.angle), -zoom * std::sin(text.angle));
  const QPointF up(right.y(), -right.x());
  std::vector<QPointF> places;
  std::u16string characters;
  for (const TextCell& cell : layout.cells) {
    places.push_back(box[0] + right * cell.x + up * cell.y);
    characters.push_back(cell.character == u'\\' ? u'¥' : cell.character);
  }
  pass.canvas.Characters(places, characters, face);
}
