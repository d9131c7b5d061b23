// The mouse works in the small windows that show the drawing in front, too.
#include <QMouseEvent>

#include "../server/running_program.h"
#include "main/view/side_views.h"

namespace {

class SideViews : public RunningProgram {
 protected:
  static void Mouse(const char* title, QPointF place, std::initializer_list<QEvent::Type> types) {
    const QWidgetList windows = QApplication::topLevelWidgets();
    const auto window = std::ranges::find(windows, platform::ToQt(title), &QWidget::windowTitle);
    ASSERT_NE(window, windows.end());
    for (const QEvent::Type type : types) {
      const Qt::MouseButton button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
      QMouseEvent event(type, place, (*window)->mapToGlobal(place), button, button, {});
      QApplication::sendEvent(*window, &event);
    }
  }
};

TEST_F(SideViews, AClickInTheOverviewBringsThatPlaceToTheMiddle) {
  EXPECT_EQ(KoDispLayout(1), 1);
  ASSERT_TRUE(IsOverviewShown());
  QCoreApplication::processEvents();
  ZoomOutActiveView(false, 0);
  const PX_DBHEAD& info = *GetCurrentCadDb()->info;
  const int width = GetCadSystem().config.Menu.WINDOW_LAYOUTVIEW_WIDTH;
  const int height = GetCadSystem().config.Menu.WINDOW_LAYOUTVIEW_HEIGHT;
  const double zoom = std::min((width - 10) / info.drawingWidth, (height - 10) / info.drawingHeight);
  Mouse("Layout View", QPointF(width / 2 + 20, height / 2 - 10),
        {QEvent::MouseButtonPress, QEvent::MouseButtonRelease});
  const VIEWSTATE& view = GetCurrentCadWnd()->document.View();
  EXPECT_NEAR(-view.originX, 20 / zoom, 1e-6);
  EXPECT_NEAR(-view.originY, 10 / zoom, 1e-6);
  KoDispLayout(0);
  EXPECT_FALSE(IsOverviewShown());
}

TEST_F(SideViews, AClickInTheMagnifierIsFiveTimesAsFine) {
  SetSnapModes(KO_SNAP_ANY_POINT);
  DPOINT clicked{};
  command = [&](const std::string&) { Wait(PEV_GETPOS, &clicked); };
  MoveTo({1000, 500, 0});
  SettleDown();
  const double pixel = GetCadWndUnitsPerPixel();
  Run({[&] {
    ShowMagnifier();
    QCoreApplication::processEvents();
    Mouse("ルーペ表示"_sj, QPointF(150 + 10, 150 - 5), {QEvent::MouseMove, QEvent::MouseButtonPress});
  }});
  EXPECT_NEAR(clicked.x, 1000 + 2 * pixel, 1e-6);
  EXPECT_NEAR(clicked.y, 500 + pixel, 1e-6);
  HideMagnifier();
}

}  // namespace
