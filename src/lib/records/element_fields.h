// Which fields of an element are points, lengths and angles. Whatever moves, turns, scales or checks elements goes by
// this one table.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <iterator>
#include <span>

#include "lib/records/element.h"

// Offsets in the record. 0 ends a list.
struct ElementFields {
  PX_TYPE type;
  std::uint8_t points[2];
  std::uint8_t lengths[4];  // all that grows with the element
  std::uint8_t angles[2];
  std::uint8_t ratios[4];  // they stay as they are, like the others
  std::uint8_t others[3];
};

#define AT(member) offsetof(PX_ELEMENT_RECORD, member)
inline constexpr ElementFields kElementFields[] = {
    {.type = PX_TYPE_LINE, .points = {AT(line.start), AT(line.end)}, .ratios = {AT(startMarkSize), AT(endMarkSize)}},
    {.type = PX_TYPE_POINT, .points = {AT(point.position)}, .angles = {AT(point.angle)}, .ratios = {AT(point.size)}},
    {.type = PX_TYPE_CIRCLE, .points = {AT(circle.centre)}, .lengths = {AT(circle.radius)}},
    {.type = PX_TYPE_ARC,
     .points = {AT(arc.centre)},
     .lengths = {AT(arc.radius)},
     .angles = {AT(arc.startAngle), AT(arc.endAngle)},
     .ratios = {AT(startMarkSize), AT(endMarkSize)}},
    {.type = PX_TYPE_TEXT,
     .points = {AT(text.position)},
     .lengths = {AT(text.offsetX), AT(text.offsetY), AT(text.height), AT(text.pitch)},
     .angles = {AT(text.angle)},
     .ratios = {AT(text.widthRatio), AT(text.slant)}},
    {.type = PX_TYPE_ELLIPSE, .points = {AT(ellipse.centre), AT(ellipse.majorEnd)}, .ratios = {AT(ellipse.ratio)}},
    {.type = PX_TYPE_ELLIPTIC_ARC,
     .points = {AT(ellipse.centre), AT(ellipse.majorEnd)},
     .angles = {AT(ellipse.startAngle), AT(ellipse.endAngle)},
     .ratios = {AT(ellipse.ratio), AT(startMarkSize), AT(endMarkSize)}},
    {.type = PX_TYPE_SYMBOL,
     .points = {AT(symbol.position)},
     .lengths = {AT(symbol.scale), AT(symbol.scale2)},
     .angles = {AT(symbol.angle)}},
    {.type = PX_TYPE_DRAW_GROUP,  // where the part stands that it shows
     .points = {AT(symbol.position)},
     .lengths = {AT(symbol.scale), AT(symbol.scale2)},
     .angles = {AT(symbol.angle)}},
    {.type = PX_TYPE_IMAGE, .points = {AT(image.corner), AT(image.oppositeCorner)}, .angles = {AT(image.angle)}},
    {.type = PX_TYPE_RASTER,
     .points = {AT(raster.centre)},
     .lengths = {AT(raster.width), AT(raster.height)},
     .angles = {AT(raster.angle)},
     .ratios = {AT(raster.scaleX), AT(raster.scaleY)}},
    {.type = PX_TYPE_VIEWPORT,
     .points = {AT(viewport.start), AT(viewport.end)},
     .ratios = {AT(viewport.scale)},
     .others = {AT(viewport.angle), AT(viewport.reference.x), AT(viewport.reference.y)}},
};
#undef AT

inline const ElementFields* FieldsOf(std::uint16_t type) {  // null: no geometry of its own
  const auto* const row = std::ranges::find(kElementFields, type, &ElementFields::type);
  return row != std::end(kElementFields) ? row : nullptr;
}

// Elements with a higher first point lie over the others.
inline double LevelOf(const PX_ELEMENT& element) {
  const double level = element.type == PX_TYPE_TEXT     ? element.text.position.z
                       : element.type == PX_TYPE_SYMBOL ? element.symbol.position.z
                                                        : element.line.start.z;
  return std::isnan(level) ? 0 : level;
}

// Gives each listed field the value that `change` makes of its old one.
template <class Value, class Change>
void ChangeFields(PX_ELEMENT& element, std::span<const std::uint8_t> fields, Change change) {
  for (const std::uint8_t offset : fields) {
    if (offset == 0) return;
    char* const place = reinterpret_cast<char*>(&element) + offset;
    Value value;
    std::memcpy(&value, place, sizeof value);
    value = change(value);
    std::memcpy(place, &value, sizeof value);
  }
}

inline void SetLevel(PX_ELEMENT& element, double level) {
  const ElementFields* const fields = FieldsOf(element.type);
  if (fields == nullptr) return;
  ChangeFields<DPOINT>(element, fields->points, [=](DPOINT point) { return DPOINT{point.x, point.y, level}; });
}

template <class Value, class Test>
bool AllFields(const PX_ELEMENT& element, std::span<const std::uint8_t> fields, Test test) {
  return std::ranges::all_of(fields, [&](std::uint8_t offset) {
    Value value;
    std::memcpy(&value, reinterpret_cast<const char*>(&element) + offset, sizeof value);
    return offset == 0 || test(value);
  });
}
