#include <gmock/gmock.h>

#include <QTest>

#include <fstream>

#include "../server/running_program.h"
#include "main/files/file_backup.h"
#include "main/files/files.h"
#include "main/system/papers.h"
#include "main/window/cad_frame.h"
#include "main/window/window_table.h"
#include "platform/files.h"

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class DrawingWindow : public RunningProgram {};
class ClosingDocuments : public RunningProgram {};
class DrawingFiles : public RunningProgram {
 protected:
  static std::string Path(const char* name) { return (UserFolder() / name).string(); }
};

PX_NODE* AppendLine(DPOINT start, DPOINT end) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.colour = 1;
  line.line = {start, end};
  return PXioAppendElement(&line, GetCurrentCadDb());
}

// ---- seeing and pointing ----

TEST_F(DrawingWindow, TakesAClickAtTheExactDrawingPoint) {
  for (const DPOINT point : {DPOINT{0, 0, 0}, DPOINT{100.0 / 3, -0.1, 0}, DPOINT{-9876.54321, 1234.56789, 0}}) {
    Click(point);
    SettleDown();
    DPOINT cursor{};
    ASSERT_EQ(GetCursorWorldPoint(cursor), 1);
    EXPECT_NEAR(cursor.x, point.x, 1e-9);
    EXPECT_NEAR(cursor.y, point.y, 1e-9);
  }
}

TEST_F(DrawingWindow, DoesNotDrawTheDrawingAgainWhenTheCursorMoves) {
  CCadwinView* const view = GetCurrentCadWnd();
  const QImage before = view->grab().toImage();
  DRECT area;
  GetCadWndViewArea(view, area);
  AppendLine({area.left, area.top, 0}, {area.right, area.bottom, 0});  // nobody told the window
  MoveTo({0, 0, 0});
  SettleDown();
  QEvent leaves(QEvent::Leave);
  QCoreApplication::sendEvent(view, &leaves);
  EXPECT_EQ(view->grab().toImage(), before);
  RepaintDrawing(view);
  EXPECT_NE(view->grab().toImage(), before);
}

TEST_F(DrawingWindow, ShowsTheWholeSheetAndComesBackToIt) {
  CCadwinView* const view = GetCurrentCadWnd();
  const VIEWSTATE fitted = view->document.View();
  ZoomOutActiveView(false, 0);
  EXPECT_DOUBLE_EQ(view->document.View().scale, 2 * fitted.scale);
  platform::Send(view->Id(), {WM_COMMAND, 1006});
  EXPECT_DOUBLE_EQ(view->document.View().scale, fitted.scale);
  const PX_DBHEAD& info = *view->document.Db()->info;
  EXPECT_LE(info.drawingWidth * fitted.scale, view->width());
  EXPECT_LE(info.drawingHeight * fitted.scale, view->height());
}

// ---- closing ----

TEST_F(ClosingDocuments, AsksOnceForADrawingInTwoWindows) {
  CCadwinView* const first = GetCurrentCadWnd();
  OpenSecondWindow();
  CCadwinView* const second = GetCurrentCadWnd();
  ASSERT_NE(first, second);
  ASSERT_EQ(first->document.Db(), second->document.Db());
  MarkDocumentModified();
  EXPECT_EQ(CloseCadWnd(first), 1);
  EXPECT_THAT(boxes, IsEmpty());
  EXPECT_NE(AppendLine({0, 0, 0}, {1, 1, 0}), nullptr);  // the drawing lives on
  EXPECT_EQ(CloseCadWnd(second), 0);                     // the question is dismissed
  answers = {platform::Answer::No};
  EXPECT_EQ(CloseCadWnd(second), 1);
  EXPECT_EQ(boxes.size(), 2U);
  EXPECT_EQ(GetCurrentCadWnd(), nullptr);
}

