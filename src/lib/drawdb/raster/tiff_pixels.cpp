// The pixels of a TIFF page: from its strips, and back into a file of one page.
#include "lib/drawdb/raster/fax.h"
#include "lib/drawdb/raster/tiff.h"

namespace drawdb {

namespace {

constexpr std::uint64_t kMostBytes = 1U << 29;  // a sheet of A0 at 1200 dots for each inch takes half of it

std::uint8_t Reversed(std::uint8_t byte) {
  byte = static_cast<std::uint8_t>((byte & 0x0F) << 4 | byte >> 4);
  byte = static_cast<std::uint8_t>((byte & 0x33) << 2 | (byte >> 2 & 0x33));
  return static_cast<std::uint8_t>((byte & 0x55) << 1 | (byte >> 1 & 0x55));
}

int CopyRows(std::span<const std::uint8_t> data, BitImage& image, int first, int last, bool inverted) {
  const std::size_t size = (static_cast<std::size_t>(image.width) + 7) / 8;
  const auto padding = static_cast<std::uint8_t>(0xFF << (8 * size - static_cast<std::size_t>(image.width)));
  int y = first;
  for (; y < last && !data.empty(); ++y) {
    const std::span<const std::uint8_t> stored = data.first(std::min(size, data.size()));
    std::uint8_t* row = image.Row(y);
    for (std::size_t i = 0; i < stored.size(); ++i)
      row[i] = inverted ? static_cast<std::uint8_t>(~stored[i]) : stored[i];
    row[size - 1] &= padding;
    data = data.subspan(stored.size());
  }
  return y - first;
}

}  // namespace

bool CanDecode(const TiffPage& page) {
  if (page.bitsPerSample > 1 || page.samples > 1) return false;
  return page.compression == kPlain || page.compression == kFaxT6 ||
         (page.compression == kFaxT4 && !page.isTwoDimensional);
}

BitImage TiffFile::Decode(const TiffPage& page) const {
  constexpr std::uint32_t kMost = 1U << 30;
  const bool isPossible = page.width > 0 && page.width < kMost && page.rows > 0 && page.rows < kMost &&
                          std::uint64_t{page.width} * page.rows / 8 <= kMostBytes &&
                          page.rows / 8 <= bytes_.size();  // no row takes less than a bit
  if (!CanDecode(page) || !isPossible) return {};

  BitImage image(static_cast<int>(page.width), static_cast<int>(page.rows));
  const std::vector<std::uint32_t> strips = Numbers(page.strips, page.rows);
  const std::vector<std::uint32_t> sizes = Numbers(page.stripSizes, page.rows);
  const std::uint32_t rowsInStrip = strips.size() == 1 || page.rowsInStrip == 0 ? page.rows : page.rowsInStrip;
  std::uint32_t first = 0;
  int decoded = 0;
  for (std::size_t i = 0; i < strips.size() && first < page.rows; ++i) {
    const std::size_t size = i < sizes.size() && sizes[i] != 0 ? sizes[i] : bytes_.size();
    const std::string_view strip = Bytes(strips[i], size);
    std::span data(reinterpret_cast<const std::uint8_t*>(strip.data()), strip.size());
    std::vector<std::uint8_t> reversed;
    if (page.isReversed) {
      reversed.resize(data.size());
      std::ranges::transform(data, reversed.begin(), Reversed);
      data = reversed;
    }
    const std::uint32_t last = first + std::min(rowsInStrip, page.rows - first);
    const auto decode = page.compression == kPlain ? CopyRows : page.compression == kFaxT4 ? DecodeT4 : DecodeT6;
    decoded += decode(data, image, static_cast<int>(first), static_cast<int>(last), page.isInverted);
    first = last;
  }
  return decoded > 0 ? image : BitImage();
}

BitImage DecodeTiff(std::string_view bytes) {
  const TiffFile file(bytes);
  const TiffFile::Pages pages = file.ReadPages(1);
  return pages.all.empty() ? BitImage() : file.Decode(pages.all[0]);
}

// ---- writing ----

std::string EncodeTiff(const BitImage& image, TiffCompression compression, PX_RESOLUTION x, PX_RESOLUTION y,
                       std::uint16_t unit) {
  enum Type : std::uint16_t { kShort = 3, kLong = 4, kRational = 5 };
  struct Entry {
    std::uint16_t tag;
    Type type;
    std::uint32_t value;
  };
  std::string pixels;
  if (compression == kFaxT6) {
    pixels = EncodeT6(image);
  } else {
    const std::size_t size = (static_cast<std::size_t>(image.width) + 7) / 8;
    for (int row = 0; row < image.rows; ++row) pixels.append(reinterpret_cast<const char*>(image.Row(row)), size);
  }

  const auto width = static_cast<std::uint32_t>(image.width);
  const auto rows = static_cast<std::uint32_t>(image.rows);
  const auto typeOf = [](std::uint32_t size) { return size > 0xFFFF ? kLong : kShort; };
  // Behind the head and the directory stand 12 zeros, the resolutions and the pixels.
  const auto placeOfResolution = [](std::size_t entries) { return static_cast<std::uint32_t>(26 + 12 * entries); };
  constexpr std::uint32_t kFaxResolution = placeOfResolution(17);
  constexpr std::uint32_t kPlainResolution = placeOfResolution(11);
  const Entry fax[] = {
      {254, kLong, 0},
      {255, kShort, 1},
      {256, typeOf(width), width},
      {257, typeOf(rows), rows},
      {258, kShort, 1},
      {259, kShort, kFaxT6},
      {262, kShort, 0},
      {266, kShort, 1},
      {273, kLong, kFaxResolution + 16},
      {274, kShort, 1},
      {277, kShort, 1},
      {278, kLong, rows},
      {279, kLong, static_cast<std::uint32_t>(pixels.size())},
      {282, kRational, kFaxResolution},
      {283, kRational, kFaxResolution + 8},
      {293, kLong, 0},
      {296, kShort, unit},
  };
  const Entry plain[] = {
      {254, kLong, 0},
      {256, typeOf(width), width},
      {257, typeOf(rows), rows},
      {258, kShort, 1},
      {259, kShort, kPlain},
      {262, kShort, 0},
      {266, kShort, 1},
      {296, kShort, unit},
      {282, kRational, kPlainResolution},
      {283, kRational, kPlainResolution + 8},
      {273, kLong, kPlainResolution + 16},
  };
  const std::span<const Entry> entries = compression == kFaxT6 ? std::span<const Entry>(fax) : plain;

  std::string file = "II";
  const auto put = [&](auto... numbers) {
    (file.append(reinterpret_cast<const char*>(&numbers), sizeof numbers), ...);
  };
  put(std::uint16_t{42}, std::uint32_t{8}, static_cast<std::uint16_t>(entries.size()));
  for (const Entry& entry : entries) put(entry.tag, entry.type, std::uint32_t{1}, entry.value);
  file.append(4 + 12, '\0');
  put(x.pixels, x.units, y.pixels, y.units);
  return file += pixels;
}

}  // namespace drawdb
