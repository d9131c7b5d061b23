#include "app/cmdraster/plotter.h"

#include <QTimer>

#include <numbers>

#include "../drawdb/db/drawing.h"
#include "../main/system/message_boxes.h"
#include "../picture.h"
#include "pdf_page.h"
#include "platform/canvas.h"
#include "platform/modules.h"
#include "print_server.h"

using testing::ElementsAre;

namespace {

constexpr double kPi = std::numbers::pi;
constexpr int kLineTypesOfDrivers = 32;

// An entry of the plug-in, found by its name as other programs find it.
#define ENTRY(name) reinterpret_cast<decltype(&::name)>(Find(#name))

class Plotter : public testing::Test {
 protected:
  ~Plotter() override { ENTRY(pdrv_end)(0); }

  static void* Find(const char* name) {
    static void* const module = platform::LoadModule("cmdraster.dll");
    void* const entry = platform::FindFunction(module, name);
    EXPECT_NE(entry, nullptr) << name;
    return entry;
  }

  int Open(const char* port, const std::string& name = {}, int number = -1) {
    platform::CopyText(types_[1].name, "破線"_sj);
    platform::CopyText(types_[2].name, "一点鎖線"_sj);
    types_[1].pitch = 12;
    types_[1].dash = 6;
    types_[2].pitch = 20;
    types_[2].dash = 8;
    types_[2].dot = 2;
    return ENTRY(pdrv_setup)(number, port, name.c_str(), types_, 0, 9600, 8, 0, 0, 0, 0, 297, 210, &canvas_, "図"_sj,
                             nullptr, 0, 0, nullptr);
  }
  void Start(double originX, double originY) {
    std::uint32_t colours[257] = {0, 0xFFFFFF, 0x0000FF};
    ENTRY(pstart)(0, 0, 0, nullptr, 1, nullptr, originX, originY, nullptr, 0, 0, 0, colours, 0);
  }
  Picture& Shown() {
    ENTRY(pend)("");
    return picture_;
  }
  // Of a circle around (100, 100), how many pieces are lit.
  int Pieces(double radius) {
    Shown();
    int pieces = 0;
    bool before = picture_.IsLitNear(100 + radius, 100);
    for (double angle = 0; angle < 2 * kPi; angle += 0.01) {
      const bool lit = picture_.IsLitNear(100 + radius * std::cos(angle), 100 + radius * std::sin(angle));
      pieces += lit && !before;
      before = lit;
    }
    return pieces;
  }

  MessageBoxes boxes_;
  Picture picture_{200, 200};
  platform::Canvas canvas_{picture_};
  PlotterLineType types_[kLineTypesOfDrivers]{};
};

}  // namespace

TEST_F(Plotter, DrawsLinesOnACanvasOfItsCaller) {
  EXPECT_EQ(ENTRY(pline)(0, 0, 9, 9, 1, 0), 0) << "nothing is open yet";
  EXPECT_EQ(ENTRY(PlotOutAbortChk)(), 0);
  ASSERT_EQ(Open("DISPLAY"), PLOTTER_CANVAS);
  EXPECT_EQ(ENTRY(PlotOutAbortChk)(), 1);
  EXPECT_EQ(ENTRY(GetPrinterDC)(), &canvas_);
  ENTRY(pstepset)(2);
  Start(-10, -20);
  ENTRY(pline)(0, 0, 40, 0, 2 + 16, 0);
  EXPECT_EQ(Shown().Ink(), QRect(20, 40, 81, 1));
  EXPECT_EQ(picture_.At(60, 40), 0xFF0000U);

  picture_.fill(0);
  ENTRY(parc)(40, 30, 20, 0, kPi / 2, 1, 0, 0);  // from x towards y
  const QRect quarter = Shown().Ink();
  EXPECT_NEAR(quarter.left(), 100, 1);
  EXPECT_NEAR(quarter.top(), 100, 1);
  EXPECT_NEAR(quarter.right(), 140, 1);
  EXPECT_NEAR(quarter.bottom(), 140, 1);
  EXPECT_EQ(ENTRY(pdrv_end)(0), 1);
  EXPECT_EQ(ENTRY(GetPrinterDC)(), nullptr);
}

