/*
 * Checks that choosing margins fails on a margin.dat that cannot be read, and that its content
 * then lives on under another name instead of being overwritten.
 */
#include <fstream>

#include "../server/running_program.h"
#include "main/dialogs/settings_rows.h"
#include "platform/files.h"

class MarginPatterns : public RunningProgram {};

TEST_F(MarginPatterns, KeepAListThatTheyCannotRead) {
  const std::filesystem::path file = GetUserDataFolder() / "margin.dat";
  std::ofstream(file) << "a newer list";
  PaperMarginEx margins;
  EXPECT_FALSE(ChooseMargins(margins));
  int kept = 0;
  for (const auto& entry : std::filesystem::directory_iterator(file.parent_path())) {
    // Finds the copy by its content, whatever its new name.
    kept += platform::ReadFile(entry.path()) == "a newer list";
  }
  EXPECT_EQ(kept, 1);
  EXPECT_FALSE(std::filesystem::exists(file));
}
