// What the mouse does in a drawing window besides pointing.
#include <QMouseEvent>

#include "../server/running_program.h"
#include "main/panels/panels.h"
#include "main/view/key_cursor.h"

namespace {

class MouseInAView : public RunningProgram {
 protected:
  void Send(QEvent::Type type, QPointF place, Qt::MouseButton button, Qt::MouseButtons held,
            Qt::KeyboardModifiers keys = {}) {
    CCadwinView* const view = GetCurrentCadWnd();
    QMouseEvent event(type, place, view->mapToGlobal(place), button, held, keys);
    QApplication::sendEvent(view, &event);
  }
};

// The left button held, the right one pressed, the mouse moved, the left one let go.
TEST_F(MouseInAView, RunsACommandForEachGesture) {
  auto& commands = GetCadSystem().config.MOUSEMOVECMD;
  commands = {3023, 3024, 3025, 3027, 3028, 3029, 0, 0, 0, 0};
  KO_SYS_ATR& now = GetCurrentCadWnd()->document.attributes;
  struct Case {
    QPointF way;
    Qt::KeyboardModifiers keys;
    int colour, type, width;
  };
  for (const Case& gesture : {Case{{0, -20}, {}, 6, 5, 5},
                              {{20, 20}, {}, 5, 6, 5},
                              {{-20, 20}, {}, 5, 5, 6},
                              {{-20, -20}, {}, 4, 5, 5},
                              {{0, -20}, Qt::ControlModifier, 5, 4, 5},
                              {{0, -8}, {}, 5, 5, 5}}) {
    now.colour = now.lineType = now.lineWidth = 5;
    const QPointF from(200, 200);
    Send(QEvent::MouseButtonPress, from, Qt::LeftButton, Qt::LeftButton);
    Send(QEvent::MouseButtonPress, from, Qt::RightButton, Qt::LeftButton | Qt::RightButton);
    Send(QEvent::MouseMove, from + gesture.way, Qt::NoButton, Qt::LeftButton | Qt::RightButton);
    Send(QEvent::MouseButtonRelease, from + gesture.way, Qt::LeftButton, Qt::RightButton, gesture.keys);
    Send(QEvent::MouseButtonRelease, from + gesture.way, Qt::RightButton, Qt::NoButton);
    CloseRightPopupMenu();
    SettleDown();
    EXPECT_EQ((std::array{now.colour, now.lineType, now.lineWidth}),
              (std::array{gesture.colour, gesture.type, gesture.width}))
        << gesture.way.x() << "," << gesture.way.y();
  }
}

TEST_F(MouseInAView, LeavesTheKeyCursorToGoToWhatIsInUse) {
  PX_DB* const db = GetCurrentCadDb();
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.colour = 1;
  for (const std::uint16_t layer : {3, 4}) {
    line.layer = layer;
    line.line = {{layer * 100.0, -1e5, 0}, {layer * 100.0, 1e5, 0}};
    PXioAppendElement(&line, db);
  }
  db->info->layers.detect.Set(3, false);
  SetKeyCursorPoint({100, 50, 0});
  EXPECT_TRUE(KeyCursorJump(Towards::Right));
  EXPECT_NEAR(KeyCursorPoint().x, 400, 1e-9);
  EXPECT_FALSE(KeyCursorJump(Towards::Up));  // along the line
  EXPECT_FALSE(KeyCursorJump(Towards::Right));
  SetKeyCursorPoint({500, 50, 0});
  EXPECT_TRUE(KeyCursorJump(Towards::Left));
  EXPECT_NEAR(KeyCursorPoint().x, 400, 1e-9);
  LeaveKeyCursorMode();
}

TEST_F(MouseInAView, PicksALayerFromItsTile) {
  PX_DB* const db = GetCurrentCadDb();
  db->info->layerNames = {{3, "壁"_sj}};
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.layer = 7;
  line.line.end = {100, 100, 0};
  PXioAppendElement(&line, db);
  KO_EVENT_BLOCK event{.mask = PEV_LAYER_TILE | PEV_ESC};
  int result = 0;
  command = [&](const std::string&) { result = KoGET_EVENT(&event); };
  Run({[&] {
    CCadwinView* const view = GetCurrentCadWnd();
    view->ToggleTiles();
    const QPointF first(20, 20);
    const QPointF second(view->width() / 2.0, 20);
    Send(QEvent::MouseButtonPress, second, Qt::LeftButton, Qt::LeftButton);  // there is only one page
    Send(QEvent::MouseButtonPress, first, Qt::RightButton, Qt::RightButton);
    Send(QEvent::MouseButtonPress, second, Qt::LeftButton, Qt::LeftButton);
    view->ToggleTiles();
  }});
  EXPECT_EQ(result, PEV_LAYER_TILE);
  EXPECT_EQ(event.data, 7);
  EXPECT_EQ(event.partId, 0);
}

TEST_F(MouseInAView, ZoomsToOnePlaceHoweverFastTheWheelIsTurned) {
  CCadwinView* const view = GetCurrentCadWnd();
  const QPointF place(50, 40);
  Send(QEvent::MouseMove, place, Qt::NoButton, {});
  const DPOINT pointedAt = ToWorld(view, place);
  for (int step = 0; step < 5; ++step) {  // all of them before the cursor has moved
    QWheelEvent event(place, view->mapToGlobal(place), {}, {0, QWheelEvent::DefaultDeltasPerStep}, {}, {},
                      Qt::NoScrollPhase, false);
    QApplication::sendEvent(view, &event);
  }
  const DPOINT middle = ToWorld(view, view->Centre());
  EXPECT_NEAR(middle.x, pointedAt.x, 1e-6);
  EXPECT_NEAR(middle.y, pointedAt.y, 1e-6);
}

TEST_F(MouseInAView, ShowsTheCursorThatACommandWants) {
  CCadwinView* const view = GetCurrentCadWnd();
  GetCadSystem().setup.iCursorShape = 0;
  const auto look = [&](int what, int value) {
    platform::Send(GetMainFrameWnd(), {KOMSG_FRAME_LAYOUT, what, value});
    Send(QEvent::MouseMove, {0, 0}, Qt::NoButton, {});
    Send(QEvent::MouseMove, {200, 150}, Qt::NoButton, {});
    return view->grab().toImage();
  };
  const QImage usual = look(0, 0);
  const auto differsAt = [&](const QImage& image, QPoint place) { return image.pixel(place) != usual.pixel(place); };
  EXPECT_NE(look(1, 1), usual);
  const QImage large = look(4, 40);
  EXPECT_TRUE(differsAt(large, {200 + 40, 150 + 20}));  // its box
  EXPECT_FALSE(differsAt(look(3, 0), {200 + 40, 150 + 20}));
  EXPECT_NE(look(1, -1), usual);
  EXPECT_EQ(look(0, 0), usual);
}

}  // namespace
