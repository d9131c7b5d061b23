#include "main/dialogs/dialogs.h"
#include "main/panels/panels.h"
#include "running_program.h"

class WaitForEvent : public RunningProgram {};

TEST_F(WaitForEvent, GivesEveryClickOfABurstWhereItWentDown) {
  std::vector<DPOINT> points;
  command = [&](const std::string&) {
    DPOINT point;
    while (Wait(PEV_GETPOS | PEV_ESC, &point) == PEV_GETPOS) points.push_back(point);
  };
  const DPOINT places[] = {{10, 20}, {-30, 40}, {50, -60}};
  Run({[&] {
         for (const DPOINT place : places) Click(place);
         MoveTo({0, 0});
       },
       [] { PostEvent(PEV_ESC); }});
  ASSERT_EQ(points.size(), std::size(places));
  for (std::size_t i = 0; i < points.size(); ++i) {
    EXPECT_NEAR(points[i].x, places[i].x, 1e-6);
    EXPECT_NEAR(points[i].y, places[i].y, 1e-6);
  }
}

TEST_F(WaitForEvent, ReportsOnlyTheLatestPlaceOfTheCursor) {
  static std::vector<DPOINT> seen;
  command = [](const std::string&) {
    KO_EVENT_BLOCK event{.mask = PEV_CALLBACK | PEV_ESC, .rubberBand = [](DPOINT cursor, int) {
                           seen.push_back(cursor);
                           return 1;
                         }};
    KoGET_EVENT(&event);
  };
  Run({[&] {
         for (int x = 1; x <= 50; ++x) MoveTo({static_cast<double>(x), 7});
       },
       [&] {
         MoveTo({50, 7});
       },  // where it is already
       [] { PostEvent(PEV_ESC); }});
  ASSERT_EQ(seen.size(), 1U);
  EXPECT_NEAR(seen[0].x, 50, 1e-6);
  EXPECT_NEAR(seen[0].y, 7, 1e-6);
}

TEST_F(WaitForEvent, EndsWithWhatTheCommandAccepts) {
  struct Case {
    std::uint32_t happens, accepts;
    int result;
  };
  constexpr int kNothing = PEV_PARASAVE;  // which ends the wait when nothing else did
  const Case cases[] = {
      {PEV_EXIT, 0, 0},
      {PEV_ESC, PEV_ESC, PEV_ESC},
      {PEV_ESC, PEV_GETPOS, kNothing},
      {PEV_UNDO, 0, PEV_UNDO},
      {PEV_REDO, 0, PEV_REDO},
      {PEV_INFO, 0, PEV_INFO},
      {PEV_LDOWN, PEV_GETPOS, PEV_GETPOS},
      {PEV_LDOWN, PEV_LDOWN, PEV_LDOWN},
      {PEV_LDOWN, PEV_GETPOS | PEV_GETPOS_FREE, PEV_GETPOS_FREE},
      {PEV_LDOWN, PEV_ESC, kNothing},
      {PEV_RBUTTON, PEV_RBUTTON, PEV_RBUTTON},
      {PEV_RBUTTON, PEV_ESC, kNothing},
      {PEV_RUBBER, PEV_ESC, kNothing},
      {PEV_VIEW_ACTIVE, PEV_CALLBACK, kNothing},
      {PEV_PBOX, PEV_ESC, kNothing},
  };
  for (const Case& one : cases) {
    int result = -1;
    command = [&](const std::string&) { result = Wait(one.accepts); };
    Run({[&] {
      PostEvent(one.happens);
      if (one.result == kNothing) PostEvent(PEV_PARASAVE);
    }});
    EXPECT_EQ(result, one.result) << one.happens << " for " << one.accepts;
  }
}

TEST_F(WaitForEvent, TellsWhichPartOfThePanelWasUsed) {
  KO_EVENT_BLOCK event{.mask = PEV_PBOX};
  int result = 0;
  command = [&](const std::string&) { result = KoGET_EVENT(&event); };
  Run({[] { PostPartEvent(PEV_PBOX, PBOX_EV_RADIO, 3, 2); }});
  EXPECT_EQ(result, PEV_PBOX);
  EXPECT_EQ(event.partKind, PBOX_EV_RADIO);
  EXPECT_EQ(event.partId, 3);
  EXPECT_EQ(event.partValue, 2);
}