TEST_F(ClosingDocuments, AsksAboutTheDrawingInFrontAndClosesNoneWhenCancelled) {
  std::vector<CCadwinView*> views{GetCurrentCadWnd(), OpenNewCadWnd(), OpenNewCadWnd()};
  for (CCadwinView* view : views) MarkDocumentModified(view);
  answers = {platform::Answer::No, platform::Answer::Cancel};
  EXPECT_EQ(RequestClose(), 0);
  ASSERT_EQ(boxes.size(), 2U);
  EXPECT_THAT(boxes[1], HasSubstr(platform::FromQt(FrameOf(GetCurrentCadWnd())->windowTitle())));
  for (CCadwinView* view : views) EXPECT_TRUE(CadWndOfId(view->Id()) == view && view->document.modified);
}

TEST_F(ClosingDocuments, WaitsForTheRunningCommandHoweverOftenItIsTried) {
  CCadwinView* const view = GetCurrentCadWnd();
  int waits = 0;
  command = [&](const std::string&) {
    for (; waits < 20; ++waits) {  // a command that is slow to end
      Wait(PEV_GETPOS);
      EXPECT_EQ(GetCurrentCadWnd(), view);
    }
  };
  Run({[&] { EXPECT_EQ(CloseCadWnd(view), 0); }});
  EXPECT_EQ(waits, 20);
  while (GetCurrentCadWnd() != nullptr) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

TEST_F(ClosingDocuments, QuittingEndsTheCommandAndAsksToSave) {
  MarkDocumentModified();
  answers = {platform::Answer::No};
  bool closed = false;
  frame->whenClosed = [&] { closed = true; };
  command = [](const std::string&) { Wait(PEV_GETPOS); };
  Run({[] { EXPECT_EQ(RequestClose(), 0); }});
  while (!closed) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  EXPECT_THAT(boxes, ElementsAre(HasSubstr("この図面は変更されています"_sj)));
}

// ---- files ----

TEST_F(DrawingFiles, ThatAreNoDrawingsOpenNothingAndLoseNothing) {
  std::ofstream(Path("text.kcf")) << "no drawing at all";
  std::ofstream(Path("text.txt")) << "no drawing at all";
  CCadwinView* const open = GetCurrentCadWnd();
  for (const char* name : {"text.kcf", "text.txt", "missing.kcf"}) {
    boxes.clear();
    EXPECT_EQ(OpenDrawingFile(Path(name)), 0) << name;
    EXPECT_EQ(boxes.size(), 1U) << name;
    EXPECT_EQ(GetCurrentCadWnd(), open);
    EXPECT_EQ(GetNextCadWnd(open), nullptr);
  }
}

TEST_F(DrawingFiles, OpenOnceAndHoldWhatWasSaved) {
  AppendLine({0, 0, 0}, {10, 20, 0});
  MarkDocumentModified();
  ASSERT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("plan.kcf")), 1);
  CCadwinView* const saved = GetCurrentCadWnd();
  EXPECT_FALSE(saved->document.modified);
  OpenNewCadWnd();
  EXPECT_EQ(OpenDrawingFile(Path("plan.kcf")), 1);
  EXPECT_EQ(GetCurrentCadWnd(), saved);
  ASSERT_EQ(CloseCadWnd(saved), 1);
  EXPECT_EQ(OpenDrawingFile(Path("plan.kcf")), 1);
  EXPECT_EQ(GetCadWndElementCount(), 1);
  std::filesystem::copy_file(Path("plan.kcf"), Path("PLAN.kcf"));
  const CCadwinView* const plan = GetCurrentCadWnd();
  EXPECT_EQ(OpenDrawingFile(Path("PLAN.kcf")), 1);
  EXPECT_NE(GetCurrentCadWnd(), plan);  // that is another file
  EXPECT_EQ(OpenDrawingFile(Path("PLAN.KCF")), 1);
  EXPECT_THAT(boxes, IsEmpty());
}

TEST_F(DrawingFiles, ThatACommandOpensTakeThePlaceOfEmptyDrawingsWhereTheSettingsWantIt) {
  ASSERT_EQ(SaveDrawingFile(OpenNewCadWnd(), Path("plan.kcf")), 1);
  ASSERT_EQ(CloseCadWnd(GetCurrentCadWnd()), 1);
  for (const bool takesPlace : {false, true}) {
    GetCadSystem().config.CMDFILEOPN_NOZUMEN = takesPlace;
    const CCadwinView* const empty = GetCurrentCadWnd();
    command = [&](const std::string&) {
      EXPECT_EQ(KoOpenFile(Path("plan.kcf").c_str()), 1);
      Wait(PEV_GETPOS);
      EXPECT_EQ(GetNextCadWnd(GetCurrentCadWnd()), empty);  // it may still work there
    };
    Run({[this] { Click({0, 0, 0}); }});
    QTest::qWait(100);
    EXPECT_EQ(GetNextCadWnd(GetCurrentCadWnd()) == nullptr, takesPlace);
    if (!takesPlace) CloseCadWnd(GetCurrentCadWnd());
  }
}

