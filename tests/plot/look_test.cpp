#include "lib/plot/look.h"

#include "../drawdb/db/drawing.h"
#include "../picture.h"
#include "lib/plot/sheet.h"

namespace {

constexpr plot::Paper kPaper{100, 100};
constexpr int kSize = 400;

}  // namespace

// Three lines: white, red with a width of its own, dashed.
TEST(Look, SettingsReplaceWhatTheDrawingSays) {
  NeedFonts();
  Drawing drawing;
  PX_DBHEAD& info = *drawing.info;
  info.scale = 1;
  info.drawingWidth = info.drawingHeight = 100;
  info.styles.colours[1] = {"", 255, 0, 0};
  info.styles.colours[7] = {"", 255, 255, 255};
  info.styles.colours[16] = {"", 0, 0, 0};
  const int colours[] = {7, 1, 7};
  for (int i = 0; i < 3; ++i) {
    PX_ELEMENT line = Line(-40, 30 - 30 * i, 40, 30 - 30 * i);
    line.colour = static_cast<std::uint16_t>(colours[i]);
    line.lineWidth = 2;
    line.lineType = i == 2 ? 4 : 0;
    PXioAppendElement(&line, &drawing);
  }
  info.styles.widths[2] = 1;
  const auto print = [&](const char* settings) {
    plot::Environment environment(plot::Environment::kPrinter, info);
    environment.Read("VERSION=4\n" + std::string(settings));
    const auto styles = std::make_unique<PX_STYLES>();
    QImage picture;
    plot::DrawPreview(drawing, plot::LookOf(environment, info.styles, *styles), kPaper, {}, kSize, picture);
    return picture;
  };
  const auto at = [](const QImage& picture, double x, double y) {
    return picture.pixelColor(static_cast<int>(4 * x), static_cast<int>(4 * y));
  };

  const QImage own = print("");
  EXPECT_EQ(at(own, 50, 20), QColor(Qt::black));
  EXPECT_EQ(at(own, 50, 50), QColor(Qt::red));

  const QImage changed =
      print("PMODE1=1\nPMODE2=1\nPMODE3=1\nColorToPen1=16\nColorToWidth1=4.00mm\nWidthDef2=2\nLTYPE4=20,20\n");
  EXPECT_EQ(at(changed, 50, 48.5), QColor(Qt::black));
  EXPECT_EQ(at(changed, 50, 19.25), QColor(Qt::black));
  EXPECT_EQ(at(changed, 50, 18.5), QColor(Qt::white));
  EXPECT_EQ(at(changed, 20, 80), QColor(Qt::black));
  EXPECT_EQ(at(changed, 40, 80), QColor(Qt::white));
  EXPECT_EQ(at(changed, 60, 80), QColor(Qt::black));
}

TEST(Look, LayersMayGiveTheirLinesAWidth) {
  Drawing drawing;
  drawing.info->scale = 1;
  drawing.info->drawingWidth = drawing.info->drawingHeight = 100;
  for (int i = 0; i < 2; ++i) {
    PX_ELEMENT line = Line(-40, 25 - 50 * i, 40, 25 - 50 * i);
    line.colour = 7;
    line.layer = static_cast<std::uint16_t>(3 + i);
    PXioAppendElement(&line, &drawing);
  }
  std::array<double, kLayers> widths{};
  widths[3] = 4;
  QImage picture;
  plot::DrawPreview(drawing, {.layerWidths = widths.data()}, kPaper, {}, kSize, picture);
  const auto isDark = [&](double y) { return qGray(picture.pixel(kSize / 2, static_cast<int>(4 * y))) < 128; };
  EXPECT_TRUE(isDark(23.5));
  EXPECT_FALSE(isDark(22));
  EXPECT_FALSE(isDark(73.5));
}

// A page that came from another drawing has its colours and widths. Settings go before them.
TEST(Look, PagesKeepTheirOwnStyles) {
  Drawing drawing;
  PX_DBHEAD& info = *drawing.info;
  info.scale = 1;
  info.drawingWidth = info.drawingHeight = 100;
  const auto page = std::make_unique<PX_PAGE>();
  page->info = info;
  page->info.styles.colours[3] = {"", 0, 0, 255};
  page->info.styles.widths[2] = 4;
  page->head.id = 5;
  PXioAddPage(5, page.get(), &drawing);
  PX_ELEMENT line = Line(-40, 0, 40, 0);
  line.page = 5;
  line.colour = 3;
  line.lineWidth = 2;
  PXioAppendElement(&line, &drawing);
  const auto print = [&](const char* settings) {
    plot::Environment environment(plot::Environment::kPrinter, info);
    environment.Read("VERSION=4\n" + std::string(settings));
    const auto styles = std::make_unique<PX_STYLES>();
    QImage picture;
    plot::DrawPreview(drawing, plot::LookOf(environment, info.styles, *styles), kPaper, {}, kSize, picture);
    return std::pair(picture.pixelColor(200, 200), picture.pixelColor(200, 194));
  };
  EXPECT_EQ(print(""), std::pair(QColor(Qt::blue), QColor(Qt::blue)));
  EXPECT_EQ(print("PMODE3=1\nWidthDef2=1\n"), std::pair(QColor(Qt::blue), QColor(Qt::white)));
}
