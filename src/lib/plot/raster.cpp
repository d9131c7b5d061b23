#include "lib/plot/raster.h"

#include <QTransform>

#include <new>

#include "lib/plot/sheet.h"
#include "lib/records/raster_sheet.h"
#include "platform/canvas.h"

namespace plot {

namespace {

constexpr int kBand = 64;  // rows that are drawn at once

// From the points of the device on which `param` draws.
QTransform ToPixels(const PX_DRAWPARAM& param, const RasterSheet& sheet) {
  const auto pixelOf = [&](double x, double y) {
    const DPOINT pixel = sheet.ToPixel(
        {(x - param.centreX) / param.zoom - param.offsetX, (param.centreY - y) / param.zoom - param.offsetY, 0});
    return QPointF(pixel.x, pixel.y);
  };
  const QPointF origin = pixelOf(0, 0);
  const QPointF right = pixelOf(1, 0) - origin;
  const QPointF down = pixelOf(0, 1) - origin;
  return {right.x(), right.y(), down.x(), down.y(), origin.x(), origin.y()};
}

void DrawBand(PX_DB& drawing, PX_DRAWPARAM param, const QTransform& toBand, QImage& band) {
  const QPointF shift = toBand.map(QPointF());
  const QPointF end = toBand.map(QPointF(band.width(), band.width())) - shift;
  const bool isStraight = std::hypot(end.x() - band.width(), end.y() - band.width()) < 0.01;
  const QRect seen = toBand.inverted().mapRect(QRectF(band.rect())).toAlignedRect().adjusted(-1, -1, 1, 1);
  const auto x = [&](double column) { return (column - param.centreX) / param.zoom - param.offsetX; };
  const auto y = [&](double row) { return (param.centreY - row) / param.zoom - param.offsetY; };
  param.visible = {x(seen.left()), y(seen.top()), x(seen.right()), y(seen.bottom())};
  if (isStraight) {  // the canvas is much faster where it knows the pixels; it counts from the middle of the first
    param.centreX += shift.x() - 0.5;
    param.centreY += shift.y() - 0.5;
    platform::Canvas canvas(band);
    PXioDraw(&drawing, &param, &canvas);
    return;
  }
  QPainter painter(&band);
  painter.setWindow(seen);  // the canvas's area, which may reach beyond a turned band
  painter.setViewport(seen);
  painter.setTransform(toBand);
  platform::Canvas canvas(painter);
  PXioDraw(&drawing, &param, &canvas);
}

// Sets the bits of the dark pixels, and leaves the line white for the next band. Most of a sheet is white; where it is
// not, nobody foresees which pixels are dark.
void TakeDark(QRgb* line, std::span<std::uint8_t> bytes) {
  for (std::uint8_t& byte : bytes) {
    std::uint64_t pairs[4];
    std::memcpy(pairs, line, sizeof(pairs));
    if ((pairs[0] & pairs[1] & pairs[2] & pairs[3]) != ~std::uint64_t{0}) {
      unsigned dark = 0;
      for (int i = 0; i < 8; ++i) dark = dark << 1 | (~line[i] >> 15 & 1);  // its green is below 128
      byte = static_cast<std::uint8_t>(byte | dark);
      std::fill_n(line, 8, ~QRgb{0});
    }
    line += 8;
  }
}

}  // namespace

HeldPicture Rasterise(PX_DB& drawing, const PX_DRAWPARAM& look, const PX_ELEMENT& raster) {
  PX_RASTER record = raster.raster;
  int width = record.pixelWidth;
  int rows = record.rows;
  const void* const before = PXioGetRasterPixels(raster.picture, &width, &rows);
  record.pixelWidth = width;
  record.rows = rows;
  const RasterSheet sheet(record, drawing.info->scale);
  const std::size_t rowSize = PixelRowSize(width);
  std::vector<std::uint8_t> pixels(rowSize * static_cast<std::size_t>(rows));
  if (before != nullptr) std::memcpy(pixels.data(), before, pixels.size());

  // As on a sheet of paper of its size; then turned and stretched as the raster is.
  const double scale = drawing.info->scale > 0 ? drawing.info->scale : 1;
  const Device device = DeviceOf({sheet.Width() * scale, sheet.Height() * scale}, width / (sheet.Width() * scale));
  PX_DRAWPARAM param = Place(look, drawing, device, {.centre = record.centre, .scale = scale});
  param.leaveOutRasters = 1;
  param.abort = nullptr;
  PX_STYLES styles = look.styles != nullptr ? *look.styles : drawing.info->styles;
  for (PX_COLOUR& colour : styles.colours) colour.red = colour.green = colour.blue = 0;
  param.styles = &styles;
  param.ownStyles &= ~PX_OWN_COLOURS;
  const QTransform toPixels = ToPixels(param, sheet);

  const std::size_t bytes = (static_cast<std::size_t>(width) + 7) / 8;  // of a row, the last perhaps not whole
  const auto lastBits = static_cast<std::uint8_t>(0xFF << (8 * bytes - static_cast<std::size_t>(width)));
  QImage band(static_cast<int>(8 * bytes), std::min(kBand, rows), QImage::Format_RGB32);
  if (band.isNull()) throw std::bad_alloc();
  band.fill(Qt::white);
  for (int top = 0; top < rows; top += kBand) {
    if (look.abort != nullptr && look.abort(look.abortContext, static_cast<int>(100LL * top / rows)) != 0) return {};
    DrawBand(drawing, param, toPixels * QTransform::fromTranslate(0, -top), band);
    for (int y = 0; y < std::min(kBand, rows - top); ++y) {
      const std::span row(&pixels[rowSize * static_cast<std::size_t>(top + y)], bytes);
      TakeDark(reinterpret_cast<QRgb*>(band.scanLine(y)), row);
      row.back() &= lastBits;
    }
  }
  HeldPicture picture(PXioCreateRaster(width, rows, std::move(pixels)));
  if (!picture) throw std::bad_alloc();
  return picture;
}

}  // namespace plot
