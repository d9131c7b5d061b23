#include "lib/cadapi/transport.h"
#include "platform/ui/message_box.h"

namespace {

constexpr std::size_t kLongestText = 1024;  // with its end, as callers size their buffers
constexpr std::size_t kLongestLogText = 300;

// An exponent has three digits here: 1.5e+003.
void WidenExponent(std::string& number) {
  const std::size_t e = number.find_first_of("eE");
  if (e != std::string::npos && number.size() - e == 4) number.insert(e + 2, 1, '0');
}

std::string FormatReal(const std::string& modifiers, char conversion, double value) {
  if (std::fabs(value) < 1e-8) return "0";
  const std::size_t point = modifiers.find('.');
  std::string number =
      platform::Format(("%" + (point == std::string::npos ? "" : modifiers.substr(point)) + conversion).c_str(),
                       value + 1e-11);  // so that halves that came out a little short still round up
  WidenExponent(number);

  const bool left = modifiers.find('-') == 0;
  const bool zeros = modifiers.find('0') == 0;
  const std::size_t width = static_cast<std::size_t>(std::abs(std::atoi(modifiers.c_str())));
  if (number.size() < std::min(width, kLongestText)) {
    number.insert(left ? number.size() : 0, std::min(width, kLongestText) - number.size(), zeros ? '0' : ' ');
  }
  return number;
}

std::string FormatText(const char* format, std::va_list arguments) {
  std::string text;
  while (*format != '\0') {
    if (*format != '%' || format[1] == '%') {
      if (*format == '%') ++format;
      text += *format++;
      continue;
    }
    std::string modifiers;  // without the "l", which changes nothing here
    for (++format; *format != '\0' && std::strchr("*-.0123456789l", *format) != nullptr; ++format) {
      if (*format == '*') {
        modifiers += std::to_string(va_arg(arguments, int));
      } else if (*format != 'l') {
        modifiers += *format;
      }
    }
    const char conversion = *format;
    if (conversion != '\0') ++format;
    const std::string whole = "%" + modifiers + conversion;
    switch (conversion) {
      case 'd':
      case 'u':
      case 'o':
      case 'x':
      case 'X':
      case 'c': text += platform::Format(whole.c_str(), va_arg(arguments, int)); break;
      case 's': text += platform::Format(whole.c_str(), va_arg(arguments, const char*)); break;
      case 'e':
      case 'E':
      case 'f':
      case 'g': text += FormatReal(modifiers, conversion, va_arg(arguments, double)); break;
      default:
        text += modifiers;
        if (conversion != '\0') text += conversion;
    }
  }
  return text;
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
  const char* format = va_arg(arguments, const char*);
  platform::CopyText(output, kLongestText, FormatText(format, arguments));
  return 1;
}

double KoMakeStrByDouble(char* output, double value) {
  std::int32_t digits = 3;
  if (KoGetDigit(&digits) == 0) digits = 3;
  Koprintf(output, "%.*lf", digits, value);
  if (KoGetZero() != 0 && std::strchr(output, '.') != nullptr) {
    std::size_t length = std::strlen(output);
    while (output[length - 1] == '0') --length;
    if (output[length - 1] == '.') --length;
    output[length] = '\0';
  }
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
  if (Send(KOMSG_LOGBOX_CLOSE) >= level) platform::Ask(MainWindow(), text, "DEBUG");
  return Log(level, text);
}
