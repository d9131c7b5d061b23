#include "lib/plot/log.h"

#include <fstream>

#include "../drawdb/db/drawing.h"
#include "platform/files.h"
#include "platform/modules.h"

using testing::HasSubstr;

TEST(PlotLog, KeepsAsMuchAsTheSettingsSay) {
  const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "log_test";
  setenv("XDG_DATA_HOME", folder.c_str(), 1);
  const Drawing drawing;
  plot::Environment settings(plot::Environment::kPrinter, *drawing.info);
  const auto write = [&](int level) {
    settings.Whole("LOG") = level;
    const plot::Log log(settings);
    log.Drawing(*drawing.info);
    log.Detail("more");
    log.Error("why");
    return platform::ReadFile(platform::UserFolder() / "print.log").value_or("");
  };
  EXPECT_EQ(write(0), "");
  std::ifstream release("/etc/os-release");
  const std::string system((std::istreambuf_iterator<char>(release)), {});
  const std::string log = write(1);
  const std::size_t name = log.find("OS: ") + 4;
  EXPECT_THAT(system, HasSubstr("PRETTY_NAME=\"" + log.substr(name, log.find('\n', name) - name) + '"'));
  EXPECT_THAT(log, testing::AllOf(HasSubstr("Error : why\n"), testing::Not(HasSubstr("more"))));
  EXPECT_THAT(write(2), HasSubstr("<Debug> more\n"));
  unsetenv("XDG_DATA_HOME");
  std::filesystem::remove_all(folder);
}
