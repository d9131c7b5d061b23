/*
 * Looks fonts up by name: full-width and half-width spellings find the same index, while a mere
 * part of a name or an empty one gives -1.
 */
#include <gtest/gtest.h>

#include "lib/shared/fonts.h"
#include "platform/text.h"

TEST(FindFontNameIndex, KnowsBothSpellings) {
  const std::vector<std::string> fonts = {"VectorFont", "ＭＳ Ｐゴシック"_sj, "ＭＳ ゴシック"_sj, "表ＭＳ 明朝"_sj};
  EXPECT_EQ(FindFontNameIndex("ＭＳ ゴシック"_sj, fonts), 2);
  EXPECT_EQ(FindFontNameIndex("MSゴシック"_sj, fonts), 2);
  EXPECT_EQ(FindFontNameIndex("表MS明朝"_sj, fonts), 3);
  EXPECT_EQ(FindFontNameIndex("ゴシック"_sj, fonts), -1);
  EXPECT_EQ(FindFontNameIndex("", fonts), -1);
}
