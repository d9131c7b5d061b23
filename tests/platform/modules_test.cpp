#include "platform/modules.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace platform;

TEST(Modules, LoadFromTheProgramsFolderOnly) {
  void* const module = LoadModule("libplatform-ui.DLL");
  ASSERT_NE(module, nullptr);
  EXPECT_EQ(FindFunction(module, "no such function"), nullptr);
  FreeModule(module);

  const std::string elsewhere = (ProgramFolder() / "libplatform-ui.dll").string();
  const std::string upwards = "..\\" + ProgramFolder().filename().string() + "\\libplatform-ui.dll";
  for (const std::string& name : {elsewhere, upwards, "x/../../" + upwards, std::string("libc.so.6"), std::string()}) {
    EXPECT_EQ(LoadModule(name), nullptr) << name;
  }
}

TEST(Modules, KeepUserDataWhereTheDesktopSays) {
  const std::filesystem::path data = std::filesystem::path(testing::TempDir()) / "modules_test";
  setenv("XDG_DATA_HOME", data.c_str(), 1);
  EXPECT_EQ(UserFolder(), data / "QV/NorvoCad");
  EXPECT_TRUE(std::filesystem::is_directory(UserFolder()));
  unsetenv("XDG_DATA_HOME");
  std::filesystem::remove_all(data);
}
