#include <dlfcn.h>
#include <gtest/gtest.h>

#include <fstream>
#include <regex>

TEST(Exports, EachCallHasATwinThatLeadsToTheSameCode) {
  std::ifstream header(CADAPI_HEADER);
  const std::regex declaration("^EXPORTED .*?(\\w+)\\(");
  int calls = 0;
  std::smatch match;
  for (std::string line; std::getline(header, line);) {
    if (!std::regex_search(line, match, declaration)) continue;
    const std::string name = match[1];
    void* const code = dlsym(RTLD_DEFAULT, name.c_str());
    EXPECT_NE(code, nullptr) << name;
    if (name.starts_with("Qb_")) continue;  // has no other name
    EXPECT_EQ(dlsym(RTLD_DEFAULT, ("Qb_" + name).c_str()), code) << name;
    ++calls;
  }
  EXPECT_GT(calls, 100);
}
