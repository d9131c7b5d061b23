// The directories of a TIFF file.
#include <bit>

#include "lib/drawdb/db/log.h"
#include "lib/drawdb/raster/tiff.h"

namespace drawdb {

namespace {

enum Type : std::uint16_t { kShort = 3, kLong = 4, kRational = 5, kLastUsedType = 6 };

template <class T>
T Swapped(T value) {
  if constexpr (sizeof(T) == 2) return __builtin_bswap16(value);
  return __builtin_bswap32(value);
}

}  // namespace

TiffFile::TiffFile(std::string_view bytes) : bytes_(bytes) {
  isBigEndian_ = !bytes.starts_with('I');
  const auto version = Number<std::uint16_t>(2);
  const auto first = Number<std::uint32_t>(4);
  version_ = version.value_or(0);
  firstPage_ = first.value_or(0);
  if (bytes.size() < 2) {
    headFault_ = kOrder;
  } else if (version_ != 42) {
    headFault_ = kVersion;
  } else if (!first) {
    headFault_ = kStart;
  }
}

std::string_view TiffFile::Bytes(std::size_t place, std::size_t size) const {
  return place < bytes_.size() ? bytes_.substr(place, size) : std::string_view();
}

template <class T>
std::optional<T> TiffFile::Number(std::size_t place) const {
  if (place > bytes_.size() || bytes_.size() - place < sizeof(T)) return std::nullopt;
  T value;
  std::memcpy(&value, bytes_.data() + place, sizeof value);
  return isBigEndian_ ? Swapped(value) : value;
}

// Short ones stand in the directory itself, at the side where the file begins its numbers.
std::vector<std::uint32_t> TiffFile::Numbers(const TiffEntry& entry, std::size_t most) const {
  std::vector<std::uint32_t> numbers;
  const std::size_t size = entry.type == kShort ? 2 : 4;
  const std::size_t count = std::min<std::size_t>({entry.count, most, bytes_.size() / size});
  if (entry.type != kShort && entry.type != kLong) return numbers;
  if (entry.count * std::uint64_t{size} <= 4) {
    if (size == 4) return std::vector<std::uint32_t>(count, entry.value);
    const std::uint32_t halves[] = {entry.value & 0xFFFF, entry.value >> 16};
    for (std::size_t i = 0; i < count; ++i) numbers.push_back(halves[isBigEndian_ ? 1 - i : i]);
    return numbers;
  }
  for (std::size_t i = 0; i < count; ++i) {
    const std::size_t place = entry.value + i * size;
    const std::optional<std::uint32_t> number =
        size == 2 ? std::optional<std::uint32_t>(Number<std::uint16_t>(place)) : Number<std::uint32_t>(place);
    if (!number) break;
    numbers.push_back(*number);
  }
  return numbers;
}

std::optional<std::uint32_t> TiffFile::First(const TiffEntry& entry) const {
  const std::vector<std::uint32_t> numbers = Numbers(entry, 1);
  return numbers.empty() ? std::nullopt : std::optional(numbers.front());
}

PX_RESOLUTION TiffFile::Fraction(const TiffEntry& entry) const {
  if (entry.type != kRational || entry.count != 1) return {};
  const auto pixels = Number<std::uint32_t>(entry.value);
  const auto units = Number<std::uint32_t>(std::size_t{entry.value} + 4);
  return pixels && units && *units != 0 ? PX_RESOLUTION{*pixels, *units} : PX_RESOLUTION{};
}

// False where a page can't do without the value and it makes no sense.
bool TiffFile::Apply(const TiffEntry& entry, TiffPage& page) const {
  const std::optional<std::uint32_t> number = First(entry);
  const auto take = [&](auto& field) {
    if (number) field = static_cast<std::remove_reference_t<decltype(field)>>(*number);
    return number.has_value();
  };
  switch (entry.tag) {
    case 256: return take(page.width);
    case 257: return take(page.rows);
    case 258: return take(page.bitsPerSample);
    case 259: return take(page.compression);
    case 262: page.isInverted = number.value_or(0) != 0; break;
    case 266: page.isReversed = number.value_or(1) == 2; break;
    case 273: page.strips = entry; return number.has_value();
    case 277: take(page.samples); break;
    case 278: return take(page.rowsInStrip);
    case 279: page.stripSizes = entry; return number.has_value();
    case 282: page.resolutionX = Fraction(entry); break;
    case 283: page.resolutionY = Fraction(entry); break;
    case 292: page.isTwoDimensional = number.value_or(0) % 2 != 0; break;
    case 296: take(page.resolutionUnit); break;
  }
  return true;
}

TiffFile::Fault TiffFile::ReadPage(std::uint32_t place, TiffPage& page) const {
  page = {};
  if (place > bytes_.size()) return kPlace;
  const std::size_t count = Number<std::uint16_t>(place).value_or(0);
  if (count == 0) return kDirectory;
  for (std::size_t i = 0; i < count; ++i) {
    const std::size_t at = std::size_t{place} + 2 + 12 * i;
    const auto value = Number<std::uint32_t>(at + 8);
    if (!value) return kDirectory;
    page.entries.push_back(
        {*Number<std::uint16_t>(at), *Number<std::uint16_t>(at + 2), *Number<std::uint32_t>(at + 4), *value});
  }
  if (IsLogging()) LogDirectory(page, isBigEndian_);
  for (const TiffEntry& entry : page.entries) {
    const bool isUsed = entry.type > 0 && entry.type <= kLastUsedType;
    if (isUsed && !Apply(entry, page)) return kDirectory;
  }
  const auto next = Number<std::uint32_t>(std::size_t{place} + 2 + 12 * count);
  if (!next) return kEnd;
  page.next = *next;
  return kNone;
}

TiffFile::Pages TiffFile::ReadPages(std::size_t most) const {
  Pages pages{{}, headFault_, firstPage_};
  std::size_t size = 0;
  while (pages.fault == kNone && pages.all.size() < most) {
    TiffPage page;
    pages.fault = ReadPage(pages.faultyPlace, page);
    if (pages.fault != kNone) break;
    size += 6 + 12 * page.entries.size();
    if (size > bytes_.size())
      pages.fault = kCircle;  // only directories that are read twice can take more than the file
    pages.faultyPlace = page.next;
    pages.all.push_back(std::move(page));
    if (pages.faultyPlace == 0) break;
  }
  return pages;
}

bool TiffFile::HasStrips(const TiffPage& page) const {
  const std::uint32_t first = First(page.strips).value_or(0);
  return first != 0 && first < bytes_.size();
}

}  // namespace drawdb
