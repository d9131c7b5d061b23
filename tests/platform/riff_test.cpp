#include "platform/riff.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <string>

using namespace platform;

namespace {

std::string MakeFile() {
  const std::string path = "/tmp/riff-test-" + std::to_string(getpid());
  FileWriter file(path);
  RiffWriter riff(file);
  riff.BeginForm("TEST");
  riff.Begin("odd ");
  riff.Bytes("abc", 3);
  riff.End();
  riff.Begin("nmbr");
  riff.Number<std::int32_t>(-5);
  riff.Number(2.5);
  riff.End();
  riff.End();
  EXPECT_TRUE(file.Commit());
  const std::string bytes = ReadFile(path).value();
  unlink(path.c_str());
  return bytes;
}

}  // namespace

TEST(Riff, HoldsChunksPaddedToEvenLengths) {
  EXPECT_EQ(MakeFile(), std::string("RIFF\x24\0\0\0TESTodd \3\0\0\0abc\0nmbr\x0C\0\0\0\xFB\xFF\xFF\xFF", 36) +
                            std::string("\0\0\0\0\0\0\x04\x40", 8));
}

TEST(Riff, FindsChunksForwardFromWhereItStands) {
  const std::string file = MakeFile();
  EXPECT_FALSE(RiffReader(file).Form("REST"));
  auto form = RiffReader(file).Form("TEST");
  ASSERT_TRUE(form);
  auto back = *form;
  auto numbers = form->Find("nmbr");
  ASSERT_TRUE(numbers);
  EXPECT_EQ(numbers->Number<std::int32_t>(), -5);
  EXPECT_EQ(numbers->Number<double>(), 2.5);
  EXPECT_FALSE(form->Find("odd "));
  EXPECT_EQ(back.Find("odd ")->Take(3), "abc");
}

TEST(Riff, NeverReadsBeyondTheChunk) {
  const std::string file = MakeFile();
  auto odd = RiffReader(file).Form("TEST")->Find("odd ");
  EXPECT_EQ(odd->Number<std::int32_t>(), 0);
  EXPECT_TRUE(odd->HasFailed());
  EXPECT_EQ(odd->Number<char>(), 0);  // not even the bytes that would have been there

  for (std::size_t length = 0; length < file.size(); ++length) {
    const std::string cut = file.substr(0, length);
    auto form = RiffReader(cut).Form("TEST");
    EXPECT_FALSE(form && form->Find("nmbr")) << length;
  }
}
