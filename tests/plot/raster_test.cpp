#include "lib/plot/raster.h"

#include "../drawdb/db/drawing.h"
#include "../picture.h"
#include "platform/canvas.h"

namespace {

constexpr int kSize = 800;

QImage Draw(PX_DB& drawing, bool rasters) {
  PX_DRAWPARAM look{};
  look.background = 0xFFFFFF;
  look.clashMode = 2;
  look.zoom = 0.08;
  look.centreX = look.centreY = kSize / 2.0;
  look.leaveOutRasters = !rasters;
  QImage picture(kSize, kSize, QImage::Format_RGB32);
  picture.fill(Qt::white);
  platform::Canvas canvas(picture);
  PXioDraw(&drawing, &look, &canvas);
  canvas.Flush();
  return picture;
}

// Of the dark pixels, how many have one of the other picture beside them.
double ShareFoundIn(const QImage& other, const QImage& picture) {
  const auto isDark = [](const QImage& image, int x, int y) { return qGray(image.pixel(x, y)) < 200; };
  int dark = 0;
  int found = 0;
  for (int y = 2; y < kSize - 2; ++y) {
    for (int x = 2; x < kSize - 2; ++x) {
      if (!isDark(picture, x, y)) continue;
      ++dark;
      bool isNear = false;
      for (int i = 0; i < 9; ++i) isNear = isNear || isDark(other, x + i % 3 - 1, y + i / 3 - 1);
      found += isNear;
    }
  }
  EXPECT_GT(dark, 500);
  return static_cast<double>(found) / dark;
}

}  // namespace

TEST(Raster, LinesStayWhereTheyAreHoweverTheSheetLies) {
  NeedFonts();
  struct Case {
    const char* name;
    double angle, scaleX, scaleY;
  };
  for (const Case& each : {Case{"upright", 0, 1, 1}, Case{"turned", 0.5, 1, 1}, Case{"uneven", 0, 0.8, 1.3},
                           Case{"turned and uneven", -2.2, 1.2, 0.9}}) {
    SCOPED_TRACE(each.name);
    Drawing lines;
    lines.info->scale = 0.02;
    PX_ELEMENT circle = Empty(PX_TYPE_CIRCLE);
    circle.circle = {{900, 500, 0}, 700};
    for (PX_ELEMENT element : {Line(-1500, -1000, 1700, 900), Line(-1200, 1100, -1200, -900), circle}) {
      element.colour = 7;  // white on the screen
      PXioAppendElement(&element, &lines);
    }
    PX_ELEMENT raster = Empty(PX_TYPE_RASTER);
    raster.raster.centre = {100, 50, 0};
    raster.raster.width = 150;  // millimetres
    raster.raster.height = 120;
    raster.raster.angle = each.angle;
    raster.raster.scaleX = each.scaleX;
    raster.raster.scaleY = each.scaleY;
    raster.raster.pixelWidth = 1501;
    raster.raster.rows = 1200;  // more than one band
    const HeldPicture picture = plot::Rasterise(lines, {}, raster);
    ASSERT_TRUE(picture);
    const HeldPicture again = [&] {  // what is there already stays
      Drawing empty;
      empty.info->scale = 0.02;
      raster.picture = picture.get();
      return plot::Rasterise(empty, {}, raster);
    }();

    Drawing sheet;
    sheet.info->scale = 0.02;
    raster.picture = again.get();
    PXioAppendElement(&raster, &sheet);
    const QImage drawn = Draw(lines, false);
    const QImage rasterised = Draw(sheet, true);
    EXPECT_GT(ShareFoundIn(rasterised, drawn), 0.97);
    EXPECT_GT(ShareFoundIn(drawn, rasterised), 0.97);
  }
}

TEST(Raster, LinesFillThePixelsThatTheyPass) {
  NeedFonts();
  constexpr int kSide = 100;
  constexpr QPointF kMiddles[] = {{50, 30.5}, {69.5, 50}, {50, 69.5}, {30.5, 50}};
  for (const int turns : {0, 1, 2, 3}) {
    for (const double width : {0.0, 3.0}) {
      Drawing lines;
      lines.info->scale = 1;
      lines.info->styles.widths[2] = width;
      PX_ELEMENT line = Line(-35.5, 19.5, 35.5, 19.5);  // through the middle of row 30, from column 14 to 85
      line.colour = 7;
      line.lineWidth = 2;
      PXioAppendElement(&line, &lines);
      PX_ELEMENT raster = Empty(PX_TYPE_RASTER);
      raster.raster.width = raster.raster.height = kSide;
      raster.raster.scaleX = raster.raster.scaleY = 1;
      raster.raster.angle = turns * std::numbers::pi / 2;
      raster.raster.pixelWidth = raster.raster.rows = kSide;
      const HeldPicture picture = plot::Rasterise(lines, {}, raster);
      int columns = 0;
      int rows = 0;
      const auto* const bits = static_cast<const std::uint8_t*>(PXioGetRasterPixels(picture.get(), &columns, &rows));
      QRect ink;
      for (int y = 0; y < rows; ++y) {
        for (int x = 0; x < columns; ++x) {
          if ((bits[y * ((columns + 15) / 16 * 2) + x / 8] & 0x80 >> x % 8) != 0) ink |= QRect(x, y, 1, 1);
        }
      }
      EXPECT_EQ(QRectF(ink).center(), kMiddles[turns]) << turns << ", " << width;
      EXPECT_EQ(std::min(ink.width(), ink.height()), width == 0 ? 1 : 3);
    }
  }
}
