// ラスターｽｷｬﾝ: puts a sheet from the scanner into the drawing.
#include "app/cmdbase/raster/placing.h"
#include "app/cmdbase/utility/scanner.h"

namespace {

// Rows are padded to 16 bits.
std::vector<std::uint8_t> RasterRows(const QImage& scan) {
  const auto size = static_cast<std::ptrdiff_t>((scan.width() + 15) / 16 * 2);
  std::vector<std::uint8_t> rows;
  rows.reserve(static_cast<std::size_t>(size * scan.height()));
  for (int y = 0; y < scan.height(); ++y) rows.insert(rows.end(), scan.constScanLine(y), scan.constScanLine(y) + size);
  return rows;
}

PX_RESOLUTION ResolutionOf(int dotsPerMetre) {
  return {static_cast<std::uint32_t>(std::lround(dotsPerMetre * 0.0254)), 1};
}

class CRasterScan final : public PlaceRaster {
 private:
  HeldPicture GetPicture() override {
    const QImage scan = ScanAcquire(false);
    if (scan.isNull()) return nullptr;
    HeldPicture picture(PXioCreateRaster(scan.width(), scan.height(), RasterRows(scan)));
    PX_ELEMENT raster{};
    raster.type = PX_TYPE_RASTER;
    raster.picture = picture.get();
    raster.raster.compression = 4;
    raster.raster.resolutionX = ResolutionOf(scan.dotsPerMeterX());
    raster.raster.resolutionY = ResolutionOf(scan.dotsPerMeterY());
    raster.raster.resolutionUnit = 2;  // inches
    PXioCompRstrData(nullptr, &raster, 0, nullptr);
    return picture;
  }
};

const Command<CRasterScan> kCommand("ラスターｽｷｬﾝ"_sj);

}  // namespace