TEST_F(WaitForEvent, AddsTheOffsetsThatStandInThePanel) {
  enum { X = 333, Y = 444 };
  std::vector<DPOINT> points;
  command = [&](const std::string&) {
    NxApi_AppPanel panel;
    panel.CreatePBOX("TEST PBOX");
    panel.CreateEDIT(X, "", 0, 0, 10, 1);
    panel.CreateEDIT(Y, "", 0, 1, 10, 1);
    panel.InitPBOX(255, 50);
    for (int event = 0; event != PEV_ESC;) {
      DPOINT point;
      event = Wait(PEV_GETPOS | PEV_PBOX | PEV_ESC, &point);
      if (event == PEV_GETPOS) points.push_back(point);
    }
    panel.DeletePBOX();
  };
  const auto click = [&] { Click({1000, 2000}); };  // what opens is accepted
  GetCadSystem().config.TEMPOLDMODE = 1;            // only where a click snaps
  Run({[] { WorkPart(X, "99"); }, ToggleOffsets, [] { WorkPart(X, "12.5"); }, [] { WorkPart(Y, "-7"); }, click,
       [&] {
         GetCadSystem().config.TEMPOLDMODE = 0;
         click();
       },
       [] { PostEvent(PEV_ESC); }});
  ASSERT_EQ(points.size(), 2U);
  EXPECT_NEAR(points[0].x, 1000, 1e-6);
  EXPECT_NEAR(points[1].x, 1012.5, 1e-6);
  EXPECT_NEAR(points[1].y, 1993, 1e-6);
}

TEST_F(WaitForEvent, ForgetsWhatHappenedBeforeButNotTheEndOfTheCommand) {
  std::vector<int> results;
  command = [&](const std::string&) {
    PostEvent(PEV_INFO);
    results.push_back(Wait(PEV_ESC));
    PostEvent(PEV_EXIT);
    results.push_back(Wait(PEV_ESC));
  };
  Run({[] { PostEvent(PEV_ESC); }});
  EXPECT_EQ(results, (std::vector<int>{PEV_ESC, 0}));
}

TEST_F(WaitForEvent, ShowsTheRubberBandOverTheDrawingAndLeavesNoTrace) {
  std::vector<QImage> pictures;
  const auto look = [&] { pictures.push_back(GetCurrentCadWnd()->grab().toImage()); };
  command = [&](const std::string&) {
    KO_EVENT_BLOCK event{.mask = PEV_CALLBACK | PEV_ESC, .rubberBand = [](DPOINT cursor, int) {
                           KoRUB_LINE({0, 0}, cursor);
                           return KoRUB_DSPALL(0);
                         }};
    KoGET_EVENT(&event);
    look();
  };
  MoveTo({-5000, 3000});  // where the cursor's figure will be at the end, too
  SettleDown();
  look();
  Run({[&] { MoveTo({5000, 3000}); }, look, [&] { MoveTo({-5000, 3000}); }, look, [] { PostEvent(PEV_ESC); }});
  ASSERT_EQ(pictures.size(), 4U);
  EXPECT_NE(pictures[0], pictures[1]);
  EXPECT_NE(pictures[1], pictures[2]);
  EXPECT_EQ(pictures[0], pictures[3]);
}

namespace {

PX_ELEMENT Line(DPOINT start, DPOINT end) {
  PX_ELEMENT element{};
  element.type = PX_TYPE_LINE;
  element.colour = 1;
  element.line = {start, end};
  return element;
}

}  // namespace

