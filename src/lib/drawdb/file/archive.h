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

class SaveArchive {
 public:
  static constexpr bool kLoads = false;

  explicit SaveArchive(platform::RiffWriter& chunk) : chunk_(chunk) {}

  template <class T>
  void Number(const T& value) {
    chunk_.Number(value);
  }
  void Range(const void* from, const void* to) {
    chunk_.Bytes(from, static_cast<std::size_t>(static_cast<const char*>(to) - static_cast<const char*>(from)));
  }
  void Gap(std::size_t size) {
    for (; size > 0; --size) chunk_.Number<std::uint8_t>(0);
  }
  void Block(std::string_view bytes, std::int32_t size) {
    chunk_.Bytes(bytes.data(), bytes.size());
    Gap(static_cast<std::size_t>(size) - bytes.size());
  }
  template <std::size_t N>
  void Text(const char (&field)[N]) {
    const std::string text(platform::FieldText(field).substr(0, N - 1));
    chunk_.Number(static_cast<std::uint32_t>(text.size() + 1));
    chunk_.Bytes(text.c_str(), text.size() + 1);
  }
  template <std::size_t N>
  void Name(const char (&field)[N]) {
    const std::string_view text = platform::FieldText(field).substr(0, N - 1);
    chunk_.Number(static_cast<std::uint16_t>(text.size()));
    chunk_.Bytes(text.data(), text.size());
  }
  void Fail() {}
  bool HasFailed() const { return false; }

 private:
  platform::RiffWriter& chunk_;
};

}  // namespace drawdb
