/*
 * Drives the boxes of parts that a command puts into the application panel, from both of their
 * sides. As the command, the tests make a box, add parts, show it and read texts and values back;
 * as the user, they send mouse and key events or call WorkPart. What the user did lands in the
 * shared event state, which Happened copies for comparison. The order counts: a part can be found
 * as a widget of the panel only after its box was shown docked.
 */
#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QTest>

#include "main/system/system.h"
#include "panel_test.h"

namespace {

using Block = KO_PBOX_PARTS_BLOCK;

struct PartEvent {
  std::uint32_t event;
  std::int32_t kind, id, value;
  bool operator==(const PartEvent&) const = default;
  // Google Test prints a failed comparison with this. Event and kind come out in hexadecimal; the
  // stream must go back to decimal before the part number.
  friend std::ostream& operator<<(std::ostream& out, const PartEvent& e) {
    return out << std::hex << e.event << " kind " << e.kind << std::dec << " part " << e.id << " value " << e.value;
  }
};

class PanelBoxes : public PanelTest {
 protected:
  // The title travels as a pointer in the integer parameter. The answer is the number of the new
  // box, or 0 when no more can be made.
  int Make() { return static_cast<int>(Ask(KOMSG_MAKE_PBOX, reinterpret_cast<std::intptr_t>("TEST"))); }
  // One block serves for the different kinds of parts, and the message decides the kind. The
  // caption is the label of a button, the comma-separated entries of a radio group, list or combo,
  // or the first text of an edit part. Parts added without y lie on top of each other, which
  // doesn't disturb the tests, since they send events straight to a widget.
  std::intptr_t Add(std::uint32_t message, int id, const char* text, int y = 0) {
    Block part{.box = box, .part = id, .caption = text, .x = 2, .y = y, .width = 120, .height = 26, .comboText = "90"};
    return Ask(message, part);
  }
  std::intptr_t Show(int height = 50) {
    Block size{.box = box, .width = 255, .height = height};
    const std::intptr_t answer = Ask(KOMSG_INIT_PBOX, size);
    panel->show();
    return answer;
  }
  QWidget* Part(int id) { return panel->findChild<QWidget*>(QStringLiteral("part%1").arg(id)); }

  // The text comes back through the output pointer, so the buffer must live until Ask returns. Its
  // 257 bytes hold the 255 to which a part's text is cut, and the terminator.
  std::string Text(std::uint32_t message, int id) {
    char text[257] = "";
    Block request{.box = box, .part = id, .output = text};
    EXPECT_EQ(Ask(message, request), 1);
    return text;
  }
  // The answer itself only says that the part was found; the value is written into the block.
  int Value(std::uint32_t message, int id) {
    Block request{.box = box, .part = id, .set = 0};
    EXPECT_EQ(Ask(message, request), 1);
    return request.value;
  }

  // The field named "input" is there only while a part is being edited, so a test must press the
  // part first. ASSERT_NE leaves just this helper and not the test.
  void Type(Qt::Key key, const QString& text = {}) {
    auto* const input = panel->findChild<QLineEdit*>(QStringLiteral("input"));
    ASSERT_NE(input, nullptr);
    QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, text);
    QApplication::sendEvent(input, &press);
  }

  static PartEvent Happened() {
    const CmdEventState& state = EventState();
    return {state.pendingEvent, state.partKind, state.partId, state.partValue};
  }

  // The base class has already created the panel when this initializer runs, so each test starts
  // with one box of its own.
  int box = Make();
};

TEST_F(PanelBoxes, AreFourAndNeverNumberZero) {
  std::vector<int> made{box};
  // The fixture made box 1, so these calls give 2, 3 and 4, and the last one finds no room and
  // gives 0. Zero can therefore stand for "no box", and the messages below refuse it.
  for (int i = 0; i < 4; ++i) made.push_back(Make());
  EXPECT_EQ(made, (std::vector{1, 2, 3, 4, 0}));

  box = 0;
  EXPECT_EQ(Add(KOMSG_MK_PBOX_EDIT, 1, ""), 0);
  EXPECT_EQ(Show(), 0);
  EXPECT_EQ(Ask(KOMSG_DEL_PBOX, 0), 0);

  // A deleted box frees its number for the next one made.
  EXPECT_EQ(Ask(KOMSG_DEL_PBOX, 3), 1);
  EXPECT_EQ(Make(), 3);
}

