/*
 * Cuts the data section of an exchange file into numbered instances and parses one of them
 * whenever it is asked for. The constructor only looks for the end of each instance and files a
 * view of its body by number and by first keyword. StepFile::operator[] hands such a view to a
 * Parser, whose List and Value call each other for nested brackets. Malformed input throws nothing
 * of its own here: it gives empty values, shorter lists or an instance without records. StepText
 * goes the other way and writes one text with its escapes.
 */
#include "lib/exchange/sxf/step_file.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>

#include "platform/text.h"

namespace {

// What the index operators return past the end. Being a value itself, it lets lookups be chained,
// as in record[3][1].Number(), without a check at each step.
const StepValue kNone{};

bool IsBlank(char c) { return static_cast<unsigned char>(c) <= ' '; }
bool IsOfKeyword(char c) {
  return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_';
}

// Behind blanks and comments.
std::string_view Skipped(std::string_view text) {
  for (;;) {
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
    if (!text.starts_with("/*")) return text;
    text.remove_prefix(std::min(text.find("*/", 2), text.size() - 2) + 2);
  }
}

// Stops at the first character that is no such digit, and gives 0 where there is none at all.
// "914D" gives 37197.
char32_t Hexadecimal(std::string_view digits) {
  std::uint32_t value = 0;
  std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
  return value;
}

// "\X2\914D7BA1\X0\" is 配管. Some write bytes of the code page instead.
std::string Decoded(std::string_view text) {
  std::string decoded;
  while (!text.empty()) {
    if (text.starts_with("''")) {
      decoded += '\'';
      text.remove_prefix(2);
    } else if (text.starts_with("\\\\")) {
      decoded += '\\';
      text.remove_prefix(2);
    } else if (text.starts_with("\\X2\\") || text.starts_with("\\X4\\")) {
      const std::size_t size = text[2] == '2' ? 4 : 8;
      text.remove_prefix(4);
      std::u32string characters;
      for (; text.size() >= size && text.front() != '\\'; text.remove_prefix(size)) {
        characters += Hexadecimal(text.substr(0, size));
      }
      decoded += platform::FromQt(QString::fromUcs4(characters.data(), static_cast<qsizetype>(characters.size())));
      if (text.starts_with("\\X0\\")) text.remove_prefix(4);
    } else if (text.starts_with("\\X\\") && text.size() >= 5) {
      // Two digits stand behind the three characters of the mark, so five go: "\X\E9" is é.
      decoded += platform::FromQt(QString(QChar(static_cast<char16_t>(Hexadecimal(text.substr(3, 2))))));
      text.remove_prefix(5);
    } else {
      const std::size_t length = platform::CharacterLength(text);
      if (text.front() != '\r' && text.front() != '\n') decoded += text.substr(0, length);
      text.remove_prefix(length);
    }
  }
  return decoded;
}

// Parses the body of one instance by recursive descent. Each method takes what it has read off the
// front of rest_, so their order is the order of the text.
class Parser {
 public:
  explicit Parser(std::string_view text) : rest_(text) {}

  std::vector<StepRecord> Records() {
    std::vector<StepRecord> records;
    // "(A(1)B(2))" holds several records, read until no keyword follows, which the closing bracket
    // brings about. Without the outer bracket there is just one.
    const bool isComplex = Take('(');
    for (;;) {
      rest_ = Skipped(rest_);
      const std::string_view keyword = Keyword();
      if (keyword.empty()) return records;
      records.push_back({keyword, List()});
      if (!isComplex) return records;
    }
  }

 private:
  bool Take(char c) {
    rest_ = Skipped(rest_);
    if (!rest_.starts_with(c)) return false;
    rest_.remove_prefix(1);
    return true;
  }

  std::string_view Keyword() {
    const auto end = std::ranges::find_if_not(rest_, IsOfKeyword);
    const std::string_view keyword = rest_.substr(0, static_cast<std::size_t>(end - rest_.begin()));
    rest_.remove_prefix(keyword.size());
    return keyword;
  }

  std::vector<StepValue> List() {  // "(…)"
    // Bounds how deep the brackets of a file can drive the recursion between List and Value.
    constexpr int kDeepest = 20;
    std::vector<StepValue> values;
    if (!Take('(') || ++depth_ > kDeepest) return values;
    while (!rest_.empty() && !Take(')')) {
      const std::size_t before = rest_.size();
      values.push_back(Value());
      // In "(,1)" the first Value finds nothing and takes nothing; this comma then moves on. The
      // empty value stays in the list, so the 1 keeps its index.
      Take(',');
      // A character such as '!' is taken by neither Value nor Take, and the loop would never end.
      if (rest_.size() == before) break;  // nothing that anybody knows
    }
    --depth_;
    return values;
  }

