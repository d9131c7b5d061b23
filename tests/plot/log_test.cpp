#include "lib/plot/log.h"

#include <gmock/gmock.h>

#include <cstdlib>

#include "platform/files.h"
#include "platform/modules.h"

TEST(Log, HoldsAsMuchAsTheSettingsSay) {
  const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "plot-log";
  setenv("XDG_DATA_HOME", folder.c_str(), 1);
  struct Case {
    const char* settings;
    const char* expected;
  };
  for (const Case& c : {Case{"LOG=0", ""}, Case{"LOG=1", "line\nError : fault\n\n"},
                        Case{"LOG=2", "line\n<Debug> detail\nError : fault\n\n"}}) {
    plot::Environment settings(plot::Environment::kPrinter, PX_DBHEAD());
    settings.Read("VERSION=4\n" + std::string(c.settings));
    const plot::Log log(settings);
    log.Line("line");
    log.Detail("detail");
    log.Error("fault");
    log.Gap();
    EXPECT_EQ(platform::ReadFile(platform::UserFolder() / "print.log").value_or(""), c.expected) << c.settings;
    std::filesystem::remove_all(folder);
  }
  unsetenv("XDG_DATA_HOME");
}
