/*
 * Draws a drawing into a picture of 176 by 126 pixels, and moves such pictures to and from a chunk
 * as bitmaps. DrawPreview works in full colour; SavePreview then brings the picture down to the 16
 * colours that ColoursOf finds. A chunk may hold the bitmap with or without its file head, and
 * LoadPreview puts a missing one back before Qt decodes it.
 */
#include "lib/drawdb/file/preview.h"

#include <QBuffer>

#include <algorithm>
#include <iterator>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "lib/drawdb/db/store.h"
#include "platform/canvas.h"
#include "platform/text.h"

namespace drawdb {

namespace {

constexpr int kWidth = 176;
constexpr int kHeight = 126;
constexpr int kPreviewColours = 16;
constexpr int kFileHeadSize = 14;  // of a bitmap; some previews lack it

// The colours that stand most often in the picture. Shades that hardly differ count as one, or smooth lines alone would
// take them all.
QList<QRgb> ColoursOf(const QImage& picture) {
  // Rounds a channel to the nearest multiple of 51, which leaves six levels: 25 gives 0, 26 gives
  // 51 and 100 gives 102.
  const auto rough = [](int channel) { return (channel + 25) / 51 * 51; };
  std::map<QRgb, int> counts;
  for (int y = 0; y < picture.height(); ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      const QRgb pixel = picture.pixel(x, y);
      ++counts[qRgb(rough(qRed(pixel)), rough(qGreen(pixel)), rough(qBlue(pixel)))];
    }
  }
  std::vector<std::pair<int, QRgb>> sorted;
  // With negative counts the ascending sort puts the commonest colour first.
  for (const auto& [colour, count] : counts) sorted.emplace_back(-count, colour);
  std::sort(sorted.begin(), sorted.end());
  // Exactly 16 entries, cut off or filled up with black, since LoadPreview reckons with a table of
  // that length.
  sorted.resize(kPreviewColours, {0, qRgb(0, 0, 0)});
  QList<QRgb> colours;
  for (const auto& [count, colour] : sorted) colours.append(colour);
  return colours;
}

}  // namespace

QImage DrawPreview(PX_DB& db) {
  QImage picture(kWidth, kHeight, QImage::Format_RGB32);
  picture.fill(Qt::black);
  const PX_DBHEAD& info = *db.info;
  const double width = info.drawingWidth;
  const double height = info.drawingHeight;
  if (width <= 0 || height <= 0) return picture;

  // Colour 0 is the paper's. It is black in the preview only.
  const auto styles = std::make_unique<PX_STYLES>(info.styles);
  // Changed in a copy, so that the drawing keeps its own colour 0.
  styles->colours[0].red = styles->colours[0].green = styles->colours[0].blue = 0;

  PX_DRAWPARAM param{};
  param.styles = styles.get();
  // The tighter side decides: 420 by 297 gives the smaller of 0.419 and 0.424, so that the full
  // width fits.
  param.zoom = std::min(kWidth / width, kHeight / height);
  param.drawingScale = info.scale > 0 ? info.scale : 1;
  param.centreX = kWidth / 2.0;
  param.centreY = kHeight / 2.0;
  const DPOINT middle = info.originAtCorner != 0 ? DPOINT{width / 2, height / 2, 0} : DPOINT{};
  param.offsetX = -middle.x;
  param.offsetY = -middle.y;
  const double halfWidth = param.centreX / param.zoom;
  const double halfHeight = param.centreY / param.zoom;
  // The whole picture in drawing units, which reaches beyond the drawing on the side with room to
  // spare. The top has the greater y.
  param.visible = {middle.x - halfWidth, middle.y + halfHeight, middle.x + halfWidth, middle.y - halfHeight};
  param.paper = {1, {middle.x - width / 2, middle.y + height / 2, middle.x + width / 2, middle.y - height / 2}, 1};
  param.font = "ＭＳ ゴシック"_sj;
  platform::Canvas canvas(picture);
  PXioDraw(&db, &param, &canvas);
  canvas.Flush();
  return picture;
}

void SavePreview(platform::RiffWriter& chunk, const QImage& preview, bool withFileHead) {
  QImage picture = preview;
  // A picture that already has 16 indexed colours keeps them, so saving a loaded preview does not
  // choose them anew.
  if (picture.format() != QImage::Format_Indexed8 || picture.colorCount() != kPreviewColours) {
    picture = preview.convertToFormat(QImage::Format_Indexed8, ColoursOf(preview), Qt::AvoidDither);
  }
  QByteArray bitmap;
  QBuffer buffer(&bitmap);
  buffer.open(QIODevice::WriteOnly);
  picture.save(&buffer, "BMP");
  if (!withFileHead) bitmap.remove(0, kFileHeadSize);
  chunk.Bytes(bitmap.constData(), static_cast<std::size_t>(bitmap.size()));
}

QImage LoadPreview(platform::RiffReader chunk) {
  const std::string_view bitmap = chunk.Take(chunk.Left());
  QByteArray file;
  if (!bitmap.starts_with("BM")) {
    file = QByteArray("BM").leftJustified(kFileHeadSize, '\0');
    // Where the pixels begin: 14 + 40 + 4 * 16 = 118. The field is little-endian, so this lowest
    // byte is enough.
    file[10] = kFileHeadSize + 40 + 4 * kPreviewColours;
  }
  file.append(bitmap.data(), static_cast<qsizetype>(bitmap.size()));
  return QImage::fromData(file, "BMP");
}

}  // namespace drawdb
