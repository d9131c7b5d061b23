#include "lib/drawdb/db/picture.h"

#include <QImageReader>

#include "lib/drawdb/db/store.h"
#include "lib/drawdb/raster/tiff.h"

namespace drawdb {

void ReleasePicture::operator()(PX_PICTURE* picture) const noexcept {
  if (--picture->holders == 0) delete picture;
}

PictureHolder MakePicture(std::string_view file, bool packed) {
  return PictureHolder(new PX_PICTURE{.file = std::string(file), .packed = packed});
}

PictureHolder MakePicture(BitImage pixels) { return PictureHolder(new PX_PICTURE{.pixels = std::move(pixels)}); }

PictureHolder Share(PX_PICTURE* picture) noexcept {
  if (picture != nullptr) ++picture->holders;
  return PictureHolder(picture);
}

namespace {

struct BitmapHead {
  std::uint32_t size;
  std::int32_t width;
  std::int32_t height;
  std::uint16_t planes;
  std::uint16_t bits;
  std::uint32_t compression;
  std::uint32_t imageSize;
  std::int32_t resolution[2];
  std::uint32_t colours;
  std::uint32_t importantColours;
};
static_assert(sizeof(BitmapHead) == 40);

QImage DecodeBitmap(const std::string& file) {
  BitmapHead head;
  if (file.size() < sizeof head) return {};
  std::memcpy(&head, file.data(), sizeof head);
  if (head.size != sizeof head || head.width <= 0 || head.bits == 0 || head.bits > 32) return {};
  const std::uint32_t colours = head.colours != 0 || head.bits > 8 ? head.colours : 1U << head.bits;
  const std::size_t start = sizeof head + 4 * std::size_t{colours} + (head.compression == 3 ? 12 : 0);
  const std::size_t rowSize = (static_cast<std::size_t>(head.width) * head.bits + 31) / 32 * 4;
  const auto rows = static_cast<std::size_t>(std::abs(std::int64_t{head.height}));
  const bool isPlain = head.compression == 0 || head.compression == 3;
  if (start >= file.size() || (isPlain && (file.size() - start) / rowSize < rows)) return {};

  constexpr std::uint32_t kFileHeadSize = 14;
  const auto offset = static_cast<std::uint32_t>(kFileHeadSize + start);
  QByteArray bitmap = QByteArray("BM").leftJustified(kFileHeadSize, '\0');
  std::memcpy(bitmap.data() + 10, &offset, sizeof offset);
  bitmap.append(file.data(), static_cast<qsizetype>(file.size()));
  // Scanned drawings are larger than what Qt decodes unasked; this one's pixels are all there.
  const int limit = QImageReader::allocationLimit();
  if (isPlain) QImageReader::setAllocationLimit(0);
  QImage image = QImage::fromData(bitmap, "BMP");
  QImageReader::setAllocationLimit(limit);
  return image;
}

}  // namespace

}  // namespace drawdb

const drawdb::BitImage& PX_PICTURE::Pixels() {
  if (!pixels) pixels = packed ? drawdb::BitImage() : drawdb::DecodeTiff(file);
  return *pixels;
}

const QImage& PX_PICTURE::Image() {
  if (!image) image = packed ? QImage() : drawdb::DecodeBitmap(file);
  return *image;
}

// ---- for callers, who see only its address ----

PX_PICTURE* PXioCreatePicture(const void* file, std::size_t size) {
  if (file == nullptr || size == 0) return nullptr;
  return drawdb::OrNothing([&] { return drawdb::MakePicture({static_cast<const char*>(file), size}).release(); });
}

PX_PICTURE* PXioCreateRaster(int width, int rows, std::vector<std::uint8_t> pixels) {
  if (width <= 0 || rows <= 0) return nullptr;
  return drawdb::OrNothing([&]() -> PX_PICTURE* {
    drawdb::BitImage image;
    image.width = width;
    image.rows = rows;
    image.bytes = std::move(pixels);
    if (image.bytes.size() != image.RowSize() * static_cast<std::size_t>(rows)) return nullptr;
    return drawdb::MakePicture(std::move(image)).release();
  });
}

int PXioFreePicture(PX_PICTURE* picture) {
  if (picture == nullptr) return 0;
  drawdb::ReleasePicture()(picture);
  return 1;
}

const void* PXioGetPictureFile(const PX_PICTURE* picture, std::size_t* size) {
  if (size != nullptr) *size = picture != nullptr ? picture->file.size() : 0;
  return picture != nullptr && !picture->file.empty() ? picture->file.data() : nullptr;
}

const void* PXioGetRasterPixels(PX_PICTURE* picture, int* width, int* rows) {
  return drawdb::OrNothing([&]() -> const void* {
    if (picture == nullptr || picture->Pixels().rows == 0) return nullptr;
    if (width != nullptr) *width = picture->Pixels().width;
    if (rows != nullptr) *rows = picture->Pixels().rows;
    return picture->Pixels().bytes.data();
  });
}
