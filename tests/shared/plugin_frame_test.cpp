/*
 * Checks that a command's name is what follows /C: up to the next blank, and that the text around
 * it is left as arguments.
 */
#include "lib/shared/plugin_frame.h"

#include <gtest/gtest.h>

TEST(CommandText, SplitsIntoNameAndArguments) {
  // The mark counts at the start or after a blank, so /c: within a path stays part of the path.
  const struct {
    const char* text;
    const char* name;
    const char* arguments;
  } cases[] = {
      {"/C:線分"_sj, "線分"_sj, ""},
      {"/c:線分\t2"_sj, "線分"_sj, "2"},
      {"/C:円弧 /MODE1"_sj, "円弧"_sj, "/MODE1"},
      {"before /C:移動２ after"_sj, "移動２"_sj, "before  after"},
      {"/C:JWW読込 /home/a/c:/c:b.jww"_sj, "JWW読込"_sj, "/home/a/c:/c:b.jww"},
      {"/mnt/c:/plan.dxf", "", "/mnt/c:/plan.dxf"},
      {"/X:線分"_sj, "", "/X:線分"_sj},
      {"", "", ""},
  };
  for (const auto& row : cases) {
    const CommandText text = ParseCommandText(row.text);
    EXPECT_EQ(text.name, row.name);
    EXPECT_EQ(text.arguments, row.arguments);
  }
}
