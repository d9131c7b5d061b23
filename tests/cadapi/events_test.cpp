/*
 * Checks how a wait for events treats the codes that the main window returns. `Happen` sets them
 * in advance, and the cursor moves one unit to the right with each. Depending on the mask, a code
 * either calls the rubber band and waits on, or ends the wait and goes to the command.
 */
#include "fake_main_window.h"

namespace {

// The rubber band is a plain function that can't capture a test's variables, so it leaves its
// positions here. They outlast a test and must be cleared before use.
std::vector<double> cursors;

int DrawRubberLine(DPOINT cursor, int) {
  cursors.push_back(cursor.x);
  KoRUB_LINE({0, 0, 0}, cursor);
  return KoRUB_DSPALL(0);
}

struct Events : testing::Test {
  // Each wait ends with the next of these, one further to the right.
  void Happen(std::vector<int> codes) {
    window.answers[KOMSG_WAIT_EVENT] = [codes = std::move(codes), i = 0U](auto, auto block) mutable {
      reinterpret_cast<KO_EVENT_BLOCK*>(block)->point = {i + 1.0, 0, 0};
      // Throws when a test waits more often than it has codes, so a wait that should have ended
      // doesn't go on for ever.
      return codes.at(i++);
    };
  }

  FakeMainWindow window;
  KO_EVENT_BLOCK event{};
};

}  // namespace

TEST_F(Events, RubberBandFollowsEachMovementUntilAPointComes) {
  PX_ELEMENT drawn{};
  platform::WindowId view = 0;
  window.answers[KOMSG_RUB_APPEND] = [&](auto, auto block) {
    drawn = *reinterpret_cast<KO_RUB_BLOCK*>(block)->element;
    view = reinterpret_cast<KO_RUB_BLOCK*>(block)->view;
    return 1;
  };
  Happen({PEV_VIEW_ACTIVE, PEV_RUBBER, PEV_GETPOS});
  event.mask = PEV_CALLBACK | PEV_GETPOS;
  event.rubberBand = DrawRubberLine;
  cursors.clear();

  EXPECT_EQ(KoGET_EVENT(&event), PEV_GETPOS);
  EXPECT_EQ(event.point.x, 3);
  // The activated view at 1 and the movement at 2 both draw; the point at 3 ends the wait without
  // drawing.
  EXPECT_THAT(cursors, testing::ElementsAre(1, 2));
  EXPECT_EQ(view, 77);
  EXPECT_EQ(drawn.type, PX_TYPE_LINE);
  EXPECT_EQ(drawn.colour, 3);
  EXPECT_EQ(drawn.line.end.x, 4);  // in drawing units
  EXPECT_THAT(window.heard, testing::Contains(KOMSG_RUB_DSPALL).Times(2));
}

TEST_F(Events, WithoutARubberBandEveryEventIsTheCommands) {
  Happen({PEV_RUBBER});
  event.mask = PEV_GETPOS;
  EXPECT_EQ(KoGET_EVENT(&event), PEV_RUBBER);
}

TEST_F(Events, AWaitClosesTheUndoStepBeforeIt) {
  Happen({PEV_ESC});
  KoGET_EVENT(&event);
  // The whole list is compared, so an additional message fails the test as much as a changed
  // order.
  EXPECT_THAT(window.heard, testing::ElementsAre(KOMSG_DSP_ELMNUM, KOMSG_EVENT_CLEAR, KOMSG_EVENT_ADDMASK,
                                                 KOMSG_BREAK_UNDO, KOMSG_GET_ACTIVE_VIEW, KOMSG_WAIT_EVENT));
}
