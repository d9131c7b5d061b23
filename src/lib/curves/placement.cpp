#include "lib/curves/placement.h"

#include "lib/records/element_fields.h"

namespace geometry {

DPOINT Placement::operator()(DPOINT p) const {
  const double x = p.x - from.x;
  const double y = p.y - from.y;
  return {to.x + scaleX * (x * cosine - y * sine), to.y + scaleY * (x * sine + y * cosine), p.z};
}

double Placement::Turned(double direction) const {
  direction += angle;
  if (scaleX < 0) direction = std::numbers::pi - direction;
  return scaleY < 0 ? -direction : direction;
}

Placement Moving(DPOINT from, DPOINT to, double angle, double scale) {
  return {scale, scale, angle, std::cos(angle), std::sin(angle), from, to};
}

Placement MovingBoth(DPOINT a, DPOINT b, DPOINT toA, DPOINT toB) {
  const Vector before = From(a, b), now = From(toA, toB);
  return Moving(a, toA, std::atan2(Cross(before, now), Dot(before, now)), Length(now) / Length(before));
}

Placement Mirroring(DPOINT a, DPOINT b) {
  const Vector axis = Line(a, b).direction;
  return {.scaleY = -1,
          .angle = -2 * std::atan2(axis.y, axis.x),
          .cosine = axis.x * axis.x - axis.y * axis.y,
          .sine = -2 * axis.x * axis.y,
          .from = a,
          .to = a};
}

Placement PlacementOf(const PX_ELEMENT& symbol, const PX_ELEMENT_RECORD& figureGroup) {
  const PX_FIGURE_GROUP& figure = figureGroup.figureGroup;
  return Moving({figure.baseX, figure.baseY, 0}, symbol.symbol.position, symbol.symbol.angle, symbol.symbol.scale);
}

Placement Inverse(const Placement& p) {
  const double way = p.IsMirror() ? 1 : -1;  // a mirror turns back by turning on
  return {1 / p.scaleX, 1 / p.scaleY, way * p.angle, p.cosine, way * p.sine, p.to, p.from};
}

namespace {

// An image keeps upright corners, the first one above, and turns by its angle about their middle.
void PlaceImage(PX_IMAGE& image, const Placement& placement) {
  const DPOINT a = image.corner;
  const DPOINT b = image.oppositeCorner;
  const DPOINT middle = placement({(a.x + b.x) / 2, (a.y + b.y) / 2, 0});
  const double halfWidth = std::fabs(a.x - b.x) / 2 * placement.Size();
  const double halfHeight = std::fabs(a.y - b.y) / 2 * placement.Size();
  image.corner = {middle.x - halfWidth, middle.y + halfHeight, a.z};
  image.oppositeCorner = {middle.x + halfWidth, middle.y - halfHeight, b.z};
  image.angle = placement.Turned(image.angle);
}

// Mirrored arcs still run anticlockwise, so their ends change places, with their marks.
template <class Arc>
void SwapEnds(PX_ELEMENT& element, Arc& arc) {
  const PX_ELEMENT old = element;
  const double start = arc.startAngle;
  arc.startAngle = arc.endAngle;
  arc.endAngle = start;
  arc.lineTypeFromEnd = arc.lineTypeFromEnd != 1;
  element.startMark = old.endMark;
  element.endMark = old.startMark;
  element.startMarkSize = old.endMarkSize;
  element.endMarkSize = old.startMarkSize;
}

// A mirrored text stays readable and covers the mirrored place: what was above its point lies below.
void SwapRows(PX_TEXT& text) {
  constexpr std::uint8_t kMirrored[] = {0, 3, 2, 1, 6, 5, 4, 9, 8, 7, 11, 10};
  const bool isPlain = text.alignment <= 9 || (text.style & PX_TEXT_VERTICAL) != 0;
  if (isPlain && text.alignment < std::size(kMirrored)) text.alignment = kMirrored[text.alignment];
}

}  // namespace

void Place(PX_ELEMENT& element, const Placement& placement) {
  const ElementFields* fields = FieldsOf(element.type);
  if (fields == nullptr) return;
  if (element.type == PX_TYPE_IMAGE) return PlaceImage(element.image, placement);
  ChangeFields<DPOINT>(element, fields->points, placement);
  ChangeFields<double>(element, fields->lengths, [&](double length) { return length * placement.Size(); });
  ChangeFields<double>(element, fields->angles, [&](double angle) { return placement.Turned(angle); });
  if (element.type == PX_TYPE_RASTER) {
    element.raster.sine = std::sin(element.raster.angle);
    element.raster.cosine = std::cos(element.raster.angle);
  }
  if (!placement.IsMirror()) return;
  if (element.type == PX_TYPE_ARC) SwapEnds(element, element.arc);
  if (element.type == PX_TYPE_ELLIPTIC_ARC) SwapEnds(element, element.ellipse);
  if (element.type == PX_TYPE_TEXT) SwapRows(element.text);
}

std::vector<PX_ELEMENT> Placed(std::span<const PX_ELEMENT> elements, const Placement& placement) {
  std::vector<PX_ELEMENT> placed(elements.begin(), elements.end());
  for (PX_ELEMENT& element : placed) Place(element, placement);
  return placed;
}

void TurnUpright(PX_TEXT& text) {
  constexpr double kLevel = 1e-3;  // nobody sees that such a text is not quite upright
  const double along = std::cos(text.angle);
  const bool isUpright = along > kLevel || (along > -kLevel && std::sin(text.angle) > 0);
  if (isUpright || text.alignment < 1 || text.alignment > 9) return;
  text.angle = NormalizeAngle(text.angle + std::numbers::pi);
  text.alignment = static_cast<std::uint8_t>(10 - text.alignment);
  text.offsetX = -text.offsetX;
  text.offsetY = -text.offsetY;
}

}  // namespace geometry
