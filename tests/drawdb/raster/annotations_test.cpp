/*
 * Builds TIFF pages with annotations byte by byte, imports them into a drawing and checks the
 * lines and texts that result. Small helpers stack up the data: words form blocks, blocks form
 * marks with their points or text, and Page() puts them all into one tag of a page with a single
 * strip. Import() then fills the drawing, and Listed() turns its elements into a string that a
 * table can compare. The last test damages such a file at random and only asks that the import
 * comes back.
 */
#include <cstring>
#include <random>

#include "platform/text.h"
#include "tiff_file.h"

namespace {

// Copies the numbers as they lie in memory, four bytes each, so the byte order is that of the
// machine.
std::string Words(std::initializer_list<std::int32_t> words) {
  return {reinterpret_cast<const char*>(words.begin()), 4 * words.size()};
}

std::string Block(std::int32_t type, const std::string& content) {
  // The size counts the content only, without these two words.
  return Words({type, static_cast<std::int32_t>(content.size())}) + content;
}

std::string Mark(std::int32_t type, int left, int top, const char* font = "") {
  // These 19 words take 76 bytes, and the font name follows them. The 36 is the height of a text
  // in pixels, and 0xFF0000 comes out as red.
  std::string attributes =
      Words({type, left, top, left + 50, top + 50, 0xFF0000, 0, 0, 0, 0, 0, 0, 36, 0, 0, 0, 0, 0, 0});
  attributes += font;
  // Fills up with zeros to the fixed size, which also ends the font name.
  attributes.resize(168);
  return Block(5, attributes);
}

// The content belongs to the block for some writers, for others it follows.
std::string Named(const char* name, const std::string& content, bool belongs = true) {
  std::string head = name;
  // Names take exactly 8 bytes, so "OiGroup" gets one zero. With the length behind it the head has
  // 12 bytes: the content "G" gives a block size of 13 when it belongs to the block and 12 when it
  // follows.
  head.resize(8);
  head += Words({static_cast<std::int32_t>(content.size())});
  return belongs ? Block(6, head + content) : Block(6, head) + content;
}

std::string Points(std::initializer_list<std::int32_t> points) {
  // Two numbers make a point, so the four numbers of kLine count as 2.
  const auto count = static_cast<std::int32_t>(points.size() / 2);
  return Named("OiAnoDat", Words({count, count}) + Words(points));
}

std::string TextOf(const char* text) { return Named("OiAnText", Words({0, 0, 0, 9}) + text + std::string(1, '\0')); }

const std::string kEnd = Named("OiIndex", "1");
const std::string kLine = Points({0, 0, 72, 36});

// A page of 720 by 360 pixels, 254 by 127 mm.
std::string Page(const std::string& annotations) {
  // No unit is given, so TIFF's default of inches holds: 720 pixels at 72 per inch are 10 inches
  // or 254 mm.
  std::vector<TiffTag> tags = {{256, kShort, {720}},
                               {257, kShort, {360}},
                               {259, kShort, {1}},
                               {282, kRational, {72, 1}},
                               {283, kRational, {72, 1}}};
  // Without annotations the tag is left out altogether, and the import then returns 1 instead of
  // 0.
  if (!annotations.empty()) tags.push_back({32932, kByte, {}, Words({0, 1}) + annotations});
  return TiffFile().Page(tags, {"strip"}).Bytes();
}

int Import(const std::string& file, PX_DB& db) {
  PX_TIFF_PAGE* pages = PXioGetTiffInfo(file.data(), file.size(), 0);
  const int result = PXioGetTiffExtCadData(pages, 0, &db);
  PXioDelTiffInfo(pages);
  return result;
}

// "L x,y x,y" for a line, "T x,y text font" for a text.
std::string Listed(PX_DB& db) {
  std::string list;
  PX_ELEMENT e{};
  // The first call passes no node and 0, the later ones the last node and 1, until no node comes
  // back.
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &e, &db); node != nullptr;
       node = PXioReadElement(node, 1, &e, &db)) {
    if (!list.empty()) list += "; ";
    if (e.type == PX_TYPE_LINE) {
      // %g rounds to six digits, so small errors of the conversion to millimetres do not show.
      list += platform::Format("L %g,%g %g,%g", e.line.start.x, e.line.start.y, e.line.end.x, e.line.end.y);
    } else {
      list += platform::Format("T %g,%g %s %s", e.text.position.x, e.text.position.y, e.characters, e.text.font);
    }
  }
  return list;
}

}  // namespace

