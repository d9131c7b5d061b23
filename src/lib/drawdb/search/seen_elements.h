// Elements as a caller sees them: in his coordinates, and symbols as what they show.
#pragma once

#include <array>

#include "lib/curves/element_curve.h"
#include "lib/drawdb/db/element_geometry.h"
#include "lib/drawdb/db/store.h"

namespace drawdb {

// Gives `use` the element's record, copied only where it is mapped.
template <class Use>
auto Seen(const PX_NODE& node, const PX_DB& db, Use use) {
  if (node.record.page == 0 && db.transformOn == 0) return use(node.record);
  return use(FromStored(&node, &db));
}

// The elements that a symbol shows, in their places; also those of symbols within it.
template <class Use>
void ForEachInSymbol(const PX_ELEMENT& symbol, const PX_NODE& node, const PX_DB& db, int space, const Use& use) {
  const PX_NODE* head = FigureGroupOf(&node);
  if (head == nullptr) return;
  const geometry::Placement placement = geometry::PlacementOf(symbol, head->record);
  for (const PX_NODE* member = NextInside(head, head); member != nullptr; member = NextInside(member, head)) {
    PX_ELEMENT element = member->record;
    if (HasMembers(element.type) ||
        PXioChkDspElement(element.page, element.layer, element.paperSpace, space, &db) == 0) {
      continue;
    }
    Place(element, placement);
    if (element.type == PX_TYPE_SYMBOL) {
      ForEachInSymbol(element, *member, db, space, use);
    } else {
      use(element);
    }
  }
}

// A ring that is no larger than a hand errs is a dot: who clicks there means its middle, and neither its side nor where
// lines cross it.
inline bool IsDot(const geometry::ElementCurve& curve, double reach) {
  return curve.IsWhole() && curve.Whole().first <= reach / 2;
}

using Corners = std::array<DPOINT, 4>;  // of a rectangle that may be turned, one after another

Corners CornersOf(const PX_ELEMENT& element, const PX_DB& db);  // text, image, raster and viewport

}  // namespace drawdb
