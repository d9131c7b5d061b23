#include "fake_main_window.h"

#include <fstream>

#include "platform/modules.h"

TEST(Settings, FallBackOnTheDefaultThatFits) {
  FakeMainWindow window;
  char text[4];
  EXPECT_EQ(cadapi_GetPrivateProfileString("S", "missing", "線分"_sj, text, sizeof text, "a.ini"), 0);
  EXPECT_STREQ(text, "線"_sj);
  char remembered[257];
  KoCmdParaGet("LINE", "missing", "1.5", remembered);
  EXPECT_STREQ(remembered, "1.5");
}

TEST(Settings, AnEmptySystemSettingIsNone) {
  FakeMainWindow window;
  char text[257] = "old";
  EXPECT_EQ(KoGetSysIni("SYSTEM", "TT", nullptr), 0);
  EXPECT_THAT(window.heard, testing::IsEmpty());
  EXPECT_EQ(KoGetSysIni("SYSTEM", "TT", text), 0);
  EXPECT_STREQ(text, "");
}

// A program without the main window reads the user's copy, which follows the program's own when that is younger.
TEST(Settings, OfAProgramAloneLieInTheUsersFolder) {
  const std::filesystem::path programs = platform::ProgramFolder() / "api-test.ini";
  const auto release = [&](const char* value) { std::ofstream(programs) << "[S]\nkey=" << value << '\n'; };
  const auto read = [] {
    char text[100];
    cadapi_GetPrivateProfileString("S", "key", "none", text, sizeof text, "%USER_LOCAL_APPDATA%/api-test.ini");
    return std::string(text);
  };
  cadapi_SetAppProductName("Test");
  std::filesystem::remove_all(platform::UserFolder() / "Test");
  release("first");
  EXPECT_EQ(read(), "first");
  cadapi_WritePrivateProfileString("S", "key", "own", "%USER_LOCAL_APPDATA%\\api-test.ini");
  EXPECT_EQ(read(), "own");
  release("second");
  std::filesystem::last_write_time(programs, std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
  EXPECT_EQ(read(), "second");
  EXPECT_TRUE(std::filesystem::exists(platform::UserFolder() / "Test" / "api-test.bak"));
  std::filesystem::remove(programs);
  std::filesystem::remove_all(platform::UserFolder() / "Test");
  cadapi_SetAppProductName(nullptr);
}

TEST(DataFolders, AreNamedByNumber) {
  char path[260];
  EXPECT_EQ(Kolib_GetDataPath(9, path, "a.hpt", 0), 0);
  EXPECT_STREQ(path, "KENTIKUD\\HATCH\\a.hpt");
  EXPECT_EQ(Kolib_GetDataPath(14, path, "a.hpt", 0), -1);
  EXPECT_STREQ(path, "");
  std::strcpy(path, "C/");
  EXPECT_EQ(Kolib_GetDataPathStrcat(1, path, nullptr), 0);
  EXPECT_STREQ(path, "C/CFG\\");
}
