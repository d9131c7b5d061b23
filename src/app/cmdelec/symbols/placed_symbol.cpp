#include "app/cmdelec/symbols/placed_symbol.h"

#include "lib/shared/figures.h"

namespace {

constexpr int kBasePoint = 7;  // the colour of points that say where a symbol is held

ElementTree HiddenPoint(DPOINT at, int layer, int tag) {
  ElementTree point;
  point.element = MakePoint(at);
  point.element.layer = static_cast<std::uint16_t>(layer);
  point.tag = tag;
  return point;
}

}  // namespace

SymbolShape::SymbolShape(PartDrawing part) : drawing(std::move(part)) {
  constexpr std::size_t kMost = 5;
  if (!drawing) return;
  for (const PartMarker& marker : drawing.Markers()) {
    if (marker.colour == kBasePoint && basePoints.size() < kMost) basePoints.push_back(marker.at);
  }
  if (basePoints.size() > 1) return;
  const DRECT box = drawing.Extent();
  for (const double x : {box.left, box.right}) {
    for (const double y : {box.bottom, box.top}) basePoints.push_back({x, y, 0});
  }
}

ElementTree SymbolAt(const SymbolShape& shape, const SymbolSize& size, const PartLook& look, const PlacedSpot& spot,
                     const electrical::SymbolData& data) {
  const DPOINT held = shape.basePoints.at(static_cast<std::size_t>(size.basePoint));
  const geometry::Placement placement = geometry::Moving(held, spot.at, spot.angle, size.scale);
  ElementTree symbol;
  symbol.data = DataOf(data);
  symbol.members = shape.drawing.Placed(placement, look);
  for (const PartMarker& marker : shape.drawing.Markers()) {  // the others are where wires end
    if (marker.colour != kBasePoint) {
      symbol.members.push_back(HiddenPoint(placement(marker.at), look.layer, marker.tag));
    }
  }
  symbol.members.push_back(HiddenPoint(spot.at, look.layer, electrical::kPlace));
  symbol.members.push_back(
      HiddenPoint(geometry::Moved(spot.at, geometry::Direction(spot.angle)), look.layer, electrical::kDirection));
  return symbol;
}