TEST_F(PanelBoxes, TellTheCommandWhatTheUserDid) {
  Add(KOMSG_MK_PBOX_PBTN, 1, "実行"_sj);
  Add(KOMSG_MK_PBOX_CBTN, 2, "通過点"_sj);
  Add(KOMSG_MK_PBOX_RBTN, 3, "自由,水平,垂直"_sj);
  Add(KOMSG_MK_PBOX_LIST, 4, "端,中心"_sj);
  Add(KOMSG_MK_PBOX_EDIT, 5, "");
  Add(KOMSG_MK_PBOX_COMBO, 6, "90,60");
  Show();

  struct Case {
    int id;
    const char* value;
    PartEvent event;
  };
  // The value in an event is an index from 0: "垂直" is the third radio caption and gives 2, "中心"
  // the second list entry and gives 1. For the edit and the combo part it stays 0, and the command
  // has to fetch the text with a message of its own.
  for (const Case& step : std::initializer_list<Case>{
           {1, "", {PEV_PBOX, PBOX_EV_PUSH, 1, 0}},
           {2, "on", {PEV_PBOX, PBOX_EV_CHECK, 2, 1}},
           {2, "off", {PEV_PBOX, PBOX_EV_CHECK, 2, 0}},
           {3, "垂直"_sj, {PEV_PBOX, PBOX_EV_RADIO, 3, 2}},
           {4, "中心"_sj, {PEV_PBOX, PBOX_EV_LIST, 4, 1}},
           {5, "12.5", {PEV_PBOX, PBOX_EV_EDIT, 5, 0}},
           {6, "60", {PEV_PBOX, PBOX_EV_COMBO, 6, 0}},
       }) {
    EXPECT_TRUE(WorkPart(step.id, step.value)) << step.id;
    EXPECT_EQ(Happened(), step.event);
  }
  EXPECT_EQ(Value(KOMSG_PBOX_RBTN, 3), 2);
  EXPECT_EQ(Value(KOMSG_PBOX_LIST, 4), 1);
  EXPECT_EQ(Text(KOMSG_GET_PBOX_EDIT, 5), "12.5");
  EXPECT_EQ(Text(KOMSG_GET_PBOX_COMBO, 6), "60");
  // A caption that the group doesn't have and a number without a part are both refused.
  EXPECT_FALSE(WorkPart(3, "斜め"_sj));
  EXPECT_FALSE(WorkPart(7, "on"));
}

TEST_F(PanelBoxes, ChooseTheRadioButtonUnderTheMouse) {
  Add(KOMSG_MK_PBOX_RBTN, 1, "自由,水平,垂直"_sj);
  Show();
  // The part is 120 wide and has three captions, so each takes 40: x = 38 still belongs to the
  // first, 40 to the second, and 80 to 119 to the third.
  for (const auto& [x, index] : {std::pair{1, 0}, {38, 0}, {40, 1}, {80, 2}, {119, 2}}) {
    Press(Part(1), QPointF(x, 5));
    EXPECT_EQ(Happened().value, index) << x;
  }
}

TEST_F(PanelBoxes, PushOnReleaseAlsoOutsideTheButton) {
  Add(KOMSG_MK_PBOX_PBTN, 1, "実行"_sj);
  Show();
  // The event state is shared, so it is emptied first; otherwise an older event could pass for one
  // caused by the press.
  EventState().pendingEvent = 0;
  Press(Part(1), QPointF(5, 5));
  EXPECT_EQ(Happened().event, 0U);
  Release(Part(1), QPointF(500, 500));
  EXPECT_EQ(Happened(), (PartEvent{PEV_PBOX, PBOX_EV_PUSH, 1, 0}));
}

TEST_F(PanelBoxes, TakeATypedTextWithEnterAndDropItWithEscape) {
  Add(KOMSG_MK_PBOX_EDIT, 1, "10");
  Show();

  Press(Part(1), QPointF(5, 5));
  Type(Qt::Key_7, QStringLiteral("7"));  // replaces the text, which is selected
  Type(Qt::Key_Escape);
  EXPECT_EQ(Happened(), (PartEvent{PEV_EBOX_ESC, PBOX_EV_EDIT, 1, 0}));
  EXPECT_EQ(Text(KOMSG_GET_PBOX_EDIT, 1), "10");

  // Qt deletes objects marked with deleteLater only when such events are delivered. Without this,
  // Type could find the closed field of the first round by its name.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  Press(Part(1), QPointF(5, 5));
  Type(Qt::Key_7, QStringLiteral("7"));
  Type(Qt::Key_Return);
  EXPECT_EQ(Happened(), (PartEvent{PEV_PBOX, PBOX_EV_EDIT, 1, 0}));
  EXPECT_EQ(Text(KOMSG_GET_PBOX_EDIT, 1), "7");
}