TEST_F(WaitForEvent, GivesTheElementThatAClickMeans) {
  PX_DB* const db = GetCurrentCadDb();
  const PX_ELEMENT across = Line({-5000, 0}, {5000, 0});
  const PX_ELEMENT upright = Line({0, -5000}, {0, 5000});
  PX_ELEMENT group{};
  group.type = PX_TYPE_GROUP;
  PX_NODE* const older = PXioAppendElement(&across, db);
  PX_NODE* const newer = PXioAppendElement(&upright, db);
  PX_NODE* const whole = PXioAppendElement(&group, db);
  const PX_ELEMENT aside = Line({3000, 3000}, {3000, 4000});
  PX_NODE* const member = PXioAppendMemberElement(whole, &aside, db);

  using enum platform::Answer;
  struct Case {
    DPOINT click;
    std::uint32_t accepts;
    std::deque<platform::Answer> answers;
    int result;
    PX_NODE* element;
  };
  const Case cases[] = {
      {{4000, 0}, PEV_GETELEM, {}, PEV_GETELEM, older},
      {{4000, 900}, PEV_GETELEM, {}, PEV_ESC, nullptr},
      {{4000, 900}, PEV_GETELEM | PEV_GETPOS, {}, PEV_GETPOS, nullptr},
      {{3000, 3500}, PEV_GETELEM, {}, PEV_GETELEM, whole},
      {{3000, 3500}, PEV_GETELEM | PEV_GRPFIND, {}, PEV_GETELEM, member},
      {{0, 0}, PEV_GETELEM, {Yes}, PEV_GETELEM, newer},
      {{0, 0}, PEV_GETELEM, {No, Yes}, PEV_GETELEM, older},
      {{0, 0}, PEV_GETELEM, {No, No}, PEV_ESC, nullptr},
      {{0, 0}, PEV_GETELEM, {Cancel}, PEV_ESC, nullptr},
  };
  for (const Case& one : cases) {
    int result = 0;
    KO_EVENT_BLOCK event{.mask = one.accepts | PEV_ESC};
    answers = one.answers;
    command = [&](const std::string&) {
      constexpr PX_SEARCH kAll = SearchFor(kAllKinds);
      KoSET_SERCHMASK(&kAll);
      result = KoGET_EVENT(&event);
      if (result != PEV_ESC) Wait(PEV_ESC);
    };
    Run({[&] { Click(one.click); }, [] { PostEvent(PEV_ESC); }});
    EXPECT_EQ(result, one.result) << one.click.x << "," << one.click.y;
    EXPECT_EQ(reinterpret_cast<PX_NODE*>(event.data), one.element) << one.click.x << "," << one.click.y;
    EXPECT_TRUE(answers.empty());
  }
}

TEST_F(WaitForEvent, GivesAllThatLiesUnderAClickAsAMark) {
  for (int i = 0; i < 3; ++i) KoAPD_LINE({-5000, 0}, {5000, 0});
  int found = 0;
  command = [&](const std::string&) {
    constexpr PX_SEARCH kAll = SearchFor(kAllKinds);
    KoSET_SERCHMASK(&kAll);
    KO_EVENT_BLOCK event{.mask = PEV_GETMARKELEM};
    ASSERT_EQ(KoGET_EVENT(&event), PEV_GETMARKELEM);
    auto* const mark = reinterpret_cast<PX_MARK*>(event.data);
    found = PXioGetMarkNum(mark);
    PXioDestroyMark(mark);
  };
  Run({[&] { Click({0, 3000}); }, [&] { Click({0, 0}); }});
  EXPECT_EQ(found, 3);
}

TEST_F(WaitForEvent, GivesTheLayerOfATileAndAPointThatWasNotClicked) {
  KO_EVENT_BLOCK tile{.mask = PEV_LAYER_TILE};
  DPOINT point{};
  command = [&](const std::string&) {
    EXPECT_EQ(KoGET_EVENT(&tile), PEV_LAYER_TILE);
    EXPECT_EQ(Wait(PEV_GETPOS, &point), PEV_GETPOS);
  };
  Run({[] { PostLayerTile(17, 1); }, [] { PostPoint({5, 2}); }});
  EXPECT_EQ(tile.data, 17);
  EXPECT_EQ(tile.partId, 1);
  EXPECT_EQ(point.x, 5);
  EXPECT_EQ(point.y, 2);
}
