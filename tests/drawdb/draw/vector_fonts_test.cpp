/*
 * Draws texts in the vector font and checks their pixels, their measured extents and the widths
 * that dictionary files give them; the last test goes through the list of font names. VectorText
 * makes the element, the two Draw functions put it on a canvas or into a new picture, and Extent
 * measures it without drawing. At zoom 1 a unit of the drawing is a pixel, so measured sizes
 * compare directly with ink. A Dictionary is a file that lives as long as the object, so a test
 * builds its dictionaries before it measures.
 */
#include <fstream>
#include <numbers>
#include <set>

#include "../../picture.h"
#include "../db/drawing.h"
#include "platform/canvas.h"
#include "platform/modules.h"

namespace {

constexpr int kCell = 48;

PX_ELEMENT VectorText(const char* characters, std::string_view font = "VectorFont") {
  PX_ELEMENT text = Text(0, 0, characters);
  text.text.height = kCell;
  text.text.colour = 7;
  text.text.alignment = 3;
  platform::CopyText(text.text.font, font);
  return text;
}

// The lower left corner of the text lies at the one of the picture.
void Draw(const PX_ELEMENT& text, platform::Canvas& canvas, int height = kCell,
          PX_DRAW_TEXTS texts = PX_TEXTS_AS_NAMED) {
  Drawing drawing;
  PX_DRAWPARAM param{};
  param.zoom = 1;
  // The origin lies in the row numbered height, which exists only because pictures are made one
  // pixel larger than the cells they hold.
  param.centreY = height;
  param.what = PX_DRAW_RECORDS;
  param.records = &text;
  param.count = 1;
  param.texts = texts;
  EXPECT_EQ(PXioDraw(&drawing, &param, &canvas), 1);
}

Picture Draw(const PX_ELEMENT& text, int width = kCell, int height = kCell, PX_DRAW_TEXTS texts = PX_TEXTS_AS_NAMED) {
  Picture picture(width + 1, height + 1);
  platform::Canvas canvas(picture);
  Draw(text, canvas, height, texts);
  return picture;
}

std::string Pixels(const Picture& picture) {
  return {reinterpret_cast<const char*>(picture.constBits()), static_cast<std::size_t>(picture.sizeInBytes())};
}

DPOINT Extent(const PX_ELEMENT& text) {
  PX_DICPARAM request{};
  request.text = &text;
  EXPECT_EQ(PXioDicFunction(PX_DIC_TEXT_EXTENT, &request), 1);
  return {request.a, request.b, 0};
}

// Dictionaries that lie beside the program for as long as a test runs.
class Dictionary {
 public:
  Dictionary(const char* name, const std::string& text) : path_(platform::ProgramFolder() / "cfg" / name) {
    // The unnamed stream is closed at the end of this statement, so the file is complete before
    // anything reads it.
    std::ofstream(path_) << text;
  }
  ~Dictionary() { std::filesystem::remove(path_); }
  // The destructor of a copy would delete the file while the original still needs it.
  Dictionary(const Dictionary&) = delete;
  Dictionary& operator=(const Dictionary&) = delete;

 private:
  std::filesystem::path path_;
};

// Ten columns for the code and twenty for each number. A size other than 0 is the text height to
// which advance and gap belong: an advance of 12 in size 12 measures 6 at height 6.
std::string Row(int code, double advance, double gap, double size, double pitch) {
  return platform::Format("%-10d%-20g%-20g%-20g%-20g%-20g\r\n", code, advance, gap, size, 0.0, pitch);
}

}  // namespace

TEST(VectorFont, DrawsEveryCharacterInItsCellAndEachKanjiInItsOwnShape) {
  int characters = 0;
  std::set<std::string> kanji;
  // Lead bytes of Shift-JIS run from 81 to 9F and go on at E0; the codes between are katakana of a
  // single byte.
  for (int lead = 0x81; lead <= 0xEA; lead = lead == 0x9F ? 0xE0 : lead + 1) {
    for (int trail = 0x40; trail <= 0xFC; ++trail) {
      const std::string text = {static_cast<char>(lead), static_cast<char>(trail)};
      const QString character = platform::ToQt(text);
      // 7F is no trail byte, and row 87 holds characters outside JIS X 0208. Codes that stand for
      // no character are passed over too.
      if (trail == 0x7F || lead == 0x87 || text == "　"_sj || character.size() != 1 || character[0] == u'\uFFFD')
        continue;
      ++characters;
      const Picture picture = Draw(VectorText(text.c_str()));
      ASSERT_FALSE(picture.Ink().isEmpty()) << std::hex << lead << trail;
      // Only kanji, from 88 on, enter the set, so its size counts them alone. Other characters may
      // look alike and needn't be new.
      const bool isNew = lead < 0x88 || kanji.insert(Pixels(picture)).second;
      EXPECT_TRUE(isNew) << std::hex << lead << trail;
    }
  }
  EXPECT_EQ(characters, 6878);  // all but the blank
  EXPECT_EQ(kanji.size(), 6355U);
}

