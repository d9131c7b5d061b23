#include "bitmap.h"

#include <cstring>

QImage ReadBitmap(const QByteArray& bitmap) {
  struct {
    std::uint32_t size;
    std::int32_t width, height;
    std::uint16_t planes, bits;
    std::uint32_t compression, imageSize;
    std::int32_t perMetreX, perMetreY;
    std::uint32_t colours, important;
  } head{};
  if (bitmap.size() < static_cast<qsizetype>(sizeof head)) return {};
  std::memcpy(&head, bitmap.data(), sizeof head);
  const std::uint32_t colours = head.colours != 0 || head.bits > 8 ? head.colours : 1U << head.bits;
  const std::uint32_t masks = head.size == sizeof head && head.compression == 3 ? 12 : 0;
  const std::uint32_t fields[] = {static_cast<std::uint32_t>(14 + bitmap.size()), 0,
                                  14 + head.size + masks + colours * 4};
  return QImage::fromData("BM" + QByteArray(reinterpret_cast<const char*>(fields), sizeof fields) + bitmap, "BMP");
}
