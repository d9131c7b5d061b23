/*
 * Installs small updates into a program folder made afresh for each test and reads back what it
 * then holds. The constructor writes the old program and a disk folder with info.txt; Run adds an
 * archive to the disk, reads the description, checks the program against it and installs. The
 * destructor removes the folder, whose name the next test in the same process uses again.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "lha_file.h"
#include "platform/files.h"
#include "programs/update/installer.h"

namespace {

namespace fs = std::filesystem;

void Put(const fs::path& path, const std::string& bytes) {
  fs::create_directories(path.parent_path());
  std::ofstream(path, std::ios::binary) << bytes;
}

struct Updating : testing::Test {
  Updating() {
    Put(program / "NorvoCad", "old");
    Put(program / "ConfigData.xml", "<a>\n\t<Version>V6.1</Version>\n</a>\n");
    Put(program / "brioCADZ.ico", "icon");
    Put(program / "SETTEI" / "a.ini", "old");
    Put(program / "b.txt", "old");
    std::string text;
    for (int i = 0; i < 15; ++i) text += "edition\n";
    text += "c:\\cad\nV6.2\nwelcome\nNULL\n\n\none\ntwo\nthree\nfour\t!five\nsix\nKORIN\nbrio\n";
    for (int i = 0; i < 13; ++i) text += "none\n";
    // Each of the last lines names a disk, 1 for an archive or 0 for a plain file, and the file.
    Put(source / "info.txt", text + "1,1,start.lzh,\n1,0,b.txt,\n");
    Put(source / "B.TXT", "new");
  }
  ~Updating() override { fs::remove_all(folder); }

  void Run(const std::vector<LhaMember>& members) {
    Put(source / "Start2.lzh", LhaFile(members));
    const auto update = ReadUpdateDescription(source / "info.txt");
    ASSERT_TRUE(update);
    CheckProgram(program, *update);
    Install(*update, source, program, [](int) { return false; });
  }
  std::string At(const char* name) const { return platform::ReadFile(program / name).value_or("none"); }

  // The process number keeps test programs that run side by side apart. The folder must be
  // declared before the two paths built from it, as members are initialised in that order.
  const fs::path folder = fs::temp_directory_path() / ("updating-" + std::to_string(getpid()));
  const fs::path program = folder / "program", source = folder / "disk";
};

TEST_F(Updating, PutsFilesInPlaceWhateverTheCaseOfTheirLetters) {
  const fs::path link = folder / "kept";
  fs::create_hard_link(program / "SETTEI" / "a.ini", link);  // as a copy of the program that somebody keeps
  Run({{"settei\\A.INI", "new"}, {"図表\\能力.txt"_sj, "配管 配管 配管", true}});
  EXPECT_EQ(At("SETTEI/a.ini"), "new");
  EXPECT_EQ(At("図表/能力.txt"), "配管 配管 配管");
  EXPECT_EQ(At("b.txt"), "new");
  EXPECT_EQ(At("NorvoCad"), "old");
  // The link shares the contents of the old file, so it stays "old" only if a new file takes the
  // old one's place instead of being written into it.
  EXPECT_EQ(platform::ReadFile(link), "old");
  EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 3);  // nothing is left beside it
}

TEST_F(Updating, AsksForEachDiskThoughTheLastOneHasAFileOfThatName) {
  UpdateDescription update = *ReadUpdateDescription(source / "info.txt");
  // When disk 3 is wanted, more.lzh from disk 2 still lies there, so finding the name does not
  // prove that the right disk is in.
  update.files = {{1, false, "B.TXT", ""}, {2, true, "MORE.LZH", ""}, {3, true, "MORE.LZH", ""}};
  std::vector<int> asked;
  Install(update, source, program, [&](int disk) {
    asked.push_back(disk);
    Put(source / "more.lzh", LhaFile({{"disk" + std::to_string(disk), "new"}}));
    return true;
  });
  EXPECT_EQ(asked, (std::vector<int>{2, 3}));
  EXPECT_EQ(At("disk2") + At("disk3"), "newnew");
}

TEST_F(Updating, ChangesNothingWhenAFileIsRefused) {
  const LhaMember bad[] = {{"..\\x", "new"}, {"a\\..\\..\\x", "new"}, {"C:\\x", "new"},
                           {"\\x", "new"},   {"x", "new", false, 1},  {"x", "new", true, 1}};
  for (const LhaMember& member : bad) {
    // The good b.txt comes before the bad member, so an installer that wrote as it went would
    // already have changed it.
    EXPECT_THROW(Run({{"b.txt", "new"}, member}), UpdateFailed) << member.name;
    EXPECT_EQ(At("b.txt"), "old");
    EXPECT_FALSE(fs::exists(folder / "x"));
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 2);
  }
}

TEST_F(Updating, LeavesTheOldOrTheNewProgramWheneverItIsKilled) {
  std::vector<LhaMember> members;
  // NorvoCad comes from the archive and b.txt from the entry after it in info.txt, so replacing
  // files one by one would leave a time when only NorvoCad is new.
  for (int i = 0; i < 20; ++i)
    members.push_back({"NorvoCad", "new"}), members.push_back({"b" + std::to_string(i), "new"});
  for (int run = 0; run < 60; ++run) {
    Put(program / "NorvoCad", "old");
    Put(program / "b.txt", "old");
    const pid_t child = fork();
    if (child == 0) {
      Run(members);
      // A normal exit from the test body would run the destructor and delete the folder that the
      // parent still uses.
      _exit(0);
    }
    // The kill comes 0 to 47200 microseconds after the fork, in steps of 800, to meet different
    // stages of the work.
    usleep(static_cast<useconds_t>(run * 800));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    ASSERT_EQ(At("NorvoCad"), At("b.txt"));
  }
  Run(members);  // what the killed ones left is no hindrance
  EXPECT_EQ(At("b.txt"), "new");
}

TEST_F(Updating, SuitsSomeVersionsOnly) {
  struct Case {
    const char *update, *installed;
    bool suits;
  };
  // Equal versions suit, but two empty ones do not. V6.0 suits the later V6.1, yet V6.1 does not
  // suit V6.2.
  for (const Case& c :
       {Case{"V6.2", "V6.1", true}, Case{"V6.0", "V6.1", true}, Case{"V6.1", "V6.2", false}, Case{"V8", "V8", true},
        Case{"V8", "V6.2", false}, Case{"1.0", "1.0", true}, Case{"", "", false}}) {
    EXPECT_EQ(Suits(c.update, c.installed), c.suits) << c.update << " on " << c.installed;
  }
}

}  // namespace
