#include "platform/files.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>

#include "platform/text.h"

using namespace platform;

namespace {

class Files : public testing::Test {
 protected:
  Files() {
    char name[] = "/tmp/files-test-XXXXXX";
    folder_ = mkdtemp(name);
  }
  ~Files() override { std::filesystem::remove_all(folder_); }

  std::filesystem::path Make(const std::string& name, const std::string& text) const {
    std::filesystem::create_directories((folder_ / name).parent_path());
    std::ofstream(folder_ / name) << text;
    return folder_ / name;
  }
  long Count() const { return std::distance(std::filesystem::directory_iterator(folder_), {}); }

  std::filesystem::path folder_;
};

bool Replace(const std::filesystem::path& path, const std::string& text) {
  FileWriter writer(path);
  return writer.Write(text.data(), text.size()) && writer.Commit();
}

// Whether another program gets the lock.
bool OthersCanLock(const std::filesystem::path& path) {
  const pid_t child = fork();
  if (child == 0) {
    FileLock lock;
    _exit(lock.Take(path) ? 1 : 0);
  }
  int result = 0;
  waitpid(child, &result, 0);
  return WEXITSTATUS(result) == 1;
}

}  // namespace

TEST_F(Files, AreFoundWithEitherSlashAndInAnyCase) {
  const auto plan = Make("図面/Ａ棟/Plan表.KCF", "x");  // 表 ends in the byte of a backslash
  const std::string folder = NameOf(folder_);
  for (const char* name : {"/図面/Ａ棟/Plan表.KCF"_sj, "\\図面\\Ａ棟\\plan表.kcf"_sj, "/図面\\ａ棟/PLAN表.kcf"_sj}) {
    EXPECT_EQ(PathOf(folder + name), plan);
  }
  EXPECT_EQ(PathOf(folder + "\\図面\\ａ棟\\New.kcf"_sj), plan.parent_path() / "New.kcf");
  EXPECT_EQ(NameOf(plan), folder + "/図面/Ａ棟/Plan表.KCF"_sj);
}

TEST_F(Files, AreFoundHoweverTheirNamesWereWritten) {
  const auto plan = Make("1階\u301C2階 か\u3099.kcf", "x");
  EXPECT_EQ(PathOf(NameOf(plan)), plan);
  const auto other = Make("図\U0001F600.kcf", "x");
  EXPECT_NE(PathOf(NameOf(other)), other);  // another one may become the same text
}

TEST_F(Files, AreReadWholeOrNotAtAll) {
  const auto path = Make("a", std::string("1\0002", 3));
  EXPECT_EQ(ReadFile(path), std::string("1\0002", 3));
  EXPECT_EQ(ReadFile(path, 2), std::nullopt);
  EXPECT_EQ(ReadFile(folder_), std::nullopt);
  EXPECT_EQ(ReadFile(folder_ / "b"), std::nullopt);
}

TEST_F(Files, KeepTheOldContentUntilTheNewIsCommitted) {
  const auto path = Make("a", "old");
  {
    FileWriter writer(path);
    const std::string much(3 << 20, 'x');
    EXPECT_TRUE(writer.Write(much.data(), much.size()));
    EXPECT_EQ(ReadFile(path), "old");
  }
  EXPECT_EQ(ReadFile(path), "old");
  EXPECT_EQ(Count(), 1);

  FileWriter writer(path);
  writer.Write("0123456789", 10);
  EXPECT_TRUE(writer.WriteAt(8, "ab", 2));
  EXPECT_FALSE(writer.WriteAt(9, "ab", 2));
  writer.Write("!", 1);
  EXPECT_TRUE(writer.Commit());
  EXPECT_FALSE(writer.Commit());
  EXPECT_EQ(ReadFile(path), "01234567ab!");
  EXPECT_EQ(Count(), 1);
}

TEST_F(Files, KeepPermissionsAndLinksWhenReplaced) {
  const auto path = Make("a", "old");
  chmod(path.c_str(), 0640);
  std::filesystem::create_symlink("a", folder_ / "link");
  EXPECT_TRUE(Replace(folder_ / "a new one", "new"));
  EXPECT_TRUE(Replace(folder_ / "link", "new"));
  EXPECT_TRUE(std::filesystem::is_symlink(folder_ / "link"));
  EXPECT_EQ(ReadFile(path), "new");
  EXPECT_EQ(static_cast<int>(std::filesystem::status(path).permissions()), 0640);
}