TEST_F(DrawingFiles, BeginOnASheetOfTheSizeThatWasSet) {
  EXPECT_EQ(SheetText(*GetCurrentCadDb()->info), "A3 横  1/50"_sj);
  GetCadSystem().setup.dDelPaperCx = 600;
  OpenNewCadWnd();
  EXPECT_EQ(SheetText(*GetCurrentCadDb()->info), "その他  1/50"_sj);
}

TEST_F(DrawingFiles, OpenOnTheFirstLayerWhereTheLastOneIsNotKept) {
  GetCadSystem().config.INPUTLAYERLOAD = 0;
  PX_DB* const db = GetCurrentCadDb();
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.layer = 4;
  line.line.end.x = 1;
  PXioAppendElement(&line, db);
  db->info->layers.current = 9;
  for (const auto& [named, first] : {std::pair(6, 4), {2, 2}}) {
    PXioSetLayerName(0, named, "配管"_sj, db);
    const std::string file = Path(platform::Format("%d.kcf", first).c_str());
    ASSERT_EQ(PXioSaveFileOfVTX(file.c_str(), db, nullptr), 1);
    ASSERT_EQ(OpenDrawingFile(file), 1);
    EXPECT_EQ(CadWndInfo(GetCurrentCadWnd())->attributes.layer, first);
  }
}

TEST_F(DrawingFiles, OfSymbolsAndOldDrawingsOpenLikeDrawings) {
  AppendLine({0, 0, 0}, {10, 20, 0});
  ASSERT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("symbol.OKCF")), 1);
  EXPECT_EQ(platform::ReadFile(Path("symbol.OKCF")).value_or("").substr(8, 4), "VTU ");
  ASSERT_EQ(PXioSaveFileOfTVS(Path("old.kcf").c_str(), GetCurrentCadDb()), 1);
  ASSERT_EQ(CloseCadWnd(GetCurrentCadWnd()), 1);
  for (const char* name : {"symbol.okcf", "old.kcf"}) {
    EXPECT_EQ(OpenDrawingFile(Path(name)), 1);
    EXPECT_EQ(GetCadWndElementCount(), 1);
  }
  EXPECT_THAT(boxes, IsEmpty());

  PX_ELEMENT viewport{};
  viewport.type = PX_TYPE_VIEWPORT;
  PXioAppendElement(&viewport, GetCurrentCadDb());
  const std::string name = GetCurrentCadWnd()->document.fileName;
  EXPECT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("symbol2.okcf")), 1);
  EXPECT_THAT(boxes, ElementsAre(HasSubstr("除いて保存"_sj)));
  EXPECT_EQ(GetCurrentCadWnd()->document.fileName, name);  // it is not saved yet
  EXPECT_TRUE(GetCurrentCadWnd()->document.modified);
}

TEST_F(DrawingFiles, ThatAreGoneAreMadeAnewOnlyWhenTheUserWantsIt) {
  ASSERT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("plan.kcf")), 1);
  MarkDocumentModified();
  std::filesystem::remove(Path("plan.kcf"));
  answers = {platform::Answer::Cancel, platform::Answer::Ok};
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 0);
  EXPECT_FALSE(std::filesystem::exists(Path("plan.kcf")));
  EXPECT_TRUE(GetCurrentCadWnd()->document.modified);
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 1);
  EXPECT_EQ(boxes.size(), 2U);
}

