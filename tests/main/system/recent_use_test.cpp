/*
 * Checks that input histories are kept per name, latest text first, without repeats, empty or
 * multi-line texts.
 */
#include <gmock/gmock.h>

#include "main/system/system.h"
#include "user_folder.h"

using testing::ElementsAre;

class InputHistoryTest : public UserFolderTest {};

TEST_F(InputHistoryTest, OffersTheLatestTextsOnceEach) {
  for (const char* text : {"abc", "ABC", "配管"_sj, "abc", "", "two\nlines"}) AddInputHistory(text, "FIELD");
  EXPECT_THAT(InputHistory("FIELD"), ElementsAre("abc", "配管"_sj, "ABC"));
  for (int i = 0; i < 30; ++i) AddInputHistory(std::to_string(i), "FIELD");
  EXPECT_EQ(InputHistory("FIELD").size(), 20U);
  // Of 0 to 29 the latest twenty stay, 29 down to 10.
  EXPECT_EQ(InputHistory("FIELD").back(), "10");
  AddInputHistory("secret", "~FIELD");
  EXPECT_THAT(InputHistory("~FIELD"), ElementsAre());
}

TEST_F(InputHistoryTest, NeverShowsAgainWhatAGapHasHidden) {
  // Number 2 is missing, so the list ends before 3, and a new entry must not close the gap.
  PutRirekiMojiStrings("DATA", {{"0", "a"}, {"1", "b"}, {"3", "hidden"}});
  EXPECT_THAT(InputHistory(""), ElementsAre("a", "b"));
  AddInputHistory("new", "");
  EXPECT_THAT(InputHistory(""), ElementsAre("new", "a", "b"));
}
