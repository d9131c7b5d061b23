/*
 * Checks how numbers and scales are written as text and how typed scales are read back.
 * FormatFraction and EvalSimpleExpression belong together: a scale that is shown as a fraction
 * must read as nearly the same value.
 */
#include "lib/shared/number_text.h"

#include <gtest/gtest.h>

TEST(NumberText, HasNoZerosAtTheEnd) {
  struct Case {
    double value;
    const char* text;
  };
  // A value that rounds to nothing loses its sign too, giving 0 rather than -0.
  for (const Case& c : {Case{2.5, "2.5"},
                        {3, "3"},
                        {100, "100"},
                        {0, "0"},
                        {-1e-16, "0"},
                        {-0.25, "-0.25"},
                        {12.345, "12.345"},
                        {1000000.1, "1000000.1"}}) {
    EXPECT_EQ(FormatNumberText(c.value), c.text);
  }
}

TEST(NumberText, ScalesAreFractionsWhereASimpleOneMatches) {
  struct Case {
    double value;
    const char* text;
  };
  // A near match is enough, as 0.3333 becomes 1/3, but 2.5 and -0.5 stay decimal.
  for (const Case& c : {Case{0.01, "1/100"},
                        {0.4, "2/5"},
                        {0.75, "3/4"},
                        {0.3333, "1/3"},
                        {1, "1"},
                        {2.5, "2.5"},
                        {0, "0"},
                        {1e-300, "0"},
                        {-0.5, "-0.5"}}) {
    EXPECT_EQ(FormatFraction(c.value), c.text);
  }
  for (int denominator = 2; denominator < 2000; ++denominator) {  // what is shown reads as what it was
    // Multiplying by the denominator makes the error relative, so small scales are held to the
    // same thousandth as large ones.
    EXPECT_NEAR(EvalSimpleExpression(FormatFraction(1.0 / denominator)) * denominator, 1, 1e-3) << denominator;
  }
}

TEST(NumberText, ATypedScaleMayBeAnExpression) {
  struct Case {
    const char* text;
    double value;
  };
  // Blanks drop out, so 12 34 is 1234. One operation is worked out and a further one is ignored,
  // so 1+2+3 gives 3. Division by zero and overlong numbers give 0.
  for (const Case& c : {Case{"1/100", 0.01},
                        {" 1 / 4 ", 0.25},
                        {"12 34", 1234},
                        {"1.5.2", 1.5},
                        {"1+2+3", 3},
                        {"-5", -5},
                        {"2*-3", 0},
                        {"5/0", 0},
                        {"", 0},
                        {"abc", 0},
                        {"1/2x", 0},
                        {"1111111111111111111111111111111111111111111111111111", 0}}) {
    EXPECT_EQ(EvalSimpleExpression(c.text), c.value) << c.text;
  }
}
