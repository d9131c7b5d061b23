/*
 * Turns printf-like formats into text for callers' buffers, for numbers as the drawing's settings
 * want them, and for the log. Every format passes through FormatText, which hands real numbers to
 * FormatReal, so all of them round alike. KoMakeStrByDouble builds on Koprintf and then trims the
 * result. The log functions format the whole text first and cut it only when it is sent.
 */
#include "lib/cadapi/transport.h"
#include "platform/format_text.h"
#include "platform/number_text.h"
#include "platform/ui/message_box.h"

namespace {

constexpr std::size_t kLongestText = 1024;  // with its end, as callers size their buffers
constexpr std::size_t kLongestLogText = 300;

std::string FormatReal(const std::string& modifiers, char conversion, double value) {
  // Values this close to zero become a bare 0 whatever the precision: -0.000000001 with %.3f gives
  // 0, neither -0.000 nor 0.000.
  if (std::fabs(value) < 1e-8) return "0";
  return platform::FormatReal(modifiers, conversion, value + 1e-11);  // so that halves a little short still round up
}

std::string FormatText(const char* format, std::va_list arguments) {
  return platform::FormatText(format, arguments, FormatReal);
}

}  // namespace

int Koprintf(char* output, const char* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  platform::CopyText(output, kLongestText, FormatText(format, arguments));
  va_end(arguments);
  return 1;
}

int Qb_CNVFMT(std::va_list arguments, char* output) {
  // The format is itself the first argument in the list and must be taken off before the rest are
  // read.
  const char* format = va_arg(arguments, const char*);
  platform::CopyText(output, kLongestText, FormatText(format, arguments));
  return 1;
}

double KoMakeStrByDouble(char* output, double value) {
  std::int32_t digits = 3;
  if (KoGetDigit(&digits) == 0) digits = 3;
  Koprintf(output, "%.*lf", digits, platform::RoundDecimal(value, digits));
  // With three digits 2.5 becomes 2.500 and then 2.5, while 4.000 loses its point too and becomes
  // 4. Without a point nothing may be cut: 100 would shrink to 1, and a lone 0 would run the loop
  // past the start of the buffer.
  if (KoGetZero() != 0 && std::strchr(output, '.') != nullptr) {
    std::size_t length = std::strlen(output);
    while (output[length - 1] == '0') --length;
    if (output[length - 1] == '.') --length;
    output[length] = '\0';
  }
  // Read back from the text, so the caller goes on with the rounded value that is shown: 1.23456
  // returns 1.235 at three digits.
  return std::strtod(output, nullptr);
}

// ---- the log ----

namespace {

int Log(int level, const std::string& text) {
  char cut[kLongestLogText];
  platform::CopyText(cut, text);
  return Send(KOMSG_LOG, level, cut);
}

}  // namespace

int KoLog(int level, const char* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  const std::string text = FormatText(format, arguments);
  va_end(arguments);
  return Log(level, text);
}

int KoLogBox(int level, const char* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  const std::string text = FormatText(format, arguments);
  va_end(arguments);
  // The box appears only for levels up to the answer: at 2, levels 1 and 2 show and 3 does not. It
  // gets the uncut text, and the log is written either way.
  if (Send(KOMSG_LOGBOX_CLOSE) >= level) platform::Ask(MainWindow(), text, "DEBUG");
  return Log(level, text);
}
