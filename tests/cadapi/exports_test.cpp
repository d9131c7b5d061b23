/*
 * Reads the names of the exported calls from the header itself, looks each up in the running
 * process and expects the name with "Qb_" before it at the same address.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <fstream>
#include <string>

TEST(Exports, EachCallHasATwinThatLeadsToTheSameCode) {
  std::ifstream header(CADAPI_HEADER);
  int calls = 0;
  for (std::string line; std::getline(header, line);) {
    const std::size_t end = line.find('(');
    if (!line.starts_with("EXPORTED ") || end == line.npos) continue;
    const std::size_t begin = line.find_last_of(" *", end) + 1;
    const std::string name = line.substr(begin, end - begin);
    void* const code = dlsym(RTLD_DEFAULT, name.c_str());
    EXPECT_NE(code, nullptr) << name;
    if (name.starts_with("Qb_")) continue;  // has no other name
    EXPECT_EQ(dlsym(RTLD_DEFAULT, ("Qb_" + name).c_str()), code) << name;
    ++calls;
  }
  // A header that can't be opened or read would otherwise pass with nothing checked.
  EXPECT_GT(calls, 100);
}
