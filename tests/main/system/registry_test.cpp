/*
 * Checks how CCadAppCmd turns a file of commands into command lines, captions and read-only flags,
 * and how it loads and frees the libraries behind them. Read wraps the groups of a test in a
 * document that marks 5001 and 5002 read-only, and loads it into registry. The last test loads the
 * shipped commands instead and looks for StartCmd in the library of each.
 */
#include <dlfcn.h>

#include "main/system/system.h"
#include "platform/files.h"
#include "platform/modules.h"
#include "user_folder.h"

namespace {

class Registry : public UserFolderTest {
 protected:
  void Read(const std::string& groups) {
    const std::string text = "<d><ReadOnlyCmd><id>5001, 5002</id></ReadOnlyCmd><CmdGroup>" + groups + "</CmdGroup></d>";
    platform::FileWriter writer(folder / "test.def");
    ASSERT_TRUE(writer.Write(text.data(), text.size()) && writer.Commit());
    ASSERT_EQ(registry.ReadRegistry(folder / "test.def"), 0);
  }

  CCadAppCmd registry;
};

}  // namespace

TEST_F(Registry, MakesTheCommandLineOfAnId) {
  // The name of an item is added as /C: unless its line has that switch already, in capitals or
  // not. Of two items with id 5001 the first wins.
  Read(
      "<Base><dir>%EXECDIR%</dir><data><item>line;draws; a line,5001,cmdbase.dll</item>"
      "<item>move,5020,cmdbase.dll /c:move /M</item><item>again,5001,cmdelec.dll</item></data></Base>"
      "<Extra><dir>%EXECDIR%addin\\</dir><data><item>sum,86536,calc.dll /C:sum</item></data></Extra>");
  // The id 86536 is found as 86536 - 65536 = 21000.
  const struct {
    int id, result, slot;
    std::string line, caption;
  } cases[] = {
      {5001, 1, 0, "cmdbase.dll /C:line", "draws; a line"},
      {5020, 1, 0, "cmdbase.dll /c:move /M", "move"},
      {21000, 0, -1, "addin\\calc.dll /C:sum", "sum"},  // ids have 16 bits
      {5002, -1, -1, "", ""},
  };
  for (const auto& expected : cases) {
    std::string line;
    int slot = 99;
    EXPECT_EQ(registry.GetCmdLine(expected.id, line, &slot), expected.result) << expected.id;
    EXPECT_EQ(slot, expected.slot) << expected.id;
    EXPECT_EQ(line, expected.line);
    EXPECT_EQ(registry.GetCmdCaption(expected.id), expected.caption);
  }
  EXPECT_TRUE(registry.IsReadOnlyCmd(5002));
  EXPECT_FALSE(registry.IsReadOnlyCmd(5020));
  EXPECT_EQ(registry.FindCmdByText("move"), 5020);
}

TEST_F(Registry, KeepsTheLibraryOfARunningCommandWhileOthersComeAndGo) {
  const auto isLoaded = [] {
    // RTLD_NOLOAD gives a handle only if the library is loaded already, and that handle counts as
    // a use, which has to be given back.
    void* const module = dlopen((GetExeDir() / "cmdprint.so").c_str(), RTLD_LAZY | RTLD_NOLOAD);
    platform::FreeModule(module);
    return module != nullptr;
  };
  Read(  // written so that the library is loaded for one command only
      "<Base><dir>%EXECDIR%./</dir><data><item>outer,1,./cmdprint.dll</item><item>inner,2,./libcadapi2.dll</item>"
      "</data></Base>");
  std::string module, arguments;
  ASSERT_NE(registry.LoadCmdLibrary(1, module, arguments), nullptr);
  ASSERT_NE(registry.LoadCmdLibrary(2, module, arguments), nullptr);
  // Frees the library loaded last, so that of command 1 stays.
  registry.FreeCmdLibrary();
  EXPECT_TRUE(isLoaded());
  registry.FreeCmdLibrary();
#ifndef __SANITIZE_ADDRESS__  // which keeps libraries
  EXPECT_FALSE(isLoaded());
#endif
}

TEST_F(Registry, EveryShippedCommandCanStart) {
  ASSERT_EQ(registry.ReadRegistry(), 0);
  ASSERT_FALSE(registry.GetCmdIds().empty());
  for (const int id : registry.GetCmdIds()) {
    std::string line;
    ASSERT_GE(registry.GetCmdLine(id, line), 0);
    // The library is what stands before the first blank of the line.
    void* const module = platform::LoadModule(line.substr(0, line.find(' ')));
    EXPECT_NE(platform::FindFunction(module, "StartCmd"), nullptr) << platform::ToUtf8(line);
    platform::FreeModule(module);
  }
}
