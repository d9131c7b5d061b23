#include <QLoggingCategory>

#include <random>

#include "platform/text.h"
#include "tiff_file.h"

namespace {

std::vector<TiffTag> Tags(std::uint32_t width, std::uint32_t rows, std::uint32_t compression,
                          const std::vector<TiffTag>& others = {}) {
  std::vector<TiffTag> tags = {{256, kShort, {width}}, {257, kShort, {rows}}, {259, kShort, {compression}}};
  tags.insert(tags.end(), others.begin(), others.end());
  return tags;
}

std::string Reversed(std::string bytes) {
  for (char& byte : bytes) {
    std::uint8_t turned = 0;
    for (int bit = 0; bit < 8; ++bit) turned |= static_cast<std::uint8_t>((byte >> bit & 1) << (7 - bit));
    byte = static_cast<char>(turned);
  }
  return bytes;
}

const TiffTag kZeroIsBlack{262, kShort, {1}};
const TiffTag kLowestBitFirst{266, kShort, {2}};

// Codes of the fax standard.
const std::string kEol = "000000000001 ";
const std::string kWhite4 = "1011 ";
const std::string kWhite5 = "1100 ";
const std::string kWhite9 = "10100 ";
const std::string kBlack3 = "10 ";
const std::string kBlack4 = "011 ";
const std::string kFirstRow = kWhite5 + kBlack4;                // ".....####"
const std::string kSameAsAbove = "1 1 1 ";                      // both changes, and the end
const std::string kOneLeft = "010 1 1 ";                        // the first change a pixel earlier
const std::string kFaxRow = "001 " + kWhite5 + kBlack3 + "1 ";  // ".....###."

}  // namespace

TEST(TiffPage, ShowsTheSamePixelsInEveryCoding) {
  const std::string faxT4 = Bits(kEol + kFirstRow + kEol + kWhite9 + kEol + kFirstRow + kEol);
  const std::string faxT6 = Bits(kFaxRow + kOneLeft + kSameAsAbove + kEol + kEol);
  const std::string plain("\x80\x00\x60\x80", 4);
  const std::string inverted("\x7F\xFF\x9F\x7F", 4);
  const struct {
    const char* what;
    TiffFile file;
    const char* pixels;
  } cases[] = {
      {"plain", TiffFile().Page(Tags(9, 2, 1), {plain}), "#........|.##.....#"},
      {"big end first", TiffFile(true).Page(Tags(9, 2, 1), {plain}, kShort), "#........|.##.....#"},
      {"zero is black", TiffFile().Page(Tags(9, 2, 1, {kZeroIsBlack}), {inverted}), "#........|.##.....#"},
      {"lowest bit first", TiffFile().Page(Tags(9, 2, 1, {kLowestBitFirst}), {Reversed(plain)}), "#........|.##.....#"},
      {"strips with short places",
       TiffFile().Page(Tags(9, 3, 1, {{278, kShort, {1}}}), {plain.substr(0, 2), plain.substr(2), plain}, kShort),
       "#........|.##.....#|#........"},
      {"fewer strips than rows", TiffFile().Page(Tags(9, 3, 1, {{278, kShort, {1}}}), {plain, plain}),
       "#........|#........|........."},
      {"rows cut off", TiffFile().Page(Tags(9, 3, 1), {plain.substr(0, 1)}), "#........|.........|........."},
      {"T.4", TiffFile().Page(Tags(9, 3, 3), {faxT4}), ".....####|.........|.....####"},
      {"T.4 without marks", TiffFile().Page(Tags(9, 2, 3), {Bits(kFirstRow + kFirstRow)}), ".....####|.....####"},
      {"T.4 with a row cut short",
       TiffFile().Page(Tags(9, 3, 3), {Bits(kEol + kFirstRow + kEol + kWhite4 + kEol + kFirstRow)}),
       ".....####|.........|.....####"},
      {"T.4 with a broken row",
       TiffFile().Page(Tags(9, 3, 3), {Bits(kEol + kWhite4 + kBlack3 + "00000000 110" + kEol + kFirstRow + kEol)}),
       "....###..|.....####|........."},
      {"T.4, zero is black", TiffFile().Page(Tags(9, 3, 3, {kZeroIsBlack}), {faxT4}), "#####....|#########|#####...."},
      {"T.6", TiffFile().Page(Tags(9, 3, 4), {faxT6}), ".....###.|....####.|....####."},
      {"T.6, lowest bit first", TiffFile().Page(Tags(9, 3, 4, {kLowestBitFirst}), {Reversed(faxT6)}),
       ".....###.|....####.|....####."},
      {"T.6, zero is black", TiffFile().Page(Tags(9, 2, 4, {kZeroIsBlack}), {faxT6}), "#####...#|####....#"},
      {"T.6 in strips, each after a white row",
       TiffFile().Page(Tags(9, 4, 4, {{278, kLong, {2}}}), {faxT6, Bits("1 " + kFaxRow)}),
       ".....###.|....####.|.........|.....###."},
      {"T.6 that ends early", TiffFile().Page(Tags(9, 3, 4), {Bits(kFaxRow + kEol + kEol)}),
       ".....###.|.........|........."},
  };
  for (const auto& c : cases) {
    Raster raster(c.file.Bytes());
    EXPECT_EQ(PXioExpandRstrData(nullptr, &raster, 1), 1) << c.what;
    EXPECT_EQ(Pixels(raster), c.pixels) << c.what;
  }
}

