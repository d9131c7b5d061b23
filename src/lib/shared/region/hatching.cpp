/*
 * Fills a region by laying out more than is needed and having the region cut it. Both ways project
 * the region's extent on two directions of their own to learn which lines or cells can reach it,
 * count these in whole steps from the base, and hand over each piece at once. Nothing to fill, or
 * too small a step, counts as done and gives true.
 */
#include "lib/shared/region/hatching.h"

#include "lib/shared/geometry.h"

using namespace geometry;

namespace {

struct Range {
  double least;
  double most;
};

// How far a region reaches in a direction, as seen from a point.
Range RangeOf(const Region& region, DPOINT from, Vector direction) {
  const DRECT& extent = region.Extent();
  // Measures the box around the region, not its true border, so the range may be too wide, and the
  // cuts take away the excess. Negative values lie behind the point.
  const auto [least, most] = std::minmax({Dot(direction, From(from, {extent.left, extent.top, 0})),
                                          Dot(direction, From(from, {extent.right, extent.top, 0})),
                                          Dot(direction, From(from, {extent.right, extent.bottom, 0})),
                                          Dot(direction, From(from, {extent.left, extent.bottom, 0}))});
  return {least, most};
}

}  // namespace

bool HatchWithLines(const Region& region, const PX_ELEMENT& line, double pitch, const HatchOutput& output) {
  const Line base(line.line.start, line.line.end);
  if (region.IsEmpty() || base.IsTooShort() || !(pitch > tolerances.length)) return true;
  const Range along = RangeOf(region, base.start, base.direction);
  const Range aside = RangeOf(region, base.start, Left(base.direction));
  const double margin = along.most - along.least;
  // With aside.least at -7 and a pitch of 5 it begins at -1, the line at -5; 0 is the given line
  // itself.
  for (double i = std::ceil(aside.least / pitch); i * pitch <= aside.most; ++i) {
    if (output.isStopped && output.isStopped()) return false;
    const DPOINT start = Moved(base.start, Left(base.direction) * (i * pitch));
    PX_ELEMENT whole = line;
    whole.line = {Moved(start, base.direction * (along.least - margin)),
                  Moved(start, base.direction * (along.most + margin))};
    for (const PX_ELEMENT& piece : region.Clip(whole, Region::Place::kInside)) output.take(piece);
  }
  return true;
}

bool HatchWithPattern(const Region& region, HatchPattern pattern, DPOINT base, double angle,
                      const HatchOutput& output) {
  const DRECT& cell = pattern.cell;
  const double width = std::fabs(cell.right - cell.left);
  const double height = std::fabs(cell.top - cell.bottom);
  if (region.IsEmpty() || !(width > tolerances.length && height > tolerances.length)) return true;
  std::erase_if(pattern.elements, [](const PX_ELEMENT& element) {
    return HasFigure(element.type) && !ElementFigure(element).IsUsable();
  });
  for (PX_ELEMENT& element : pattern.elements) KoElemRotScl(&element, {}, angle, 1);

  const Vector right = Direction(angle);
  const Vector up = Left(right);
  const Vector middle = right * ((cell.left + cell.right) / 2) + up * ((cell.bottom + cell.top) / 2);
  const DPOINT centre = Moved(base, middle);  // of the first cell
  // Half the diagonal, whatever the angle: a cell of 3 by 4 reaches 2.5 from its centre. The loops
  // widen the ranges by it, since a cell may touch the region with its centre outside.
  const double reach = std::hypot(width, height) / 2;
  const Range across = RangeOf(region, centre, right);
  const Range along = RangeOf(region, centre, up);
  for (double row = std::floor((along.least - reach) / height); row * height <= along.most + reach; ++row) {
    for (double column = std::floor((across.least - reach) / width); column * width <= across.most + reach; ++column) {
      if (output.isStopped && output.isStopped()) return false;
      const Vector shift = right * (column * width) + up * (row * height);
      // Without a border within reach the cell lies wholly on one side, and its centre speaks for
      // it.
      const bool isCut = region.HasBorderNear(Moved(centre, shift), reach);
      if (!isCut && region.Find(Moved(centre, shift)) == Region::Place::kOutside) continue;
      // By value, since the next cell needs the pattern unmoved.
      for (PX_ELEMENT element : pattern.elements) {
        KoElemOffset(&element, base.x + shift.x, base.y + shift.y);
        if (!isCut) {
          output.take(element);
          continue;
        }
        for (const PX_ELEMENT& piece : region.Clip(element, Region::Place::kInside, pattern.coversBorder)) {
          output.take(piece);
        }
      }
    }
  }
  return true;
}
