#include "lib/plot/raster.h"

#include <QTransform>

#include <new>

#include "lib/plot/sheet.h"
#include "lib/records/raster_sheet.h"
#include "platform/canvas.h"

namespace plot {

namespace {

constexpr int kBand = 1000;  // rows that are drawn at once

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
  const QRect seen = toBand.inverted().mapRect(QRectF(band.rect())).toAlignedRect().adjusted(-1, -1, 1, 1);
  const auto x = [&](double column) { return (column - param.centreX) / param.zoom - param.offsetX; };
  const auto y = [&](double row) { return (param.centreY - row) / param.zoom - param.offsetY; };
  param.visible = {x(seen.left()), y(seen.top()), x(seen.right()), y(seen.bottom())};
  band.fill(Qt::white);
  QPainter painter(&band);
  painter.setWindow(seen);  // the canvas's area, which may reach beyond a turned band
  painter.setViewport(seen);
  painter.setTransform(toBand);
  platform::Canvas canvas(painter);
  PXioDraw(&drawing, &param, &canvas);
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
  const std::size_t rowSize = (static_cast<std::size_t>(width) + 15) / 16 * 2;
  std::vector<std::uint8_t> pixels(rowSize * static_cast<std::size_t>(rows));
  if (before != nullptr) std::memcpy(pixels.data(), before, pixels.size());

  // As on a sheet of paper of its size; then turned and stretched as the raster is.
  const double scale = drawing.info->scale > 0 ? drawing.info->scale : 1;
  const Device device = DeviceOf({sheet.Width() * scale, sheet.Height() * scale}, width / (sheet.Width() * scale));
  PX_DRAWPARAM param = Place(look, *drawing.info, device, {.centre = record.centre, .scale = scale});
  param.leaveOutRasters = 1;
  param.abort = nullptr;
  PX_STYLES styles = look.styles != nullptr ? *look.styles : drawing.info->styles;
  for (PX_COLOUR& colour : styles.colours) colour.red = colour.green = colour.blue = 0;
  param.styles = &styles;
  const QTransform toPixels = ToPixels(param, sheet);

  for (int top = 0; top < rows; top += kBand) {
    if (look.abort != nullptr && look.abort(look.abortContext, static_cast<int>(100LL * top / rows)) != 0) return {};
    QImage band(width, std::min(kBand, rows - top), QImage::Format_RGB32);
    if (band.isNull()) throw std::bad_alloc();
    DrawBand(drawing, param, toPixels * QTransform::fromTranslate(0, -top), band);
    for (int y = 0; y < band.height(); ++y) {
      const auto* const line = reinterpret_cast<const QRgb*>(band.constScanLine(y));
      std::uint8_t* const row = &pixels[rowSize * static_cast<std::size_t>(top + y)];
      for (int x = 0; x < width; ++x) {
        if (qGreen(line[x]) < 128) row[x / 8] = static_cast<std::uint8_t>(row[x / 8] | 0x80 >> x % 8);
      }
    }
  }
  HeldPicture picture(PXioCreateRaster(width, rows, pixels.data()));
  if (!picture) throw std::bad_alloc();
  return picture;
}

}  // namespace plot
