#include "../server/running_program.h"
#include "lib/shared/plugin_frame.h"
#include "lib/shared/settings_file.h"

class SettingsOfCommands : public RunningProgram {};

TEST_F(SettingsOfCommands, ThatCannotBeStoredAreToldOfOnce) {
  ServeOwner(GetMainFrameWnd());
  const std::filesystem::path lost = GetUserDataFolder() / "dim.ini";
  std::filesystem::create_symlink("missing/dim.ini", lost);
  const SettingsFile file("dim.ini");
  EXPECT_FALSE(file.Set("A", "first", "1"));
  EXPECT_FALSE(file.Set("A", "second", "2"));
  EXPECT_EQ(boxes.size(), 1U);
  std::filesystem::remove(lost);
  EXPECT_TRUE(file.Set("A", "first", "1"));
  EXPECT_EQ(file.Get("A", "first"), "1");
  EXPECT_EQ(boxes.size(), 1U);
}
