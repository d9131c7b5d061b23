#include "lib/exchange/jww/stream.h"

#include <cstring>

#include "platform/text.h"

namespace jww {

namespace {

constexpr std::uint16_t kNewClass = 0xFFFF;
constexpr std::uint16_t kLongTag = 0x7FFF;  // the tag stands behind it in 32 bits
constexpr std::uint16_t kClassBit = 0x8000;
constexpr std::uint32_t kLongClassBit = 0x80000000;
constexpr std::uint16_t kSchema = 420;
constexpr std::uint32_t kWide = 0xFFFFFFFF;  // in place of a length: UTF-16 follows, with a length of its own

}  // namespace

std::string_view Input::Take(std::size_t size) {
  if (size > rest_.size()) throw Damaged("ファイルが途中で終わっています。"_sj);
  const std::string_view taken = rest_.substr(0, size);
  rest_.remove_prefix(size);
  return taken;
}

void Input::Bytes(void* field, std::size_t size) { std::memcpy(field, Take(size).data(), size); }

void Input::Text(std::string& text) {
  const auto length = [&] {
    std::uint8_t byte = 0;
    std::uint16_t word = 0;
    std::uint32_t dword = 0;
    (*this)(byte);
    if (byte < 0xFF) return std::uint32_t{byte};
    (*this)(word);
    if (word == 0xFFFE) return kWide;
    if (word != 0xFFFF) return std::uint32_t{word};
    (*this)(dword);
    return dword;
  };
  std::uint32_t size = length();
  if (size != kWide) {
    text = Take(size);
    return;
  }
  size = length();
  std::u16string wide(size <= rest_.size() / 2 ? size : 0, u'\0');
  const std::string_view bytes = Take(std::size_t{size} * 2);
  std::memcpy(wide.data(), bytes.data(), bytes.size());
  text = platform::FromQt(QString::fromStdU16String(wide));
}

std::uint32_t Input::Count() {
  std::uint16_t word = 0;
  std::uint32_t count = 0;
  (*this)(word);
  count = word;
  if (word == 0xFFFF) (*this)(count);
  if (count > rest_.size()) throw Damaged("ファイルが途中で終わっています。"_sj);
  return count;
}

std::string_view Input::Class() {
  std::uint16_t tag = 0;
  (*this)(tag);
  if (tag == kNewClass) {
    std::uint16_t schema = 0, length = 0;
    (*this)(schema, length);
    return classes_[next_++] = Take(length);
  }
  std::uint32_t place = tag;
  if (tag == kLongTag) (*this)(place);
  const std::uint32_t bit = tag == kLongTag ? kLongClassBit : kClassBit;
  const auto found = classes_.find(place ^ bit);  // without the bit it is an object, which no drawing refers to
  return found == classes_.end() ? std::string_view() : found->second;
}

void Output::Text(const std::string& text) {
  std::uint8_t byte = 0xFF;
  std::uint16_t word = 0xFFFF;
  std::uint32_t dword = static_cast<std::uint32_t>(text.size());
  if (text.size() < 0xFF) {
    byte = static_cast<std::uint8_t>(text.size());
    (*this)(byte);
  } else if (text.size() < 0xFFFE) {
    word = static_cast<std::uint16_t>(text.size());
    (*this)(byte, word);
  } else {
    (*this)(byte, word, dword);
  }
  bytes_ += text;
}

void Output::Count(std::size_t count) {
  std::uint16_t word = count < 0xFFFF ? static_cast<std::uint16_t>(count) : 0xFFFF;
  std::uint32_t dword = static_cast<std::uint32_t>(count);
  (*this)(word);
  if (word == 0xFFFF) (*this)(dword);
}

void Output::Class(std::string_view name) {
  const auto [known, isNew] = classes_.try_emplace(name, next_);
  std::uint32_t place = known->second;
  if (isNew) {
    ++next_;
    Kept<std::uint16_t>({kNewClass, kSchema, static_cast<std::uint16_t>(name.size())});
    bytes_ += name;
  } else if (place < kLongTag) {
    Kept<std::uint16_t>({static_cast<std::uint16_t>(kClassBit | place)});
  } else {
    Kept<std::uint16_t>({kLongTag});
    Kept<std::uint32_t>({kLongClassBit | place});
  }
}

}  // namespace jww
