/*
 * Turns a style in paper millimetres into a text element in drawing units.
 */
#include "app/cmdbase/text/new_text.h"

#include "lib/shared/replacement.h"
#include "platform/text.h"

PX_ELEMENT NewText(const TextStyle& style, DPOINT position, const char* characters) {
  const double scale = DrawingScale();
  PX_ELEMENT element{};
  element.type = PX_TYPE_TEXT;
  PX_TEXT& text = element.text;
  text.alignment = static_cast<std::uint8_t>(style.alignment);
  text.angle = style.angle;
  // At a scale of 0.02 a height of 3 millimetres becomes 150 drawing units; the pitch is converted
  // alike, while the ratio needs no scale.
  text.height = style.height / scale;
  text.pitch = style.pitch / scale;
  text.widthRatio = style.widthRatio;
  platform::CopyText(text.font, style.font);
  text.style = PX_TEXT_HALF_WIDTH;
  if (style.vertical) text.style |= PX_TEXT_VERTICAL;
  if (style.italic) text.style |= PX_TEXT_ITALIC;
  // A slant left in the style has no effect on upright text.
  text.slant = style.italic ? style.slant : 0;
  text.position = position;
  element.characters = characters;
  return WithCurrentAttributes(element);
}