TEST_F(PanelBoxes, OfferTheEntriesOfACombo) {
  Add(KOMSG_MK_PBOX_COMBO, 1, "90,60,45");
  Show();
  for (const auto& [key, taken] : {std::pair{Qt::Key_Space, "60"}, {Qt::Key_Return, "60"}, {Qt::Key_Escape, "90"}}) {
    // Sets the combo back to "90" in each round, so that the "60" taken in the round before can't
    // pass for a new choice. Row 1 is "60": Space and Return take it, Escape leaves "90".
    Block request{.box = box, .part = 1, .text = "90"};
    Ask(KOMSG_SET_PBOX_COMBO, request);
    Press(Part(1), QPointF(115, 5));
    auto* const list = Part(1)->findChild<QListWidget*>();
    ASSERT_NE(list, nullptr);
    list->setCurrentRow(1);
    QTest::keyClick(list, key);
    EXPECT_EQ(Text(KOMSG_GET_PBOX_COMBO, 1), taken) << key;
    // Removes the closed list, which findChild might otherwise return in the next round.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }
}

TEST_F(PanelBoxes, LeaveDisabledPartsAlone) {
  Add(KOMSG_MK_PBOX_CBTN, 1, "角度"_sj);
  Add(KOMSG_MK_PBOX_EDIT, 2, "5");
  Show();
  for (const int id : {1, 2}) {
    Block off{.box = box, .part = id, .set = 0};
    EXPECT_EQ(Ask(KOMSG_PBOX_PARTS_ENABLE, off), 1);
    // Neither the mouse nor WorkPart may change a disabled part: the check box stays at 0 and no
    // field opens for the edit part.
    Press(Part(id), QPointF(5, 5));
    EXPECT_FALSE(WorkPart(id, "on"));
  }
  EXPECT_EQ(Value(KOMSG_PBOX_CBOX, 1), 0);
  EXPECT_FALSE(IsPartBeingEdited());
}

TEST_F(PanelBoxes, CutLongTextsAtAWholeCharacter) {
  Add(KOMSG_MK_PBOX_EDIT, 1, "");
  std::string text = "x";
  // One byte and 200 characters of two bytes make 401 bytes. The limit of 255 keeps the "x" and
  // 127 whole characters, 1 + 2 * 127; a limit of 256 would leave half a character at the end.
  for (int i = 0; i < 200; ++i) text += "線"_sj;
  Block request{.box = box, .part = 1, .text = text.c_str()};
  EXPECT_EQ(Ask(KOMSG_SET_PBOX_EDIT, request), 1);
  EXPECT_EQ(Text(KOMSG_GET_PBOX_EDIT, 1), text.substr(0, 255));
}

TEST_F(PanelBoxes, AreDockedUpToAHeightOf79AndFloatBeyond) {
  // Part looks only inside the panel, so null means that the box floats. A negative height floats
  // as well, and the last round shows that the same box can be docked again.
  for (const auto& [height, docked] : {std::pair{79, true}, {80, false}, {-100, false}, {50, true}}) {
    Add(KOMSG_MK_PBOX_EDIT, 1, "");
    EXPECT_EQ(Show(height), 1);
    EXPECT_EQ(Part(1) != nullptr, docked) << height;
  }
}

TEST_F(PanelBoxes, GiveEnterToTheOkButtonOfTheDockedBox) {
  Add(KOMSG_MK_PBOX_PBTN, 8, "完了"_sj);
  // The box has to be shown before its button can take Enter, and deleting the box ends that
  // again.
  EXPECT_FALSE(PressOkButton());
  Show();
  EXPECT_TRUE(PressOkButton());
  EXPECT_EQ(Happened(), (PartEvent{PEV_PBOX, PBOX_EV_PUSH, 8, 0}));
  Ask(KOMSG_DEL_PBOX, box);
  EXPECT_FALSE(PressOkButton());
}

TEST_F(PanelBoxes, SayWhetherNumbersAreKeyedInOnTheScreen) {
  std::int32_t& setting = GetCadSystem().setup.bDspNumDlgFg;
  const std::int32_t before = setting;
  Block question{.box = -100};
  // The loop counts in the setting itself, so the answer is compared with 0 and then 1. The
  // setting outlives the test and is put back below.
  for (setting = 0; setting <= 1; ++setting) EXPECT_EQ(Ask(KOMSG_SET_NUMDLG, question), setting);
  setting = before;
}

}  // namespace
