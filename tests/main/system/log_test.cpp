/*
 * Checks what reaches the system log at which levels, and which old log files are removed when it
 * opens. The tests set the levels in the shared config, call OpenSystemLog and then look at the
 * files in the log folder, whose names NameOf builds.
 */
#include <fstream>

#include "lib/drawdb/drawdb.h"
#include "main/system/system.h"
#include "platform/files.h"
#include "user_folder.h"

namespace {

class Log : public UserFolderTest {
 protected:
  ~Log() override {
    // The config outlives the test, so its defaults come back and the log is opened anew with
    // them.
    GetCadSystem().config = {};
    OpenSystemLog();
  }

  static std::string NameOf(int daysAgo) {
    const std::time_t time = std::time(nullptr) - 24 * 3600 * daysAgo;
    const std::tm day = *std::localtime(&time);
    return platform::Format("@%04d%02d%02d_00.LOG", day.tm_year + 1900, day.tm_mon + 1, day.tm_mday);
  }

  const std::filesystem::path logs = folder / "QV/NorvoCad/LOG";
  ConfigData& config = GetCadSystem().config;
};

}  // namespace

TEST_F(Log, SaysNoMoreThanItsLevels) {
  const struct {
    int log, commandLog;
    std::string end;  // nothing: no file
  } cases[] = {
      {0, 9, ""},
      {1, 0, "-\r\n"},
      {1, 1, "] command 1\r\n"},
      {3, 0, "] program 5\r\n"},
  };
  for (const auto& expected : cases) {
    // Without the folder the log of each case gets number 00 again, as NameOf expects.
    std::filesystem::remove_all(logs);
    config.LOG = expected.log;
    config.CMDLOG = expected.commandLog;
    EXPECT_EQ(OpenSystemLog(), 1);
    WriteSystemLog(0, "program %d", 5);
    WriteSystemLogText(1, "command 1");
    WriteSystemLogText(2, "command 2");
    EXPECT_EQ(std::filesystem::exists(logs), !expected.end.empty());
    if (expected.end.empty()) continue;
    const std::string text = platform::ReadFile(logs / NameOf(0)).value_or("");
    EXPECT_TRUE(text.ends_with(expected.end)) << platform::ToUtf8(text);
  }
}

TEST_F(Log, HoldsWhatTheDrawingDatabaseNotes) {
  config.LOG = 3;
  OpenSystemLog();
  PX_ELEMENT raster{};
  raster.type = PX_TYPE_RASTER;
  raster.picture = PXioCreatePicture("no picture file", 15);
  PX_DB drawing;
  PXioCreateDB(&drawing);
  // Bytes that are no picture cannot be expanded, and the note of it has to follow the dashes that
  // end a fresh log.
  EXPECT_EQ(PXioExpandRstrData(&drawing, &raster, 0), 0);
  PXioFreePicture(raster.picture);
  PXioDeleteDB(&drawing);
  const std::string text = platform::ReadFile(logs / NameOf(0)).value_or("");
  EXPECT_FALSE(text.ends_with("-\r\n")) << platform::ToUtf8(text);
}

TEST_F(Log, CleansUpItsOwnOldFilesOnly) {
  config.LOG = 1;
  ASSERT_EQ(OpenSystemLog(), 1);
  const auto copyTo = [&](const std::string& name) { std::filesystem::copy_file(logs / NameOf(0), logs / name); };
  // A log of seven days stays, those of 8 and 400 days go.
  copyTo(NameOf(7));
  copyTo(NameOf(8));
  copyTo(NameOf(400));
  copyTo("@20010230_00.LOG");  // no date
  // Old by its name, but it does not hold a log, so it stays.
  std::ofstream(logs / NameOf(30)) << "somebody's notes";
  ASSERT_EQ(OpenSystemLog(), 1);
  std::vector<std::string> left;
  for (const auto& file : std::filesystem::directory_iterator(logs)) left.push_back(file.path().filename());
  std::vector<std::string> expected{NameOf(0), NameOf(7), NameOf(30), "@20010230_00.LOG", NameOf(0)};
  // The second opening on a day makes number 01. In the name, the @, eight digits and _ take
  // positions 0 to 9, so the number begins at 10.
  expected.back().replace(10, 2, "01");
  std::ranges::sort(left);
  std::ranges::sort(expected);
  EXPECT_EQ(left, expected);
}
