#include "lib/parts/shape_master.h"

#include <gmock/gmock.h>

using testing::Optional;

TEST(ShapeExpression, ReckonsWithParameters) {
  const ShapeParameters sizes = {{'A', 10}, {'B', 5}};
  const struct {
    const char* text;
    double value;
  } cases[] = {{"-A*0.5", -5}, {"B*0.5", 2.5},    {"(A + B)*2", 30}, {"A/0", 10},  {"-(A)", -10},   {"2*(A", 20},
               {"", 0},        {"A-B-1 rest", 4}, {"1--2", 3},       {"~16+1", 5}, {"2*^(B-1)", 32}};
  for (const auto& [text, value] : cases) EXPECT_THAT(EvaluateShapeExpression(text, sizes), Optional(value)) << text;
  EXPECT_EQ(EvaluateShapeExpression("A*C", sizes), std::nullopt);
}

TEST(ShapeMaster, EndsARowAtItsFirstEmptyField) {
  const ShapeMaster shape("A,5\nPOS2,2*(3+4),~16\nLINE,1,-1,-1,0,0,0,10,A\nKLINE,1,1,1,0,3,,10,10\n");
  const std::vector<ShapeMaster::Item> items = shape.Items(shape.Parameters());
  ASSERT_EQ(items.size(), 2U);
  EXPECT_EQ(items[0].element.line.end.y, 5);
  EXPECT_FALSE(items[0].isFixed);
  EXPECT_TRUE(items[1].isFixed);
  EXPECT_EQ(items[1].element.line.start.x, 3);
  EXPECT_EQ(items[1].element.line.end.x, 0);
  EXPECT_EQ(shape.Position({}, 2).x, 14);
  EXPECT_EQ(shape.Position({}, 2).y, 4);
}
