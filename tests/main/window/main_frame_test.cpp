#include <QMdiSubWindow>
#include <QScreen>
#include <QTest>

#include "../server/running_program.h"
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
  SettleDown();
  EXPECT_EQ(RequestClose(), 1);
  StartAnew();
  EXPECT_TRUE(frame->isMaximized());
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

}  // namespace
