#include "lib/widgets/calculator.h"

#include <gtest/gtest.h>

#include <sstream>

TEST(Calculator, ReckonsKeyByKey) {
  const struct {
    const char* keys;
    const char* shown;
  } cases[] = {
      {"1 2 + 3 * 2 =", "30"},  // in the order of entry
      {"5 + * 3 =", "15"},      // the last operator counts
      {"5 + * 3 +", "8"},
      {"- 5 =", "-5"},        // a sign
      {"3 - 3 - 5 =", "-5"},  // a result of 0 is no fresh start
      {"8 - 8 = - 3 =", "-3"},
      {"5 + 3", "3"},  // taken as it stands
      {"0 0 000 7", "7"},
      {"0 . 0 5", "0.05"},
      {"- 0 . 5", "-0.5"},
      {"1 / 3 =", "0.333333"},
      {"1 / 0 =", "1"},
      {"1 2 3 4 5 6 7 8 9 1 2 3 4 000 9", "1234567891234000"},
      {"9 9 9 9 9 9 9 9 9 * 9 9 9 9 9 9 9 9 9 9 =", "999999999"},  // too long to show
  };
  for (const auto& row : cases) {
    Calculator calculator;
    std::istringstream keys(row.keys);
    for (std::string key; keys >> key;) calculator.Press(key);
    EXPECT_EQ(calculator.Shown(), row.shown) << row.keys;
  }
}