TEST_F(Plotter, DashesOfCurvesAreWhole) {
  ASSERT_EQ(Open("DISPLAY"), PLOTTER_CANVAS);
  Start(-100, -100);
  const struct {
    const char* name;
    double radius, end;
    int lineType;
    int pieces;
  } cases[] = {
      {"circle", 60, 2 * kPi, 1, 31},
      {"circle with dots", 60, 2 * kPi, 2, 36},
      {"arc", 60, kPi / 2, 1, 8},
      {"arc shorter than a dash", 60, 0.08, 1, 1},
  };
  for (const auto& each : cases) {
    picture_.fill(0);
    ENTRY(parc)(0, 0, each.radius, 0, each.end, 1, each.lineType, 0);
    EXPECT_EQ(Pieces(each.radius), each.pieces) << each.name;
  }
  // Without a name the number tells.
  picture_.fill(0);
  ENTRY(pcircle)(0, 0, 60, 1, 3);
  EXPECT_EQ(Pieces(60), 15);
  picture_.fill(0);
  ENTRY(ppoint)(0, 0, 60, 1, 9);
  EXPECT_LE(Pieces(60), 1);
  EXPECT_TRUE(picture_.IsLitNear(160, 100));
}

TEST_F(Plotter, CharactersStandAboutTheirPoints) {
  ASSERT_EQ(Open("DISPLAY"), PLOTTER_CANVAS);
  Start(0, 0);
  const auto draw = [&](const char* face, double angle, auto entry, int character) {
    PX_ELEMENT text = Empty(PX_TYPE_TEXT);
    platform::CopyText(text.text.font, face);
    ENTRY(pelm)(text, 0);
    ENTRY(pcharset)(40, angle, 0, 0.5);
    picture_.fill(0);
    entry(100, 100, 40, angle, 1, character);
    return Shown().Ink();
  };
  // 一, a stroke across the middle of its cell, which is 20 wide and 40 high.
  constexpr int kOne = 0x88EA;
  const QRect upright = draw("ＭＳ ゴシック"_sj, 0, ENTRY(pkanji), kOne);
  EXPECT_NEAR(upright.center().x(), 100, 1);
  EXPECT_NEAR(upright.center().y(), 100, 3);
  EXPECT_NEAR(upright.width(), 18, 2);
  EXPECT_LT(upright.height(), 6);
  const QRect turned = draw("ＭＳ ゴシック"_sj, kPi / 2, ENTRY(pkanjiPV), kOne);
  EXPECT_NEAR(turned.height(), upright.width(), 1);
  const QRect vertical = draw("@ＭＳ ゴシック"_sj, 0, ENTRY(pkanji), kOne);
  EXPECT_NEAR(vertical.height(), upright.width(), 1);
  EXPECT_NEAR(vertical.center().x(), 100, 3);
  const QRect narrow = draw("ＭＳ ゴシック"_sj, 0, ENTRY(pchar), 'H');
  EXPECT_TRUE(QRect(90, 80, 10, 40).contains(narrow)) << "the first half of a cell";
}

TEST_F(Plotter, PicturesFillTheirRectangles) {
  // Two pixels, red above blue.
  const struct {
    std::uint32_t size = 40;
    std::int32_t width = 1, height = 2;
    std::uint16_t planes = 1, bits = 32;
    std::uint32_t more[6] = {};
    std::uint32_t pixels[2] = {0x0000FF, 0xFF0000};
  } bitmap;
  const HeldPicture picture(PXioCreatePicture(&bitmap, sizeof bitmap));
  PX_ELEMENT image = Empty(PX_TYPE_IMAGE);
  image.picture = picture.get();
  image.image.corner = {10, 60, 0};
  image.image.oppositeCorner = {30, 20, 0};
  ASSERT_EQ(Open("DISPLAY"), PLOTTER_CANVAS);
  Start(0, 0);
  EXPECT_EQ(ENTRY(pBmpWrite)(image), 1);
  EXPECT_EQ(Shown().Ink(), QRect(10, 20, 20, 40));
  EXPECT_EQ(picture_.At(20, 22), 0xFF0000U);
  EXPECT_EQ(picture_.At(20, 58), 0x0000FFU);
}

