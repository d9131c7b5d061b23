// TIFF files to test with, page by page.
#pragma once

#include <gmock/gmock.h>

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "../db/drawing.h"

// "0110 1" as bytes, filled up with zeros.
inline std::string Bits(std::string_view text) {
  std::string bytes;
  int count = 0;
  for (const char bit : text) {
    if (bit == ' ') continue;
    if (count++ % 8 == 0) bytes += '\0';
    if (bit == '1') bytes.back() = static_cast<char>(bytes.back() | 0x80 >> (count - 1) % 8);
  }
  return bytes;
}

enum TiffType : std::uint16_t { kByte = 1, kShort = 3, kLong = 4, kRational = 5 };

struct TiffTag {
  std::uint16_t tag;
  TiffType type;
  std::vector<std::uint32_t> values;  // of a byte block: what `bytes` holds instead
  std::string bytes{};
};

class TiffFile {
 public:
  explicit TiffFile(bool isBigEndian = false) : isBigEndian_(isBigEndian), file_(isBigEndian ? "MM" : "II") {
    Put(42, 2);
    link_ = file_.size();
    Put(0, 4);
  }

  // The strips' places and sizes are added to the tags.
  TiffFile& Page(std::vector<TiffTag> tags, const std::vector<std::string>& strips, TiffType placeType = kLong) {
    TiffTag places{273, placeType, {}};
    TiffTag sizes{279, placeType, {}};
    for (const std::string& strip : strips) {
      places.values.push_back(static_cast<std::uint32_t>(file_.size()));
      sizes.values.push_back(static_cast<std::uint32_t>(strip.size()));
      file_ += strip;
    }
    if (!strips.empty()) tags.insert(tags.end(), {places, sizes});

    std::vector<std::string> fields;
    for (const TiffTag& tag : tags) {
      std::string field = tag.bytes;
      for (const std::uint32_t value : tag.values) field += Number(value, tag.type == kShort ? 2 : 4);
      if (field.size() > 4) {
        const auto place = static_cast<std::uint32_t>(file_.size());
        file_ += field;
        field = Number(place, 4);
      }
      field.resize(4);
      fields.push_back(field);
    }
    Link(file_.size());
    Put(static_cast<std::uint32_t>(tags.size()), 2);
    for (std::size_t i = 0; i < tags.size(); ++i) {
      const std::size_t count = tags[i].bytes.empty() ? tags[i].values.size() : tags[i].bytes.size();
      Put(tags[i].tag, 2);
      Put(tags[i].type, 2);
      Put(static_cast<std::uint32_t>(tags[i].type == kRational ? count / 2 : count), 4);
      file_ += fields[i];
    }
    link_ = file_.size();
    Put(0, 4);
    return *this;
  }

  void Link(std::size_t place) { file_.replace(link_, 4, Number(static_cast<std::uint32_t>(place), 4)); }
  const std::string& Bytes() const { return file_; }

 private:
  std::string Number(std::uint32_t value, int size) const {
    std::string bytes;
    for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * (isBigEndian_ ? size - 1 - i : i));
    return bytes;
  }
  void Put(std::uint32_t value, int size) { file_ += Number(value, size); }

  bool isBigEndian_;
  std::string file_;
  std::size_t link_;  // where the place of the next page goes
};

// A raster element that shows the file.
struct Raster : PX_ELEMENT {
  explicit Raster(const std::string& file) : PX_ELEMENT{Empty(PX_TYPE_RASTER)} {
    picture = PXioCreatePicture(file.data(), file.size());
  }
  Raster(int width, int rows, const std::vector<std::uint8_t>& pixels) : PX_ELEMENT{Empty(PX_TYPE_RASTER)} {
    picture = PXioCreateRaster(width, rows, pixels);
  }
  ~Raster() { PXioFreePicture(picture); }
  Raster(const Raster&) = delete;
  Raster& operator=(const Raster&) = delete;
};

// "#..#|...." for two rows of four pixels.
inline std::string Pixels(const PX_ELEMENT& raster) {
  int width = 0;
  int rows = 0;
  const auto* row = static_cast<const std::uint8_t*>(PXioGetRasterPixels(raster.picture, &width, &rows));
  std::string text;
  for (int y = 0; y < rows; ++y, row += (width + 15) / 16 * 2) {
    if (y > 0) text += '|';
    for (int x = 0; x < width; ++x) text += (row[x / 8] >> (7 - x % 8) & 1) != 0 ? '#' : '.';
  }
  return text;
}