TEST(VectorFont, FillsTheCellsThatAreMeasured) {
  struct Case {
    const char* text;  // a blank and a character
    int style;
    double width, height;  // in cells, with a quarter of one between them
    QRectF cell;           // of the character
  };
  // Two half cells and the gap make 0.5 + 0.25 + 0.5 = 1.25, and the second begins at 0.75. In a
  // column a half character stands in the middle, 0.25 from the left, and below the blank and the
  // gap, at 1.25.
  for (const Case& c :
       {Case{"　■"_sj, 0, 2.25, 1, {1.25, 0, 1, 1}},  //
        Case{" 1", 0, 2.25, 1, {1.25, 0, 1, 1}}, Case{" 1", PX_TEXT_HALF_WIDTH, 1.25, 1, {0.75, 0, 0.5, 1}},
        Case{" \x03", PX_TEXT_HALF_WIDTH, 1.25, 1, {0.75, 0, 0.5, 1}},
        Case{"　1"_sj, PX_TEXT_HALF_WIDTH | PX_TEXT_VERTICAL, 1, 2.25, {0.25, 1.25, 0.5, 1}}}) {
    PX_ELEMENT text = VectorText(c.text);
    text.text.style = static_cast<std::uint8_t>(c.style);
    text.text.pitch = kCell / 4;
    const DPOINT extent = Extent(text);
    EXPECT_DOUBLE_EQ(extent.x, kCell * c.width) << c.text;
    EXPECT_DOUBLE_EQ(extent.y, kCell * c.height) << c.text;
    const QRectF cell(c.cell.topLeft() * kCell, c.cell.size() * kCell);
    for (const PX_DRAW_TEXTS drawn : {PX_TEXTS_STROKES, PX_TEXTS_OUTLINES}) {
      const QRectF ink = Draw(text, 3 * kCell, static_cast<int>(c.height * kCell), drawn).Ink();
      // The blank leaves no ink, so all of it must lie in the cell of the second character, give
      // or take a pixel.
      EXPECT_TRUE(cell.adjusted(-1, -1, 1, 1).contains(ink)) << c.text << drawn;
      EXPECT_GT(ink.height(), kCell / 2) << c.text << drawn;
    }
  }
}

TEST(VectorFont, IsTheSameOnPaper) {
  const PX_ELEMENT text = VectorText("永"_sj);
  const Picture kept = Draw(text);  // whose characters are put down as pixels
  Picture drawn(kCell + 1, kCell + 1);
  {
    // The painter has to end before the pixels of drawn are compared.
    QPainter painter(&drawn);
    platform::Canvas canvas(painter);
    Draw(text, canvas);
  }
  for (int i = 0; i < drawn.width() * drawn.height(); ++i) {
    const int x = i % drawn.width();
    const int y = i / drawn.width();
    // Compared both ways, so that neither picture may lack or add a stroke.
    EXPECT_TRUE(!kept.IsLit(x, y) || drawn.IsLitNear(x, y)) << x << " " << y;
    EXPECT_TRUE(!drawn.IsLit(x, y) || kept.IsLitNear(x, y)) << x << " " << y;
  }
}

TEST(VectorFont, StandsInForTheUsualGothicUnlessOutlinesAreWanted) {
  const auto drawn = [](const char* font, PX_DRAW_TEXTS texts) {
    return Pixels(Draw(VectorText("永"_sj, font), kCell, kCell, texts));
  };
  const std::string strokes = drawn("VectorFont", PX_TEXTS_AS_NAMED);
  const std::string outlines = drawn("ＭＳ 明朝"_sj, PX_TEXTS_AS_NAMED);
  // If these two were alike, the equalities below would prove nothing.
  EXPECT_NE(strokes, outlines);
  EXPECT_EQ(drawn("ＭＳ ゴシック"_sj, PX_TEXTS_AS_NAMED), strokes);
  EXPECT_EQ(drawn("", PX_TEXTS_AS_NAMED), strokes);
  EXPECT_EQ(drawn("ＭＳ 明朝"_sj, PX_TEXTS_STROKES), strokes);
  EXPECT_NE(drawn("VectorFont", PX_TEXTS_OUTLINES), strokes);
}

