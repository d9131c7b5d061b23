#include "app/cmdbase/raster/region_sheets.h"

#include <new>

#include "app/cmdbase/raster/raster_command.h"
#include "lib/shared/elements.h"

using namespace geometry;

namespace {

constexpr std::uint8_t kEdited = 2;  // so drawing files mark sheets whose pixels were changed

// Null where there is nothing to show. The record is as large as its picture then.
const std::uint8_t* PixelsOf(PX_ELEMENT& sheet) {
  int columns = 0;
  int rows = 0;
  const void* const pixels = PXioGetRasterPixels(sheet.picture, &columns, &rows);
  sheet.raster.pixelWidth = columns;
  sheet.raster.rows = rows;
  return static_cast<const std::uint8_t*>(pixels);
}

}  // namespace

void AddSources(std::span<PX_NODE* const> sheets, const Placement& view, const std::optional<DRECT>& frame,
                std::vector<SheetRegion::Source>& sources) {
  for (PX_NODE* const sheet : sheets) {
    PX_ELEMENT record = Read(sheet);
    geometry::Place(record, view);
    const std::uint8_t* const pixels = PixelsOf(record);
    const RasterSheet place(record.raster, ScanScale());
    if (pixels != nullptr && place.HasSize()) sources.push_back({pixels, place, frame});
  }
}

PX_PICTURE* SheetChange::Keep(const PX_RASTER& raster, std::vector<std::uint8_t> pixels) {
  pictures_.emplace_back(PXioCreateRaster(raster.pixelWidth, raster.rows, std::move(pixels)));
  if (pictures_.back() == nullptr) throw std::bad_alloc();
  return pictures_.back().get();
}

void SheetChange::Erase(std::span<PX_NODE* const> sheets, std::span<const PX_ELEMENT> border) {
  for (PX_NODE* const sheet : sheets) {
    PX_ELEMENT record = Read(sheet);
    PX_RASTER& raster = record.raster;
    const std::uint8_t* const before = PixelsOf(record);
    const SheetRegion region(border, raster, ScanScale());
    if (before == nullptr || region.IsEmpty()) continue;
    raster.gap[0] = kEdited;
    record.picture = Keep(raster, region.WithoutIt(before));
    change_.Put(sheet, record);
  }
}

bool SheetChange::Draw(std::span<const PX_ELEMENT> border, std::span<const SheetRegion::Source> sources,
                       const Placement& toSource, const std::function<bool()>& isStopped) {
  constexpr std::uint32_t kResolution = 400;  // pixels per inch
  constexpr double kInch = 25.4;
  constexpr double kMost = 1e5;  // pixels each way
  constexpr double kRounding = 1e-6;
  const DRECT extent = Region(border).Extent();
  PX_ELEMENT sheet{};
  sheet.type = PX_TYPE_RASTER;
  sheet.colour = 7;
  sheet.last = 0x0100;  // it has its pixels
  PX_RASTER& raster = sheet.raster;
  raster.centre = {(extent.left + extent.right) / 2, (extent.bottom + extent.top) / 2, 0};
  raster.width = (extent.right - extent.left) * ScanScale();
  raster.height = (extent.top - extent.bottom) * ScanScale();
  raster.cosine = raster.scaleX = raster.scaleY = 1;
  raster.gap[0] = kEdited;
  raster.compression = 4;
  raster.resolutionX = raster.resolutionY = {kResolution, 1};
  raster.resolutionUnit = 2;  // inches
  raster.rasterColour = 0xFFFFFF;
  const double columns = std::trunc(raster.width * kResolution / kInch + kRounding);
  const double rows = std::trunc(raster.height * kResolution / kInch + kRounding);
  if (columns < 1 || rows < 1) return true;
  if (!(columns <= kMost && rows <= kMost)) throw std::bad_alloc();
  raster.pixelWidth = static_cast<std::int32_t>(columns);
  raster.rows = static_cast<std::int32_t>(rows);

  std::vector<std::uint8_t> pixels(PixelRowSize(raster.pixelWidth) * static_cast<std::size_t>(raster.rows));
  const SheetRegion region(border, raster, ScanScale());
  for (const SheetRegion::Source& source : sources) {
    if (!region.Copy(source, toSource, pixels.data(), isStopped)) return false;
  }
  sheet.picture = Keep(raster, std::move(pixels));
  change_.Add(sheet);
  return true;
}
