/*
 * Turns a block of 256 bytes into a line of text and back. The line is a row of fields, each with
 * its offset, a letter for the kind of number or none for text, and the value. Bytes that are 0
 * may be left out, as DataOfText starts from zeros. Since the block does not say what it holds,
 * TextOfData guesses from the look of the bytes. HasFields takes the same syntax to test only the
 * places it names.
 */
#include "tools/element_text/element_data.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <optional>
#include <regex>
#include <stdexcept>
#include <vector>

#include "platform/text.h"
#include "tools/element_text/element_text.h"

namespace element_text {

namespace {

struct Field {
  std::size_t at = 0;
  char as = ' ';     // d, i, w or b: a number of 8, 4, 2 or 1 bytes
  std::string text;  // UTF-8
};

std::vector<Field> FieldsOf(std::string_view text) {
  // A semicolon ends a text only when an offset, perhaps a letter, and a colon follow:
  // "10:a;b;20w:5" is the text "a;b" at 10 and the number 5 at 20.
  static const std::regex kField(";?(\\d+)([diwb]?):(.*?)(?=;\\d+[diwb]?:|$)");
  std::vector<Field> fields;
  for (std::cmatch found; !text.empty(); text.remove_prefix(static_cast<std::size_t>(found.length()))) {
    if (!std::regex_search(text.begin(), text.end(), found, kField, std::regex_constants::match_continuous)) {
      throw std::runtime_error("\"" + std::string(text) + "\" tells no data");
    }
    fields.push_back({std::stoul(found[1]), found[2].length() > 0 ? *found[2].first : ' ', found[3]});
  }
  return fields;
}

template <class Value>
std::string Bytes(double number) {
  // Put as a negation so that NaN fails too. The limit keeps the cast to 64 bits defined; the
  // narrower cast then keeps the low bytes, so 255 and -1 give the same single byte.
  if (!(std::fabs(number) < 4294967296)) throw std::runtime_error("a number is out of range");
  const auto value = static_cast<Value>(static_cast<std::int64_t>(number));  // -1 fits as well as 255
  return {reinterpret_cast<const char*>(&value), sizeof value};
}

std::string BytesOf(const Field& field) {
  if (field.as == ' ') return platform::FromUtf8(field.text);
  const double number = ReadNumber(field.text);
  switch (field.as) {
    case 'i': return Bytes<std::int32_t>(number);
    case 'w': return Bytes<std::int16_t>(number);
    case 'b': return Bytes<std::int8_t>(number);
    default: return {reinterpret_cast<const char*>(&number), sizeof number};
  }
}

// ---- writing: what the bytes mean nobody tells, so it is what they look like ----

bool IsPrintable(std::string_view text) {
  // Text that does not survive the way to UTF-8 and back could not be restored from the written
  // field. Bytes above 0x7F are negative where char is signed, hence the test for c >= 0.
  return platform::FromUtf8(platform::ToUtf8(text)) == text &&
         std::ranges::none_of(text, [](char c) { return (c >= 0 && c < ' ') || c == 0x7F; });
}

bool IsAscii(std::string_view text) {
  return std::ranges::all_of(text, [](char c) { return c >= ' ' && c < 0x7F; });
}

// Lengths and factors, as a user would give them.
std::optional<std::string> NumberAt(const Data& data, std::size_t at, bool isRound) {
  if (at + sizeof(double) > data.size()) return {};
  double value = 0;
  std::memcpy(&value, data.data() + at, sizeof value);
  if (!(std::fabs(value) >= 1e-3 && std::fabs(value) < 1e7)) return {};
  std::string text = NumberText(value);
  // A number counts as round when its text reads back to the very same value.
  if (isRound && ReadNumber(text) != value) return {};
  return text;
}

}  // namespace

std::string TextOfData(const Data& data) {
  constexpr std::size_t kParts[] = {12, 14, 26, 256};  // of the head that groups of the disciplines share
  const bool hasHead = std::string_view(data.data() + 3, 3) == "KO_";
  std::string all;
  std::size_t told = 0;
  const auto tell = [&](std::size_t at, const char* as, const std::string& text, std::size_t end) {
    if (!all.empty()) all += ';';
    all += std::to_string(at) + as + ":" + text;
    told = end;
  };
  while (true) {
    const std::size_t at = static_cast<std::size_t>(
        std::find_if(data.begin() + told, data.end(), [](char c) { return c != '\0'; }) - data.begin());
    if (at == data.size()) return all;
    std::size_t end = static_cast<std::size_t>(std::find(data.begin() + at, data.end(), '\0') - data.begin());
    // A run may not cross a border of the head: one from 5 ends at 12 at the latest, one from 12
    // at 14.
    if (hasHead) end = std::min(end, *std::ranges::upper_bound(kParts, at));
    const std::string_view run(data.data() + at, end - at);
    if (run.size() > 1 && IsAscii(run)) {
      tell(at, "", std::string(run), end);
      continue;
    }
    const bool isText = run.size() > 1 && IsPrintable(run);
    std::size_t first = at;
    std::optional<std::string> number;
    // Seven bytes without a 0 look like a full double, unless a run longer than 8 reads as text.
    if (run.size() >= 7 && !(isText && run.size() > 8)) number = NumberAt(data, at, false);
    if (!number) {  // round ones begin with bytes that are 0
      // Goes back up to 7 bytes, but not into what is told. A little-endian 1.0 at the start of
      // the data is six zeros, F0 and 3F: at is 6, first starts at 0, and the number is found
      // there.
      first = at > told + 7 ? at - 7 : told;
      while (first <= at && !(number = NumberAt(data, first, true))) ++first;
    }
    if (!number && !isText) number = NumberAt(data, first = at, false);
    if (number) {
      tell(first, "d", *number, first + sizeof(double));
    } else if (isText || std::isalpha(static_cast<unsigned char>(run[0])) != 0) {
      tell(at, "", platform::ToUtf8(isText ? run : run.substr(0, 1)), isText ? end : at + 1);
    } else {
      tell(at, "b", std::to_string(static_cast<std::uint8_t>(data[at])), at + 1);
    }
  }
}

Data DataOfText(std::string_view text) {
  Data data{};
  for (const Field& field : FieldsOf(text)) {
    const std::string bytes = BytesOf(field);
    if (field.at + bytes.size() > data.size()) throw std::runtime_error("data has 256 bytes");
    // Later fields overwrite earlier ones where they overlap, and no 0 is added behind a text.
    std::ranges::copy(bytes, data.begin() + field.at);
  }
  return data;
}

bool HasFields(const Data& data, std::string_view text) {
  return std::ranges::all_of(FieldsOf(text), [&](const Field& field) {
    const std::string bytes = BytesOf(field);
    if (field.at + bytes.size() > data.size()) return false;
    if (field.as != 'd') return std::equal(bytes.begin(), bytes.end(), data.begin() + field.at);
    double value = 0;
    std::memcpy(&value, data.data() + field.at, sizeof value);
    // A written double may have been rounded, so it need only be close; the other kinds must match
    // byte for byte.
    return std::fabs(value - ReadNumber(field.text)) <= 1e-6;
  });
}

}  // namespace element_text
