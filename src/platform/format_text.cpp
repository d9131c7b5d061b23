#include "platform/format_text.h"

#include "platform/text.h"

namespace platform {

namespace {

constexpr std::size_t kWidest = 1024;

}  // namespace

std::string FormatReal(const std::string& modifiers, char conversion, double value) {
  const std::size_t point = modifiers.find('.');
  std::string number =
      Format(("%" + (point == std::string::npos ? "" : modifiers.substr(point)) + conversion).c_str(), value);
  if (number.starts_with('-') && number.find_first_of("123456789") == std::string::npos) number.erase(0, 1);
  const std::size_t e = number.find_first_of("eE");
  if (e != std::string::npos && number.size() - e == 4) number.insert(e + 2, 1, '0');

  const bool left = modifiers.starts_with('-');
  const bool zeros = modifiers.starts_with('0');
  const std::size_t width = std::min(static_cast<std::size_t>(std::abs(std::atoi(modifiers.c_str()))), kWidest);
  if (number.size() < width) number.insert(left ? number.size() : 0, width - number.size(), zeros ? '0' : ' ');
  return number;
}

std::string FormatText(const char* format, std::va_list arguments, RealFormatter* formatReal) {
  std::string text;
  while (*format != '\0') {
    if (*format != '%' || format[1] == '%') {
      if (*format == '%') ++format;
      text += *format++;
      continue;
    }
    const char* const start = format;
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
      case 'c': text += Format(whole.c_str(), va_arg(arguments, int)); break;
      case 's': text += Format(whole.c_str(), va_arg(arguments, const char*)); break;
      case 'e':
      case 'E':
      case 'f':
      case 'g': text += formatReal(modifiers, conversion, va_arg(arguments, double)); break;
      default: text.append(start, format);
    }
  }
  return text;
}

}  // namespace platform
