#include <fstream>
#include <stdexcept>

#include "main/files/files.h"
#include "running_program.h"

class DispatchCmd : public RunningProgram {};

TEST_F(DispatchCmd, StartsTheNextCommandWhenTheRunningOneHasReturned) {
  std::vector<std::string> story;
  command = [&](const std::string& text) {
    story.push_back("begin" + text);
    const int result = Wait(PEV_GETPOS | PEV_ESC);
    story.push_back("end " + std::to_string(result));
  };
  Run({[&] { EXPECT_EQ(DispatchCmdId(kCommand, "second"), 1); }, [] { PostEvent(PEV_ESC); }});
  EXPECT_EQ(story, (std::vector<std::string>{"begin", "end 0", "begin second", "end 2"}));
}

TEST_F(DispatchCmd, SurvivesACommandThatThrows) {
  command = [](const std::string&) {
    KoAPD_LINE({0, 0}, {10, 10});
    KoLOCK_DB();
    KoUNDOKEY(0);
    KoSTOP_UNDO();
    KoSTART_UNDO();
    KoSLEEP_UNDO();
    KoCmdChange(0);
    constexpr PX_SEARCH kAll = SearchFor(kAllKinds);
    KoSET_SERCHMASK(&kAll);
    PXioSerchSetGrpFind(1);
    PXioCreateMark(KoGET_NOWDB());
    throw std::runtime_error("out of ideas");
  };
  Run({});
  ASSERT_EQ(boxes.size(), 1U);
  EXPECT_NE(boxes[0].find("コマンドの動作中にエラーを検出した"_sj), std::string::npos);

  EXPECT_EQ(KoGET_NUM(), 1);
  EXPECT_FALSE(IsSelectionPending());
  EXPECT_EQ(PXioCountMarks(GetCurrentCadDb()), 0);
  PX_SEARCH mask;
  KoGET_SERCHMASK(&mask);
  EXPECT_EQ(mask.relations, 0U);

  command = [](const std::string&) { KoAPD_LINE({0, 0}, {20, 20}); };
  Run({});
  EXPECT_EQ(KoGET_NUM(), 2);
  UndoLastStep();
  EXPECT_EQ(KoGET_NUM(), 1);
}

TEST_F(DispatchCmd, LetsACommandSayWhatSearchesFind) {
  int lines = 0;
  int texts = 0;
  command = [&](const std::string&) {
    KoAPD_LINE({0, 0}, {10, 10});
    const auto count = [](std::uint32_t kinds) {
      const PX_SEARCH mask = SearchFor(kinds);
      KoSET_SERCHMASK(&mask);
      PX_MARK* found = PXioGetWakuElement(nullptr, GetCurrentCadDb(), 0);
      const int number = PXioGetMarkNum(found);
      PXioDestroyMark(found);
      return number;
    };
    lines = count(PX_KIND_LINE);
    texts = count(PX_KIND_TEXT);
  };
  Run({});
  EXPECT_EQ(lines, 1);
  EXPECT_EQ(texts, 0);
}

TEST_F(DispatchCmd, LeavesTheSearchOfACommandAloneWhenAClickSnaps) {
  int found = 0;
  command = [&](const std::string&) {
    const PX_ELEMENT line{{.type = PX_TYPE_LINE, .line = {{10, 10, 0}, {20, 20, 0}}}};
    PX_NODE* nodes[2];
    PXioAppendElementEx3(2, std::array{line, line}.data(), nodes, GetCurrentCadDb());
    constexpr PX_SEARCH kLines = SearchFor(PX_KIND_LINE);
    KoSET_SERCHMASK(&kLines);
    PXioSerchSetGrpFind(1);  // the members of groups
    SetSnapModes(KO_SNAP_END);
    EXPECT_EQ(Wait(PEV_GETPOS | PEV_ESC), PEV_GETPOS);
    PX_MARK* const mark = PXioGetWakuElement(nullptr, GetCurrentCadDb(), 0);
    found = PXioGetMarkNum(mark);
    PXioDestroyMark(mark);
  };
  Run({[&] { Click({10, 10, 0}); }});
  EXPECT_EQ(found, 2);
}

TEST_F(DispatchCmd, ClosesTheProgramOnceTheCommandHasReturned) {
  int result = -1;
  bool closed = false, closedUnderCommand = false;
  frame->whenClosed = [&] { closed = true; };
  command = [&](const std::string&) {
    result = Wait(PEV_GETPOS | PEV_ESC);
    closedUnderCommand = closed;
  };
  Run({[&] { frame->close(); }});
  while (!closed) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  EXPECT_EQ(result, 0);
  EXPECT_FALSE(closedUnderCommand);
}

