// Typing into a panel while drawings are open beside it.
#include <QAbstractButton>
#include <QLineEdit>
#include <QTest>

#include "../server/running_program.h"
#include "lib/widgets/widgets.h"
#include "main/panels/panels.h"

namespace {

class TypingIntoAPanel : public RunningProgram {
 protected:
  // A command with a length, a button and a list, which notes what it is told.
  TypingIntoAPanel() {
    // Runs later, when a test calls Run, and so notes its results in the fixture, where they can
    // be read after the command has ended.
    command = [this](const std::string&) {
      char title[] = "TEST";
      const int box = static_cast<int>(Send(KOMSG_MAKE_PBOX, title));
      // The same block is changed and sent for three parts, so a field that isn't set again keeps
      // its value: the combo inherits x = 130 from the button and only moves down to y = 30.
      KO_PBOX_PARTS_BLOCK part{.box = box, .part = 1, .caption = "1000", .x = 2, .width = 120, .height = 26};
      Send(KOMSG_MK_PBOX_EDIT, &part);
      part.part = 2;
      part.x = 130;
      Send(KOMSG_MK_PBOX_PBTN, &part);
      part.part = 3;
      part.y = 30;
      part.caption = "90,60";
      part.comboText = "90";
      Send(KOMSG_MK_PBOX_COMBO, &part);
      KO_PBOX_PARTS_BLOCK size{.box = box, .width = 255, .height = 50};
      Send(KOMSG_INIT_PBOX, &size);
      // Waits for events until KoGET_EVENT gives 0, which is how the command ends after
      // KOMSG_EXIT_CMD. The length is fetched after each event, so it holds the text that the part
      // had at the last one; text still being typed when the command ends never gets there.
      for (KO_EVENT_BLOCK event{.mask = PEV_GETPOS | PEV_PBOX | PEV_ESC}; KoGET_EVENT(&event) != 0;) {
        told.push_back(event.partId);
        char text[257] = "";
        KO_PBOX_PARTS_BLOCK request{.box = box, .part = 1, .output = text};
        Send(KOMSG_GET_PBOX_EDIT, &request);
        length = text;
      }
      // This message takes the box number itself where the others take the address of a block.
      Send(KOMSG_DEL_PBOX, reinterpret_cast<void*>(static_cast<std::intptr_t>(box)));
    };
  }

  static std::intptr_t Send(std::uint32_t message, void* block) {
    return platform::Send(GetMainFrameWnd(), {message, 0, reinterpret_cast<std::intptr_t>(block)});
  }
  QWidget* Part(int id) { return frame->findChild<QWidget*>(QStringLiteral("part%1").arg(id)); }
  // The click opens the field of the length and gives it the focus, so the keys go to whatever
  // widget has the focus then. The first key replaces the old text.
  void Type(const char* text) {
    QTest::mouseClick(Part(1), Qt::LeftButton);
    QTest::keyClicks(QApplication::focusWidget(), QString::fromLatin1(text));
  }

  std::vector<int> told;  // the parts
  std::string length;
};

TEST_F(TypingIntoAPanel, StaysWithTheCurrentDrawing) {
  CCadwinView* const oldest = GetCurrentCadWnd();
  OpenNewCadWnd();
  CCadwinView* const current = OpenNewCadWnd();
  // The keys must return to the newest drawing when the field closes, not to another one that
  // happens to be open.
  const auto expectCurrent = [&] {
    EXPECT_EQ(GetCurrentCadWnd(), current) << (GetCurrentCadWnd() == oldest ? "the oldest" : "");
    EXPECT_EQ(QApplication::focusWidget(), current);
  };
  // The steps end the typing in three ways: Return takes the "5", Escape drops the "6", and the
  // end of the command cuts off the "7". Hence the length is still "5" afterwards.
  Run({[&] {
         Type("5");
         QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
         expectCurrent();
       },
       [&] {
         Type("6");
         QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
         expectCurrent();
       },
       [&] {
         Type("7");
         platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD});
       }});
  expectCurrent();
  EXPECT_EQ(length, "5");
}

TEST_F(TypingIntoAPanel, IsAcceptedByAClickInTheDrawingWhichGivesNoPoint) {
  Run({[&] {
         Type("5000");
         QTest::mouseClick(GetCurrentCadWnd(), Qt::LeftButton);
         EXPECT_FALSE(IsPartBeingEdited());
       },
       [&] {
         EXPECT_EQ(length, "5000");
         Type("70");
         QTest::mouseClick(Part(2), Qt::LeftButton);
       },
       [&] { EXPECT_EQ(length, "70"); }, [] { platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD}); }});
  // The click in the drawing and the click on the button each accept the length, which reports
  // part 1 twice; then the button reports itself. The mask also asks for points, so a point given
  // by the first click would have added another entry.
  EXPECT_EQ(told, (std::vector{1, 1, 2}));
}

TEST_F(TypingIntoAPanel, CountsThoughAWindowBesideRenewsThePanel) {
  // The button writes "1000" into the part while the user's "80" is still in the field. The typed
  // text must win. Box 1 is the one that the command made first.
  Dialog beside("beside", {rows::Button(1000, "renew", [] {
                  KO_PBOX_PARTS_BLOCK part{.box = 1, .part = 1, .text = "1000"};
                  Send(KOMSG_SET_PBOX_EDIT, &part);
                })});
  QPoint place;
  beside.OpenAt(place);
  Run({[&] {
         Type("80");
         QTest::mouseClick(beside.window()->findChild<QAbstractButton*>(), Qt::LeftButton);
       },
       [&] { EXPECT_EQ(length, "80"); }, [] { platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD}); }});
}

TEST_F(TypingIntoAPanel, LeavesAListByEscapeOrAClickBesideIt) {
  // The part is 120 wide, so 55 to the right of its centre is close to its right end, where a
  // click opens the list.
  const auto open = [&] { QTest::mouseClick(Part(3), Qt::LeftButton, {}, Part(3)->rect().center() + QPoint(55, 0)); };
  Run({[&] {
    open();
    ASSERT_NE(QApplication::activePopupWidget(), nullptr);
    QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Escape);
    EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
    open();
    ASSERT_NE(QApplication::activePopupWidget(), nullptr);
    // A position left of the popup's own corner counts as a click beside it. Closing the list
    // either way is no event for the command, so told stays empty.
    QTest::mousePress(QApplication::activePopupWidget(), Qt::LeftButton, {}, QPoint(-9, 5));
    EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
    platform::Send(GetMainFrameWnd(), {KOMSG_EXIT_CMD});
  }});
  EXPECT_EQ(told, std::vector<int>());
}

}  // namespace
