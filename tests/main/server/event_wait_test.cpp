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
