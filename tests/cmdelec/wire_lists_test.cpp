// The lists that the program comes with.
#include <gtest/gtest.h>

#include <set>

#include "app/cmdelec/wiring/lists.h"
#include "lib/records/electrical.h"

namespace {

void Check(const std::vector<SizedKind>& kinds, std::size_t most) {
  EXPECT_FALSE(kinds.empty());
  std::set<std::string> names;
  for (const SizedKind& kind : kinds) {
    EXPECT_TRUE(!kind.name.empty() && kind.name.size() < most) << kind.name;
    EXPECT_TRUE(names.insert(kind.name).second) << "its rows stand apart: " << kind.name;
    std::set<std::string> sizes;
    for (const std::string& size : kind.sizes) {
      EXPECT_TRUE(!size.empty() && size.size() < most && sizes.insert(size).second) << kind.name << ' ' << size;
    }
  }
}

}  // namespace

TEST(WireLists, FitIntoDrawings) {
  const WireLists lists = WireLists::Read();
  const electrical::RunData run;
  Check(lists.wires, sizeof run.wire);
  Check(lists.conduits, sizeof run.conduit);
  EXPECT_FALSE(lists.earths.empty());
  for (const std::string& earth : lists.earths) EXPECT_TRUE(!earth.empty() && earth.size() < sizeof run.earthKind);
}
