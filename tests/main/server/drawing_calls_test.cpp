// What commands ask and change of a whole drawing: pages, spaces, tolerances, highlights and rasters.
#include <QImage>

#include <fstream>
#include <sstream>

#include "lib/shared/elements.h"
#include "lib/widgets/host.h"
#include "main/panels/panels.h"
#include "main/server/raster_sheet.h"
#include "platform/canvas.h"
#include "platform/files.h"
#include "running_program.h"

class DrawingCalls : public RunningProgram {
 protected:
  void Do(std::function<void()> act) {
    command = [&](const std::string&) { act(); };
    Run({});
    EXPECT_EQ(PXioCountMarks(GetCurrentCadDb()), 0);
  }
};

namespace {

constexpr double kRight = 1.5707963267948966;

void FindEverything() {
  const PX_SEARCH everything = SearchFor(0xFFFFFFFF);
  KoSET_SERCHMASK(&everything);
}

}  // namespace

TEST_F(DrawingCalls, WorkThePagesOfADrawing) {
  Do([] {
    PX_DBHEAD head;
    KoGET_DB_HEAD(&head);
    platform::CopyText(head.texts[kTextDrawingName], "plan");
    KoSET_DB_HEAD(&head);
    EXPECT_EQ(KoAddPage(3, 0), 1);
    EXPECT_EQ(KoAddPage(5, 3), 1);
    EXPECT_EQ(KoAddPage(5, 3), 0);
    EXPECT_EQ(KoAddPage(6, 4), 0);
    EXPECT_EQ(KoGetPageLv(5), 3);
    EXPECT_EQ(KoGetNextPageID(0), 3);
    EXPECT_EQ(KoGetNextPageID(5), 0);
    EXPECT_EQ(KoGetDownNextPage(3, 0), 5);
    EXPECT_EQ(KoGetUpPageID(5), 3);
    EXPECT_EQ(KoUsePage(4), 0);
    EXPECT_EQ(KoGET_DB_PAGEHEAD(5, &head), 1);
    EXPECT_STREQ(head.texts[kTextDrawingName], "plan");
    EXPECT_EQ(KoSetCurrentPage(257), 0);
    EXPECT_EQ(KoSetCurrentPage(3), 1);

    KoSetPageDspBit(3, 2);
    EXPECT_EQ(KoGetPageDspBit(3), 0);
    EXPECT_EQ(KoGetPageDspBit(5), 1);
    KoSetPageDspBit(3, 1);

    // A page that lies turned, scaled and moved in the drawing keeps elements where the command puts them.
    double scale = 2;
    double angle = kRight;
    EXPECT_EQ(KoSetPageTrans(3, {100, 0, 0}, &scale, &angle), 1);
    PX_NODE* const line = KoAPD_LINE({100, 0, 0}, {100, 20, 0});
    PX_ELEMENT element{};
    KoGET_ELEMENT(line, 0, &element);
    EXPECT_EQ(element.page, 3);
    EXPECT_NEAR(element.line.end.y, 20, 1e-9);
    KoSetTransFg(0);
    KoGET_ELEMENT(line, 0, &element);
    KoSetTransFg(1);
    EXPECT_NEAR(element.line.end.x, 10, 1e-9);
    DPOINT origin{};
    EXPECT_EQ(KoGetPageTrans(3, &origin, &scale, &angle), 1);
    EXPECT_EQ(origin.x, 100);
    EXPECT_EQ(KoGetPageTrans(0, &origin, &scale, &angle), 1);
    EXPECT_EQ(scale, 1);
    EXPECT_EQ(KoGetPageTrans(4, &origin, &scale, &angle), 0);

    const Mark mark(KoMARK_MAKE());
    EXPECT_EQ(KoSET_MARKPAGE(mark.get(), 3), 1);
    EXPECT_EQ(KoSET_MARKPAGE(mark.get(), 0), 0);
    PX_BITS<kLayers> used{};
    EXPECT_EQ(KoLAYER_PAGECHK(3, &used), 1);
    EXPECT_TRUE(used.Has(element.layer));
  });
}