  StepValue Value() {
    StepValue value;
    rest_ = Skipped(rest_);
    if (rest_.empty()) return value;
    const char first = rest_.front();
    if (first == '\'') {
      // A doubled mark is stepped over as a pair. In 'it''s' the search passes both marks at 3 and
      // 4 and stops at 6, and Decoded makes it's of what lies between. Without a closing mark the
      // text runs to the end of the body.
      std::size_t end = 1;
      while (end < rest_.size() && (rest_[end] != '\'' || rest_.substr(end).starts_with("''")))
        end += rest_[end] == '\'' ? 2 : 1;
      value.kind = StepValue::kText;
      value.text = Decoded(rest_.substr(1, std::min(end, rest_.size()) - 1));
      rest_.remove_prefix(std::min(end + 1, rest_.size()));
    } else if (first == '(') {
      value.kind = StepValue::kList;
      value.items = List();
    } else if (first == '.' && rest_.size() > 1 && IsOfKeyword(rest_[1]) && (rest_[1] < '0' || rest_[1] > '9')) {
      rest_.remove_prefix(1);
      value.kind = StepValue::kName;
      value.text = Keyword();
      if (rest_.starts_with('.')) rest_.remove_prefix(1);
    } else if (first == '$' || first == '*') {
      rest_.remove_prefix(1);
    } else if (first == '#' || first == '-' || first == '+' || first == '.' || (first >= '0' && first <= '9')) {
      value.kind = first == '#' ? StepValue::kInstance : StepValue::kNumber;
      // std::from_chars takes a minus but no plus.
      if (first == '#' || first == '+') rest_.remove_prefix(1);
      const auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), value.number);
      if (error != std::errc() || !std::isfinite(value.number) || std::fabs(value.number) > 1e300) value = {};
      // Keeps the number within what Instance() can cast to int, and above 0, which stands there
      // for no instance.
      if (value.kind == StepValue::kInstance && (value.number < 1 || value.number > INT32_MAX)) value = {};
      // At least one character goes after a failure, so that a lone '-' becomes an empty value and
      // the list goes on behind it.
      rest_.remove_prefix(
          std::max<std::size_t>(static_cast<std::size_t>(end - rest_.data()), error != std::errc() && !rest_.empty()));
    } else if (IsOfKeyword(first)) {
      value.kind = StepValue::kRecord;
      value.record = Keyword();
      value.items = List();
    }
    return value;
  }

  std::string_view rest_;
  int depth_ = 0;
};

}  // namespace

// Goes down through first items, so a number within nested records is found too.
double StepValue::Number() const { return kind == kRecord && !items.empty() ? items.front().Number() : number; }
const StepValue& StepValue::operator[](std::size_t i) const { return i < items.size() ? items[i] : kNone; }
const StepValue& StepRecord::operator[](std::size_t i) const { return i < values.size() ? values[i] : kNone; }

// Gives the first match. The pointer leads into this instance's own records, so the instance has
// to be kept in a variable for as long as the pointer is used.
const StepRecord* StepInstance::Find(std::string_view keyword) const {
  const auto found = std::ranges::find(records, keyword, &StepRecord::keyword);
  return found != records.end() ? &*found : nullptr;
}

const StepRecord& StepInstance::First() const {
  static const StepRecord none;
  return !records.empty() ? records.front() : none;
}

StepFile::StepFile(std::string_view text) {
  const std::size_t data = text.find("DATA;");
  if (data == std::string_view::npos) return;
  text.remove_prefix(data + 5);
  for (text = Skipped(text); text.starts_with('#'); text = Skipped(text)) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), number);
    std::string_view body = Skipped(text.substr(static_cast<std::size_t>(end - text.data())));
    if (error != std::errc() || !body.starts_with('=')) break;
    body = Skipped(body.substr(1));
    std::size_t length = 0;  // to the semicolon that ends it, not one in a text
    // A doubled mark flips isText twice and so changes nothing: in 'a;b''c'; only the last
    // semicolon ends the instance.
    for (bool isText = false; length < body.size() && (isText || body[length] != ';'); ++length) {
      if (body[length] == '\'') isText = !isText;
    }
    if (length == body.size()) break;
    instances_.emplace(number, body.substr(0, length));
    // An instance of several records is filed under its first keyword alone: "(A()B())" is found
    // by All("A") but not by All("B").
    std::string_view keyword = body.starts_with('(') ? Skipped(body.substr(1)) : body;
    keyword =
        keyword.substr(0, static_cast<std::size_t>(std::ranges::find_if_not(keyword, IsOfKeyword) - keyword.begin()));
    byKeyword_[keyword].push_back(number);
    text = body.substr(length + 1);
  }
  // Each break above leaves the text at a '#', so this holds only if every instance before the end
  // of the section could be split off.
  isWhole_ = text.starts_with("ENDSEC");
  // The file may list its instances in any order; All promises that of the numbers.
  for (auto& [keyword, numbers] : byKeyword_) std::ranges::sort(numbers);
}

StepInstance StepFile::operator[](int number) const {
  const auto found = instances_.find(number);
  if (found == instances_.end()) return {};
  return {number, Parser(found->second).Records()};
}

std::vector<int> StepFile::All(std::string_view keyword) const {
  const auto found = byKeyword_.find(keyword);
  return found != byKeyword_.end() ? found->second : std::vector<int>{};
}

std::string StepText(std::string_view text) {
  std::string written = "'";
  bool isWide = false;
  const auto set = [&](bool wide) {
    // Writes a mark only where the kind of character changes, so neighbours share one pair: "A配管"
    // becomes 'A\X2\914D7BA1\X0\'.
    if (wide != isWide) written += wide ? "\\X2\\" : "\\X0\\";
    isWide = wide;
  };
  const QString characters = platform::ToQt(text.empty() ? " " : text);
  for (const QChar character : characters) {
    // A UTF-16 unit, so a character beyond 16 bits is written as two groups of four digits.
    const char16_t code = character.unicode();
    set(code < ' ' || code > '~');
    if (isWide) {
      written += platform::Format("%04X", static_cast<unsigned>(code));
    } else {
      written += static_cast<char>(code);
      // Decoded turns each such pair back into one character.
      if (code == '\'' || code == '\\') written += static_cast<char>(code);
    }
  }
  set(false);
  return written + "'";
}
