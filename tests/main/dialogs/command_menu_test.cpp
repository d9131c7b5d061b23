/*
 * Works the command menu editor through its buttons and then reads the definition file back from
 * disk. The fixture writes that file anew for each test. Open queues the user's part and starts
 * the editor, and Press and Select stand for the buttons and for clicks in the grid. Message boxes
 * take their replies from `answers` and leave their texts in `boxes`, so a test has to set its
 * answers before it opens the window.
 */
#include <gmock/gmock.h>

#include <QAbstractScrollArea>
#include <QMouseEvent>

#include <fstream>

#include "../server/running_program.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/panels/command_pages.h"
#include "platform/files.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class CommandMenu : public RunningProgram {
 protected:
  // The names after kUp count on from it: kDelete is 1804, kReplace 1805, kInsert 1806 and kReset
  // 1807. A new name put in between shifts those behind it.
  enum { kOk = 1, kCancel = 2, kDown = 1003, kUp = 1803, kDelete, kReplace, kInsert, kReset };

  CommandMenu() {
    // An item of a backslash and an n ends a column. Below the title in row 0, a, unknown and b
    // take rows 1 to 3 of column 0; c is in row 0 of column 1.
    std::ofstream(file) << "<?xml version=\"1.0\"?><Panel><Other>1</Other><PanelInfo><One><!-- mine --><data>"
                           "<item>a,1,tip</item><item>unknown</item><item>b,2,tip</item><item>\\n</item>"
                           "<item>c,3,tip</item><item>\\n</item><item>beyond,4,tip</item></data></One>"
                           "<Two><data><item>d,5,tip</item><item>\\n</item></data></Two></PanelInfo></Panel>";
  }

  static void Open(const std::function<void(Dialog& window)>& user) {
    // Queued first, because the editor keeps control until its window closes; the timer fires in
    // the event loop that runs meanwhile.
    QTimer::singleShot(0, [&] { user(*Dialog::Front()); });
    EditCommandMenu();
  }
  static void Press(Dialog& window, std::initializer_list<int> buttons) {
    for (const int button : buttons) EXPECT_TRUE(window.Work(button, "")) << button;
  }
  static void Select(Dialog& window, int column, int row) {
    QWidget* const grid = window.window()->findChild<QAbstractScrollArea*>(QStringLiteral("1809"))->viewport();
    // The middle of a cell of 100 by 35: column 1, row 0 gives (150, 17).
    const QPointF place(column * 100 + 50, row * 35 + 17);
    QMouseEvent press(QEvent::MouseButtonPress, place, grid->mapToGlobal(place), Qt::LeftButton, Qt::LeftButton,
                      Qt::NoModifier);
    QApplication::sendEvent(grid, &press);
  }
  std::vector<std::string> Entries(std::size_t page) const { return ReadCommandPageTexts(file).at(page).entries; }

  const std::filesystem::path file = GetUserDataFolder() / "CmdPanel.def";
};

TEST_F(CommandMenu, SavesWhatWasArrangedAndKeepsTheRest) {
  const std::string offered = ReadCommandPageTexts(GetInstalledFile("CmdPanelBase.def", kBaseData)).at(0).entries.at(0);
  answers = {platform::Answer::Ok};
  Open([&](Dialog& window) {
    Select(window, 0, 3);
    Press(window, {kUp, kUp, kUp});  // the title stays above
    Select(window, 1, 0);
    Press(window, {kDown, kDelete});  // has none below
    Select(window, 0, 4);             // the free place
    Press(window, {kInsert});
    Select(window, 0, 9);  // beyond it
    Press(window, {kDown, kOk});
  });
  EXPECT_THAT(boxes, ElementsAre(HasSubstr("次回ＣＡＤ起動時から有効になります。"_sj)));
  // Two presses took b from row 3 to row 1 and the third did nothing. With c deleted, nothing is
  // left between the two breaks.
  EXPECT_THAT(Entries(0), ElementsAre("b,2,tip", "a,1,tip", "unknown", offered, "\\n", "\\n", "beyond,4,tip"));
  EXPECT_THAT(Entries(1), ElementsAre("d,5,tip", "\\n"));
  const std::string text = platform::ReadFile(file).value();
  EXPECT_THAT(text, HasSubstr("<Other>1</Other>"));
  EXPECT_THAT(text, HasSubstr("<!-- mine -->"));
}

TEST_F(CommandMenu, WritesNothingWithoutAChange) {
  const auto before = platform::ReadFile(file);
  Open([&](Dialog& window) { Press(window, {kUp, kDelete, kReplace, kInsert, kOk}); });  // the title is selected
  EXPECT_THAT(boxes, IsEmpty());
  answers = {platform::Answer::Cancel};
  Open([&](Dialog& window) {
    Select(window, 0, 1);
    Press(window, {kDelete, kOk});  // not confirmed: the window stays
    EXPECT_EQ(Dialog::Front(), &window);
    Press(window, {kCancel});
  });
  EXPECT_EQ(platform::ReadFile(file), before);
}

TEST_F(CommandMenu, SetsAPageBackToWhatTheProgramCameWith) {
  answers = {platform::Answer::Ok, platform::Answer::Ok};
  Open([&](Dialog& window) {
    window.Work(1400, "Two");
    Press(window, {kReset, kOk});
  });
  EXPECT_THAT(boxes, ElementsAre(HasSubstr("[Two] メニューを初期状態に戻します"_sj), testing::_));
  EXPECT_EQ(Entries(1), ReadCommandPageTexts(GetInstalledFile("CmdPanelBase.def", kBaseData)).at(1).entries);
  // Page One still has its seven, breaks included: the reset reaches the chosen page only.
  EXPECT_EQ(Entries(0).size(), 7U);
}

}  // namespace
