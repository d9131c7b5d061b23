#include "app/cmdarch/text.h"

ElementTree MakeText(const std::string& text, DPOINT at, Anchor anchor, double angle, const TextLook& look) {
  ElementTree tree{.text = text};
  PX_ELEMENT& element = tree.element;
  element.type = PX_TYPE_TEXT;
  element.text.alignment = static_cast<std::uint8_t>(anchor);
  element.text.angle = angle;
  element.text.height = look.height;
  element.text.widthRatio = look.ratio;
  element.text.pitch = look.pitch;
  element.text.style = PX_TEXT_HALF_WIDTH;
  element.text.position = at;
  platform::CopyText(element.text.font, sizeof element.text.font, look.font);
  return tree;
}