TEST_F(Files, GoWhereALinkLeadsAlsoWhileThatDiskIsGone) {
  const auto disk = folder_ / "disk";
  std::filesystem::create_symlink("disk/a", folder_ / "link");
  EXPECT_FALSE(Replace(folder_ / "link", "new"));
  std::filesystem::create_directory(disk);
  EXPECT_TRUE(Replace(folder_ / "link", "new"));
  EXPECT_TRUE(std::filesystem::is_symlink(folder_ / "link"));
  EXPECT_EQ(ReadFile(disk / "a"), "new");
  std::filesystem::create_symlink("endless", folder_ / "endless");
  EXPECT_FALSE(Replace(folder_ / "endless", "new"));
  EXPECT_TRUE(std::filesystem::is_symlink(folder_ / "endless"));
}

// A group that a file did not have before gets no more rights than everybody.
TEST_F(Files, GiveNoRightsAwayWhenReplaced) {
  const auto path = Make("a", "old");
  chmod(path.c_str(), 0676);
  chmod(folder_.c_str(), 0777);
  if (geteuid() != 0) GTEST_SKIP() << "needs another user";
  const pid_t child = fork();
  if (child == 0) _exit(setgid(65534) == 0 && setuid(65534) == 0 && Replace(path, "new") ? 1 : 0);
  waitpid(child, nullptr, 0);
  EXPECT_EQ(ReadFile(path), "new");
  EXPECT_EQ(static_cast<int>(std::filesystem::status(path).permissions()), 0666);
}

TEST_F(Files, KeepTheirAccessListWhenReplaced) {
  const auto path = Make("a", "old");
  // Version 2; tag, rights and user of each entry: the owner, user 7, the group, the mask, all others.
  const std::uint32_t list[] = {2, 0x60001, ~0U, 0x60002, 7, 0x40004, ~0U, 0x60010, ~0U, 0x20, ~0U};
  constexpr const char* kName = "system.posix_acl_access";
  if (setxattr(path.c_str(), kName, list, sizeof list, 0) != 0) GTEST_SKIP() << "this disk keeps none";
  EXPECT_TRUE(Replace(path, "new"));
  std::uint32_t kept[std::size(list)]{};
  EXPECT_EQ(getxattr(path.c_str(), kName, kept, sizeof kept), static_cast<ssize_t>(sizeof list));
  EXPECT_TRUE(std::ranges::equal(list, kept));
}

TEST_F(Files, RemoveWhatAKilledWriterLeft) {
  const auto path = Make("a", "old");
  const pid_t child = fork();
  if (child == 0) {
    FileWriter writer(path);
    writer.Write("new", 3);
    _exit(0);  // without its destructor
  }
  waitpid(child, nullptr, 0);
  EXPECT_EQ(Count(), 2);
  FileWriter running(path);
  EXPECT_EQ(Count(), 2);
  EXPECT_TRUE(Replace(path, "newer"));
  EXPECT_EQ(Count(), 2);
  EXPECT_TRUE(running.Commit());
}

TEST_F(Files, AreNotWrittenWhereThereIsNoFileToReplace) {
  EXPECT_FALSE(Replace(folder_, "x"));
  EXPECT_FALSE(Replace(folder_ / "missing" / "a", "x"));
  EXPECT_FALSE(Replace("/dev/null", "x"));
}

TEST_F(Files, StayLockedForOthersAlsoAfterTheyWereReplaced) {
  const auto path = Make("a", "old");
  FileLock lock;
  ASSERT_TRUE(lock.Take(path));
  EXPECT_TRUE(lock.Take(path));
  EXPECT_FALSE(FileLock().Take(path));
  EXPECT_FALSE(OthersCanLock(path));
  EXPECT_EQ(ReadFile(path), "old");

  EXPECT_TRUE(Replace(path, "new"));
  EXPECT_FALSE(OthersCanLock(path));
  EXPECT_TRUE(Replace(path, "newer"));
  FileLock moved = std::move(lock);
  EXPECT_FALSE(OthersCanLock(path));

  moved.Release();
  EXPECT_TRUE(OthersCanLock(path));
  EXPECT_EQ(ReadFile(path), "newer");
  EXPECT_FALSE(moved.Take(folder_ / "missing"));
  EXPECT_FALSE(std::filesystem::exists(folder_ / "missing"));
}
