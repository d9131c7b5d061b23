#include <stdexcept>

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
    KO_SERCH_MASK mask{};
    mask.words[0] = 3;
    KoSET_SERCHMASK(&mask);
    PXioCreateMark(KoGET_NOWDB());
    throw std::runtime_error("out of ideas");
  };
  Run({});
  ASSERT_EQ(boxes.size(), 1U);
  EXPECT_NE(boxes[0].find("コマンドの動作中にエラーを検出した"_sj), std::string::npos);

  EXPECT_EQ(KoGET_NUM(), 1);
  EXPECT_FALSE(IsSelectionPending());
  EXPECT_EQ(PXioCountMarks(GetCurrentCadDb()), 0);
  KO_SERCH_MASK mask;
  KoGET_SERCHMASK(&mask);
  EXPECT_EQ(mask.words[0], 0U);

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
      const KO_SERCH_MASK mask{{3, kinds, 0xFFFFFFFF, 0xFFFF, 0xFFFFFF, 255, 255}};
      KoSET_SERCHMASK(&mask);
      PX_MARK* found = PXioGetWakuElement(nullptr, GetCurrentCadDb(), 0);
      const int number = PXioGetMarkNum(found);
      PXioDestroyMark(found);
      return number;
    };
    lines = count(0x1);
    texts = count(0x10);
  };
  Run({});
  EXPECT_EQ(lines, 1);
  EXPECT_EQ(texts, 0);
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