TEST_F(DrawingCalls, ShowAViewportAsLargeAsTheWindow) {
  PX_ELEMENT frame{};
  frame.type = PX_TYPE_VIEWPORT;
  frame.viewport = {.start = {0, 100, 0}, .end = {200, 0, 0}, .scale = 0.5, .angle = 0, .reference = {0, 0, 0}};
  Do([&] {
    PX_NODE* const line = KoAPD_LINE({0, 0, 0}, {100, 0, 0});
    PX_NODE* viewport = nullptr;
    EXPECT_EQ(KoCountViewPort(&viewport), 0);
    DPOINT corner{};
    DPOINT opposite{};
    KoDspPaper();
    EXPECT_EQ(KoGetSpace(), 1);
    EXPECT_EQ(KoGetDspRect(1, &corner, &opposite), 1);
    EXPECT_GT(opposite.x - corner.x, GetCurrentCadDb()->info->drawingWidth);  // the whole sheet, at first sight
    KoAPD_ELEMENT(&frame);
    EXPECT_EQ(KoCountViewPort(&viewport), 1);
    EXPECT_EQ(KoDspView(line), 0);
    EXPECT_EQ(KoDspView(viewport), 1);
    EXPECT_EQ(KoGetSpace(), 2);
    PX_ELEMENT seen{};
    KoGET_ELEMENT(line, 0, &seen);
    EXPECT_EQ(seen.line.start.x, 200);
    EXPECT_EQ(seen.line.end.x, 300) << "it is as long as in the model";
    EXPECT_EQ(KoGetDspRect(2, &corner, &opposite), 1);
    EXPECT_LT(corner.x, 0);
    EXPECT_GT(opposite.x, 400);
    KoDspModel();
    KoGET_ELEMENT(line, 0, &seen);
    EXPECT_EQ(seen.line.end.x, 100);
  });
}

TEST_F(DrawingCalls, AskForTheHighlightWithoutChangingIt) {
  const int users = GetCadSystem().setup.iHighlightColor;
  Do([&] {
    EXPECT_EQ(KoGET_HILIGHT_COLOR(), users);
    KoSET_HILIGHT_COL(5, 1);
    EXPECT_EQ(KoGET_HILIGHT_COLOR(), 5);
    KoSET_HILIGHT_BLINK(0);
    EXPECT_EQ(KoGET_HILIGHT_COLOR(), 5);
    KoDSP_HILIGHT_ON(KoAPD_LINE({0, 0, 0}, {100, 0, 0}));
  });
  EXPECT_EQ(GetCurrentCadDb()->highlighted, 0);
  Do([&] { EXPECT_EQ(KoGET_HILIGHT_COLOR(), users); });
}

TEST_F(DrawingCalls, HoldTheLayerAsLongAsTheyNeedIt) {
  TheHost().drawing = GetCurrentCadDb;
  const auto mayChoose = [] {
    QCoreApplication::processEvents();
    return WorkTool(3312, KoLayNamePtr(0));
  };
  Do([&] {
    KoSetLayName(0, "walls", "");
    EXPECT_TRUE(mayChoose());
    KoLayerMoveFg(1);
    EXPECT_FALSE(mayChoose());
    KoLayerMoveFg(0);
    EXPECT_TRUE(mayChoose());
    KoLayerMoveFg(1);
  });
  EXPECT_TRUE(mayChoose());
  TheHost() = {};
}

TEST_F(DrawingCalls, KeepTolerancesWithTheDrawingIfTheUserWantsIt) {
  GetCadSystem().setup.iEpsMode = 1;
  const double shared = GetCadSystem().setup.dEps;
  Do([&] {
    double value = 0;
    KoSetEPS(0.25);
    KoGetEPS(&value);
    EXPECT_EQ(value, 0.25);
    KoSetEPSANGLE(0.125);
    KoGetEPSANGLE(&value);
    EXPECT_NEAR(value, 0.125, 1e-12);
  });
  EXPECT_EQ(GetCadSystem().setup.dEps, shared);
  EXPECT_EQ(GetCurrentCadDb()->info->tolerance, 0.25);
}

TEST_F(DrawingCalls, FindTheirWayOnAScannedSheet) {
  Do([] {
    PX_DBHEAD head;
    KoGET_DB_HEAD(&head);
    head.paperWidth = 420;
    head.paperHeight = 297;
    head.scale = 0.5;
    KoSET_DB_HEAD(&head);
    EXPECT_EQ(VtRst_MAKE(400), 1);
    EXPECT_EQ(VtRst_MAKE(400), 0);
    EXPECT_EQ(VtRst_CHKRSTR(), 1);
    PX_ELEMENT sheet{};
    EXPECT_EQ(VtRst_SYSINFO(&sheet), 1);
    EXPECT_EQ(sheet.raster.pixelWidth, 6614);
    EXPECT_EQ(sheet.raster.rows, 4677);

    DPOINT point = sheet.raster.centre;
    VtDrawToRstr(&point);
    EXPECT_EQ(point.x, 3307);
    VtRstrToDraw(&point);
    EXPECT_NEAR(point.x, sheet.raster.centre.x, 1e-6);
    DPOINT corner{-1e6, 1e6, 0};
    DPOINT opposite{1e6, -1e6, 0};
    EXPECT_EQ(VtGetActualRstrRange(&corner, &opposite), 1);
    EXPECT_NEAR(opposite.x - corner.x, 6614 / 400.0 * 25.4 / 0.5, 1e-6);

    std::uint8_t pixels[4] = {1, 1, 1, 1};
    EXPECT_EQ(VtRst_GETDATA(nullptr, 10, 10, 20, 12, 0, pixels, 10, 2), 1);
    EXPECT_EQ(pixels[0], 0);
    std::int32_t error = 1;
    EXPECT_EQ(VtRst_CompressRstrData(KoGET_ELEMENT(nullptr, 0, &sheet), &error), 1);
    EXPECT_EQ(VtRst_DELRSTR(nullptr), 1);
    EXPECT_EQ(VtRst_CHKRSTR(), 0);
  });
}

