/*
 * Computes a typed number, or two numbers with one operator between them. The three reads must run
 * in this order, since each takes its part off the front of the same remaining text. A foreign
 * character marks the input as failed, and the result is then 0.
 */
#include "main/system/expression.h"

#include <charconv>

#include "platform/number_text.h"

namespace {

constexpr std::string_view kOperators = "+-*/";
constexpr double kSmallestDivisor = 1e-8;

}  // namespace

double CExprCalc::Evaluate(std::string_view typed) {
  const std::string text = platform::PlainNumber(typed);
  // A view of the local string, good until Evaluate returns.
  text_ = text;
  failed_ = false;
  const double a = ReadNumber();
  const char sign = ReadOperator();
  const double b = ReadNumber();
  if (failed_) return 0;
  switch (sign) {
    case '+': return a + b;
    case '-': return a - b;
    case '*': return a * b;
    case '/': return std::fabs(b) > kSmallestDivisor ? a / b : 0;
    default: return a;
  }
}

double CExprCalc::ReadNumber() {
  std::string digits;
  for (; !text_.empty() && kOperators.find(text_.front()) == kOperators.npos; text_.remove_prefix(1)) {
    const char c = text_.front();
    // Spaces are dropped, also between digits: "1 000" is 1000.
    if (c == ' ') continue;
    if (c != '.' && (c < '0' || c > '9')) {
      failed_ = true;
      break;
    }
    digits += c;
  }
  double number = 0;  // also for no digits: "-5" is 0 - 5
  std::from_chars(digits.data(), digits.data() + digits.size(), number);
  return number;
}

char CExprCalc::ReadOperator() {
  if (text_.empty()) return '\0';
  const char sign = text_.front();
  text_.remove_prefix(1);
  return sign;
}
