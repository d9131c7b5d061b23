// One archive for each direction, with the same verbs. What a drawing file holds is told once, by functions that take
// either of them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/riff.h"
#include "platform/text.h"

namespace drawdb {

class LoadArchive {
 public:
  static constexpr bool kLoads = true;

  explicit LoadArchive(const platform::RiffReader& chunk) : chunk_(chunk) {}
  explicit LoadArchive(std::string_view bytes) : chunk_(bytes) {}

  template <class T>
  void Number(T& value) {
    chunk_.Bytes(&value, sizeof value);
  }

  // The fields of a packed record from one up to another.
  void Range(void* from, const void* to) {
    chunk_.Bytes(from, static_cast<std::size_t>(static_cast<const char*>(to) - static_cast<char*>(from)));
  }
  void Gap(std::size_t size) { chunk_.Take(size); }  // what is written as zero and never read

  // Bytes that stay in the file's memory; the writer fills up with zeros.
  void Block(std::string_view& bytes, std::int32_t size) { bytes = chunk_.Take(static_cast<std::uint32_t>(size)); }

  template <std::size_t N>
  void Text(char (&field)[N]) {  // with its closing zero
    const auto length = chunk_.Number<std::uint32_t>();
    Copy(field, length);
  }
  template <std::size_t N>
  void Name(char (&field)[N]) {  // without it
    const auto length = chunk_.Number<std::uint16_t>();
    Copy(field, length);
  }
  template <std::size_t N>
  void Field(char (&field)[N], std::size_t width) {  // of a fixed width
    const std::string_view text = chunk_.Take(width);
    platform::CopyText(field, text.substr(0, text.find('\0')));
  }

  void Fail() { chunk_.Fail(); }
  bool HasFailed() const { return chunk_.HasFailed(); }
  bool IsAtEnd() const { return chunk_.Left() == 0; }

 private:
  template <std::size_t N>
  void Copy(char (&field)[N], std::size_t length) {
    if (length > N) chunk_.Fail();
    const std::string_view text = chunk_.Take(length);
    platform::CopyText(field, text.substr(0, text.find('\0')));
  }

  platform::RiffReader chunk_;
};

// Collects what is written until it is flushed into the chunk.
class SaveArchive {
 public:
  static constexpr bool kLoads = false;

  explicit SaveArchive(platform::RiffWriter& chunk) : chunk_(chunk) {}

  template <class T>
  void Number(const T& value) {
    Bytes(&value, sizeof value);
  }
  void Range(const void* from, const void* to) {
    Bytes(from, static_cast<std::size_t>(static_cast<const char*>(to) - static_cast<const char*>(from)));
  }
  void Gap(std::size_t size) { bytes_.append(size, '\0'); }
  void Block(std::string_view bytes, std::int32_t size) {
    bytes_.append(bytes);
    Gap(static_cast<std::size_t>(size) - bytes.size());
  }
  template <std::size_t N>
  void Text(const char (&field)[N]) {
    const std::string_view text = platform::FieldText(field).substr(0, N - 1);
    Number(static_cast<std::uint32_t>(text.size() + 1));
    Block(text, static_cast<std::int32_t>(text.size() + 1));
  }
  template <std::size_t N>
  void Name(const char (&field)[N]) {
    const std::string_view text = platform::FieldText(field).substr(0, N - 1);
    Number(static_cast<std::uint16_t>(text.size()));
    bytes_.append(text);
  }
  template <std::size_t N>
  void Field(const char (&field)[N], std::size_t width) {  // cut at a whole character, with a closing zero
    const std::string_view text = platform::FieldText(field);
    Block(text.substr(0, platform::WholeLength(text, width - 1)), static_cast<std::int32_t>(width));
  }
  void Fail() {}
  bool HasFailed() const { return false; }

  // What was written since the last Flush.
  std::string_view Written() const { return bytes_; }
  void Flush(std::size_t least = 0) {
    if (bytes_.size() < least) return;
    chunk_.Bytes(bytes_.data(), bytes_.size());
    bytes_.clear();
  }

 private:
  void Bytes(const void* from, std::size_t size) { bytes_.append(static_cast<const char*>(from), size); }

  platform::RiffWriter& chunk_;
  std::string bytes_;
};

}  // namespace drawdb
