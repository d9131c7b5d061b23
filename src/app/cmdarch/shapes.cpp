#include "app/cmdarch/shapes.h"

platform::DataFolder ArchitectureShapes() { return ConfiguredFolder("KEDS_MST"); }

std::vector<ElementTree> MembersOf(const ShapeMaster& shape, const ShapeParameters& parameters, const Look& look) {
  constexpr std::uint16_t kOpenColour = 0xFFFF;
  constexpr std::uint8_t kOpen = 0xFF;
  std::vector<ElementTree> members;
  for (const ShapeMaster::Item& item : shape.Items(parameters)) {
    if (item.flag == ShapeMaster::kFrame) continue;
    ElementTree member{.element = WithLook(item.element, look), .tag = item.flag};
    if (item.element.colour != kOpenColour) member.element.colour = item.element.colour;
    if (item.element.type == PX_TYPE_TEXT) {
      member.text = item.element.characters != nullptr ? item.element.characters : "";
      member.element.characters = nullptr;
    } else {
      if (item.element.lineType != kOpen) member.element.lineType = item.element.lineType;
      if (item.element.lineWidth != kOpen) member.element.lineWidth = item.element.lineWidth;
    }
    members.push_back(std::move(member));
  }
  return members;
}
