#include "platform/text.h"

#include <gtest/gtest.h>

using namespace platform;

TEST(Text, LiteralsAreCodePage932) {
  EXPECT_STREQ("線分"_sj, "\x90\xFC\x95\xAA");
  EXPECT_STREQ("ｵﾌｾｯﾄ ①～"_sj, "\xB5\xCC\xBE\xAF\xC4 \x87\x40\x81\x60");
}

TEST(Text, GoesToQtAndBack) {
  const std::string text = "図面ﾌｧｲﾙ[%s] 髙﨑 ―－"_sj;
  EXPECT_EQ(FromQt(ToQt(text)), text);
  EXPECT_EQ(FromQt(QStringLiteral("a\U0001F600b")), "a?b");
}

TEST(Text, TakesWhatOthersWriteForACharacterOfTheCodePage) {
  EXPECT_EQ(FromQt(QStringLiteral("1階\u301C2階 \u2212\u2014 \u00A5")), "1階～2階 －― ￥"_sj);
  EXPECT_EQ(FromQt(QStringLiteral("か\u3099ハ\u309A神\u0301")), "がパ神?"_sj);
  EXPECT_EQ(FindOutsider(QStringLiteral("か\u3099\u301C神﨑")), QString());
  EXPECT_EQ(FindOutsider(QStringLiteral("図\U0001F600面")), QStringLiteral("\U0001F600"));
}

TEST(Text, IsNeverCutInsideACharacter) {
  char field[6];
  EXPECT_FALSE(CopyText(field, "あいう"_sj));
  EXPECT_STREQ(field, "あい"_sj);
  EXPECT_EQ(WholeLength("ｱあ"_sj, 2), 1U);
}

TEST(Text, ATrailByteIsNoBlankAndNoBackslash) {
  EXPECT_EQ(Trimmed(" 表 \t"_sj), "表"_sj);
  EXPECT_EQ(CharacterLength("ソ"_sj), 2U);
}

TEST(Text, ComparesDoubleByteCharactersWhole) {
  EXPECT_TRUE(EqualIgnoringCase("線分Abc"_sj, "線分aBC"_sj));
  EXPECT_FALSE(EqualIgnoringCase("ア"_sj, "ヂ"_sj));  // their second bytes are "A" and "a"
}