// The origin is the middle of the page and y points up. Pixel 360,180 is therefore 0,0, and the
// top left corner is -127,63.5. Points count from the corner of their mark: 72,36 lies 72 * 254 /
// 720 = 25.4 to the right and 12.7 down.
TEST(TiffAnnotations, BecomeLinesAndTextsOverThePage) {
  const struct {
    const char* what;
    std::string annotations;
    std::string elements;
  } cases[] = {
      {"a line", Mark(3, 360, 180) + kLine + kEnd, "L 0,0 25.4,-12.7"},
      {"a line with one point", Mark(3, 360, 180) + Points({10, 10}) + kEnd, ""},
      {"a line without length", Mark(3, 0, 0) + Points({0, 0, 0, 0}) + kEnd, ""},
      {"a text", Mark(9, 0, 0, "Arial") + TextOf("pump 1") + kEnd, "T -127,63.5 pump 1 Arial"},
      {"a text without characters", Mark(9, 0, 0, "Arial") + TextOf("") + kEnd, ""},
      {"a sign", Mark(9, 360, 180, "cfont") + TextOf("b") + kEnd, std::string("T 0,0 ") + "○ ＭＳ ゴシック"_sj},
      {"another kind of mark", Mark(5, 0, 0) + kLine + kEnd, ""},
      {"attributes too long", Block(5, std::string(200, '\3')) + kEnd + Mark(3, 360, 180) + kLine + kEnd,
       "L 0,0 25.4,-12.7"},
      {"unknown blocks", Block(9, "abc") + Named("Other", "x") + Mark(3, 360, 180) + kLine + kEnd, "L 0,0 25.4,-12.7"},
      {"content behind its block", Mark(3, 360, 180) + Named("OiGroup", "G", false) + kLine + kEnd, "L 0,0 25.4,-12.7"},
      {"cut short", Mark(3, 360, 180) + kLine + kEnd + Mark(9, 0, 0), "L 0,0 25.4,-12.7"},
  };
  for (const auto& c : cases) {
    Drawing drawing;
    EXPECT_EQ(Import(Page(c.annotations), drawing), 0) << c.what;
    EXPECT_EQ(Listed(drawing), c.elements) << c.what;
  }
  Drawing drawing;
  EXPECT_EQ(Import(Page(""), drawing), 1);
  EXPECT_EQ(PXioGetElmNum(&drawing), 0);
}

TEST(TiffAnnotations, KeepTheirLookAndGroup) {
  Drawing drawing;
  Import(Page(Named("OiGroup", "G1") + Mark(9, 0, 0, "Arial") + TextOf("a") + kEnd + Mark(3, 0, 0) + kLine + kEnd),
         drawing);
  PX_ELEMENT text{};
  PX_NODE* node = PXioReadElement(nullptr, 0, &text, &drawing);
  ASSERT_EQ(text.type, PX_TYPE_TEXT);
  // 36 pixels on this page are 12.7 mm.
  EXPECT_NEAR(text.text.height, 36 * 254.0 / 720, 1e-9);
  // The text holds an index into the drawing's colours, so red is checked by ranges and not by an
  // exact value.
  const PX_COLOUR& colour = drawing.info->styles.colours[text.text.colour];
  EXPECT_TRUE(colour.red > 200 && colour.green < 50 && colour.blue < 50);
  char group[256] = "";
  EXPECT_EQ(PXioGetTagString(node, group), 1);
  EXPECT_STREQ(group, "G1");
  EXPECT_EQ(PXioGetExtrData(node, 3, group), 1);
  EXPECT_STREQ(group, "G1");
  EXPECT_EQ(PXioGetTag(node, 8), 1);
  EXPECT_EQ(PXioGetTag(PXioReadElement(node, 1, nullptr, &drawing), 8), 0);
}

TEST(TiffAnnotations, SurviveAnyChange) {
  const std::string good = Page(Named("OiGroup", "G1") + Mark(9, 5, 5, "cfont") + TextOf("a") + kEnd + Mark(3, 9, 9) +
                                kLine + Named("OiUText", Words({3}) + "abc") + kEnd);
  // Changes begin behind the strip's bytes, so everything up to there stays intact.
  const std::size_t start = good.find("strip") + 5;
  std::mt19937 random(9);
  Drawing drawing;
  for (int round = 0; round < 20000; ++round) {
    std::string file = good;
    for (int change = 0; change <= round % 3; ++change) {
      // A quarter of the changes write 0xFF, which turns sizes and counts into huge or negative
      // numbers. The fixed seed makes every run the same.
      file[start + random() % (file.size() - start)] = static_cast<char>(random() % 4 == 0 ? 0xFF : random());
    }
    Import(file, drawing);
    // Empties the drawing now and then, as it is shared by all 20000 rounds and would keep
    // growing.
    if (round % 100 == 0) PXioAllDeleteElement(&drawing);
  }
}
