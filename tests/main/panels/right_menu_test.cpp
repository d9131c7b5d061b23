/*
 * Checks the right-button menu at three levels: the parser that turns its text into rows, the
 * items that a command adds by message, and the window with its rows and snap buttons. The parser
 * needs no application and is tested without a fixture; the others share the fixture of the
 * panels. Picked items end up in the shared event state, and the snap modes are shared as well, so
 * the test that changes them sets them again at its end.
 */
#include <QAbstractButton>

#include "main/panels/right_menu_file.h"
#include "main/panels/right_menu_window.h"
#include "main/system/system.h"
#include "panel_test.h"

namespace {

TEST(RightMenuFile, HoldsItemsSeparatorsAndHeadings) {
  // A line starting with a semicolon and the line "ab" give no row. Blanks around a name or number
  // are dropped, a missing number becomes 0, a third field is ignored, and both kinds of line ends
  // are accepted.
  const std::vector<RightMenuRow> rows = ParseRightMenu(
      "; 説明,1\r\n"
      "  線分, 5001,3\r\n"
      "番号なし\n"
      "ab\n"
      "SEPARATOR\n"
      "[POPUP]表示\n"
      "\t再表示,1314"_sj);
  struct Expected {
    RightMenuRowKind kind;
    const char* text;
    int command;
  };
  const Expected expected[] = {{RightMenuRowKind::Item, "線分"_sj, 5001},
                               {RightMenuRowKind::Item, "番号なし"_sj, 0},
                               {RightMenuRowKind::Separator, "", 0},
                               {RightMenuRowKind::Heading, "表示"_sj, 0},
                               {RightMenuRowKind::Item, "再表示"_sj, 1314}};
  ASSERT_EQ(rows.size(), std::size(expected));
  for (std::size_t i = 0; i < rows.size(); ++i) {
    EXPECT_EQ(rows[i].kind, expected[i].kind) << i;
    EXPECT_EQ(rows[i].text, expected[i].text) << i;
    EXPECT_EQ(rows[i].command, expected[i].command) << i;
  }
}

using RightMenu = PanelTest;

TEST_F(RightMenu, ReportsTheItemOfTheCommandThatWasPicked) {
  Ask(KOMSG_RMENU_INIT, 0);
  for (int i = 0; i < 40; ++i) {
    KO_RMENU_ITEM_BLOCK item{"自由"_sj, 1, 100 + i};
    // The menu takes 39 items from a command and refuses the fortieth. The index of a picked item
    // counts from 0, so 38 is the last one accepted and reports its own number, 100 + 38 = 138, as
    // if a button in a panel box had been pushed.
    EXPECT_EQ(Ask(KOMSG_RMENU_ADD, item), i < 39 ? 1 : 0);
  }
  RightMenuItemSelected(38);
  EXPECT_EQ(EventState().pendingEvent, PEV_PBOX);
  EXPECT_EQ(EventState().partKind, PBOX_EV_PUSH);
  EXPECT_EQ(EventState().partId, 138);
}

TEST_F(RightMenu, PicksARowOnlyWhereTheButtonWentDown) {
  RightMenuWindow window(nullptr);
  window.AddRow({RightMenuRowKind::Item, "取消"_sj, 1211});
  auto* const row = window.findChild<QAbstractButton*>();
  int picked = 0;
  QObject::connect(row, &QAbstractButton::clicked, [&] { ++picked; });
  const auto send = [&](QEvent::Type type) {
    QMouseEvent event(type, QPointF(5, 5), row->mapToGlobal(QPointF(5, 5)), Qt::RightButton, {}, {});
    QApplication::sendEvent(row, &event);
  };
  // The menu opens while the button is still down, so the first release reaches a row that was
  // never pressed and must pick nothing.
  send(QEvent::MouseButtonRelease);  // of the click that opened the menu
  EXPECT_EQ(picked, 0);
  send(QEvent::MouseButtonPress);
  send(QEvent::MouseButtonRelease);
  EXPECT_EQ(picked, 1);
}

TEST_F(RightMenu, NeverTurnsTheLastSnapOff) {
  RightMenuWindow window(nullptr);
  window.AddSnapButtons();
  const auto click = [&](int command) {
    window.findChild<QAbstractButton*>(QStringLiteral("cmd%1").arg(command))->click();
    return SnapModes();
  };
  SetSnapModes(KO_SNAP_CENTRE | KO_SNAP_MIDDLE);
  // Command 3404 turns the middle off and leaves only the centre. Command 3418 would turn that off
  // too and is refused, while 3412 may add a further mode.
  EXPECT_EQ(click(3404), KO_SNAP_CENTRE);
  EXPECT_EQ(click(3418), KO_SNAP_CENTRE);
  EXPECT_EQ(click(3412), KO_SNAP_CENTRE | KO_SNAP_ON_LINE);
  SetSnapModes(KO_SNAP_ALL);  // as the tests behind this one expect them
}

}  // namespace
