/*
 * Draws elements into widgets and images by way of the drawing database. DrawSample paints one
 * element straight into a given area, while DrawPicture fills a temporary drawing, measures it and
 * fits it into an image. Both take their styles from the host's drawing, or from an empty one kept
 * for when there is none.
 */
#include "lib/widgets/samples.h"

#include <QPainter>

#include "lib/curves/boxes.h"
#include "lib/widgets/host.h"
#include "platform/canvas.h"

namespace {

constexpr double kMargin = 4;  // pixels around a picture

// Ties the database to a scope, so that each way out of DrawPicture deletes it. Copying is barred
// because two owners would delete the same content.
struct TemporaryDrawing : PX_DB {
  TemporaryDrawing() { PXioCreateDB(this); }
  ~TemporaryDrawing() { PXioDeleteDB(this); }
  TemporaryDrawing(const TemporaryDrawing&) = delete;
  TemporaryDrawing& operator=(const TemporaryDrawing&) = delete;
};

PX_DB& DrawingInFront() {
  static TemporaryDrawing usual;
  PX_DB* const drawing = TheHost().drawing();
  return drawing != nullptr ? *drawing : usual;
}

DRECT ExtentOf(const PX_DB& drawing) {
  // Starts from the empty box, so a drawing without measurable elements returns it unchanged.
  // DrawPicture knows it by its left being greater than its right.
  DRECT all = geometry::kNoBox;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, nullptr, &drawing); node != nullptr;
       node = PXioReadElement(node, 1, nullptr, &drawing)) {
    DRECT one;
    if (PXioCalcElemRect(&one, node, &drawing) != 0) all = geometry::Around(all, one);
  }
  return all;
}

}  // namespace

Host& TheHost() {
  static Host host;
  return host;
}

const PX_STYLES& StylesInFront() { return DrawingInFront().info->styles; }

void DrawSample(QPainter& painter, const QRect& area, const PX_ELEMENT& element, const QColor& ink) {
  static PX_STYLES styles;
  // Works on a copy, since the colour entry overwritten next must not change in the drawing in
  // front.
  styles = StylesInFront();
  PX_COLOUR& colour = styles.colours[1];
  colour = {.red = ink.red(), .green = ink.green(), .blue = ink.blue()};
  PX_DRAWPARAM param{};
  param.colourMode = 1;
  param.overrideColour = 1;
  param.styles = &styles;
  param.zoom = kPixelsPerMillimetre;
  param.drawingScale = 1;
  param.centreX = QRectF(area).center().x();
  param.centreY = QRectF(area).center().y();
  param.what = PX_DRAW_RECORDS;
  param.records = &element;
  param.count = 1;
  painter.save();
  painter.setClipRect(area);
  platform::Canvas canvas(painter);
  PXioDraw(&DrawingInFront(), &param, &canvas);
  painter.restore();
}

QImage DrawPicture(const std::function<void(PX_DB&)>& fill, QSize size) {
  QImage picture(size, QImage::Format_RGB32);
  picture.fill(TheHost().background());
  TemporaryDrawing drawing;
  drawing.info->styles = StylesInFront();
  fill(drawing);
  const DRECT extent = ExtentOf(drawing);
  if (extent.left > extent.right) return picture;

  PX_DRAWPARAM param{};
  param.background = TheHost().background();
  param.clashMode = 2;
  // The lower limit prevents a division by zero for a drawing without width or height, such as a
  // straight line; the other direction then sets the zoom. An extent of 100 by 50 in an image of
  // 108 by 108 gives min(1, 2), so 1.
  const double width = std::max(extent.right - extent.left, 1e-9);
  const double height = std::max(extent.top - extent.bottom, 1e-9);
  param.zoom = std::min((size.width() - 2 * kMargin) / width, (size.height() - 2 * kMargin) / height);
  param.drawingScale = drawing.info->scale > 0 ? drawing.info->scale : 1;
  // Moves the middle of the extent to the origin, which the centre below places in the middle of
  // the image.
  param.offsetX = -(extent.left + extent.right) / 2;
  param.offsetY = -(extent.top + extent.bottom) / 2;
  param.centreX = size.width() / 2.0;
  param.centreY = size.height() / 2.0;
  platform::Canvas canvas(picture);
  PXioDraw(&drawing, &param, &canvas);
  canvas.Flush();
  return picture;
}