TEST(TiffPage, IsAsLargeAsItsResolutionSays) {
  const struct {
    std::vector<TiffTag> tags;
    double width;
    double height;
  } cases[] = {
      {{}, 90 * 25.4 / 96, 60 * 25.4 / 96},
      {{{282, kRational, {300000, 1000}}, {283, kRational, {1, 0}}}, 90 * 25.4 / 300, 60 * 25.4 / 96},
      {{{282, kRational, {11811, 100}}, {283, kRational, {1181, 10}}, {296, kShort, {3}}},
       90 * 1000 / 11811.0,
       60 * 100 / 1181.0},
      {{{282, kRational, {300, 1}}, {296, kShort, {1}}}, 90, 60},
  };
  for (const bool isBigEndian : {false, true}) {
    for (const auto& c : cases) {
      Raster raster(TiffFile(isBigEndian).Page(Tags(90, 60, 1, c.tags), {std::string(720, 'x')}).Bytes());
      raster.raster.angle = 0.5;
      EXPECT_EQ(PXioExpandRstrData(nullptr, &raster, 0), 1);
      EXPECT_NEAR(raster.raster.width, c.width, 1e-9);
      EXPECT_NEAR(raster.raster.height, c.height, 1e-9);
      EXPECT_NEAR(raster.raster.sine, std::sin(0.5), 1e-12);
      EXPECT_TRUE(raster.raster.scaleY == 1);
    }
  }
}

namespace {
std::string logged;
}

TEST(TiffPage, IsRefusedForAReasonThatTheLogTells) {
  const std::string strip(100, 'x');
  const auto page = [&](std::vector<TiffTag> tags) { return TiffFile().Page(std::move(tags), {strip}).Bytes(); };
  TiffFile circle;
  circle.Page(Tags(9, 2, 1), {strip}).Page(Tags(9, 2, 1), {strip});
  circle.Link(8 + strip.size());
  std::string newer = page(Tags(9, 2, 1));
  newer[2] = 43;
  const struct {
    const char* what;
    std::string file;
    const char* log;
  } cases[] = {
      {"grey", page(Tags(9, 2, 1, {{258, kShort, {8}}})), "未対応:2値図面でない 8"},
      {"colours", page(Tags(9, 2, 1, {{258, kShort, {8, 8, 8}}, {277, kShort, {3}}})), "未対応:2値図面でない 8"},
      {"LZW", page(Tags(9, 2, 5)), "未対応:圧縮種別エラー 5"},
      {"PackBits", page(Tags(9, 2, 32773)), "未対応:圧縮種別エラー 32773"},
      {"T.4 in two dimensions", page(Tags(9, 2, 3, {{292, kLong, {1}}})), "未対応:圧縮種別エラー 3"},
      {"no strips", TiffFile().Page(Tags(9, 2, 1), {}).Bytes(), ""},
      {"a strip outside", TiffFile().Page(Tags(9, 2, 1, {{273, kLong, {5000}}}), {}).Bytes(), ""},
      {"nothing in its strip", TiffFile().Page(Tags(9, 2, 4), {std::string(9, '\0')}).Bytes(), ""},
      {"more pixels than a file can hold",
       page({{256, kLong, {1U << 31}}, {257, kLong, {1U << 31}}, {259, kShort, {4}}}), ""},
      {"a width that is no number", page({{256, kByte, {}, "9"}}), "IFD読み取りエラー"},
      {"pages in a circle", circle.Bytes(), "s3err"},
      {"another version", newer, "バージョンエラー 43"},
      {"cut in the directory", page(Tags(9, 2, 1)).substr(0, 120), "IFD読み取りエラー"},
      {"a single byte", "I", "整数の格納方式読み取りエラー"},
  };
  QLoggingCategory::setFilterRules(QStringLiteral("drawdb.debug=true"));
  const auto previous = qInstallMessageHandler(
      [](QtMsgType, const QMessageLogContext&, const QString& text) { logged += text.toStdString() + "\n"; });
  for (const auto& c : cases) {
    logged.clear();
    Raster raster(c.file);
    EXPECT_EQ(PXioExpandRstrData(nullptr, &raster, 1), 0) << c.what;
    EXPECT_THAT(logged, testing::HasSubstr(c.log)) << c.what;
  }
  qInstallMessageHandler(previous);
  QLoggingCategory::setFilterRules(QString());

  Raster grey(cases[0].file);  // its size is known all the same
  EXPECT_EQ(PXioExpandRstrData(nullptr, &grey, 1), 0);
  EXPECT_NEAR(grey.raster.width, 9 * 25.4 / 96, 1e-9);
  EXPECT_EQ(PXioGetTiffInfo(circle.Bytes().data(), circle.Bytes().size(), 1), nullptr);
}

