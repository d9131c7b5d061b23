// Which fields of an element are points, lengths and angles. Whatever moves, turns, scales or checks elements goes by
// this one table.
#pragma once

#include <cstdint>
#include <span>

#include "lib/records/drawing_info.h"
#include "lib/records/element.h"

namespace drawdb {

// Offsets in the record. 0 ends a list.
struct ElementFields {
  PX_TYPE type;
  std::uint8_t points[2];
  std::uint8_t lengths[4];  // all that grows with the element
  std::uint8_t angles[2];
  std::uint8_t others[4];  // numbers that stay as they are
};

const ElementFields* FieldsOf(std::uint16_t type);  // null: no geometry of its own

DPOINT PointAt(const PX_ELEMENT& element, std::uint8_t offset);
double NumberAt(const PX_ELEMENT& element, std::uint8_t offset);

// Turns and scales about `from` and moves that point to `to`.
struct Placement {
  double scale = 1;
  double angle = 0;
  double cosine = 1;
  double sine = 0;
  DPOINT from{};
  DPOINT to{};

  DPOINT operator()(DPOINT point) const;
};

Placement PlacementOf(const PX_TRANSFORM& transform);
Placement PlacementOf(const PX_ELEMENT& symbol, const PX_NODE& figureGroup);  // of what the figure group holds
Placement Inverse(const Placement& placement);
void Place(PX_ELEMENT& element, const Placement& placement);

// Elements with a higher first point lie over the others.
double LevelOf(const PX_ELEMENT& element);
double MarkSizeOf(const PX_ELEMENT& element);  // of the larger one at its ends, 0 without any

bool HasUsableNumbers(const PX_ELEMENT& element);  // all finite, and within the limit if one is set

}  // namespace drawdb
