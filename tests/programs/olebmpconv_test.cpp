#include <gsf/gsf-outfile-msole.h>
#include <gsf/gsf-output-stdio.h>
#include <gsf/gsf-utils.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>

#include "platform/files.h"

namespace {

namespace fs = std::filesystem;

std::string Words(std::initializer_list<std::int32_t> words) {
  return {reinterpret_cast<const char*>(std::data(words)), words.size() * 4};
}

// A document with one object that looks like the picture.
void WriteDocument(const fs::path& path, std::int32_t format, const std::string& picture) {
  const std::string bytes =
      Words({-1, format, 4, 1, -1, 2, 0, 1000, 1000, static_cast<std::int32_t>(picture.size())}) + picture;
  gsf_init();
  GsfOutput* const file = gsf_output_stdio_new(path.c_str(), nullptr);
  GsfOutfile* const document = gsf_outfile_msole_new(file);
  GsfOutput* const object = gsf_outfile_new_child(document, "Embedding 1", TRUE);
  GsfOutput* const stream = gsf_outfile_new_child(GSF_OUTFILE(object), "\2OlePres000", FALSE);
  gsf_output_write(stream, bytes.size(), reinterpret_cast<const guint8*>(bytes.data()));
  for (GsfOutput* const each : {stream, object, GSF_OUTPUT(document)}) {  // the last one closes the file, too
    gsf_output_close(each);
    g_object_unref(each);
  }
  g_object_unref(file);
}

// A blue square of 100 by 100 that fills its window, unless that is wider. Then a text stands beside it.
std::string Metafile(std::uint16_t width = 100) {
  std::string records;
  const auto record = [&](std::uint16_t function, std::initializer_list<std::uint16_t> words) {
    records += Words({static_cast<std::int32_t>(words.size() + 3)});
    records.append(reinterpret_cast<const char*>(&function), 2);
    records.append(reinterpret_cast<const char*>(std::data(words)), words.size() * 2);
  };
  record(0x020B, {0, 0});             // where the window begins
  record(0x020C, {100, width});       // and its size
  record(0x02FC, {0, 0, 0x00FF, 0});  // a brush: 0x00BBGGRR in two words
  record(0x012D, {0});
  record(0x041B, {100, 100, 0, 0});
  if (width > 100) {
    record(0x0102, {1});  // on no ground of its own
    record(0x02FB, {static_cast<std::uint16_t>(-80), 0, 0, 0, 400, 0, 128 << 8, 0, 0, 0});
    record(0x012D, {1});
    record(0x0521, {2, 0xBF8A, 10, 110});  // 漢
  }
  record(0, {});
  const std::uint16_t head[] = {1, 9, 0x300, static_cast<std::uint16_t>(records.size() / 2 + 9), 0, 1, 7, 0, 0};
  return std::string(reinterpret_cast<const char*>(head), sizeof head) + records;
}

int Convert(const fs::path& path, const char* switches) {
  return std::system(
      ("timeout 20 " PROGRAM_DIR "/olebmpconv " + std::string(switches) + ' ' + path.string() + " 2>/dev/null")
          .c_str());
}

struct OleBmpConv : testing::Test {
  const fs::path path = fs::temp_directory_path() / ("a " + std::to_string(getpid()) + ".ole");
  const fs::path bitmap = path.string() + ".bmp";
  ~OleBmpConv() override { fs::remove(path), fs::remove(bitmap); }
};

TEST_F(OleBmpConv, WritesTheObjectsPictureAsPixelsInMemory) {
  const std::string red = Words({40, 1, 1, 1 | 24 << 16, 0, 4, 0, 0, 0, 0}) + std::string("\x00\x00\xFF\x00", 4);
  struct Case {
    std::int32_t format;
    std::string picture, pixel;
  };
  for (const Case& c :
       {Case{8, red, std::string("\x00\x00\xFF", 3)}, Case{3, Metafile(), std::string("\xFF\x00\x00", 3)}}) {
    WriteDocument(path, c.format, c.picture);
    ASSERT_EQ(Convert(path, "/X30 /Y20"), 0) << c.format;
    const std::string written = platform::ReadFile(bitmap).value_or("");
    ASSERT_EQ(written.size(), 40U + 92 * 20);  // rows end at a multiple of four bytes
    EXPECT_EQ(written.substr(0, 16), Words({40, 30, 20, 1 | 24 << 16}));
    EXPECT_EQ(written.substr(40 + 92 * 10 + 45, 3), c.pixel) << c.format;
    EXPECT_FALSE(fs::exists(path));
  }
}

TEST_F(OleBmpConv, DrawsTheWholeWindowOfAMetafileWithItsTexts) {
  WriteDocument(path, 3, Metafile(200));
  ASSERT_EQ(Convert(path, "/X80 /Y40"), 0);
  const std::string written = platform::ReadFile(bitmap).value_or("");
  ASSERT_EQ(written.size(), 40U + 240 * 40);
  const auto pixel = [&](std::size_t x, std::size_t y) { return written.substr(40 + 240 * y + 3 * x, 3); };
  EXPECT_EQ(pixel(20, 20), "\xFF" + std::string(2, '\0'));
  EXPECT_EQ(pixel(42, 1), "\xFF\xFF\xFF");
  int dark = 0;
  for (std::size_t y = 0; y < 40; ++y) {
    for (std::size_t x = 44; x < 76; ++x) dark += static_cast<unsigned char>(pixel(x, y)[1]) < 128;
  }
  EXPECT_GT(dark, 60);
  EXPECT_LT(dark, 700);
}

TEST_F(OleBmpConv, IsNotHeldUpByShapesThatTakeTheirPointsBack) {
  constexpr std::int16_t kShapes = 30'000;  // each second one has room for its points, and the next gives them back
  std::vector<std::int16_t> shapes{0x0538, kShapes};
  for (int i = 0; i < kShapes; ++i) shapes.push_back(i % 2 == 0 ? kShapes : -kShapes);
  shapes.resize(shapes.size() + 2 * kShapes + 2);
  const std::string record = Words({static_cast<std::int32_t>(shapes.size() + 2)}) +
                             std::string(reinterpret_cast<const char*>(shapes.data()), shapes.size() * 2);
  std::string picture = Metafile();
  constexpr std::size_t kHead = 18;
  picture.insert(kHead, record);
  WriteDocument(path, 3, picture);
  EXPECT_EQ(Convert(path, "/X30 /Y20"), 0);
}

TEST_F(OleBmpConv, KeepsWhatItCannotDraw) {
  WriteDocument(path, 14, "no metafile of this kind");
  for (const char* switches : {"/X30 /Y20", "/x30 /y20", "/X30"}) {
    EXPECT_NE(Convert(path, switches), 0) << switches;
    EXPECT_TRUE(fs::exists(path));
    EXPECT_FALSE(fs::exists(bitmap));
  }
}

}  // namespace
