// Gives a test a user's folder of its own.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

class UserFolderTest : public testing::Test {
 protected:
  UserFolderTest() {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
  }
  ~UserFolderTest() override {
    unsetenv("XDG_DATA_HOME");
    std::filesystem::remove_all(folder);
  }

  const std::filesystem::path folder =
      std::filesystem::path(testing::TempDir()) / testing::UnitTest::GetInstance()->current_test_info()->name();
};
