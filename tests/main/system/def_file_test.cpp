/*
 * Checks how CDefFile reads, changes and saves XML files of settings, and how CCsvParser splits a
 * line into fields. Read writes a text to a file in the test's folder and loads it from there, so
 * encoding and parsing are tested on real bytes. Values come out in Shift_JIS whichever of the two
 * encodings the file declares, and a failed load shows in IsLoaded and in defaults instead of
 * values.
 */
#include "main/system/def_file.h"

#include "main/system/csv.h"
#include "platform/files.h"
#include "user_folder.h"

namespace {

using Texts = std::vector<std::string>;

class DefFile : public UserFolderTest {
 protected:
  CDefFile Read(std::string_view text) {
    platform::FileWriter writer(folder / "test.def");
    EXPECT_TRUE(writer.Write(text.data(), text.size()) && writer.Commit());
    return CDefFile(folder / "test.def");
  }
};

}  // namespace

TEST_F(DefFile, IsReadInTheEncodingThatItDeclares) {
  const std::string content = "<定義><頁><項目>表示,ソ</項目></頁></定義>"_sj;
  const std::string declarations[] = {"<?xml version=\"1.0\" encoding=\"Shift_JIS\"?>",
                                      "<?xml version='1.0' encoding='UTF-8'?>"};
  for (const std::string& declaration : declarations) {
    const bool utf8 = declaration.find("UTF-8") != declaration.npos;
    // The content is Shift_JIS already, so only the UTF-8 case converts it; both have to give the
    // same value.
    const CDefFile file = Read(declaration + (utf8 ? platform::ToUtf8(content) : content));
    ASSERT_TRUE(file.IsLoaded()) << platform::ToUtf8(file.ErrorText());
    EXPECT_EQ(file.GetValue("頁"_sj, "項目"_sj), "表示,ソ"_sj);
  }
}

TEST_F(DefFile, FindsValuesBySectionAndKey) {
  const CDefFile file = Read(
      "<d><A><data><item>1</item>\n<item> 2 </item></data></A>"
      "<B><empty/><!-- no value --></B><A><data><item>3</item></data><dir>x</dir></A></d>");
  // Both sections named A count, and blanks around a value are kept.
  EXPECT_EQ(file.GetValueList("A/data", "item"), (Texts{"1", " 2 ", "3"}));
  EXPECT_EQ(file.GetValue("A", "dir", "none"), "x");
  // An element without text counts as having no value.
  EXPECT_EQ(file.GetValue("B", "empty", "none"), "none");
  EXPECT_EQ(file.GetValue("B/empty", "deeper", "none"), "none");
  EXPECT_EQ(file.GetChildNames("B"), (Texts{"empty"}));
}

TEST_F(DefFile, TakesNothingFromOtherFiles) {
  // The file exists and can be read, so only the refusal to follow the entity leaves k without a
  // value.
  platform::FileWriter secret(folder / "secret");
  ASSERT_TRUE(secret.Write("secret", 6) && secret.Commit());
  const CDefFile file =
      Read("<!DOCTYPE d [<!ENTITY e SYSTEM \"" + (folder / "secret").string() + "\">]><d><A><k>&e;</k></A></d>");
  EXPECT_EQ(file.GetValue("A", "k", "none"), "none");
}

TEST_F(DefFile, TellsWhyItCannotBeRead) {
  for (const CDefFile& file : {Read("<d><A></d>"), Read(""), CDefFile(folder / "missing.def")}) {
    EXPECT_FALSE(file.IsLoaded());
    EXPECT_TRUE(file.ErrorText().starts_with("設定ファイル処理でエラーが発生しました。\n"_sj));
    EXPECT_EQ(file.GetValue("A", "k", "none"), "none");
  }
}

TEST_F(DefFile, KeepsWhatIsSetInCodePage932) {
  CDefFile file =
      Read("<?xml version=\"1.0\" encoding=\"UTF-8\"?><d a=\"1\"><A><k>old</k><e/></A><B><k>\u9D0E\u9DD7</k></B></d>");
  // Setting works on keys that exist; a missing one needs the last argument to be true.
  EXPECT_TRUE(file.SetValue("A", "k", "表 & <ソ>"_sj));
  EXPECT_TRUE(file.SetValue("A", "e", "filled"));
  EXPECT_FALSE(file.SetValue("A", "new", "x"));
  EXPECT_TRUE(file.SetValue("C/deep", "new", "x", true));
  // Index -1 appends, even where L does not exist yet. Index 1 then replaces the second item, and
  // 2, one past the end, fails, which leaves 1 and 3.
  EXPECT_TRUE(file.SetValueAt("L", "item", "1", -1));
  EXPECT_TRUE(file.SetValueAt("L", "item", "2", -1));
  EXPECT_TRUE(file.SetValueAt("L", "item", "3", 1));
  EXPECT_FALSE(file.SetValueAt("L", "item", "4", 2));
  EXPECT_TRUE(file.SetValue("Empty/one", "k", "", true));
  file.RemoveEmptyElements();
  ASSERT_TRUE(file.SaveIndented(folder / "saved.def"));

  const std::string text = platform::ReadFile(folder / "saved.def").value_or("");
  EXPECT_TRUE(text.starts_with("<?xml version=\"1.0\" encoding=\"Shift_JIS\"?>\n<d a=\"1\">\n  <A>\n    <k>表"_sj))
      << text;
  // The character 9DD7, which is 40407 in decimal, is written as a numeric reference.
  EXPECT_NE(text.find("&#40407;"), text.npos) << text;  // a character that the code page lacks
  const CDefFile saved(folder / "saved.def");
  EXPECT_EQ(saved.GetValue("A", "k"), "表 & <ソ>"_sj);
  EXPECT_EQ(saved.GetValue("A", "e"), "filled");
  EXPECT_EQ(saved.GetValue("C/deep", "new"), "x");
  EXPECT_EQ(saved.GetValueList("L", "item"), (Texts{"1", "3"}));
  EXPECT_TRUE(saved.GetChildNames("Empty").empty());
}

// Blanks around a field go, a quote in the middle of an unquoted field stays, a doubled quote
// stays doubled, and a backslash before a quote is dropped.
TEST(Csv, SplitsAtCommasOutsideQuotes) {
  const struct {
    std::string line;
    Texts fields;
  } cases[] = {
      {"", {""}},
      {",", {"", ""}},
      {"a, \"b,c\" ,d", {"a", "b,c", "d"}},
      {"\"x\"\"y\"", {"x\"\"y"}},
      {"\"", {""}},
      {"5\" pipe,6", {"5\" pipe", "6"}},
      {"\"a\\\"b,c\"", {"a\"b,c"}},
      {"\"一覧表\",\"ソ\\\"a\""_sj, {"一覧表"_sj, "ソ\"a"_sj}},  // 表 and ソ end in the byte of a backslash
  };
  for (const auto& [line, fields] : cases) EXPECT_EQ(CCsvParser(line).fields, fields) << platform::ToUtf8(line);
}
