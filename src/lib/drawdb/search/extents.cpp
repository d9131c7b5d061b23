// The rectangle around an element, exact also for arcs and ellipses.
#include "lib/curves/boxes.h"
#include "lib/curves/element_curve.h"
#include "lib/drawdb/draw/text_box.h"
#include "lib/drawdb/search/seen_elements.h"

namespace {

constexpr double kPi = std::numbers::pi;

DRECT Around(std::span<const DPOINT> points) {
  DRECT r = geometry::kNoBox;
  for (const DPOINT& point : points) r = geometry::Around(r, point);
  return r;
}

DRECT Around(std::initializer_list<DPOINT> points) { return Around(std::span(points.begin(), points.size())); }

DRECT Around(const geometry::ElementCurve& curve) {
  DRECT r = Around({curve.At(curve.start), curve.At(curve.start + curve.sweep)});
  const double rightmost = std::atan2(curve.b.x, curve.a.x);
  const double topmost = std::atan2(curve.b.y, curve.a.y);
  const double halfWidth = std::hypot(curve.a.x, curve.b.x);
  const double halfHeight = std::hypot(curve.a.y, curve.b.y);
  if (curve.Passes(rightmost)) r.right = curve.centre.x + halfWidth;
  if (curve.Passes(rightmost + kPi)) r.left = curve.centre.x - halfWidth;
  if (curve.Passes(topmost)) r.top = curve.centre.y + halfHeight;
  if (curve.Passes(topmost + kPi)) r.bottom = curve.centre.y - halfHeight;
  return r;
}

// A rectangle that grows.
struct Extent {
  std::optional<DRECT> all;

  void Add(const DRECT& r) { all = all ? geometry::Around(*all, r) : r; }
  void Add(const PX_ELEMENT& element, const PX_DB& db) {
    DRECT one;
    if (element.type == PX_TYPE_RASTER || element.type == PX_TYPE_IMAGE) {
      Add(Around(drawdb::CornersOf(element, db)));
    } else if (PXioElementRect(&element, &one) != 0) {
      Add(one);
    }
  }
  void AddSymbol(const PX_ELEMENT& symbol, const PX_NODE& node, const PX_DB& db) {
    Extent shown;
    drawdb::ForEachInSymbol(symbol, node, db, symbol.paperSpace, [&](const PX_ELEMENT& part) { shown.Add(part, db); });
    Add(shown.all ? *shown.all : Around({symbol.symbol.position}));
  }
};

}  // namespace

int PXioElementRect(const PX_ELEMENT* element, DRECT* rectangle) {
  if (rectangle == nullptr) return 0;
  *rectangle = {};
  if (element == nullptr) return 0;
  switch (element->type) {
    case PX_TYPE_LINE:
    case PX_TYPE_IMAGE:
    case PX_TYPE_VIEWPORT: *rectangle = Around({element->line.start, element->line.end}); return 1;
    case PX_TYPE_POINT: *rectangle = Around({element->point.position}); return 1;
    case PX_TYPE_CIRCLE:
    case PX_TYPE_ARC:
    case PX_TYPE_ELLIPSE:
    case PX_TYPE_ELLIPTIC_ARC: *rectangle = Around(geometry::CurveOf(*element)); return 1;
    case PX_TYPE_TEXT: {
      *rectangle = Around(BoxCorners(*element, LayOut(*element)));
      return 1;
    }
    default: return 0;
  }
}

int PXioCalcElemRect(DRECT* rectangle, const PX_NODE* element, const PX_DB* db) {
  if (rectangle == nullptr) return 0;
  *rectangle = {};
  if (element == nullptr) return 1;
  if (db == nullptr || db->store == nullptr || element->record.type == PX_TYPE_FIGURE_GROUP) return 0;
  return drawdb::OrNothing([&] {
    Extent extent;
    for (const PX_NODE* node = element; node != nullptr; node = drawdb::NextInside(node, element)) {
      drawdb::Seen(*node, *db, [&](const PX_ELEMENT& seen) {
        seen.type == PX_TYPE_SYMBOL ? extent.AddSymbol(seen, *node, *db) : extent.Add(seen, *db);
      });
    }
    if (extent.all) *rectangle = *extent.all;
    return static_cast<int>(extent.all || HasMembers(element->record.type));
  });
}
