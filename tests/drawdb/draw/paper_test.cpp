/*
 * Draws a drawing to a PDF in memory and reads that PDF back as text, to check that characters
 * stay characters, lines stay lines, and both keep their size. Paper draws and unpacks in its
 * constructor. The tests then search its two strings: the raw file for the sheet's size and the
 * font's tables, the unpacked page for what is drawn. Lengths on the page are divided by
 * millimetre to get those on paper.
 */
#include <QBuffer>
#include <QPageSize>
#include <QPdfWriter>
#include <QRegularExpression>

#include "../../picture.h"
#include "../db/drawing.h"
#include "platform/canvas.h"
#include "platform/modules.h"

using namespace Qt::StringLiterals;

namespace {

// The drawing in its true size on a sheet of its own size.
class Paper {
 public:
  explicit Paper(PX_DB& drawing) {
    NeedFonts();
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    {
      const PX_DBHEAD& info = *drawing.info;
      // The canvas, the painter and the writer end with this block, in that order, and only then
      // is the file in the buffer complete.
      QPdfWriter sheet(&buffer);
      sheet.setPageSize(QPageSize(QSizeF(info.paperWidth, info.paperHeight), QPageSize::Millimeter));
      sheet.setPageMargins({});
      millimetre = sheet.resolution() / 25.4;
      PX_DRAWPARAM param{};
      param.background = 0xFFFFFF;
      param.clashMode = 2;
      param.texts = PX_TEXTS_OUTLINES;
      // A length in the drawing times scale is millimetres on paper: 5000 at 0.02 is 100 mm. The
      // origin goes to the middle of the sheet.
      param.zoom = millimetre * info.scale;
      param.centreX = sheet.width() / 2.0;
      param.centreY = sheet.height() / 2.0;
      QPainter painter(&sheet);
      platform::Canvas canvas(painter);
      EXPECT_EQ(PXioDraw(&drawing, &param, &canvas), 1);
    }
    file = QString::fromLatin1(buffer.data());
    // What stands on the page is packed.
    for (qsizetype at = 0; (at = buffer.data().indexOf("stream\n", at)) >= 0; at += 7) {
      const QByteArray packed = buffer.data().mid(at + 7, buffer.data().indexOf("endstream", at + 7) - at - 7);
      // qUncompress expects four bytes of length before the zlib data, which a PDF stream lacks.
      // The search also hits the end of each "endstream"; the test for 0x78, with which the packed
      // data starts, passes over that.
      if (packed.startsWith('\x78')) page += QString::fromLatin1(qUncompress(QByteArray(4, '\0') + packed));
    }
  }

  // The characters in the order in which they are written. The font numbers them and says which is which.
  QString Texts() const {
    QString names(0x10000, u' ');
    static const QRegularExpression ranges(u"<(\\w{4})> <\\w{4}> \\[([^\\]]*)\\]"_s);
    for (const QRegularExpressionMatch& range : ranges.globalMatch(file)) {
      int number = range.captured(1).toInt(nullptr, 16);
      for (const QString& name : range.captured(2).split(u' ', Qt::SkipEmptyParts)) {
        // A range numbers its characters one after the other: <0003> with [<0041> <0042>] makes 3
        // an A and 4 a B. Numbers that no range names stay blanks.
        names[number++] = QChar(name.mid(1, 4).toInt(nullptr, 16));
      }
    }
    QString texts;
    static const QRegularExpression written(u"<(\\w{4})> Tj"_s);
    for (const QRegularExpressionMatch& each : written.globalMatch(page)) {
      texts += names[each.captured(1).toInt(nullptr, 16)];
    }
    return texts;
  }

  double millimetre;
  QString file;
  QString page;
};

}  // namespace

TEST(Paper, TextsStayTextsOnASheetOfTheDrawingsSize) {
  Drawing plan;
  std::int32_t status = 0;
  const std::string sample = platform::ProgramFolder() / "samples" / "floor_plan.kcf";
  ASSERT_EQ(PXioLoadFileOfVTX(sample.c_str(), &plan, &status), 1);
  const Paper paper(plan);
  const QString texts = paper.Texts();
  EXPECT_TRUE(texts.contains(u"リビング・ダイニング"_s)) << texts.toStdString();
  EXPECT_TRUE(texts.contains(u"木造２階建住宅"_s));
  static const QRegularExpression box(u"/MediaBox \\[0 0 ([\\d.]+) ([\\d.]+)"_s);
  const QRegularExpressionMatch size = box.match(paper.file);
  // A PDF counts 72 points to the inch, so 420 mm are 1190.55 and 297 mm are 841.89.
  EXPECT_NEAR(size.captured(1).toDouble(), 420 / 25.4 * 72, 1);
  EXPECT_NEAR(size.captured(2).toDouble(), 297 / 25.4 * 72, 1);
}

TEST(Paper, LinesStayLinesAsLongAndAsWideAsTheyAre) {
  Drawing drawing;
  drawing.info->scale = 0.02;
  drawing.info->paperWidth = 297;
  drawing.info->paperHeight = 210;
  drawing.info->styles.widths[3] = 0.5;
  PX_ELEMENT line = Line(-1000, 500, 4000, 500);  // 100 mm
  line.lineWidth = 3;
  PXioAppendElement(&line, &drawing);
  const Paper paper(drawing);
  static const QRegularExpression stroke(u"([\\d.]+) w [^\\n]*\\n([\\d.]+) ([\\d.]+) m\\n([\\d.]+) ([\\d.]+) l\\n"_s);
  const QRegularExpressionMatch drawn = stroke.match(paper.page);
  ASSERT_TRUE(drawn.hasMatch()) << paper.page.toStdString();
  const auto number = [&](int i) { return drawn.captured(i).toDouble() / paper.millimetre; };
  EXPECT_NEAR(number(1), 0.5, 0.03);
  // The start lies 1000 * 0.02 = 20 mm left of the middle, at 128.5 mm.
  EXPECT_NEAR(number(2), 297 / 2.0 - 20, 0.1);
  EXPECT_NEAR(number(4) - number(2), 100, 1e-3);
  EXPECT_NEAR(number(3), number(5), 1e-9);
}
