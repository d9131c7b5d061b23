#include "platform/format_text.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace {

std::string Formatted(const char* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  const std::string text = platform::FormatText(format, arguments);
  va_end(arguments);
  return text;
}

}  // namespace

TEST(FormatText, ShowsNumbersAsTheyAre) {
  const struct {
    const char* format;
    double value;
    const char* text;
  } cases[] = {
      {"%g", 0.0001, "0.0001"}, {"%g", 0.00001, "1e-005"},   {"%g", 1234567, "1.23457e+006"}, {"%g", 50, "50"},
      {"%.2f", -0.001, "0.00"}, {"%6.1f|", 2.25, "   2.2|"}, {"%.3f", 1e-9, "0.000"},         {"%f", 0.02, "0.020000"},
  };
  for (const auto& [format, value, text] : cases) EXPECT_EQ(Formatted(format, value), text) << format << ' ' << value;
  EXPECT_EQ(Formatted("%d%% %s %*d %ld", 7, "a", 4, 5, 6L), "7% a    5 6");
}

TEST(FormatText, LeavesWhatIsNoConversionAsItIs) {
  EXPECT_EQ(Formatted("50%高 -10%, %-5y %"_sj), "50%高 -10%, %-5y %"_sj);
}