TEST_F(DrawingFiles, OfANewerVersionAreReplacedOnlyWhenTheUserWantsIt) {
  ASSERT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("plan.kcf")), 1);
  ASSERT_EQ(CloseCadWnd(GetCurrentCadWnd()), 1);
  std::string file = platform::ReadFile(Path("plan.kcf")).value_or("");
  constexpr std::size_t kVersion = 4 + 4 + 4;  // behind the chunk's name, its size and its format
  ++file[file.find("head") + kVersion];
  std::ofstream(Path("plan.kcf"), std::ios::binary) << file;
  answers = {platform::Answer::Yes, platform::Answer::Cancel, platform::Answer::Ok};
  ASSERT_EQ(OpenDrawingFile(Path("plan.kcf")), 1);
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 0);
  EXPECT_EQ(platform::ReadFile(Path("plan.kcf")), file);
  for (int time = 0; time < 2; ++time) EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 1);
  EXPECT_EQ(boxes.size(), 3U);
}

// A TIFF file of plain pixels, 100 to the inch.
std::string Scan(std::uint32_t width, std::uint32_t rows) {
  std::string file("II*\0\x08\0\0\0\x0B\0", 10);
  const auto put = [&](std::uint32_t value, int size) {
    for (; size > 0; --size, value >>= 8) file += static_cast<char>(value);
  };
  constexpr std::uint32_t kResolution = 10 + 11 * 12 + 4;
  const std::uint32_t size = (width + 7) / 8 * rows;
  const std::uint32_t fields[][2] = {{256, width},           {257, rows}, {258, 1},    {259, 1},    {262, 0},
                                     {273, 8 + kResolution}, {277, 1},    {278, rows}, {279, size}, {282, kResolution},
                                     {283, kResolution}};
  for (const auto& [tag, value] : fields) {
    put(tag, 2);
    put(tag == 282 || tag == 283 ? 5 : 4, 2);
    put(1, 4);
    put(value, 4);
  }
  put(0, 4);
  put(100, 4);
  put(1, 4);
  return file + std::string(size, '\x0F');
}

TEST_F(DrawingFiles, OfScannersOpenWithoutANameOnASheetOfTheirSize) {
  struct Case {
    std::uint32_t width, rows;  // pixels
    double paperWidth, paperHeight;
  };
  for (const Case& c :
       {Case{1969, 1181, 594, 420}, {827, 1170, 210, 297}, {7874, 5906, 1189, 841}, {80, 90, 105, 148}}) {
    std::ofstream(Path("scan.TIF"), std::ios::binary) << Scan(c.width, c.rows);
    ASSERT_EQ(OpenDrawingFile(Path("scan.TIF")), 1);
    const PDBINFO& document = GetCurrentCadWnd()->document;
    EXPECT_EQ(document.fileName, "");
    EXPECT_FALSE(document.modified);
    EXPECT_EQ(GetCadWndElementCount(), 1);
    EXPECT_EQ(document.Db()->info->paperWidth, c.paperWidth) << c.width;
    EXPECT_EQ(document.Db()->info->paperHeight, c.paperHeight) << c.width;
  }
  EXPECT_THAT(boxes, IsEmpty());

  CCadwinView* const open = GetCurrentCadWnd();
  std::ofstream(Path("scan.TIF"), std::ios::binary) << Scan(1969, 1181).substr(0, 100);
  EXPECT_EQ(OpenDrawingFile(Path("scan.TIF")), 0);
  EXPECT_EQ(boxes.size(), 1U);
  EXPECT_EQ(GetCurrentCadWnd(), open);
}

TEST_F(DrawingFiles, AreDeletedOnlyWhenNobodyUsesThem) {
  for (const char* name : {"free.kcf", "held.kcf", "shown.kcf"}) {
    ASSERT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path(name)), 1);
  }
  platform::FileLock others;
  ASSERT_TRUE(others.Take(Path("held.kcf")));
  DeleteDrawingFiles({Path("free.kcf"), Path("held.kcf"), Path("shown.kcf")});
  EXPECT_FALSE(std::filesystem::exists(Path("free.kcf")));
  EXPECT_TRUE(std::filesystem::exists(Path("held.kcf")));
  EXPECT_TRUE(std::filesystem::exists(Path("shown.kcf")));
  ASSERT_EQ(boxes.size(), 1U);
  EXPECT_THAT(boxes[0], AllOf(HasSubstr("held.kcf"), HasSubstr("shown.kcf"), Not(HasSubstr("free.kcf"))));
}