TEST(VectorFont, TakesWidthsFromTheDictionariesThatItNames) {
  const Dictionary latin("vdic_1.dat", "0\r\nAB\r\nroman\r\nRoman letters\r\n;comment\r\n" + Row('1', 3, 1, 6, 9) +
                                           Row('2', 6, 2, 0, 120));  // a size of 0 is the usual one
  const Dictionary nameless("vdic_2.dat", "1\r\nTOOLONG\r\n\r\n\r\n");
  const Dictionary japanese("vdic_3.dat", "1\r\nKAN\r\ngothic\r\nGothic\r\n" + Row(0x88C0, 12, 4, 12, 9));
  const Dictionary raises("vdicoffset.dat", "49                            25\r\n");

  const auto extent = [](const char* characters, const char* font, int style = 0) {
    PX_ELEMENT text = VectorText(characters, font);
    text.text.height = 6;
    text.text.pitch = 100;  // of fonts with equal cells only
    text.text.style = static_cast<std::uint8_t>(style);
    return Extent(text);
  };
  // The gap is that of the character before it, and the last one has none. ABC finds the
  // dictionary AB here.
  EXPECT_DOUBLE_EQ(extent("12", "VectorPF(ABC :KAN )").x, 3 + 1 + 6);
  EXPECT_DOUBLE_EQ(extent("21", "VectorPF(ABC :KAN )").x, 6 + 2 + 3);
  // The row of 安 is for size 12, so at height 6 its 12 and 4 become 6 and 2, and the sum is 15.
  EXPECT_DOUBLE_EQ(extent("1安1"_sj, "VectorPF(AB  :KAN )").x, 3 + 1 + 6 + 2 + 3);
  EXPECT_DOUBLE_EQ(extent("1安"_sj, "VectorPF(AB  :none)").x, 3 + 6);  // no gap beside a character without dictionary
  EXPECT_DOUBLE_EQ(extent("3", "VectorPF(AB  :none)").x, 4.8);
  EXPECT_DOUBLE_EQ(extent("12", "VectorPF(none:none)").x, 12);
  // The pitch of 9 is split into 6.3 for the 1 and 2.7 for the gap below it, which falls away
  // where the 1 stands last: 6.3 + 2.7 + 6 = 15, and 6 + 20 + 6.3 = 32.3.
  EXPECT_DOUBLE_EQ(extent("12", "VectorPF(AB  :KAN )", PX_TEXT_VERTICAL).y, 9 * 0.7 + 9 * 0.3 + 6);
  EXPECT_DOUBLE_EQ(extent("21", "VectorPF(AB  :KAN )", PX_TEXT_VERTICAL).y, 6 + 20 + 9 * 0.7);

  const auto named = [](int function, const char* name) {
    PX_DICPARAM request{};
    platform::CopyText(request.name, name);
    PXioDicFunction(function, &request);
    return std::string(request.name);
  };
  EXPECT_EQ(named(PX_DIC_LATIN_NAME, "ROMAN"), "AB");
  EXPECT_EQ(named(PX_DIC_JAPANESE_NAME, "Roman"), "");
  EXPECT_EQ(named(PX_DIC_LONG_NAME, "KAN"), "Gothic");
  // The file that names itself TOOLONG adds to neither count.
  EXPECT_EQ(PXioGetFontNum(PX_FONT_LATIN), 1);
  EXPECT_EQ(PXioGetFontNum(PX_FONT_JAPANESE), 1);

  PX_ELEMENT column = VectorText("1", "VectorPF(none:KAN )");  // a quarter of its cell higher
  column.text.style = PX_TEXT_VERTICAL;
  // In vdicoffset.dat 49 is the code of the 1, and 25 percent of 48 pixels are 12. The picture is
  // two cells high, so that the raised character still fits.
  const int top = Draw(VectorText("1"), kCell, 2 * kCell).Ink().top();
  EXPECT_NEAR(Draw(column, kCell, 2 * kCell).Ink().top(), top - kCell / 4, 1);
}

TEST(Fonts, ListWhatTextsMayName) {
  NeedFonts();
  std::vector<std::string> faces;
  char name[32];
  for (int i = 0; i < PXioGetFontNum(PX_FONT_FACES); ++i) {
    ASSERT_EQ(PXioGetFontNm(PX_FONT_FACES, i, name), 1);
    faces.emplace_back(name);
  }
  EXPECT_THAT(faces, testing::IsSupersetOf({"ＭＳ ゴシック"_sj, "ＭＳ 明朝"_sj, "@ＭＳ ゴシック"_sj}));
  EXPECT_EQ(std::set(faces.begin(), faces.end()).size(), faces.size());
  // The first index behind the last name fails.
  EXPECT_EQ(PXioGetFontNm(PX_FONT_FACES, static_cast<int>(faces.size()), name), 0);
}
