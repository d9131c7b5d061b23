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

std::vector<DPOINT> BasePointsOf(const PartDrawing& shape) {
  constexpr std::size_t kMost = 5;
  std::vector<DPOINT> points(1);
  for (const PartMarker& marker : shape.Markers()) {
    if (marker.colour == kBasePoint && points.size() < kMost) points.push_back(marker.at);
  }
  if (points.size() > 1) return points;
  const DRECT box = shape.Extent();
  for (const double x : {box.left, box.right}) {
    for (const double y : {box.bottom, box.top}) points.push_back({x, y, 0});
  }
  return points;
}

ElementTree SymbolAt(const PartDrawing& shape, DPOINT held, double scale, const PartLook& look, const PlacedSpot& spot,
                     const electrical::SymbolData& data) {
  const geometry::Placement placement = geometry::Moving(held, spot.at, spot.angle, scale);
  ElementTree symbol;
  symbol.data = DataOf(data);
  symbol.members = shape.Placed(placement, look);
  for (const PartMarker& marker : shape.Markers()) {  // the others are where wires end
    if (marker.colour != kBasePoint) {
      symbol.members.push_back(HiddenPoint(placement(marker.at), look.layer, marker.tag));
    }
  }
  symbol.members.push_back(HiddenPoint(spot.at, look.layer, electrical::kPlace));
  symbol.members.push_back(
      HiddenPoint(geometry::Moved(spot.at, geometry::Direction(spot.angle)), look.layer, electrical::kDirection));
  return symbol;
}
