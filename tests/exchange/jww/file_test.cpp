/*
 * Reads JWW drawings from bytes assembled out of hand-typed descriptions and checks what comes
 * out. Typed puts the typed header before a typed body for one version, and MustRead turns these
 * bytes into a Drawing. The tests then look at single values, at the bytes that Write gives back,
 * or at the message for input that Read must refuse.
 */
#include "lib/exchange/jww/file.h"

#include <gtest/gtest.h>

#include "../typed_file.h"

namespace {

using namespace jww;

std::filesystem::path Folder() { return std::filesystem::path(TEST_DATA_DIR) / "jww"; }

std::string Typed(const char* name, int version) {
  return TypedFile(Folder() / "header.txt", version) + TypedFile(Folder() / name, version);
}

// Throws because googletest's ASSERT macros cannot stand in a function that returns a value; the
// exception fails just the test at hand.
Drawing MustRead(const std::string& bytes) {
  std::string why;
  std::optional<Drawing> drawing = Read(bytes, why);
  if (!drawing) throw std::runtime_error(platform::ToUtf8(why));
  return *drawing;
}

TEST(JwwFile, HasTheSameElementsInEveryVersion) {
  std::string first;
  for (const int version : {230, 300, 351, 420, 600, 700}) {
    Drawing elements;
    // Only the records go into a fresh Drawing, so differences between the heads of the versions
    // cannot reach the compared bytes.
    elements.records = MustRead(Typed("drawing.txt", version)).records;
    ASSERT_EQ(elements.records.size(), 7U) << version;
    Sunpou& dimension = *std::get<Far<Sunpou>>(elements.records[5]);
    EXPECT_EQ(dimension.isSxf, 0);
    dimension = {dimension.head, dimension.line, dimension.text};  // what is behind them has no meaning
    const std::string bytes = Write(elements);
    if (first.empty()) first = bytes;
    EXPECT_TRUE(bytes == first) << version;
  }
}

TEST(JwwFile, IsWrittenAsItWasTyped) {
  for (const char* name : {"drawing.txt", "classes.txt"}) {
    std::string typed = TypedFile(Folder() / name, 420);
    // The explicit 6 keeps the zero byte inside the pattern from ending the string. Replacing
    // three bytes turns FF 03 00 "ABC" into 03 "ABC".
    const std::size_t longForm = typed.find(std::string("\xFF\x03\0ABC", 6));  // of a length: ours is the short one
    if (longForm != std::string::npos) typed.replace(longForm, 3, "\x03");
    Drawing drawing = MustRead(Typed(name, 420));
    const std::string written = Write(drawing);
    ASSERT_GT(written.size(), typed.size());
    EXPECT_TRUE(written.ends_with(typed)) << name;
  }
}

TEST(JwwFile, TellsOfLayersColoursAndLineTypes) {
  const Drawing drawing = MustRead(Typed("drawing.txt", 700));
  EXPECT_EQ(drawing.memo, "1階平面"_sj);
  EXPECT_EQ(drawing.paper, 3U);
  EXPECT_EQ(drawing.groups[1].writeLayer, 5U);
  EXPECT_EQ(drawing.groups[0].layers[3].state, 1U);
  EXPECT_EQ(drawing.groups[15].scale, 50);
  EXPECT_EQ(drawing.layerNames[1][5], "設備"_sj);
  EXPECT_EQ(drawing.groupNames[1], "機械"_sj);
  EXPECT_EQ(drawing.pens[9].colour, 0x808080U);
  EXPECT_EQ(drawing.colours[17].colour, 0x1E140AU);
  EXPECT_EQ(drawing.lineTypes[17].name, "配管"_sj);
  EXPECT_EQ(drawing.lineTypes[17].pitches[3], 2);
}

TEST(JwwFile, HoldsEachClassAndFiguresAndPictures) {
  const Drawing drawing = MustRead(Typed("classes.txt", 700));
  ASSERT_EQ(drawing.records.size(), 16U);
  EXPECT_EQ(std::get<Sen>(drawing.records[0]).head.width, 35);
  EXPECT_EQ(std::get<Ten>(drawing.records[4]).code, 6U);
  EXPECT_EQ((*std::get<Far<Sunpou>>(drawing.records[6])).bases[1].at.y, -41);
  EXPECT_EQ(std::get<Solid>(drawing.records[8]).rgb, 0x0080FFU);
  EXPECT_EQ(std::get<Block>(drawing.records[12]).scaleX, 2);
  EXPECT_EQ(std::get<Moji>(drawing.records[15]).text, "ABC");
  ASSERT_EQ(drawing.figures.size(), 2U);
  EXPECT_EQ(drawing.figures[0].name, "洗面器@@SfigorgFlag@@4"_sj);
  EXPECT_EQ(std::get<Enko>(drawing.figures[0].members[1]).radius, 5);
  EXPECT_EQ(std::get<Block>(drawing.figures[1].members[0]).number, 1U);
  EXPECT_EQ(drawing.pictures.at("dot.bmp").size(), 58U);
}

TEST(JwwFile, GivesAMessageWhereverItIsCut) {
  for (const int version : {230, 700}) {
    const std::string whole = Typed("classes.txt", version);
    for (std::size_t size = 0; size < whole.size(); ++size) {
      std::string why;
      ASSERT_FALSE(Read(std::string_view(whole).substr(0, size), why)) << size;
      ASSERT_NE(why, "");
    }
  }
}

TEST(JwwFile, NamesAClassInThirtyTwoBitsBehindManyElements) {
  Drawing drawing;
  drawing.records.assign(33000, Sen());
  drawing.records.insert(drawing.records.end(), 2, Enko());
  const std::string bytes = Write(drawing);
  // Classes and objects share one count: Sen takes 1 and its objects 2 to 33001, so Enko becomes
  // 33002, which is 0x80EA. The first Enko brings the class name, the second only its number. That
  // no longer fits beside the mark bit of a sixteen-bit word, hence 0x7FFF and then 0x800080EA,
  // low bytes first.
  EXPECT_NE(bytes.find(std::string("\xFF\x7F\xEA\x80\x00\x80", 6)), std::string::npos);
  EXPECT_EQ(MustRead(bytes).records.size(), 33002U);
}

TEST(JwwFile, RefusesVersionsAndClassesThatNobodyKnows) {
  std::string why;
  EXPECT_FALSE(Read(Typed("drawing.txt", 500), why));
  EXPECT_EQ(why, "未対応のバージョンです。【500】"_sj);
  std::string bytes = Typed("drawing.txt", 420);
  // The new name is as long as the old one, so nothing behind it moves and only the name is
  // unknown.
  bytes.replace(bytes.find("CDataEnko"), 9, "CDataFoto");
  EXPECT_FALSE(Read(bytes, why));
  EXPECT_EQ(why, "異常な要素が見つかりました。要素名 = [CDataFoto]"_sj);
}

}  // namespace
