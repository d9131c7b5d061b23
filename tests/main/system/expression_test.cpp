/*
 * Checks that CExprCalc applies one operator and drops the next, so that 1+2+3 gives 3, and that a
 * divisor of 1e-9 gives 0 while 2e-8 still divides.
 */
#include "main/system/expression.h"

#include <gtest/gtest.h>

TEST(Expression, TakesOneOperatorBetweenTwoNumbers) {
  const std::pair<const char*, double> cases[] = {
      {"7", 7},
      {"3*4", 12},
      {"2.5-0.5", 2},
      {"1/50", 0.02},
      {"-5", -5},
      {"12 34", 1234},
      {" 1 + 2 ", 3},
      {"1+2+3", 3},
      {"1.2.3+", 1.2},
      {"10/0", 0},
      {"10/0.000000001", 0},
      {"10/0.00000002", 5e8},
      {"abc", 0},
      {"3*4x", 0},
      {"", 0},
  };
  for (const auto& [text, value] : cases) EXPECT_DOUBLE_EQ(CExprCalc().Evaluate(text), value) << text;
}
