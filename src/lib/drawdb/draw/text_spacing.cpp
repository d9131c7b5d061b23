#include "lib/drawdb/draw/text_spacing.h"

#include "platform/text.h"

CellKind CellKindOf(const PX_TEXT& text) {
  if (platform::FieldText(text.font).starts_with("VectorPF")) return kOwnCells;
  return (text.style & PX_TEXT_HALF_WIDTH) != 0 ? kHalfCells : kFullCells;
}

TextSpacing::TextSpacing(const PX_TEXT& text)
    : TextSpacing(text, CellKindOf(text),
                  CellKindOf(text) == kOwnCells ? VectorFont(platform::FieldText(text.font)) : VectorFont(-1, -1)) {}

TextSpacing::TextSpacing(const PX_TEXT& text, int kind, const VectorFont& font)
    : text_(text),
      kind_(kind),
      font_(font),
      vertical_((text.style & PX_TEXT_VERTICAL) != 0),
      turned_(vertical_ && kind == kHalfCells && text.font[0] == '@') {}

DPOINT TextSpacing::Cell(int code) const {
  const double height = text_.height;
  const double width = height * text_.widthRatio;
  if (kind_ == kOwnCells) {
    return vertical_ ? DPOINT{width, font_.Height(code, height), 0}
                     : DPOINT{font_.Width(code, height, text_.widthRatio), height, 0};
  }
  const double part = IsNarrow(code) ? 0.5 : 1;
  return turned_ ? DPOINT{part * height, part * width, 0} : DPOINT{part * width, height, 0};
}

DPOINT TextSpacing::Gap(int code, int next) const {
  if (vertical_) return {0, kind_ == kOwnCells ? font_.GapBelow(code, text_.height) : text_.pitch, 0};
  return {kind_ == kOwnCells ? font_.Gap(code, next, text_.height, text_.widthRatio) : text_.pitch, 0, 0};
}
