#include "lib/parts/half_width.h"

#include <gmock/gmock.h>

#include "platform/text.h"

TEST(HalfWidth, NarrowsWhatHasANarrowForm) {
  const struct {
    const char* text;
    const char* narrow;
  } cases[] = {{"ＡＢＣ１２３"_sj, "ABC123"}, {"ガス"_sj, "ｶﾞｽ"_sj},           {"配線・がす"_sj, "配線･がす"_sj},
               {"ヴヮヶ"_sj, "ｳﾞヮヶ"_sj},    {"￥“～ー。"_sj, "\\\"～ｰ｡"_sj}, {"", ""}};
  for (const auto& [text, narrow] : cases) EXPECT_EQ(HalfWidth(text), narrow) << platform::ToUtf8(text);
}
