/*
 * Writes a small two-page panel definition into the user folder, has the panel built from it, and
 * checks the paint, geometry, page and pressed look of the buttons. The tests that need a panel
 * begin with Open, because the definition must be on disk before the panel is created. Afterwards
 * a button is looked up by its object name, "cmd" followed by the command number, so a command
 * without a button shows up as null.
 */
#include <QComboBox>
#include <QPainter>

#include <fstream>

#include "main/panels/command_button.h"
#include "main/system/system.h"
#include "panel_test.h"

namespace {

class CommandPanelTest : public PanelTest {
 protected:
  // The items go into the first page as raw markup. The temporary stream is closed at the end of
  // its statement, so the file is complete when CreateCmdPanel runs.
  void Open(const std::string& items) {
    std::ofstream(GetUserDataFolder() / "CmdPanel.def")
        << "<?xml version=\"1.0\"?><Panel><PanelInfo><One><data>" << items
        << "</data></One><Two><data><item>other,5004,tip</item></data></Two></PanelInfo></Panel>";
    commands.reset(CreateCmdPanel(0, nullptr));
    commands->resize(600, 100);
    commands->show();
  }
  QWidget* Button(int command) { return commands->findChild<QWidget*>(QStringLiteral("cmd%1").arg(command)); }

  std::unique_ptr<QWidget> commands;
};

// Compares the leftmost eight pixel columns on a yellow ground, where corners left unpainted show
// through, with those of a button of the normal width.
TEST_F(CommandPanelTest, ButtonsOfAllWidthsStartRound) {
  const auto start = [](int width) {
    QImage face(width, CommandButton::kHeight, QImage::Format_RGB32);
    face.fill(Qt::yellow);
    QPainter painter(&face);
    PaintCommandButton(painter, face.rect(), "", false);
    return face.copy(0, 0, 8, face.height());
  };
  for (const int width : {40, 77, 84, 100, 180}) EXPECT_TRUE(start(width) == start(CommandButton::kWidth)) << width;
}

TEST_F(CommandPanelTest, AlignsItsButtonsInColumnsFromTheRight) {
  // The item with only two fields gives no button, and the one holding \n starts the next row, 32
  // lower. A column is as wide as its widest button: "twelve bytes" needs 76 + 4 * 8 = 108, so
  // "first" above it also gets 108, while "second" keeps 76.
  Open(
      "<item>first,1,tip</item><item>skipped,9</item><item>second,2,tip</item><item>\\n</item>"
      "<item>below list,3,tip</item><item>twelve bytes,4,tip</item>");
  EXPECT_EQ(Button(9), nullptr);
  EXPECT_EQ(Button(3)->geometry(), QRect(490, 34, 100, 32));
  EXPECT_EQ(Button(4)->geometry(), QRect(382, 34, 108, 32));  // 8 pixels for each byte beyond the eighth
  EXPECT_EQ(Button(1)->geometry(), QRect(382, 2, 108, 32));
  EXPECT_EQ(Button(2)->geometry(), QRect(306, 2, 76, 32));

  // In a narrow, tall panel the rows become columns: "second" lies 32 below "first", and the next
  // row starts at x = 4 + 108 = 112.
  commands->resize(120, 400);
  EXPECT_EQ(Button(1)->pos(), QPoint(4, 38));
  EXPECT_EQ(Button(2)->pos(), QPoint(4, 70));
  EXPECT_EQ(Button(3)->pos(), QPoint(112, 38));
}

TEST_F(CommandPanelTest, ShowsOnePageAtATime) {
  Open("<item>first,1,tip</item>");
  EXPECT_TRUE(Button(1)->isVisible());
  EXPECT_FALSE(Button(5004)->isVisible());
  commands->findChild<QComboBox*>()->setCurrentIndex(1);
  EXPECT_FALSE(Button(1)->isVisible());
  EXPECT_TRUE(Button(5004)->isVisible());
  EXPECT_EQ(GetCmdPanelPage(commands.get()), 1);
}

TEST_F(CommandPanelTest, ShowsTheButtonsOfTheRunningCommandPressed) {
  Open("<item>first,1,tip</item>");
  const QImage before = Button(1)->grab().toImage();
  EXPECT_EQ(platform::Send(PanelId(commands.get()), {KOMSG_FRAME_SYSCMD_BRACKET, 1, 1}), 0);
  EXPECT_NE(Button(1)->grab().toImage(), before);
  platform::Send(PanelId(commands.get()), {KOMSG_FRAME_SYSCMD_BRACKET, 1, 0});
  EXPECT_EQ(Button(1)->grab().toImage(), before);
}

}  // namespace
