#include "lib/drawdb/draw/text_box.h"

#include "platform/text.h"

bool IsHalfWidth(char16_t character) { return character < 0x80 || (character > 0xFF60 && character < 0xFFA0); }

namespace {

// Texts write three signs of drawings as control codes.
constexpr char16_t kSigns[] = {0, u'±', u'□', u'φ'};

char16_t FullWidth(char16_t character) {
  switch (character) {
    case u' ': return u'\u3000';
    case u'\\': return u'￥';
    case u'~': return u'￣';
    case u'\uFF9E': return u'゛';
    case u'\uFF9F': return u'゜';
  }
  if (character > 0x20 && character < 0x7F) return static_cast<char16_t>(character + 0xFEE0);
  if (character > 0xFF60 && character < 0xFF9E) {
    return QString(QChar(character)).normalized(QString::NormalizationForm_KC).at(0).unicode();
  }
  return character;
}

// The alignment point, from the lower left corner of the box.
DPOINT AlignmentPoint(const PX_ELEMENT& text, const TextLayout& layout) {
  const int code = text.text.alignment;
  if (code >= 1 && code <= 9) {
    return {layout.width * ((code - 1) / 3) / 2, layout.height * (2 - (code - 1) % 3) / 2, 0};
  }
  if (layout.cells.empty()) return {};
  // The middle of the last character, or of the first; a narrow one counts with the room beside it.
  const bool last = code == 11;
  const TextCell& cell = last ? layout.cells.back() : layout.cells.front();
  if ((text.text.style & PX_TEXT_VERTICAL) != 0) {
    return {layout.width / 2, layout.height + cell.y - cell.height / 2, 0};
  }
  const double middle = IsHalfWidth(cell.character) ? (last ? 0 : cell.width) : cell.width / 2;
  return {cell.x + middle, layout.height / 2, 0};
}

}  // namespace

TextLayout LayOut(const PX_ELEMENT& element) {
  TextLayout layout;
  const PX_TEXT& text = element.text;
  if (element.characters == nullptr) return layout;
  const bool vertical = (text.style & PX_TEXT_VERTICAL) != 0;
  const std::string_view face = platform::FieldText(text.font);
  const bool ownPitch = face.starts_with("VectorPF");
  const bool halfCells = (text.style & PX_TEXT_HALF_WIDTH) != 0 && !ownPitch;
  const bool turned = vertical && halfCells && face.starts_with('@');  // the cells of a vertical face lie on their side
  const double pitch = ownPitch ? 0 : text.pitch;

  const QString characters = platform::ToQt(element.characters);
  double at = 0;
  for (const QChar character : characters) {
    TextCell cell{character.unicode(), 0, 0, text.height * text.widthRatio, text.height};
    const bool sign = cell.character > 0 && cell.character < std::size(kSigns);
    const bool half = halfCells && IsHalfWidth(cell.character) && !sign;
    if (sign) cell.character = kSigns[cell.character];
    if (!halfCells) cell.character = FullWidth(cell.character);
    if (turned) std::swap(cell.width, cell.height);
    if (half) {
      cell.width /= 2;
      if (turned) cell.height /= 2;
    }

    layout.width = std::max(layout.width, half && vertical ? 2 * cell.width : cell.width);
    layout.height = std::max(layout.height, cell.height);
    (vertical ? cell.y : cell.x) = vertical ? -at : at;
    at += (vertical ? cell.height : cell.width) + pitch;
    layout.cells.push_back(cell);
  }
  if (layout.cells.empty()) return layout;
  layout.faceHeight = turned ? text.height * text.widthRatio : text.height;
  layout.faceRatio = turned ? 1 / text.widthRatio : text.widthRatio;
  (vertical ? layout.height : layout.width) = at - pitch;
  if (vertical) {  // narrow characters stand in the middle of their column
    for (TextCell& cell : layout.cells) cell.x = (layout.width - cell.width) / 2;
  }
  return layout;
}

std::array<DPOINT, 4> BoxCorners(const PX_ELEMENT& element, const TextLayout& layout) {
  const PX_TEXT& text = element.text;
  const DPOINT anchor = AlignmentPoint(element, layout);
  const double cosine = std::cos(text.angle);
  const double sine = std::sin(text.angle);
  const auto corner = [&](double x, double y) -> DPOINT {
    x -= anchor.x;
    y -= anchor.y;
    return {text.position.x + text.offsetX + x * cosine - y * sine,
            text.position.y + text.offsetY + x * sine + y * cosine, 0};
  };
  return {corner(0, layout.height), corner(0, 0), corner(layout.width, 0), corner(layout.width, layout.height)};
}
