#include <numbers>

#include "lib/drawdb/draw/element_drawing.h"
#include "lib/drawdb/draw/stroke_texts.h"
#include "lib/drawdb/draw/text_box.h"
#include "platform/fonts.h"

namespace {

constexpr double kUnreadable = 4;  // device pixels

// What a vertical face shows lying on its side, and what it moves into the upper right corner.
constexpr std::u16string_view kLying = u"ー～―－…‥＝：；（）〔〕［］｛｝〈〉《》「」『』【】";
constexpr std::u16string_view kRaised = u"、。，．";
constexpr double kRaise = 0.6;  // of the cell

// That are drawn alike.
struct Characters {
  std::vector<QPointF> places;
  std::u16string text;

  void Add(QPointF place, char16_t character) {
    places.push_back(place);
    text.push_back(character);
  }
};

// By how wide they are in their face: one that is wider than its half cell is squeezed into it.
using Squeezed = std::map<double, Characters>;

double WidthOf(std::string_view face, const TextCell& cell, char16_t character) {
  constexpr double kHalf = 0.5;
  constexpr double kTolerance = 1.01;
  if (!cell.narrow) return 1;
  const double own = platform::WidthOf(face, character);
  return own <= kHalf * kTolerance ? 1 : kHalf / own;
}

// Faces whose texts have always been drawn with strokes.
constexpr const char* kStrokeFaces[] = {"", "VectorFont", "ＭＳ ゴシック"_sj, "ＤＡ ゴシック"_sj, "DA Gothic"};

bool HasStrokeFace(const PX_TEXT& text) {
  const std::string_view name = platform::FieldText(text.font);
  return name.starts_with("VectorPF") ||
         std::find(std::begin(kStrokeFaces), std::end(kStrokeFaces), name) != std::end(kStrokeFaces);
}

// Strokes also stay readable where an outline face would be a blot.
bool DrawsStrokes(const Pass& pass, const PX_TEXT& text) {
  if (pass.param.texts == PX_TEXTS_STROKES) return true;
  if (pass.param.texts != PX_TEXTS_OUTLINES && HasStrokeFace(text)) return true;
  const double height = text.height * pass.param.zoom;
  return std::trunc(height) < kUnreadable || std::trunc(height * text.widthRatio / 2) < kUnreadable;
}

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
    pass.canvas.Line(box[0], box[0]);
    return;
  }
  if (pass.param.sketch != 0) {
    pass.canvas.Polyline(box);
    return;
  }

  if (DrawsStrokes(pass, text)) {
    DrawStrokes(pass, element, layout, corners[0]);
    return;
  }

  const std::string name = FaceOf(pass, text);
  const bool verticalFace = name.starts_with('@') && (text.style & PX_TEXT_VERTICAL) != 0;
  platform::TextFace face{.name = name,
                          .height = layout.faceHeight * zoom,
                          .widthRatio = layout.faceRatio,
                          .angle = text.angle,
                          .bold = (text.style & PX_TEXT_BOLD) != 0,
                          .italic = (text.style & PX_TEXT_ITALIC) != 0 || std::abs(text.slant) >= 1e-4};
  const QPointF right(zoom * std::cos(text.angle), -zoom * std::sin(text.angle));
  const QPointF up(right.y(), -right.x());
  Squeezed upright;
  Squeezed lying;
  const double column = layout.faceHeight * layout.faceRatio;  // also of the narrow characters in it
  for (const TextCell& cell : layout.cells) {
    const QPointF place = box[0] + right * cell.x + up * cell.y;
    const char16_t character = cell.character == u'\\' ? u'¥' : cell.character;
    const double width = WidthOf(name, cell, character);
    if (verticalFace && (cell.narrow || kLying.find(character) != kLying.npos)) {
      lying[width].Add(place + right * (cell.width + column) / 2, character);
    } else if (verticalFace && kRaised.find(character) != kRaised.npos) {
      upright[width].Add(place + (right * cell.width + up * cell.height) * kRaise, character);
    } else {
      upright[width].Add(place, character);
    }
  }
  const auto draw = [&](const Squeezed& all) {
    const double whole = face.widthRatio;
    for (const auto& [width, characters] : all) {
      face.widthRatio = whole * width;
      pass.canvas.Characters(characters.places, characters.text, face);
    }
  };
  draw(upright);
  face.angle -= std::numbers::pi / 2;
  face.height = column * zoom;
  face.widthRatio = 1 / layout.faceRatio;
  draw(lying);
}