// A line of single pixels, scanned with a pixel for each drawing unit.
TEST_F(DrawingCalls, SnapToTheEndsOfScannedLines) {
  std::vector<std::uint8_t> pixels(12 * 100);  // 96 pixels in each row
  std::fill_n(pixels.begin() + 12 * 50 + 2, 8, std::uint8_t{0xFF});
  PX_DB* const db = GetCurrentCadDb();
  db->info->scale = 1;
  PX_ELEMENT sheet{};
  sheet.type = PX_TYPE_RASTER;
  sheet.picture = PXioCreateRaster(96, 100, pixels);
  sheet.raster.compression = 4;
  ASSERT_EQ(PXioCompRstrData(db, &sheet, 0, nullptr), 1);
  ASSERT_EQ(PXioExpandRstrData(db, &sheet, 1), 1);
  sheet.raster.width = 96;
  sheet.raster.height = 100;
  PXioAppendElement(&sheet, db);
  PXioFreePicture(sheet.picture);
  const auto end = DetectRasterPoint({-30, 3, 0}, db, 0);
  ASSERT_TRUE(end);
  EXPECT_NEAR(end->x, -31.5, 1e-9);
  EXPECT_NEAR(end->y, -0.5, 1e-9);
  EXPECT_FALSE(DetectRasterPoint({0, 3, 0}, db, 0));
}

// Turned by a right angle and halved, where one black pixel of four makes the smaller one black.
TEST_F(DrawingCalls, CutPixelsOutOfABitmap) {
  Do([] {
    const std::uint8_t source[] = {0x80, 0, 0, 0, 0, 0, 0, 0};  // 4 x 4, the upper left one is black
    std::uint8_t output[4] = {};
    EXPECT_EQ(VtRst_GETDATAEXT(-1, -1, 1, 1, 0, 0, 4, 4, source, 0, 2, output, 1, 1), 1);
    EXPECT_EQ(output[0], 0x80);
    EXPECT_EQ(output[2], 0);
    EXPECT_EQ(VtRst_GETDATAEXT(-1, -1, 1, 1, 0, 0, 4, 4, source, 0, 2, output, 0, 1), 0);
  });
}

TEST_F(DrawingCalls, OpenSaveAndCloseDrawingsByName) {
  const std::string file = UserFolder() / "plan.kcf";
  std::int32_t status = 0;
  ASSERT_EQ(PXioSaveFileOfVTX(file.c_str(), GetCurrentCadDb(), &status), 1);
  Do([&] {
    KoAPD_LINE({0, 0, 0}, {1, 0, 0});  // keeps the first window open
    EXPECT_EQ(KoOpenFile(file.c_str()), 1);
    KoAPD_LINE({0, 0, 0}, {2, 0, 0});
    EXPECT_EQ(KoCompulsionSave((file + "x").c_str()), 0);
    EXPECT_FALSE(std::filesystem::exists(file + "x"));
    EXPECT_EQ(KoCompulsionSave(file.c_str()), 1);
    EXPECT_EQ(KoCloseFile(file.c_str()), 1);
    EXPECT_EQ(KoGET_NUM(), 1);  // it stays until the command has ended
  });
  while (GetNextCadWnd(GetCurrentCadWnd()) != nullptr) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// ---- what a command leaves behind ----

TEST_F(DrawingCalls, LeaveNothingBehindWhereverACommandFails) {
  const std::function<void()> steps[] = {
      [] { KoLOCK_DB(); },
      [] {
        KoDSP_HILIGHT_ON(KoAPD_LINE({0, 0, 0}, {100, 0, 0}));
      },
      [] {
        FindEverything();
        KoDSP_HILIGHT_MON(KoSERCH_EW(nullptr));
      },
      [] {
        VtTempDBCreate();
        PX_ELEMENT line{};
        line.type = PX_TYPE_LINE;
        VtTempAddElement(&line);
      },
      [] { KoINIT_PBOX(KoMAKE_PBOX("panel"), 100, 50); },
      [] { KoSTOP_UNDO(); },
  };
  for (std::size_t failing = 0; failing < std::size(steps); ++failing) {
    SCOPED_TRACE(failing);
    command = [&](const std::string&) {
      for (std::size_t i = 0; i <= failing; ++i) steps[i]();
      throw std::runtime_error("out of ideas");
    };
    Run({});
    EXPECT_EQ(PXioCountMarks(GetCurrentCadDb()), 0);
    EXPECT_EQ(GetCurrentCadDb()->highlighted, 0);
    EXPECT_FALSE(IsSelectionPending());
    EXPECT_EQ(CountPanelBoxes(), 0);
    Do([] {
      PX_ELEMENT element{};
      EXPECT_EQ(VtTempReadElement(nullptr, 0, &element), nullptr);
    });
  }
}
