#include "platform/modules.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace platform;

TEST(Modules, LoadFromTheProgramsFolderOnly) {
  void* const module = LoadModule("libplatform-ui.DLL");
  ASSERT_NE(module, nullptr);
  EXPECT_EQ(FindFunction(module, "no such function"), nullptr);
  FreeModule(module);

  const std::filesystem::path outside = std::filesystem::path(testing::TempDir()) / "modules_test.so";
  std::filesystem::copy_file(ProgramFolder() / "libplatform-ui.so", outside,
                             std::filesystem::copy_options::overwrite_existing);
  std::string upwards = outside.lexically_relative(ProgramFolder()).string();
  std::ranges::replace(upwards, '/', '\\');
  for (const std::string& name : {outside.string(), upwards, "x/../" + upwards, std::string()}) {
    EXPECT_EQ(LoadModule(name), nullptr) << name;
  }
  std::filesystem::remove(outside);
}

TEST(Modules, KeepUserDataWhereTheDesktopSays) {
  const std::filesystem::path data = std::filesystem::path(testing::TempDir()) / "modules_test";
  setenv("XDG_DATA_HOME", data.c_str(), 1);
  EXPECT_EQ(UserFolder(), data / "QV/NorvoCad");
  EXPECT_TRUE(std::filesystem::is_directory(UserFolder()));
  unsetenv("XDG_DATA_HOME");
  std::filesystem::remove_all(data);
}
