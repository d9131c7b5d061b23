#include "platform/text.h"

#include <cstdarg>
#include <cstdio>
#include <cstring>

namespace platform {

namespace {

struct Characters {
  std::array<char16_t, 0x10000> ofCode{};

  Characters() {
    for (std::uint16_t ascii = 0; ascii < 0x80; ++ascii) ofCode[ascii] = ascii;
    for (std::uint16_t kana = 0xA1; kana < 0xE0; ++kana) ofCode[kana] = static_cast<char16_t>(0xFF61 + kana - 0xA1);
    for (const cp932::Row& row : cp932::kRows) {
      for (std::size_t cell = 0; cell < cp932::kCells; ++cell) {
        if (row.cells[cell] != 0xFFFD) ofCode[row.lead << 8 | cp932::TrailByte(cell)] = row.cells[cell];
      }
    }
    for (std::size_t own = 0; own < 10 * cp932::kCells; ++own) {
      ofCode[(0xF0 + own / cp932::kCells) << 8 | cp932::TrailByte(own % cp932::kCells)] =
          static_cast<char16_t>(0xE000 + own);
    }
  }
};

// Takes the first character off the text. Where others write "が" in two parts it is put together.
char32_t TakeCharacter(QStringView& text) {
  const bool isPair = text.size() > 1 && text[0].isHighSurrogate();
  if (text.size() > 1 && text[1].isMark()) {
    const QString whole = text.first(2).toString().normalized(QString::NormalizationForm_C);
    if (whole.size() == 1) {
      text = text.sliced(2);
      return whole[0].unicode();
    }
  }
  const char32_t character = isPair ? QChar::surrogateToUcs4(text[0], text[1]) : text[0].unicode();
  text = text.sliced(isPair ? 2 : 1);
  return character;
}

std::uint16_t CodeOf(char32_t character) { return character < cp932::kCodes.size() ? cp932::kCodes[character] : 0; }

bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

char LowerAscii(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; }

}  // namespace

QString ToQt(std::string_view text) {
  static const Characters characters;
  QString result;
  result.reserve(static_cast<qsizetype>(text.size()));
  while (!text.empty()) {
    const std::size_t length = CharacterLength(text);
    std::uint16_t code = static_cast<std::uint8_t>(text[0]);
    if (length == 2) code = static_cast<std::uint16_t>(code << 8 | static_cast<std::uint8_t>(text[1]));
    const char16_t character = characters.ofCode[code];
    result += character == 0 && code != 0 ? QChar(QChar::ReplacementCharacter) : QChar(character);
    text.remove_prefix(length);
  }
  return result;
}

std::string FromQt(const QString& text) {
  std::string result;
  result.reserve(static_cast<std::size_t>(text.size()) * 2);
  for (QStringView rest = text; !rest.isEmpty();) {
    const std::uint16_t code = CodeOf(TakeCharacter(rest));
    if (code > 0xFF) result += static_cast<char>(code >> 8);
    result += code == 0 ? '?' : static_cast<char>(code & 0xFF);
  }
  return result;
}

QString FindOutsider(const QString& text) {
  for (QStringView rest = text; !rest.isEmpty();) {
    const char32_t character = TakeCharacter(rest);
    if (CodeOf(character) == 0) return QString::fromUcs4(&character, 1);
  }
  return {};
}

std::string FromUtf8(std::string_view text) {
  return FromQt(QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size())));
}

std::string ToUtf8(std::string_view text) { return ToQt(text).toStdString(); }

std::size_t CharacterLength(std::string_view text) {
  if (text.empty()) return 0;
  return IsLeadByte(text[0]) && text.size() > 1 && text[1] != '\0' ? 2 : 1;
}

std::size_t WholeLength(std::string_view text, std::size_t most) {
  std::size_t length = 0;
  while (length < text.size()) {
    const std::size_t next = length + CharacterLength(text.substr(length));
    if (next > most) break;
    length = next;
  }
  return length;
}

std::string_view Trimmed(std::string_view text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  std::size_t end = 0;  // walked from the start: a trail byte is no blank
  for (std::size_t i = 0; i < text.size();) {
    const std::size_t length = CharacterLength(text.substr(i));
    i += length;
    if (length == 2 || !IsBlank(text[i - 1])) end = i;
  }
  return text.substr(0, end);
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
  if (a.size() != b.size()) return false;
  for (std::size_t i = 0; i < a.size(); ++i) {
    if (CharacterLength(a.substr(i)) == 2) {  // "ア" and "ヂ" differ as "A" and "a" do
      if (a.substr(i, 2) != b.substr(i, 2)) return false;
      ++i;
    } else if (LowerAscii(a[i]) != LowerAscii(b[i])) {
      return false;
    }
  }
  return true;
}

bool CopyText(char* target, std::size_t size, std::string_view text) {
  if (size == 0) return text.empty();
  const std::size_t length = WholeLength(text, size - 1);
  if (length > 0) std::memmove(target, text.data(), length);
  target[length] = '\0';
  return length == text.size();
}

std::string Format(const char* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  std::va_list again;
  va_copy(again, arguments);
  std::string text(static_cast<std::size_t>(std::max(0, std::vsnprintf(nullptr, 0, format, arguments))), '\0');
  std::vsnprintf(text.data(), text.size() + 1, format, again);
  va_end(again);
  va_end(arguments);
  return text;
}

}  // namespace platform
