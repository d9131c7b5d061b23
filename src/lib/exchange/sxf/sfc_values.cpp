/*
 * Takes the values of one record off the front of a view that shrinks as it is read, and writes
 * values back in the same notation. On the way in, Next cuts off one value with the comma behind
 * it, and Number, Whole, Count and Numbers turn such values into figures. They throw
 * std::runtime_error on the first thing that does not fit, with the reader left wherever it had
 * got to. On the way out, the Put overloads format a value and Add sets the comma and the marks.
 */
#include "lib/exchange/sxf/sfc_values.h"

#include <charconv>
#include <cmath>

// ---- reading ----

void SfcValues::SkipBlanks() {
  while (!rest_.empty() && static_cast<unsigned char>(rest_.front()) <= ' ') rest_.remove_prefix(1);
}

// Not a mere question: the call that meets the closing bracket also takes it off, so that Rest()
// begins behind the record. isAtEnd_ then keeps further calls from eating into what follows.
bool SfcValues::IsAtEnd() {
  if (isAtEnd_) return true;
  SkipBlanks();
  if (rest_.empty()) throw std::runtime_error("no end");
  if (rest_.front() == ')') {
    rest_.remove_prefix(1);
    isAtEnd_ = true;
  }
  return isAtEnd_;
}

std::string_view SfcValues::Next() {
  if (IsAtEnd()) throw std::runtime_error("values are missing");
  std::string_view value;
  if (rest_.starts_with("\\'")) {
    value = Text();
  } else if (rest_.front() == '\'') {
    const std::size_t end = rest_.find('\'', 1);
    if (end == std::string_view::npos) throw std::runtime_error("no end");
    value = rest_.substr(1, end - 1);
    rest_.remove_prefix(end + 1);
  } else {
    // A bare value. One that opens with a bracket runs to the first closing bracket and keeps
    // both: "(1,2),3" gives "(1,2)", while "12,3" gives "12".
    std::size_t end = rest_.front() == '(' ? rest_.find(')') : rest_.find_first_of(",)");
    if (end == std::string_view::npos) throw std::runtime_error("no end");
    if (rest_.front() == '(') ++end;
    value = rest_.substr(0, end);
    rest_.remove_prefix(end);
  }
  SkipBlanks();
  // Only the comma is taken; a bracket has to stay for IsAtEnd to find. In "1,)" the comma
  // therefore adds no value.
  if (!rest_.starts_with(',') && !rest_.starts_with(')')) throw std::runtime_error("no comma");
  if (rest_.front() == ',') rest_.remove_prefix(1);
  return value;
}

// Ends at the mark that a comma or a bracket follows. Only a backslash is doubled.
std::string_view SfcValues::Text() {
  rest_.remove_prefix(2);
  text_.clear();
  for (;;) {
    if (rest_.empty()) throw std::runtime_error("no end");
    if (rest_.starts_with("\\'")) {
      // Blanks and line breaks may stand before that comma or bracket. Where neither comes, the
      // mark belongs to the text: \'a\'b\', is read as a\'b.
      const std::size_t next = rest_.find_first_not_of(" \r\n\t", 2);
      if (next != std::string_view::npos && (rest_[next] == ',' || rest_[next] == ')')) break;
    }
    // Goes by whole characters, so that a later byte of a long one is not taken for a backslash or
    // a mark.
    const std::size_t length = platform::CharacterLength(rest_);
    const bool isDoubled = rest_.starts_with("\\\\");
    if (rest_.front() != '\r' && rest_.front() != '\n') text_.append(rest_.substr(0, length));
    rest_.remove_prefix(isDoubled ? 2 : length);
  }
  rest_.remove_prefix(2);
  return text_;
}

// std::from_chars knows neither a leading blank nor a plus, hence the trimming. It has to use up
// all of the text, so "12mm" throws, and so do "inf" and "nan", which it would accept.
double SfcValues::Number(std::string_view text) {
  while (text.starts_with(' ') || text.starts_with('+')) text.remove_prefix(1);
  while (text.ends_with(' ')) text.remove_suffix(1);
  double value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(value)) {
    throw std::runtime_error("no number");
  }
  return value;
}

int SfcValues::Whole(std::string_view text) {
  const double value = Number(text);
  // Checked before the cast, which is undefined for a double beyond the range of int. A fraction
  // is cut off: "2.9" gives 2.
  if (std::fabs(value) > INT32_MAX) throw std::runtime_error("no code");
  return static_cast<int>(value);
}

std::size_t SfcValues::Count() {
  const int count = Whole(Next());
  // More items than characters left cannot be true. Refused here, such a number never reaches the
  // resize in Take.
  if (count < 0 || static_cast<std::size_t>(count) > rest_.size()) throw std::runtime_error("impossible count");
  return static_cast<std::size_t>(count);
}

std::vector<double> SfcValues::Numbers(std::size_t count) {
  std::string_view list = platform::Trimmed(Next());
  if (!list.starts_with('(') || !list.ends_with(')')) throw std::runtime_error("no list");
  list = list.substr(1, list.size() - 2);
  std::vector<double> numbers;
  while (!platform::Trimmed(list).empty()) {
    // The last number has no comma behind it, so npos becomes the size of the list. "()" holds no
    // numbers and fits a count of 0.
    const std::size_t comma = std::min(list.find(','), list.size());
    numbers.push_back(Number(list.substr(0, comma)));
    list.remove_prefix(std::min(comma + 1, list.size()));
  }
  if (numbers.size() != count) throw std::runtime_error("another count");
  return numbers;
}

// ---- writing ----

namespace {

// With so many decimals, and never "-0".
std::string Decimal(double value, int decimals) {
  // Enough for the largest double: 309 digits, a sign, a point and the 14 decimals that are the
  // most asked for here.
  char digits[400];
  const auto end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, decimals).ptr;
  const std::string_view text(digits, static_cast<std::size_t>(end - digits));
  // Looks at the rounded digits, not at the value: -0.0000001 with six decimals comes out as
  // "-0.000000" and loses its minus.
  return std::string(text.find_first_of("123456789") == std::string_view::npos && text.front() == '-' ? text.substr(1)
                                                                                                      : text);
}

}  // namespace

void SfcText::Add(std::string_view value) {
  if (!text.empty()) text += ',';
  if (!isList_) text += '\'';
  text += value;
  if (!isList_) text += '\'';
}

void SfcText::Put(int value) { Add(std::to_string(value)); }
void SfcText::Put(double length) { Add(Decimal(length, 6)); }

// Keeps 15 significant digits, however many stand before the point: 1234.5 has four there and gets
// 11 decimals. The limit on the loop keeps the decimals from going below zero.
void SfcText::Put(feature::Fine value) {
  constexpr int kDigits = 15;
  int before = 1;
  for (double rest = std::fabs(value); rest >= 10 && before < kDigits; rest /= 10) ++before;
  Add(Decimal(value, kDigits - before));
}

void SfcText::Put(const std::string& value) {
  if (!text.empty()) text += ',';
  text += "\\'";
  std::string_view rest = value;
  // An empty text is written as one blank, except within Letters.
  if (value.empty() && !mayBeEmpty_) rest = " ";
  while (!rest.empty()) {
    const std::size_t length = platform::CharacterLength(rest);
    text += rest.substr(0, length);
    if (rest.front() == '\\') text += '\\';
    rest.remove_prefix(length);
  }
  text += "\\'";
}

void SfcText::Put(const feature::Letters& letters) {
  mayBeEmpty_ = true;  // that which a label lacks
  PutFields(letters);
  mayBeEmpty_ = false;
}
