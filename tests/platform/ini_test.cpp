#include "platform/ini.h"

#include <gtest/gtest.h>

#include "platform/files.h"

using platform::IniFile;

namespace {

class Ini : public testing::Test {
 protected:
  Ini() { std::filesystem::remove(path); }
  ~Ini() override { std::filesystem::remove(path); }

  void Write(std::string_view text) {
    platform::FileWriter writer(path);
    ASSERT_TRUE(writer.Write(text.data(), text.size()) && writer.Commit());
  }
  std::string Read() { return platform::ReadFile(path).value_or("no file"); }

  const std::filesystem::path path =
      std::filesystem::path(testing::TempDir()) / testing::UnitTest::GetInstance()->current_test_info()->name();
  IniFile ini{path};
};

}  // namespace

TEST_F(Ini, WritingKeepsEveryOtherByte) {
  const std::string foreign = "\xFF\xFE\x81";
  Write("; 作図の設定\r\n[線分]\r\n  モード = 1 \r\nfree words\r\n\r\n[円]\r\n半径=5\r\n"_sj + foreign);
  ASSERT_TRUE(ini.Set("線分"_sj, "モード"_sj, "2"));
  ASSERT_TRUE(ini.Set("線分"_sj, "角度"_sj, "30"));
  ASSERT_TRUE(ini.Set("文字"_sj, "高さ"_sj, "3"));
  EXPECT_EQ(Read(), "; 作図の設定\r\n[線分]\r\n  モード =2\r\nfree words\r\n角度=30\r\n\r\n[円]\r\n半径=5\r\n"_sj +
                        foreign + "\r\n\r\n[文字]\r\n高さ=3\r\n"_sj);
}

TEST_F(Ini, LeavesAFileAloneThatItCannotRead) {
  Write("[A]\r\na=1\r\n");
  constexpr std::uintmax_t kTooLarge = 3ULL << 30;
  std::filesystem::resize_file(path, kTooLarge);
  EXPECT_FALSE(ini.Set("A", "a", "2"));
  EXPECT_FALSE(ini.Write("B", {{"b", "2"}}));
  EXPECT_EQ(std::filesystem::file_size(path), kTooLarge);
}

TEST_F(Ini, FindsWhatWasWritten) {
  for (const char* value : {"", "12", "a = b ; c", "  blanks  ", "\"quoted\"", "'", "表示ソ"_sj}) {
    ASSERT_TRUE(ini.Set("Section", "Key", value));
    EXPECT_EQ(ini.Get("SECTION", "key", "default"), value);
  }
  EXPECT_FALSE(ini.Set("Section", "Key", "1\n[Other]\nKey=2"));
  EXPECT_EQ(ini.Get("Other", "Key", "none"), "none");
}

TEST_F(Ini, KnowsDoubleByteCharactersFromTheirBytes) {
  Write("[ー設定]\nア=1\nヂ=2\n"_sj);  // ー ends in the byte of "]", ア and ヂ differ as A and a do
  EXPECT_EQ(ini.GetInt("ー設定"_sj, "ア"_sj, 0), 1);
  EXPECT_EQ(ini.GetInt("ー設定"_sj, "ヂ"_sj, 0), 2);
}

TEST_F(Ini, ReadsNumbersOrTheirDefaults) {
  Write("[A]\nlong=-12 mm\nreal=+2.5e1\nword=none\nendless=inf\n");
  EXPECT_EQ(ini.GetInt("A", "long", 7), -12);
  EXPECT_EQ(ini.GetReal("A", "real", 7), 25);
  EXPECT_EQ(ini.GetInt("A", "word", 7), 7);
  EXPECT_EQ(ini.GetReal("A", "endless", 7), 7);
  EXPECT_EQ(ini.GetReal("A", "missing", 7), 7);
  EXPECT_EQ(ini.Keys("a"), (std::vector<std::string>{"long", "real", "word", "endless"}));
}

TEST_F(Ini, ReplacesAWholeSectionAndNothingElse) {
  Write("; 先頭\r\n[A]\r\na=1\r\nb=2\r\n[B]\r\nc=3"_sj);
  ASSERT_TRUE(ini.Write("a", {{"x", " 1 "}, {"y", ""}}));
  EXPECT_EQ(Read(), "; 先頭\r\n[B]\r\nc=3\r\n[a]\r\nx=\" 1 \"\r\ny=\r\n"_sj);
  EXPECT_EQ(ini.Read("A"), (IniFile::Section{{"x", " 1 "}, {"y", ""}}));
  ASSERT_TRUE(ini.Write("a", {}));
  EXPECT_EQ(Read(), "; 先頭\r\n[B]\r\nc=3\r\n"_sj);
  EXPECT_FALSE(ini.Write("a", {{"x", "1\n[B]"}}));
}
