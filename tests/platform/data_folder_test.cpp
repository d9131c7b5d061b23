#include "platform/data_folder.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "platform/files.h"
#include "platform/modules.h"

namespace fs = std::filesystem;

namespace {

class DataFolder : public testing::Test {
 protected:
  DataFolder() {
    setenv("XDG_DATA_HOME", users.c_str(), 1);
    Clear();
    fs::create_directories(programs);
  }
  ~DataFolder() override {
    Clear();
    unsetenv("XDG_DATA_HOME");
  }

  void Clear() const {
    fs::remove_all(users);
    fs::remove_all(programs);
  }
  static void Write(const fs::path& path, std::string_view text) {
    platform::FileWriter writer(path);
    ASSERT_TRUE(writer.Write(text.data(), text.size()) && writer.Commit());
  }

  const std::string name = "data_folder_test_" + std::to_string(getpid());  // tests run side by side
  const fs::path users = fs::path(testing::TempDir()) / (name + "_users");
  const fs::path programs = platform::ProgramFolder() / name;
  const platform::DataFolder folder = platform::DataFolder(name);
};

}  // namespace

TEST_F(DataFolder, TheUsersFileStandsInPlaceOfThePrograms) {
  Write(programs / "A.hpt", "program");
  Write(programs / "b.hpt", "program");
  Write(programs / "c.txt", "program");
  EXPECT_EQ(folder.Find("a.hpt"), programs / "A.hpt");
  Write(folder.Own("a.hpt"), "user");
  Write(folder.Own("d.HPT"), "user");
  EXPECT_EQ(platform::ReadFile(folder.Find("A.hpt")), "user");
  EXPECT_EQ(folder.Files(".hpt"), (std::vector<std::string>{"A.hpt", "b.hpt", "d.HPT"}));
  EXPECT_EQ(platform::ReadFile(programs / "A.hpt"), "program");
  EXPECT_EQ(folder.Find("none"), programs / "none");
}

TEST_F(DataFolder, AnIniFileOfTheUserAddsToThePrograms) {
  Write(programs / "a.ini", "; remark\n[S]\nx=1\ny=2\n");
  ASSERT_TRUE(folder.Set("a.ini", "S", "y", "3"));
  EXPECT_EQ(platform::ReadFile(folder.Own("a.ini")), "; remark\n[S]\nx=1\ny=3\n");
  Write(folder.Own("a.ini"), "[S]\nz=4\nY=5\n");
  EXPECT_EQ(folder.Keys("a.ini", "S"), (std::vector<std::string>{"x", "y", "z"}));
  EXPECT_EQ(folder.Get("a.ini", "S", "x"), "1");
  EXPECT_EQ(folder.Get("a.ini", "S", "y"), "5");
  EXPECT_EQ(folder.Get("a.ini", "S", "none", "6"), "6");
  EXPECT_TRUE(platform::DataFolder().Below(name).Set("new.ini", "S", "x", "7"));
  EXPECT_EQ(folder.Get("new.ini", "S", "x"), "7");
}