TEST_F(DrawingFiles, ThatOthersChangedAreReplacedOnlyWhenTheUserWantsIt) {
  ASSERT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("plan.kcf")), 1);
  ASSERT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 1);
  EXPECT_THAT(boxes, IsEmpty());
  std::ofstream(Path("plan.kcf")) << "others";
  answers = {platform::Answer::Cancel, platform::Answer::Ok};
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 0);
  EXPECT_EQ(platform::ReadFile(Path("plan.kcf")), "others");
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 1);
  EXPECT_EQ(boxes.size(), 2U);
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 1);
  EXPECT_EQ(boxes.size(), 2U);
}

TEST_F(DrawingFiles, StayLockedWhenTheyAreSaved) {
  GetCadSystem().config.SHARE = 1;
  const auto isLocked = [](const char* name) { return !platform::FileLock().Take(Path(name)); };
  ASSERT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("plan.kcf")), 1);
  ASSERT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 1);
  EXPECT_TRUE(isLocked("plan.kcf"));
  std::filesystem::create_directory(Path("folder.kcf"));
  EXPECT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("folder.kcf")), 0);
  EXPECT_TRUE(isLocked("plan.kcf"));
  ASSERT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("copy.kcf")), 1);
  EXPECT_TRUE(isLocked("copy.kcf"));
  EXPECT_FALSE(isLocked("plan.kcf"));
  ASSERT_EQ(CloseCadWnd(GetCurrentCadWnd()), 1);
  EXPECT_FALSE(isLocked("copy.kcf"));
}

TEST_F(DrawingFiles, OfARunThatStillLivesAreOfferedToNobody) {
  AppendLine({0, 0, 0}, {10, 20, 0});
  MarkDocumentModified();
  const std::filesystem::path run = GetBackupFolder() / "run-1";
  std::filesystem::create_directories(run);
  std::ofstream(run / "lock").flush();
  ASSERT_TRUE(SaveCopy(GetCurrentCadWnd(), run / "$0001.kcf"));
  EXPECT_TRUE(GetCurrentCadWnd()->document.modified);

  platform::FileLock others;
  ASSERT_TRUE(others.Take(run / "lock"));
  GetFileBackup().OfferRestore();
  EXPECT_THAT(boxes, IsEmpty());
  others.Release();
  answers = {platform::Answer::Yes};
  GetFileBackup().OfferRestore();
  EXPECT_EQ(boxes.size(), 1U);
  EXPECT_EQ(GetCadWndElementCount(), 1);
  EXPECT_TRUE(GetCurrentCadWnd()->document.fileName.empty());
  EXPECT_FALSE(std::filesystem::exists(run));
}

TEST_F(DrawingFiles, ThatAreOpenForReferenceTakeNoElementFromAnother) {
  PX_DB* const db = GetCurrentCadDb();
  PX_MARK* const mark = PXioCreateMark(db);
  PXioSetMark(AppendLine({0, 0, 0}, {10, 20, 0}), mark);
  SetReferenceMode(OpenNewCadWnd(), true);
  EXPECT_EQ(KoMOVE_ELMS(mark), nullptr);
  EXPECT_EQ(boxes.size(), 1U);
  EXPECT_EQ(GetCadWndElementCount(), 0);
  EXPECT_EQ(PXioGetElmNum(db), 1);
  PXioDestroyMark(mark);
}

TEST_F(DrawingFiles, ThatMayNotBeWrittenStayAsTheyAre) {
  ASSERT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("plan.kcf")), 1);
  const auto before = platform::ReadFile(Path("plan.kcf"));
  AppendLine({0, 0, 0}, {10, 20, 0});
  MarkDocumentModified();

  GetCadSystem().config.File.RDONLY = 1;
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 0);
  GetCadSystem().config.File.RDONLY = 0;
  std::filesystem::permissions(Path("plan.kcf"), std::filesystem::perms::owner_read);
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 0);

  EXPECT_EQ(boxes.size(), 2U);
  EXPECT_TRUE(GetCurrentCadWnd()->document.modified);
  EXPECT_EQ(platform::ReadFile(Path("plan.kcf")), before);
}

}  // namespace