TEST_F(Plotter, RastersStopBetweenTheirBands) {
  constexpr int kSide = 5000;  // pixels: two bands
  const std::vector<std::uint8_t> black((kSide + 15) / 16 * 2 * kSide, 0xFF);
  const HeldPicture picture(PXioCreateRaster(kSide, kSide, black));
  PX_ELEMENT raster = Empty(PX_TYPE_RASTER);
  raster.raster.centre = {50, 50, 0};
  raster.raster.scaleX = raster.raster.scaleY = 1;
  raster.raster.width = 160;  // of a drawing at 1/2: 320 across
  const auto print = ENTRY(RasterPrint);
  const DRECT part{0, 100, 60, 0};
  EXPECT_EQ(print(raster, 0.5, part), RASTER_NO_CANVAS);
  ASSERT_EQ(Open("DISPLAY"), PLOTTER_CANVAS);
  Start(0, 0);
  picture_.fill(0xFFFFFF);
  EXPECT_EQ(print(raster, 0.5, part), RASTER_NO_AREA);
  raster.raster.height = 20;  // 40 high
  EXPECT_EQ(print(raster, 0.5, part), RASTER_NO_PIXELS);
  raster.picture = picture.get();
  EXPECT_EQ(print(raster, 0, part), RASTER_NO_SCALE);
  EXPECT_EQ(print(raster, 0.5, {0, 200, 60, 150}), RASTER_OUTSIDE);

  QTimer::singleShot(0, ENTRY(RasterStop));
  EXPECT_EQ(print(raster, 0.5, part), RASTER_DRAWN);
  canvas_.Flush();
  picture_.invertPixels();
  EXPECT_EQ(picture_.Ink(), QRect(0, 30, 60, 20)) << "the first band";
  picture_.invertPixels();
  ASSERT_EQ(Open("DISPLAY"), PLOTTER_CANVAS);
  Start(0, 0);
  EXPECT_EQ(ENTRY(RasterPrev)(raster, 0.5, part), RASTER_DRAWN);
  canvas_.Flush();
  picture_.invertPixels();
  EXPECT_EQ(picture_.Ink(), QRect(0, 30, 60, 40));
}

TEST_F(Plotter, HandsSheetsToPrinters) {
  const PrintServer server;
  EXPECT_EQ(Open("DRIVER", "gone"), PLOTTER_NONE);
  ASSERT_EQ(Open("DRIVER", "plotter"), PLOTTER_PRINTER);
  Start(0, 0);
  ENTRY(pline)(-40, 30, -20, 30, 0, 0);
  ENTRY(pline)(-30, 20, -30, 40, 0, 0);
  EXPECT_EQ(ENTRY(pdrv_end)(0), 1);
  // 30 mm left of the middle and as much above it; the printer's sheets stand upright.
  EXPECT_TRUE(PdfPage(server.TakePrinted()).CrossNear(105 - 30, 148.5 + 30));

  ASSERT_EQ(Open("DRIVER", "closed"), PLOTTER_PRINTER);
  EXPECT_EQ(ENTRY(pdrv_end)(0), 0);
  ASSERT_EQ(Open("DRIVER", "closed"), PLOTTER_PRINTER);
  EXPECT_EQ(ENTRY(pdrv_end)(1), 1);
  EXPECT_THAT(boxes_.said, ElementsAre(testing::HasSubstr("プリンタが印刷を受け付けていません。"_sj), "中止します"_sj));
}

TEST_F(Plotter, OpensFilesAndPorts) {
  const std::string file = testing::TempDir() + "plotter_test.plt";
  EXPECT_EQ(Open("File", file), PLOTTER_FILE);
  EXPECT_EQ(ENTRY(pdrv_end)(0), 1);
  EXPECT_TRUE(std::filesystem::remove(file));
  EXPECT_EQ(Open("File", "/no such folder/file"), PLOTTER_NONE);
  EXPECT_EQ(Open("プリンタポート LPT9"_sj, {}, 99), PLOTTER_NONE);
  EXPECT_EQ(Open("標準RS-232C    COM1"_sj, {}, 99), PLOTTER_NONE);
  EXPECT_EQ(Open("NT server", {}, 9), PLOTTER_NONE);
}