TEST(TiffPages, AreCountedAndExpandedOneByOne) {
  TiffFile file;
  file.Page(Tags(8, 1, 1), {"\x81"}).Page(Tags(8, 1, 5), {"?"}).Page(Tags(9, 1, 1), {std::string("\x00\x80", 2)});
  Raster raster(file.Bytes());
  std::vector<PX_ELEMENT> records(3);
  EXPECT_EQ(PXioExpandRstrData(nullptr, &raster, 0), 1);
  EXPECT_EQ(PXioSetMultiTiffBuf(records.data()), 1);
  raster.layer = 5;
  EXPECT_EQ(PXioExpandRstrData(nullptr, &raster, 2), 1);
  EXPECT_EQ(Pixels(records[0]), "#......#");
  EXPECT_EQ(records[1].picture, nullptr);
  EXPECT_EQ(Pixels(records[2]), "........#");
  EXPECT_TRUE(records[2].layer == 5);
  EXPECT_TRUE(records[2].raster.pixelWidth == 9);
  EXPECT_TRUE(raster.raster.pixelWidth == 8);
  for (const PX_ELEMENT& record : records) PXioFreePicture(record.picture);
  PXioClrMultiInfo();
  EXPECT_EQ(PXioExpandRstrData(nullptr, &raster, 2), 0);

  for (const int decode : {0, 1}) {
    PX_TIFF_PAGE* pages = PXioGetTiffInfo(file.Bytes().data(), file.Bytes().size(), decode);
    EXPECT_EQ(PXioGetMultiTiffCount(pages), 3);
    PX_ELEMENT page{};
    EXPECT_EQ(PXioGetTiffElmData(pages, 3, &page), 0);
    EXPECT_EQ(page.type, 0);
    EXPECT_EQ(PXioGetTiffElmData(pages, 2, &page), decode);
    EXPECT_EQ(page.type, PX_TYPE_RASTER);
    EXPECT_TRUE(page.raster.pixelWidth == 9);
    PXioDelTiffInfo(pages);
    EXPECT_EQ(Pixels(page), decode != 0 ? "........#" : "");  // it is the caller's now
    PXioFreePicture(page.picture);
  }
}

TEST(TiffPages, SurviveAnyChange) {
  const std::string files[] = {
      TiffFile()
          .Page(Tags(300, 4, 4, {{278, kShort, {2}}, {282, kRational, {300, 1}}}),
                {Bits(kFaxRow + kOneLeft + kEol + kEol), Bits(kFaxRow + kSameAsAbove)})
          .Page(Tags(30, 3, 3), {Bits(kEol + kFirstRow + kFirstRow + kEol + kWhite9 + kEol)})
          .Bytes(),
      TiffFile(true).Page(Tags(30, 3, 1, {{278, kShort, {1}}}), {"abcd", "efgh", "ijkl"}, kShort).Bytes()};
  std::mt19937 random(3);
  int shown = 0;
  for (int round = 0; round < 20000; ++round) {
    std::string file = files[round % 2];
    for (int change = 0; change <= round % 3; ++change) {
      const std::size_t at = random() % file.size();
      file[at] = static_cast<char>(random() % 2 == 0 ? random() : file[at] ^ (1 << random() % 8));
    }
    if (round % 7 == 0) file.resize(random() % file.size());
    PX_TIFF_PAGE* pages = PXioGetTiffInfo(file.data(), file.size(), 1);
    PXioDelTiffInfo(pages);
    Raster raster(file + "!");
    if (PXioExpandRstrData(nullptr, &raster, 1) == 0) continue;
    ASSERT_NE(PXioGetRasterPixels(raster.picture, nullptr, nullptr), nullptr);
    ++shown;
  }
  EXPECT_GT(shown, 5000);  // or nothing was tried
}
