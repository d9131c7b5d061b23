#include "fake_main_window.h"

TEST(Formatter, WritesNumbersAsDrawingsShowThem) {
  struct Case {
    const char* format;
    double value;
    const char* text;
  };
  for (const Case& c : {Case{"%.3f", 1.2e-9, "0"},
                        {"%8.3f", 1.2e-9, "0"},
                        {"%.0f", 2.5, "3"},
                        {"%e", 1500, "1.500000e+003"},
                        {"%.2E", -0.015, "-1.50E-002"},
                        {"%lf", 1.5, "1.500000"},
                        {"%8.2f|", 1.5, "    1.50|"},
                        {"%-8.2f|", 1.5, "1.50    |"},
                        {"%08.2f|", 1.5, "00001.50|"},
                        {"%.3g", 1234.5, "1.23e+003"},
                        {"%g", 0.5, "0.5"},
                        {"%.0g", 2, "2"}}) {
    char text[1024];
    Koprintf(text, c.format, c.value);
    EXPECT_STREQ(text, c.text) << c.format;
  }
}

TEST(Formatter, TakesItsArgumentsInOrder) {
  char text[1024];
  Koprintf(text, "%d%% %s %*d %.*f %ld %5.2q %x%c", 7, "線分"_sj, 4, 5, 1, 2.25, 8, 255, 'A');
  EXPECT_STREQ(text, "7% 線分    5 2.3 8 %5.2q ffA"_sj);
}

TEST(Formatter, CutsWhatNoCallerHasRoomFor) {
  char text[1024];
  Koprintf(text, "%s", std::string(5000, 'x').c_str());
  EXPECT_EQ(std::strlen(text), 1023U);
}

TEST(Numbers, AreShownWithTheDrawingsDigits) {
  FakeMainWindow window;
  int digits = 2;
  int suppressZeros = 1;
  window.answers[KOMSG_CALC_PARAM] = [&](auto, auto block) {
    const auto& calculation = *reinterpret_cast<KO_CALC_BLOCK*>(block);
    if (calculation.selector == KO_CALC_GET_ZERO) return suppressZeros;
    *calculation.integerResult = digits;
    return digits >= 0 ? 1 : 0;
  };
  struct Case {
    int digits;
    int suppressZeros;
    double value;
    const char* text;
    double shown;
  };
  for (const Case& c : {Case{2, 1, 1.5, "1.5", 1.5},
                        {2, 1, 2, "2", 2},
                        {2, 1, 10, "10", 10},
                        {2, 0, 2, "2.00", 2},
                        {0, 1, 100, "100", 100},
                        {0, 1, 682.4999999999, "683", 683},  // measured far from the origin
                        {1, 1, -0.25, "-0.3", -0.3},
                        {-1, 0, 2, "2.000", 2},
                        {2, 1, 1.23456, "1.23", 1.23}}) {
    digits = c.digits;
    suppressZeros = c.suppressZeros;
    char text[1024];
    EXPECT_EQ(KoMakeStrByDouble(text, c.value), c.shown);
    EXPECT_STREQ(text, c.text);
  }
}
