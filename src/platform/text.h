// Texts of the program are code page 932, because every length, width and file format counts its bytes. Qt's own texts
// appear only at the edge to Qt, through ToQt and FromQt.
#pragma once

#include <QString>

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/cp932_rows.h"
#include "platform/export.h"

namespace platform {

constexpr bool IsLeadByte(char byte) {
  const auto b = static_cast<std::uint8_t>(byte);
  return (b >= 0x81 && b <= 0x9F) || (b >= 0xE0 && b <= 0xFC);
}

// ---- between the code pages ----

EXPORTED QString ToQt(std::string_view text);
EXPORTED std::string FromQt(const QString& text);    // a character outside the code page becomes "?"
EXPORTED QString FindOutsider(const QString& text);  // the first character outside the code page; empty without one
EXPORTED std::string FromUtf8(std::string_view text);
EXPORTED std::string ToUtf8(std::string_view text);

// ---- looking at and cutting texts ----

EXPORTED std::size_t CharacterLength(std::string_view text);  // bytes of the first character; 0 at the end
EXPORTED std::size_t WholeLength(std::string_view text, std::size_t most);  // the longest whole start of `most` bytes
EXPORTED std::string_view Trimmed(std::string_view text);  // without blanks and control characters around
EXPORTED bool EqualIgnoringCase(std::string_view a, std::string_view b);  // ASCII letters only

// Copies as much as fits, cut at a whole character and ended by a zero. Returns false when something was cut.
EXPORTED bool CopyText(char* target, std::size_t size, std::string_view text);
template <std::size_t N>
bool CopyText(char (&target)[N], std::string_view text) {
  return CopyText(target, N, text);
}

// A text in a field of fixed width, which may lack its closing zero.
template <std::size_t N>
std::string_view FieldText(const char (&field)[N]) {
  return {field, static_cast<std::size_t>(std::find(field, field + N, '\0') - field)};
}

EXPORTED std::string Format(const char* format, ...) __attribute__((format(printf, 1, 2)));

// ---- literals ----

namespace cp932 {

inline constexpr std::size_t kCells = 188;

// Characters that others write where the code page has its own.
inline constexpr char16_t kAlike[][2] = {{u'〜', u'～'}, {u'−', u'－'}, {u'—', u'―'},  {u'‖', u'∥'}, {u'¢', u'￠'},
                                         {u'£', u'￡'},  {u'¬', u'￢'}, {u'¥', u'￥'}, {u'Å', u'Å'}};

constexpr std::uint8_t TrailByte(std::size_t cell) {
  return static_cast<std::uint8_t>(cell < 0x3F ? 0x40 + cell : 0x41 + cell);
}

consteval std::array<std::uint16_t, 0x10000> MakeCodes() {
  std::array<std::uint16_t, 0x10000> codes{};
  for (const Row& row : kRows) {
    for (std::size_t cell = 0; cell < kCells; ++cell) {
      std::uint16_t& code = codes[row.cells[cell]];
      if (code == 0 && row.cells[cell] != 0xFFFD) code = static_cast<std::uint16_t>(row.lead << 8 | TrailByte(cell));
    }
  }
  for (std::uint16_t ascii = 1; ascii < 0x80; ++ascii) codes[ascii] = ascii;
  for (std::uint16_t kana = 0xA1; kana < 0xE0; ++kana) codes[0xFF61 + kana - 0xA1] = kana;
  for (std::uint16_t own = 0; own < 10 * kCells; ++own) {  // the rows for a user's own characters
    codes[0xE000 + own] = static_cast<std::uint16_t>((0xF0 + own / kCells) << 8 | TrailByte(own % kCells));
  }
  for (const auto& [other, character] : kAlike) codes[other] = codes[character];
  return codes;
}

// From UTF-16 to the code page; 0 where it has no such character.
inline constexpr std::array<std::uint16_t, 0x10000> kCodes = MakeCodes();

template <std::size_t N>
struct Literal {
  char bytes[N];
  consteval Literal(const char (&text)[N]) { std::copy_n(text, N, bytes); }
};

template <std::size_t N>
consteval std::array<char, N> Convert(const Literal<N>& utf8) {
  std::array<char, N> text{};
  std::size_t length = 0;
  for (std::size_t i = 0; i + 1 < N;) {
    const auto byte = [&](std::size_t k) { return static_cast<std::uint8_t>(utf8.bytes[i + k]); };
    char32_t character = byte(0);
    std::size_t size = 1;
    if (byte(0) >= 0xF0) throw "outside the code page";
    if (byte(0) >= 0xE0) {
      character = (byte(0) & 0x0F) << 12 | (byte(1) & 0x3F) << 6 | (byte(2) & 0x3F);
      size = 3;
    } else if (byte(0) >= 0xC0) {
      character = (byte(0) & 0x1F) << 6 | (byte(1) & 0x3F);
      size = 2;
    }
    i += size;
    const std::uint16_t code = kCodes[character];
    if (code == 0) throw "outside the code page";
    if (code > 0xFF) text[length++] = static_cast<char>(code >> 8);
    text[length++] = static_cast<char>(code & 0xFF);
  }
  return text;
}

template <Literal L>
inline constexpr auto kText = Convert(L);

}  // namespace cp932

inline namespace literals {

// "線分"_sj is the text in code page 932, converted while compiling.
template <cp932::Literal L>
consteval const char* operator""_sj() {
  return cp932::kText<L>.data();
}

}  // namespace literals

}  // namespace platform

using namespace platform::literals;  // the one `using` that every file of the program wants
