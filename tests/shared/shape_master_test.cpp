#include "lib/shared/shape_master.h"

#include <gmock/gmock.h>

using testing::Optional;

TEST(ShapeExpression, ReckonsWithParameters) {
  const ShapeParameters sizes = {{'A', 10}, {'B', 5}};
  const struct {
    const char* text;
    double value;
  } cases[] = {{"-A*0.5", -5}, {"B*0.5", 2.5}, {"(A + B)*2", 30}, {"A/0", 10}, {"-(A)", -10},
               {"2*(A", 20},   {"", 0},        {"A-B-1 rest", 4}, {"1--2", 3}};
  for (const auto& [text, value] : cases) EXPECT_THAT(EvaluateShapeExpression(text, sizes), Optional(value)) << text;
  EXPECT_EQ(EvaluateShapeExpression("A*C", sizes), std::nullopt);
}
