#include <QDockWidget>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QScreen>
#include <QScrollBar>
#include <QTest>

#include <fstream>
#include <set>

#include "../server/running_program.h"
#include "lib/widgets/widgets.h"
#include "main/panels/command_button.h"
#include "main/program/start.h"
#include "main/program/startup_args.h"
#include "main/window/cad_frame.h"

namespace {

class MainWindow : public RunningProgram {
 protected:
  void StartAnew() {
    frame.reset();
    frame = MakeMainFrame("");
    frame->show();
    SettleDown();
  }
};

TEST_F(MainWindow, ComesBackAsItWasLeft) {
  frame->showMaximized();
  FrameOf(GetCurrentCadWnd())->showMaximized();
  frame->toolDock->setFloating(true);
  frame->toolDock->move(123, 45);
  SettleDown();
  EXPECT_EQ(RequestClose(), 1);
  StartAnew();
  EXPECT_TRUE(frame->isMaximized());
  EXPECT_TRUE(FrameOf(GetCurrentCadWnd())->isMaximized());
  EXPECT_TRUE(frame->toolDock->isFloating() && frame->toolDock->isVisible());
  EXPECT_EQ(frame->toolDock->pos(), QPoint(123, 45));
}

TEST_F(MainWindow, HearsKeysAlsoWhereAPanelFloats) {
  frame->toolDock->setFloating(true);
  SettleDown();
  QTest::keyClick(frame->toolDock, Qt::Key_5);
  EXPECT_EQ(frame->statusBar.TypedInput(), "5");
}

TEST_F(MainWindow, HearsKeysAlsoFromAListThatStandsBesideIt) {
  int chosen = 0;
  std::string text;
  Dialog list("list", {rows::List(1000, "", chosen, {"4", "5"}, 4)});
  Dialog field("field", {rows::Text(1000, "", text, 4)});
  for (Dialog* const window : {&list, &field}) {
    QPoint place;
    window->OpenAt(place);
    window->window()->activateWindow();
    SettleDown();
    ASSERT_TRUE(window->window()->isActiveWindow());
    QWidget* const focus = QApplication::focusWidget();
    QTest::keyClick(focus != nullptr ? focus : window->window(), Qt::Key_5);
  }
  EXPECT_EQ(frame->statusBar.TypedInput(), "5");
  EXPECT_EQ(chosen, 0);
  EXPECT_EQ(text, "5");
}

TEST_F(MainWindow, ShowsThePanelOfTheCommandAmongThoseThatCoverEachOther) {
  frame->tabifyDockWidget(frame->appDock, frame->toolDock);
  frame->toolDock->raise();
  SettleDown();
  const auto isSeen = [](const QDockWidget* panel) { return !panel->visibleRegion().isEmpty(); };
  ASSERT_TRUE(isSeen(frame->toolDock));
  command = [&](const std::string&) {
    const int box = KoMAKE_PBOX("panel");
    KoINIT_PBOX(box, 255, 50);
    Wait(PEV_ESC);
    KoDEL_PBOX(box);
  };
  Run({[&] {
    EXPECT_TRUE(isSeen(frame->appDock));
    PostEvent(PEV_ESC);
  }});
  EXPECT_TRUE(isSeen(frame->toolDock));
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

TEST_F(MainWindow, TakesNoPointFromTheClickThatBringsADrawingToTheFront) {
  CCadwinView* const other = GetCurrentCadWnd();
  CCadwinView* const first = OpenNewCadWnd();
  FrameOf(first)->showNormal();
  FrameOf(other)->showNormal();
  frame->documents.tileSubWindows();
  SwitchToCadWnd(first);
  const auto click = [&](QPoint place) {  // as it comes from the screen
    QTest::mouseClick(frame->windowHandle(), Qt::LeftButton, {}, other->mapTo(frame.get(), place));
  };
  DPOINT point{};
  command = [&](const std::string&) {
    while (Wait(PEV_GETPOS, &point) == PEV_INFO) continue;  // that another drawing is in front
  };
  Run({[&] {
    click({20, 30});
    EXPECT_EQ(GetCurrentCadWnd(), other);
    click({70, 80});
  }});
  const QPointF pixel = ToPixel(other, point);
  EXPECT_EQ(pixel.toPoint(), QPoint(70, 80));
}

TEST_F(MainWindow, HasEachCommandInItsMenusUnderALetterOfItsOwn) {
  std::set<int> commands;
  for (const QMenu* const menu : frame->menuBar()->findChildren<QMenu*>()) {
    std::set<QString> letters;
    for (const QAction* const row : menu->actions()) {
      commands.insert(row->data().toInt());
      const QString letter = row->text().section(u'&', 1).left(1);
      EXPECT_TRUE(letter.isEmpty() || letters.insert(letter).second) << row->text().toStdString();
    }
  }
  for (auto* const child : frame->findChildren<QWidget*>()) {
    const auto* const button = dynamic_cast<CommandButton*>(child);
    EXPECT_TRUE(button == nullptr || commands.contains(button->Command())) << button->Command();
  }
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