TEST_F(DispatchCmd, RunsTheCommandsThatWantToKnowWhatBecomesOfADrawing) {
  const std::filesystem::path registry = UserFolder() / "events.def";
  std::ofstream(registry) << "<R><CmdGroup><T><dir>%EXECDIR%</dir><data><item>save,6200,testcmd.dll save</item>"
                             "<item>last,6201,testcmd.dll last</item><item>closed,6202,testcmd.dll closed</item>"
                             "</data></T></CmdGroup></R>";
  GetCadSystem().commands.ReadRegistry(registry);
  std::vector<std::string> story;
  command = [&](const std::string& text) { story.push_back(text); };
  const auto ask = [](KO_QUERY query, int value = 0) {
    return platform::Send(GetMainFrameWnd(), {KOMSG_SYS_QUERY, query, value});
  };
  EXPECT_EQ(ask(KO_QUERY_SET_SAVE_HOOK, 2), 0);
  EXPECT_EQ(ask(KO_QUERY_SET_SAVE_HOOK, 1), 1);
  EXPECT_EQ(ask(KO_QUERY_GET_SAVE_HOOK), 1);
  answers = {platform::Answer::Ok};
  EXPECT_EQ(SaveDrawingFileAs(GetCurrentCadWnd(), 1), 1);  // by the command, also without a name
  EXPECT_EQ(RunDocumentEventCmd(&GetCurrentCadWnd()->document, DOCUMENT_RENAMED), 1);
  EXPECT_EQ(ask(KO_QUERY_GET_SAVE_HOOK), 0);
  EXPECT_EQ(RunDocumentEventCmd(nullptr, DOCUMENT_ALL_CLOSED), 1);  // the program goes on: nobody is told
  EXPECT_EQ(story, std::vector<std::string>{"save"});

  MarkDocumentModified();
  SetDocumentFileName(nullptr, "plan.kcf");
  ask(KO_QUERY_SET_SAVE_HOOK, 1);
  answers = {platform::Answer::Yes, platform::Answer::Ok};
  EXPECT_EQ(RequestClose(), 1);
  EXPECT_EQ(story, (std::vector<std::string>{"save", "last", "closed"}));
}

TEST_F(DispatchCmd, RunsTheProgramsOwnCommandsOnlyWhereTheyArePossible) {
  while (GetCurrentCadWnd() != nullptr) {
    CloseCadWnd(GetCurrentCadWnd());
    QCoreApplication::processEvents();
  }
  for (int id = 3000; id < 3800; ++id) RunOwnCommand(id);  // all that keys and the tool panel may start
  SettleDown();
  EXPECT_TRUE(boxes.empty());
}

TEST_F(DispatchCmd, TurnsSnapsOnAndOffByTheIdsOfTheirButtons) {
  struct Case {
    int id, modes;
  };
  constexpr int kAll = KO_SNAP_ALL & ~KO_SNAP_END_OR_CROSSING;
  SetSnapModes(KO_SNAP_ANY_POINT);
  for (const Case& one : {Case{3410, KO_SNAP_ANY_POINT | KO_SNAP_END},
                          {3405, KO_SNAP_END},
                          {3410, KO_SNAP_END},  // one stays on
                          {1217, kAll},
                          {3410, kAll & ~KO_SNAP_END},
                          {1216, KO_SNAP_END | KO_SNAP_CROSSING},
                          {1215, KO_SNAP_ANY_POINT}}) {
    RunOwnCommand(one.id);
    EXPECT_EQ(SnapModes(), one.modes) << one.id;
  }
}

// ---- undo ----

class Undo : public RunningProgram {};

TEST_F(Undo, TakesBackAndRepeatsWhatTheCommandDrew) {
  std::vector<int> counts;
  std::vector<int> results;
  command = [&](const std::string&) {
    KoAPD_LINE({0, 0}, {10, 10});
    results.push_back(Wait(PEV_ESC));
    counts.push_back(KoGET_NUM());
    results.push_back(Wait(PEV_ESC));
    counts.push_back(KoGET_NUM());
  };
  Run({[] { PostCommand(1209); }, [] { PostCommand(1208); }});
  EXPECT_EQ(results, (std::vector<int>{PEV_UNDO, PEV_REDO}));
  EXPECT_EQ(counts, (std::vector<int>{0, 1}));
}

TEST_F(Undo, ChangesASavedDrawingAgain) {
  command = [](const std::string&) { KoAPD_LINE({0, 0}, {10, 10}); };
  Run({});
  ClearDocumentModified();
  UndoLastStep();
  EXPECT_TRUE(CadWndInfo(GetCurrentCadWnd())->modified);
}

TEST_F(Undo, IsOffWhileTheCommandSaysSo) {
  command = [](const std::string&) {
    KoAPD_LINE({0, 0}, {10, 10});
    KoBREAK_UNDO();
    KoUNDOKEY(0);
    UndoLastStep();
  };
  Run({});
  EXPECT_EQ(KoGET_NUM(), 1);
}

// ---- elements ----

class Elements : public RunningProgram {};

TEST_F(Elements, KeepOffAReadOnlyPageAndSaySoOnceForEachCommand) {
  GetCurrentCadDb()->pages.detect.Set(0, false);
  command = [](const std::string&) {
    EXPECT_EQ(KoAPD_LINE({0, 0}, {10, 10}), nullptr);
    EXPECT_EQ(KoAPD_CIRC({0, 0}, 5), nullptr);
  };
  Run({});
  EXPECT_EQ(boxes.size(), 1U);
  Run({});
  EXPECT_EQ(boxes.size(), 2U);
  EXPECT_EQ(KoGET_NUM(), 0);
}

TEST_F(Elements, AreReadChangedAndDeletedByTheirHandle) {
  command = [](const std::string&) {
    PX_NODE* const first = KoAPD_LINE({0, 0}, {10, 10});
    PX_NODE* const second = KoAPD_CIRC({5, 5}, 2);
    PX_ELEMENT element;
    EXPECT_EQ(KoGET_ELEMENT(nullptr, 0, &element), first);
    EXPECT_EQ(KoGET_ELEMENT(first, 1, &element), second);
    EXPECT_EQ(element.circle.radius, 2);
    element.circle.radius = 3;
    EXPECT_EQ(KoCHG_ELEMENT(second, 0, &element), 1);
    EXPECT_EQ(KoGET_ELEMENT(second, 0, &element), second);
    EXPECT_EQ(element.circle.radius, 3);
    EXPECT_EQ(KoDEL_ELEMENT(first, 0), 1);
    EXPECT_EQ(KoGET_ELEMENT(nullptr, 0, &element), second);
  };
  Run({});
}
