#include <gmock/gmock.h>

#include <fstream>

#include "main/frame/window_table.h"
#include "main/server/server.h"
#include "platform/files.h"
#include "program_window.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr int kLineCommand = 5001;

class DrawingWindow : public ProgramWindowTest {};
class ClosingDocuments : public ProgramWindowTest {};
class DrawingFiles : public ProgramWindowTest {
 protected:
  std::string Path(const char* name) const { return (folder / name).string(); }
};

// ---- seeing and pointing ----

TEST_F(DrawingWindow, TakesAClickAtTheExactDrawingPoint) {
  CCadwinView* const view = GetCurrentCadWnd();
  for (const DPOINT point : {DPOINT{0, 0, 0}, DPOINT{100.0 / 3, -0.1, 0}, DPOINT{-9876.54321, 1234.56789, 0}}) {
    Click(view, point);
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
  AppendLine(view->document.Db(), {area.left, area.top, 0}, {area.right, area.bottom, 0});  // nobody told the window
  Click(view, {0, 0, 0});
  QEvent leaves(QEvent::Leave);
  QApplication::sendEvent(view, &leaves);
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
  EXPECT_NE(AppendLine(GetCurrentCadDb(), {0, 0, 0}, {1, 1, 0}), nullptr);  // the drawing lives on
  EXPECT_EQ(CloseCadWnd(second), 0);                                        // the question is dismissed
  answers = {platform::Answer::No};
  EXPECT_EQ(CloseCadWnd(second), 1);
  EXPECT_EQ(boxes.size(), 2);
  EXPECT_EQ(GetCurrentCadWnd(), nullptr);
}

TEST_F(ClosingDocuments, WaitsForTheRunningCommandHoweverOftenItIsTried) {
  CCadwinView* const view = GetCurrentCadWnd();
  int tries = 0;
  whileRunning = [&] {
    for (int i = 0; i < 20 && IsWaitingForInput(); ++i, ++tries) CloseCadWnd(view);
    if (IsCmdBusy()) {
      EXPECT_EQ(GetCurrentCadWnd(), view);
    }
  };
  PostCommand(kLineCommand);
  EXPECT_TRUE(RunUntil([] { return GetCurrentCadWnd() == nullptr; }));
  EXPECT_GT(tries, 0);
}

TEST_F(ClosingDocuments, QuittingEndsTheCommandAndAsksToSave) {
  MarkDocumentModified();
  answers = {platform::Answer::No};
  whileRunning = [&] {
    if (IsWaitingForInput()) RequestClose();
  };
  PostCommand(kLineCommand);
  EXPECT_TRUE(RunUntil([&] { return closed; }));
  EXPECT_THAT(boxes, ElementsAre(HasSubstr("この図面は変更されています")));
}

// ---- files ----

TEST_F(DrawingFiles, ThatAreNoDrawingsOpenNothingAndLoseNothing) {
  std::ofstream(folder / "text.kcf") << "no drawing at all";
  std::ofstream(folder / "text.txt") << "no drawing at all";
  CCadwinView* const open = GetCurrentCadWnd();
  for (const char* name : {"text.kcf", "text.txt", "missing.kcf"}) {
    boxes.clear();
    EXPECT_EQ(OpenDrawingFile(Path(name)), 0) << name;
    EXPECT_EQ(boxes.size(), 1) << name;
    EXPECT_EQ(GetCurrentCadWnd(), open);
    EXPECT_EQ(GetNextCadWnd(open), nullptr);
  }
}

TEST_F(DrawingFiles, OpenOnceAndHoldWhatWasSaved) {
  AppendLine(GetCurrentCadDb(), {0, 0, 0}, {10, 20, 0});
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
  EXPECT_THAT(boxes, IsEmpty());
}

TEST_F(DrawingFiles, ThatMayNotBeWrittenStayAsTheyAre) {
  ASSERT_EQ(SaveDrawingFile(GetCurrentCadWnd(), Path("plan.kcf")), 1);
  const auto before = platform::ReadFile(folder / "plan.kcf");
  AppendLine(GetCurrentCadDb(), {0, 0, 0}, {10, 20, 0});
  MarkDocumentModified();

  GetCadSystem().config.File.RDONLY = 1;
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 0);
  GetCadSystem().config.File.RDONLY = 0;
  std::filesystem::permissions(folder / "plan.kcf", std::filesystem::perms::owner_read);
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 2), 0);

  EXPECT_EQ(boxes.size(), 2);
  EXPECT_TRUE(GetCurrentCadWnd()->document.modified);
  EXPECT_EQ(platform::ReadFile(folder / "plan.kcf"), before);
}

}  // namespace
