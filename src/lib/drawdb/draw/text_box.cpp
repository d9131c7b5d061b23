#include "lib/drawdb/draw/text_box.h"

#include "lib/drawdb/draw/text_spacing.h"
#include "platform/text.h"

namespace {

// Texts write three signs of drawings as control codes.
constexpr char16_t kSigns[] = {0, u'±', u'□', u'φ'};

// The code page's number of a character; one that it does not have takes a full cell.
int CodeOf(char16_t character) {
  const int code = platform::cp932::kCodes[character];
  return code != 0 ? code : 0x8140;
}

}  // namespace

char16_t FullWidth(char16_t character) {
  switch (character) {
    case u' ': return u'\u3000';
    case u'\\': return u'￥';
    case u'~': return u'￣';
    case u'"': return u'”';
    case u'\'': return u'’';
    case u'\uFF9E': return u'゛';
    case u'\uFF9F': return u'゜';
  }
  if (character > 0x20 && character < 0x7F) return static_cast<char16_t>(character + 0xFEE0);
  if (character > 0xFF60 && character < 0xFF9E) {
    return QString(QChar(character)).normalized(QString::NormalizationForm_KC).at(0).unicode();
  }
  return character;
}

DPOINT AlignmentPoint(int code, const PX_TEXT& text, const TextLayout& layout) {
  if (code >= 1 && code <= 9) {
    return {layout.width * ((code - 1) / 3) / 2, layout.height * (2 - (code - 1) % 3) / 2, 0};
  }
  if (layout.cells.empty()) return {};
  // The middle of the last character, or of the first; a narrow one counts with the room beside it.
  const bool last = code == 11;
  const TextCell& cell = last ? layout.cells.back() : layout.cells.front();
  if ((text.style & PX_TEXT_VERTICAL) != 0) {
    return {layout.width / 2, layout.height + cell.y - cell.height / 2, 0};
  }
  const double middle = cell.narrow ? (last ? 0 : cell.width) : cell.width / 2;
  return {cell.x + middle, layout.height / 2, 0};
}

TextLayout LayOut(const PX_ELEMENT& element) {
  TextLayout layout;
  const PX_TEXT& text = element.text;
  if (element.characters == nullptr) return layout;
  const QString characters = platform::ToQt(element.characters);
  if (characters.isEmpty()) return layout;

  const TextSpacing spacing(text);
  const bool vertical = spacing.IsVertical();
  const bool halfCells = CellKindOf(text) == kHalfCells;
  double end = 0;
  double next = 0;
  layout.cells.reserve(static_cast<std::size_t>(characters.size()));
  for (qsizetype i = 0; i < characters.size(); ++i) {
    const char16_t character = characters[i].unicode();
    const int code = CodeOf(character);
    const DPOINT size = spacing.Cell(code);
    const DPOINT gap = spacing.Gap(code, i + 1 < characters.size() ? CodeOf(characters[i + 1].unicode()) : 0);
    TextCell cell{.character = character,
                  .code = code,
                  .narrow = spacing.IsNarrow(code),
                  .x = vertical ? 0 : next,
                  .y = vertical ? -next : 0,
                  .width = size.x,
                  .height = size.y};
    if (character > 0 && character < std::size(kSigns)) {
      cell.character = kSigns[character];
    } else if (!halfCells) {
      cell.character = FullWidth(character);
    }
    layout.width = std::max(layout.width, cell.narrow && vertical ? 2 * cell.width : cell.width);
    layout.height = std::max(layout.height, cell.height);
    end = next + (vertical ? size.y : size.x);
    next = end + (vertical ? gap.y : gap.x);
    layout.cells.push_back(cell);
  }
  const bool turned = spacing.IsTurned();
  layout.faceHeight = turned ? text.height * text.widthRatio : text.height;
  layout.faceRatio = turned ? 1 / text.widthRatio : text.widthRatio;
  (vertical ? layout.height : layout.width) = end;
  if (vertical) {  // narrow characters stand in the middle of their column
    for (TextCell& cell : layout.cells) cell.x = (layout.width - cell.width) / 2;
  }
  return layout;
}

std::array<DPOINT, 4> BoxCorners(const PX_ELEMENT& element, const TextLayout& layout) {
  const PX_TEXT& text = element.text;
  const DPOINT anchor = AlignmentPoint(text.alignment, text, layout);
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
