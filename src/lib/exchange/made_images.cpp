// Pictures in colour: "$$BITMAP$$plan.bmp" is a frame in which one lies.
#include <QBuffer>
#include <QImageReader>

#include <cstring>

#include "lib/exchange/element_maker.h"

namespace {

constexpr const char* kKinds[] = {"$$BITMAP$$", "$$JPEG$$", "$$DRAWETC$$"};

// As a drawing keeps it: a bitmap without the head of its file.
struct Bitmap {
  HeldPicture picture;
  PX_IMAGE record{};
};

std::optional<Bitmap> BitmapOf(const std::string& file) {
  constexpr int kFileHead = 14, kBitsPerPixel = 28;
  QByteArray bytes = QByteArray::fromRawData(file.data(), static_cast<qsizetype>(file.size()));
  QBuffer source(&bytes);
  QImageReader reader(&source);
  reader.setDecideFormatFromContent(true);
  const QImage image = reader.read();
  QByteArray bitmap;
  QBuffer target(&bitmap);
  if (image.isNull() || !image.save(&target, "BMP")) return std::nullopt;
  const auto size = static_cast<std::size_t>(bitmap.size() - kFileHead);
  Bitmap made{HeldPicture(PXioCreatePicture(bitmap.constData() + kFileHead, size))};
  made.record.pixelWidth = image.width();
  made.record.pixelHeight = image.height();
  made.record.planes = 1;
  std::memcpy(&made.record.bitsPerPixel, bitmap.constData() + kBitsPerPixel, sizeof made.record.bitsPerPixel);
  made.record.fileSize = static_cast<std::int32_t>(size);
  return made;
}

}  // namespace

std::string ImageOf(std::string_view figure) {
  for (const std::string_view kind : kKinds) {
    if (figure.starts_with(kind)) return std::string(figure.substr(kind.size()));
  }
  return "";
}

ElementTree ElementMaker::Image(ElementTree&& frame, const std::string& name) {
  std::vector<DPOINT> corners;  // lower left, upper left, upper right
  ForEachElement(std::as_const(frame), [&](const ElementTree& side) {
    if (side.element.type == PX_TYPE_LINE) corners.push_back(side.element.line.start);
  });
  report_.Advance("ビットマップ登録中"_sj);
  const auto file = model_.pictures.find(name);
  std::optional<Bitmap> bitmap;
  if (file != model_.pictures.end() && corners.size() >= 4) bitmap = BitmapOf(file->second);
  if (!bitmap) {  // the frame tells where it lay
    report_.lacksRaster = true;
    return std::move(frame);
  }
  const geometry::Vector across = geometry::From(corners[1], corners[2]);
  const geometry::Vector up = geometry::From(corners[0], corners[1]);
  const DPOINT middle = geometry::Moved(corners[0], (across + up) * 0.5);
  const double size[] = {geometry::Length(across), geometry::Length(up), 0};
  ElementTree tree;
  PX_ELEMENT& element = tree.element;
  element.type = PX_TYPE_IMAGE;
  element.layer = frame.members.front().element.layer;
  element.picture = bitmap->picture.get();
  element.image = bitmap->record;
  element.image.corner = {middle.x - size[0] / 2, middle.y + size[1] / 2, 0};  // turned about its middle
  element.image.oppositeCorner = {middle.x + size[0] / 2, middle.y - size[1] / 2, 0};
  element.image.angle = std::atan2(across.y, across.x);
  OwnStyle style;
  style.hasValues = 1;
  std::memcpy(&style.values, size, sizeof size);
  Carry(tree, kCarriedStyle, style);
  ElementData path{};
  platform::CopyText(path.data(), path.size(), name);
  tree.further[kCarriedPath] = path;
  pictures_.push_back(std::move(bitmap->picture));
  return tree;
}
