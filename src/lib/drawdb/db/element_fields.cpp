#include "lib/drawdb/db/element_fields.h"

#include "lib/drawdb/db/store.h"

namespace drawdb {

namespace {

#define AT(member) offsetof(PX_ELEMENT_RECORD, member)
constexpr ElementFields kFields[] = {
    {.type = PX_TYPE_LINE, .points = {AT(line.start), AT(line.end)}, .others = {AT(startMarkSize), AT(endMarkSize)}},
    {.type = PX_TYPE_POINT, .points = {AT(point.position)}, .angles = {AT(point.angle)}, .others = {AT(point.size)}},
    {.type = PX_TYPE_CIRCLE, .points = {AT(circle.centre)}, .lengths = {AT(circle.radius)}},
    {.type = PX_TYPE_ARC,
     .points = {AT(arc.centre)},
     .lengths = {AT(arc.radius)},
     .angles = {AT(arc.startAngle), AT(arc.endAngle)},
     .others = {AT(startMarkSize), AT(endMarkSize)}},
    {.type = PX_TYPE_TEXT,
     .points = {AT(text.position)},
     .lengths = {AT(text.offsetX), AT(text.offsetY), AT(text.height), AT(text.pitch)},
     .angles = {AT(text.angle)},
     .others = {AT(text.widthRatio), AT(text.slant)}},
    {.type = PX_TYPE_ELLIPSE, .points = {AT(ellipse.centre), AT(ellipse.majorEnd)}, .others = {AT(ellipse.ratio)}},
    {.type = PX_TYPE_ELLIPTIC_ARC,
     .points = {AT(ellipse.centre), AT(ellipse.majorEnd)},
     .angles = {AT(ellipse.startAngle), AT(ellipse.endAngle)},
     .others = {AT(ellipse.ratio), AT(startMarkSize), AT(endMarkSize)}},
    {.type = PX_TYPE_SYMBOL,
     .points = {AT(symbol.position)},
     .lengths = {AT(symbol.scale), AT(symbol.scale2)},
     .angles = {AT(symbol.angle)}},
    {.type = PX_TYPE_IMAGE, .points = {AT(image.corner), AT(image.oppositeCorner)}, .angles = {AT(image.angle)}},
    {.type = PX_TYPE_RASTER,
     .points = {AT(raster.centre)},
     .lengths = {AT(raster.width), AT(raster.height)},
     .angles = {AT(raster.angle)},
     .others = {AT(raster.scaleX), AT(raster.scaleY)}},
    {.type = PX_TYPE_VIEWPORT,
     .points = {AT(viewport.start), AT(viewport.end)},
     .others = {AT(viewport.scale), AT(viewport.angle), AT(viewport.reference.x), AT(viewport.reference.y)}},
};
#undef AT

std::span<const std::uint8_t> Listed(std::span<const std::uint8_t> offsets) {
  return offsets.first(static_cast<std::size_t>(std::find(offsets.begin(), offsets.end(), 0) - offsets.begin()));
}

template <class Value>
Value Get(const PX_ELEMENT& element, std::uint8_t offset) {
  Value value;
  std::memcpy(&value, reinterpret_cast<const char*>(&element) + offset, sizeof value);
  return value;
}

template <class Value>
void Put(PX_ELEMENT& element, std::uint8_t offset, const Value& value) {
  std::memcpy(reinterpret_cast<char*>(&element) + offset, &value, sizeof value);
}

// An image keeps upright corners, the first one above, and turns by its angle about their middle.
void PlaceImage(PX_IMAGE& image, const Placement& placement) {
  const DPOINT a = image.corner;
  const DPOINT b = image.oppositeCorner;
  const DPOINT middle = placement({(a.x + b.x) / 2, (a.y + b.y) / 2, 0});
  const double halfWidth = std::abs(a.x - b.x) / 2 * placement.scale;
  const double halfHeight = std::abs(a.y - b.y) / 2 * placement.scale;
  image.corner = {middle.x - halfWidth, middle.y + halfHeight, a.z};
  image.oppositeCorner = {middle.x + halfWidth, middle.y - halfHeight, b.z};
  image.angle += placement.angle;
}

}  // namespace

const ElementFields* FieldsOf(std::uint16_t type) {
  const auto* row = std::find_if(std::begin(kFields), std::end(kFields), [&](auto& r) { return r.type == type; });
  return row != std::end(kFields) ? row : nullptr;
}

DPOINT PointAt(const PX_ELEMENT& element, std::uint8_t offset) { return Get<DPOINT>(element, offset); }
double NumberAt(const PX_ELEMENT& element, std::uint8_t offset) { return Get<double>(element, offset); }

DPOINT Placement::operator()(DPOINT p) const {
  const double x = p.x - from.x;
  const double y = p.y - from.y;
  return {to.x + scale * (x * cosine - y * sine), to.y + scale * (x * sine + y * cosine), p.z};
}

Placement PlacementOf(const PX_TRANSFORM& transform) {
  Placement placement{.from = transform.origin, .to = transform.base};
  if (transform.mode <= 1 && transform.scale != 0) placement.scale = transform.scale;
  if (transform.mode == 0) {
    placement.angle = transform.angle;
    placement.cosine = transform.cosine;
    placement.sine = transform.sine;
  }
  return placement;
}

Placement PlacementOf(const PX_ELEMENT& symbol, const PX_NODE& figureGroup) {
  const PX_FIGURE_GROUP& figure = figureGroup.record.figureGroup;
  return {.scale = symbol.symbol.scale,
          .angle = symbol.symbol.angle,
          .cosine = std::cos(symbol.symbol.angle),
          .sine = std::sin(symbol.symbol.angle),
          .from = {figure.baseX, figure.baseY, 0},
          .to = symbol.symbol.position};
}

Placement Inverse(const Placement& p) { return {1 / p.scale, -p.angle, p.cosine, -p.sine, p.to, p.from}; }

void Place(PX_ELEMENT& element, const Placement& placement) {
  const ElementFields* fields = FieldsOf(element.type);
  if (fields == nullptr) return;
  if (element.type == PX_TYPE_IMAGE) return PlaceImage(element.image, placement);
  for (const auto offset : Listed(fields->points)) Put(element, offset, placement(Get<DPOINT>(element, offset)));
  for (const auto offset : Listed(fields->lengths))
    Put(element, offset, Get<double>(element, offset) * placement.scale);
  for (const auto offset : Listed(fields->angles)) Put(element, offset, Get<double>(element, offset) + placement.angle);
  if (element.type == PX_TYPE_RASTER) {
    element.raster.sine = std::sin(element.raster.angle);
    element.raster.cosine = std::cos(element.raster.angle);
  }
}

double LevelOf(const PX_ELEMENT& element) {
  const double level = element.type == PX_TYPE_TEXT     ? element.text.position.z
                       : element.type == PX_TYPE_SYMBOL ? element.symbol.position.z
                                                        : element.line.start.z;
  return std::isnan(level) ? 0 : level;
}

double MarkSizeOf(const PX_ELEMENT& element) {
  if (element.type != PX_TYPE_LINE && element.type != PX_TYPE_ARC && element.type != PX_TYPE_ELLIPTIC_ARC) return 0;
  const auto size = [](int mark, double factor) { return mark == 0 ? 0 : factor > 0 ? factor : 1; };
  return std::max(size(element.startMark, element.startMarkSize), size(element.endMark, element.endMarkSize));
}

bool HasUsableNumbers(const PX_ELEMENT& element) {
  const ElementFields* fields = FieldsOf(element.type);
  if (fields == nullptr) return true;
  const double limit = settings.coordinatesLimited ? settings.largestCoordinate : std::numeric_limits<double>::max();
  const auto usable = [&](double value) { return std::abs(value) <= limit; };  // false for NaN
  const auto number = [&](std::uint8_t offset) { return usable(NumberAt(element, offset)); };
  return std::ranges::all_of(Listed(fields->points),
                             [&](std::uint8_t offset) {
                               const DPOINT point = PointAt(element, offset);
                               return usable(point.x) && usable(point.y);
                             }) &&
         std::ranges::all_of(Listed(fields->lengths), number) && std::ranges::all_of(Listed(fields->angles), number) &&
         std::ranges::all_of(Listed(fields->others), number);
}

}  // namespace drawdb
