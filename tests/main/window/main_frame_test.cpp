#include <QMdiSubWindow>
#include <QScreen>
#include <QScrollBar>
#include <QTest>

#include <fstream>

#include "../server/running_program.h"
#include "main/system/startup_args.h"
#include "main/window/cad_frame.h"

namespace {

class MainWindow : public RunningProgram {
 protected:
  void StartAnew() {
    frame.reset();
    frame = std::make_unique<CMainFrame>("");
    frame->show();
    SettleDown();
  }
};

TEST_F(MainWindow, ComesBackAsItWasLeft) {
  frame->showMaximized();
  FrameOf(GetCurrentCadWnd())->showMaximized();
  SettleDown();
  EXPECT_EQ(RequestClose(), 1);
  StartAnew();
  EXPECT_TRUE(frame->isMaximized());
  EXPECT_TRUE(FrameOf(GetCurrentCadWnd())->isMaximized());
}

TEST_F(MainWindow, IsNeverLargerThanTheScreens) {
  GetCadSystem().window.Screen = {10, 10, 30'000, 30'000};
  StartAnew();
  EXPECT_LE(frame->width(), frame->screen()->availableVirtualSize().width());
}

TEST_F(MainWindow, LeavesOtherDrawingsAloneWhileOneIsHeld) {
  CCadwinView* const other = GetCurrentCadWnd();
  CCadwinView* const held = OpenNewCadWnd();
  FrameOf(held)->showNormal();
  FrameOf(other)->showNormal();
  SwitchToCadWnd(held);
  SetSelectionPending();
  QTest::mouseDClick(FrameOf(other), Qt::LeftButton, {}, {60, 8});
  SettleDown();
  EXPECT_FALSE(FrameOf(other)->isMaximized());
  EXPECT_FALSE(FrameOf(held)->isMaximized());
  EXPECT_EQ(GetCurrentCadWnd(), held);
  ClearSelectionPending();
}

// Its ends are none: there the arrows go on.
TEST_F(MainWindow, MovesADrawingWithScrollBars) {
  GetCadSystem().setup.bScTestBtn = 0;
  CCadwinView* const view = OpenNewCadWnd();
  QScrollBar* upright = nullptr;
  for (QScrollBar* bar : FrameOf(view)->findChildren<QScrollBar*>()) {
    if (bar->orientation() == Qt::Vertical) upright = bar;
  }
  ASSERT_NE(upright, nullptr);
  EXPECT_TRUE(upright->isVisibleTo(FrameOf(view)));
  const auto move = [&](QScrollBar::SliderAction action) {
    const double before = view->document.View().originY;
    upright->triggerAction(action);
    return (view->document.View().originY - before) * view->document.View().scale / view->height();
  };
  EXPECT_NEAR(move(QScrollBar::SliderSingleStepAdd), 0.03, 0.002);
  EXPECT_NEAR(move(QScrollBar::SliderToMaximum), 0.47, 0.002);
  EXPECT_NEAR(move(QScrollBar::SliderSingleStepAdd), 0.05, 0.002);
  ZoomOutActiveView(false, 0);
  EXPECT_EQ(upright->value(), 50);
}

TEST_F(MainWindow, RunsTheCommandThatIsBoundToTheSwitchesOfItsStart) {
  std::ofstream(GetUserDataFolder() / "NorvoCad.ini") << "[DESTROY]\n/A/B=6001\n";
  std::vector<std::string> story;
  command = [&](const std::string& text) { story.push_back(text); };
  RunCommandAtEnd("/a -B");
  RunCommandAtEnd("/c");
  GetCadSystem().hasSaved = true;
  RunCommandAtEnd("-a /b");
  EXPECT_EQ(story, (std::vector<std::string>{" /a-B/Save0", " -a/b/Save1"}));
}

}  // namespace
