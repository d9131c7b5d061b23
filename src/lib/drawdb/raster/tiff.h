// TIFF files of black and white pages: their directories, and the pixels of a page.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "lib/drawdb/db/picture.h"
#include "lib/records/element.h"

namespace drawdb {

enum TiffCompression : std::uint16_t { kPlain = 1, kFaxT4 = 3, kFaxT6 = 4 };

struct TiffEntry {
  std::uint16_t tag;
  std::uint16_t type;
  std::uint32_t count;
  std::uint32_t value;  // or where the values stand
};

struct TiffPage {
  std::vector<TiffEntry> entries;
  std::uint32_t width = 0;
  std::uint32_t rows = 0;
  std::uint32_t bitsPerSample = 1;
  std::uint32_t samples = 1;
  std::uint16_t compression = 0;
  bool isInverted = false;        // zeros are black
  bool isReversed = false;        // the lowest bit of a byte comes first
  bool isTwoDimensional = false;  // of the older fax coding
  std::uint32_t rowsInStrip = 0;
  TiffEntry strips{};      // where they stand
  TiffEntry stripSizes{};  // may be fewer
  PX_RESOLUTION resolutionX{};
  PX_RESOLUTION resolutionY{};
  std::uint16_t resolutionUnit = 2;
  std::uint32_t next = 0;  // where the next page stands; 0 is none
};

// Reads a file in memory. Every place and count is checked against the file before it is used.
class TiffFile {
 public:
  enum Fault { kNone, kOrder, kVersion, kStart, kPlace, kDirectory, kEnd, kCircle };

  explicit TiffFile(std::string_view bytes);
  std::uint32_t Version() const { return version_; }

  // Pages up to the first that can't be read, and what is wrong with that one.
  struct Pages {
    std::vector<TiffPage> all;
    Fault fault = kNone;
    std::uint32_t faultyPlace = 0;
  };
  Pages ReadPages(std::size_t most = ~std::size_t{0}) const;
  bool HasStrips(const TiffPage& page) const;
  BitImage Decode(const TiffPage& page) const;                        // without rows where nothing could be decoded
  std::string_view Bytes(std::size_t place, std::size_t size) const;  // fewer at the end of the file

 private:
  template <class T>
  std::optional<T> Number(std::size_t place) const;
  std::vector<std::uint32_t> Numbers(const TiffEntry& entry, std::size_t most) const;
  std::optional<std::uint32_t> First(const TiffEntry& entry) const;
  PX_RESOLUTION Fraction(const TiffEntry& entry) const;
  bool Apply(const TiffEntry& entry, TiffPage& page) const;
  Fault ReadPage(std::uint32_t place, TiffPage& page) const;

  std::string_view bytes_;
  bool isBigEndian_ = false;
  std::uint32_t version_ = 0;
  std::uint32_t firstPage_ = 0;
  Fault headFault_ = kNone;
};

bool CanDecode(const TiffPage& page);
void LogDirectory(const TiffPage& page, bool isBigEndian);
BitImage DecodeTiff(std::string_view file);  // the first page; without rows where it can't be read

std::string EncodeTiff(const BitImage& image, TiffCompression compression, PX_RESOLUTION x, PX_RESOLUTION y,
                       std::uint16_t unit);

}  // namespace drawdb
