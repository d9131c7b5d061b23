/*
 * Checks how element calls convert and complete a record on its way to the main window and back. A
 * single element, `stored`, plays the part of the drawing: appending and changing fill it, reading
 * returns it. The fake window doubles lengths on the way in and halves them on the way out, so a
 * forgotten conversion shows in the figures.
 */
#include "fake_main_window.h"

#include <numbers>

namespace {

struct Elements : testing::Test {
  Elements() {
    // Whatever is appended or changed arrives in `stored`, and is read from there.
    const auto store = [this](auto, auto block) {
      stored = *reinterpret_cast<KO_ELEMENT_REQUEST*>(block)->record;
      return 5;
    };
    window.answers[KOMSG_APD_ELEMENT] = store;
    window.answers[KOMSG_CHG_ELEMENT] = store;
    window.Keep(KOMSG_APD_ELEMENT_REC, stored, 5);
    window.answers[KOMSG_GET_ELEMENT] = [this](auto, auto block) {
      *reinterpret_cast<KO_ELEMENT_REQUEST*>(block)->record = stored;
      return 5;
    };
    // Any other page operation gets 9, the page that tests expect in automatic mode. `space` is
    // looked up at each call, so a test can change it midway.
    window.answers[KOMSG_PAGE] = [this](auto operation, auto) { return operation == KOMSG_PAGE_GET_SPACE ? space : 9; };
  }
  // The page mode is kept outside the fixture, so a test that chose the manual one must not leave
  // it to the next.
  ~Elements() override { KoPageAuto(); }

  FakeMainWindow window;
  PX_ELEMENT stored{};
  std::intptr_t space = 0;
  // The same 5 that the fake window answers with, seen as a node; it is only compared and passed
  // on, never followed.
  PX_NODE* const node = reinterpret_cast<PX_NODE*>(5);
};

PX_ELEMENT Line(DPOINT start, DPOINT end) {
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.line = {start, end};
  return line;
}

}  // namespace

TEST_F(Elements, AreKeptInDrawingUnitsAndReadInThoseOfTheCommand) {
  const PX_ELEMENT line = Line({1, 2, 0}, {3, 4, 0});
  EXPECT_EQ(KoAPD_ELEMENT(&line), node);
  EXPECT_EQ(line.line.end.x, 3);  // the caller's own is left alone
  EXPECT_EQ(stored.line.end.x, 6);
  PX_ELEMENT read{};
  EXPECT_EQ(KoGET_ELEMENT(node, 0, &read), node);
  EXPECT_EQ(read.line.end.x, 3);
}

TEST_F(Elements, TakePageAndSpaceOfTheView) {
  struct Case {
    bool automatic;
    int space;
    int page;       // of a record that said 4
    int builtPage;  // of a line made from two points
  };
  // In automatic mode both kinds of line take page 9 in model space and 0 in paper space. In
  // manual mode the record keeps its 4, while a line built from points has no page of its own and
  // gets 0.
  for (const Case& c : {Case{true, 0, 9, 9}, {true, 1, 0, 0}, {false, 0, 4, 0}, {false, 1, 4, 0}}) {
    SCOPED_TRACE(testing::Message() << c.automatic << c.space);
    c.automatic ? KoPageAuto() : KoPageManual();
    space = c.space;
    PX_ELEMENT line = Line({}, {});
    line.page = 4;
    KoAPD_ELEMENT(&line);
    EXPECT_EQ(stored.page, c.page);
    EXPECT_EQ(stored.paperSpace, c.space);
    KoAPD_LINE({}, {});
    EXPECT_EQ(stored.page, c.builtPage);
  }
}

// An arc from 1 to -1 run backwards is the one from -1 to 1 run forwards. The ends change places,
// and -1 becomes 2π - 1 to be positive.
TEST_F(Elements, ReversedArcsAreReadTheRightWayRound) {
  stored.type = PX_TYPE_ARC;
  stored.arc.startAngle = 1;
  stored.arc.endAngle = -1;
  stored.arc.reversed = 1;
  PX_ELEMENT read{};
  KoGET_ELEMENT(node, 0, &read);
  EXPECT_DOUBLE_EQ(read.arc.startAngle, 2 * std::numbers::pi - 1);
  EXPECT_DOUBLE_EQ(read.arc.endAngle, 1);
  EXPECT_EQ(read.arc.reversed, 0);
}

TEST_F(Elements, MembersOfAGroupChangeOnlyWhenAskedForJustBefore) {
  window.answers[KOMSG_GET_GROUP_HEAD] = [](auto, auto) { return 1; };
  const PX_ELEMENT line = Line({}, {});
  EXPECT_EQ(KoCHG_ELEMENT(node, 0, &line), 0);
  // The permission covers one change: the next call succeeds and the one after it is refused
  // again.
  KoCHG_GCHKOFF();
  EXPECT_NE(KoCHG_ELEMENT(node, 0, &line), 0);
  EXPECT_EQ(KoCHG_ELEMENT(node, 0, &line), 0);
}

TEST_F(Elements, ExtentsAreMeasuredInTheUnitsOfTheCommand) {
  // The answer is made of the corners that arrive in the record, so the figures below only come
  // out if record and rectangle are converted in opposite directions.
  window.answers[KOMSG_CALC_ELEMRECT] = [](auto, auto block) {
    const auto& request = *reinterpret_cast<KO_ELEMENT_REQUEST*>(block);
    const PX_LINE& line = request.record->line;
    *request.rectangle = {line.start.x, line.end.y, line.end.x, line.start.y};
    return 1;
  };
  const PX_ELEMENT line = Line({1, 2, 0}, {3, 4, 0});
  DRECT extent{};
  EXPECT_EQ(KoCalcElemRect(&extent, &line), 1);
  EXPECT_EQ(extent.left, 1);
  EXPECT_EQ(extent.top, 4);
  EXPECT_EQ(extent.right, 3);
}

// The call must fail before anything is sent, not merely report a failure.
TEST_F(Elements, ACircleNeedsARadius) {
  EXPECT_EQ(KoAPD_CIRC({}, 0), nullptr);
  EXPECT_THAT(window.heard, testing::Not(testing::Contains(KOMSG_APD_ELEMENT_REC)));
}

TEST(DrawingHead, IsTheSameAfterReadingAndWritingIt) {
  FakeMainWindow window;
  // Both answers work on this one width, so it shows whether the two conversions cancel out: 840
  // is read as 1680 and must be written as 840 again.
  double width = 840;
  window.answers[KOMSG_GET_DB_HEAD] = [&](auto, auto head) {
    reinterpret_cast<PX_DBHEAD*>(head)->drawingWidth = width;
    return 1;
  };
  window.answers[KOMSG_SET_DB_HEAD] = [&](auto, auto head) {
    width = reinterpret_cast<PX_DBHEAD*>(head)->drawingWidth;
    return 1;
  };
  PX_DBHEAD head;
  KoGET_DB_HEAD(&head);
  EXPECT_EQ(head.drawingWidth, 1680);
  KoSET_DB_HEAD(&head);
  EXPECT_EQ(width, 840);
}
