#include "lib/shared/number_text.h"

#include <limits>

#include "lib/cadapi/cadapi.h"
#include "lib/shared/settings_file.h"
#include "platform/number_text.h"

std::string FormatNumberText(double value) {
  constexpr double kDigits = 15;  // what a double keeps of any number
  const double whole = std::ceil(std::log10(std::fabs(value)));
  const int decimals = static_cast<int>(std::fmin(std::fmax(kDigits - whole, 0), kDigits));
  return platform::FormatDoubleText(value, decimals, true);
}

std::string SeparateDimNumber(std::string_view number) {
  constexpr int kNone = 0;
  constexpr int kBlanks = 2;
  const int kind = std::atoi(SettingsFile::Configured("DIM").Get("DIM_COMMON", "DimSeparateNumbers").c_str());
  if (kind == kNone) return std::string(number);
  return platform::InsertThousandsSeparators(number, kind == kBlanks ? " " : ",");
}

// ---- fractions ----

namespace {

struct Fraction {
  std::int64_t numerator;
  std::int64_t denominator;
};

// From the continued fraction of a value in (0, 1], cut off where it is close enough.
std::optional<Fraction> FindFraction(double value, int depth = 0) {
  constexpr double kLargest = std::numeric_limits<std::int32_t>::max();
  constexpr double kCloseToWhole = 0.001;
  constexpr double kCloseEnough = 0.0001;
  constexpr int kDeepest = 10;
  if (!(value > 0 && value <= 1) || 1 / value > kLargest) return {};
  const double inverse = 1 / value;
  const std::int64_t whole = std::llround(inverse);
  const double rest = std::fabs(inverse - static_cast<double>(whole));
  Fraction found{1, whole};
  if (rest >= kCloseToWhole && depth <= kDeepest) {
    const std::optional<Fraction> inner = FindFraction(rest, depth + 1);
    if (!inner) return {};
    const std::int64_t sign = inverse >= static_cast<double>(whole) ? 1 : -1;
    found = {inner->denominator, sign * inner->numerator + whole * inner->denominator};
  }
  if (static_cast<double>(found.denominator) > kLargest) return {};
  const double quotient = static_cast<double>(found.numerator) / static_cast<double>(found.denominator);
  return std::fabs(value - quotient) <= kCloseEnough ? std::optional(found) : std::nullopt;
}

}  // namespace

std::string FormatFraction(double value) {
  char text[1024];  // as long as Koprintf may write
  const std::optional<Fraction> fraction = value < 1 ? FindFraction(value) : std::nullopt;
  if (fraction) {
    Koprintf(text, "%d/%d", static_cast<int>(fraction->numerator), static_cast<int>(fraction->denominator));
  } else {
    Koprintf(text, "%g", value);
  }
  return text;
}

// ---- expressions ----

namespace {

constexpr std::string_view kOperators = "-+*/";

// Takes the number from the front of the text. Blanks in it do not count.
std::optional<double> TakeNumber(std::string_view& text) {
  constexpr std::size_t kLongest = 51;
  const std::size_t end = std::min(text.find_first_not_of("0123456789. "), text.size());
  std::string number(text.substr(0, end));
  std::erase(number, ' ');
  text.remove_prefix(end);
  const bool stopsWell = text.empty() || kOperators.find(text.front()) != std::string_view::npos;
  if (!stopsWell || number.size() > kLongest) return {};
  return std::strtod(number.c_str(), nullptr);
}

}  // namespace

double EvalSimpleExpression(std::string_view typed) {
  const std::string plain = platform::PlainNumber(typed);
  std::string_view text = plain;
  const std::optional<double> first = TakeNumber(text);
  if (!first) return 0;
  if (text.empty()) return *first;
  const char sign = text.front();
  text.remove_prefix(1);
  const std::optional<double> second = TakeNumber(text);
  if (!second) return 0;
  switch (sign) {
    case '-': return *first - *second;
    case '+': return *first + *second;
    case '*': return *first * *second;
    default: return *second != 0 ? *first / *second : 0;
  }
}
