// Every call of the command API that works on a drawing, made once: the main program serves them all.
#include <gtest/gtest-spi.h>

#include <QImage>

#include <fstream>

#include "lib/shared/elements.h"
#include "platform/canvas.h"
#include "platform/files.h"
#include "running_program.h"

namespace {

// Calls the command API family by family, each function making the objects its calls need. Many
// calls only have to come back; where a result can be foretold, an EXPECT checks it. MakeThem runs
// the functions in a fixed order as one command, and the tests run that command with a drawing, on
// a page closed to editing and with no drawing at all. The functions use EXPECT and not ASSERT,
// because in the last two cases many checks fail and the calls after them must still be made.
void WorkElements() {
  PX_ELEMENT record{};
  DRECT area{};
  KoAPD_POINT({});
  KoAPD_ARC({}, 0, 1, 5);
  KoAPD_CHAR({}, "A", 0, 0, 0, 3, 1, 0, 3);
  KoAPD_DIMCHAR({}, "B", 0, 0, 0, 3, 1, 0, 3, 5, "font");
  PX_NODE* const line = KoAPD_LINE({}, {10, 0, 0});
  PX_NODE* const circle = KoAPD_CIRC({}, 5);
  KoGET_ELEMENT(line, 0, &record);
  KoAPD_ELEMENT(&record);
  KoTermSclFg(0);
  // The new element goes directly behind the line: reading one step on from the line must give
  // this very node.
  PX_NODE* const inserted = KoINS_ELEMENT(line, &record);
  EXPECT_EQ(KoGET_ELEMENTEXT(KoGetActiveCadWnd(), line, 1, &record), inserted);
  KoDEL_MEMBER(inserted);
  KoCHG_GCHKOFF();
  KoCHG_ELEMENT(line, 0, &record);
  VtCHG_ELEMENT_EXT(line, 0, &record);
  KoCalcElemRect_ElmNoCheck(1);
  KoCalcElemRect(&area, &record);
  KoCalcElemRectIdx(&area, line);
  KoGET_MEMOELEMENT(line, 0, &record);
  VtCopyElmParam(line, circle);
  KoCPY_ALLATTR(line, circle);
  KoSET_COPYPARA(1, 0, {}, {10, 0, 0});
  KoSET_COPYPARA_EX(1, 2, 0, {}, {10, 0, 0});
  KoSERCH_TAGELM(nullptr, 0);
  KoSERCH_TAGFGRP(nullptr, 0);
  // Zeroed so that the string comparison below has a terminated text to read even when no call
  // fills the buffer.
  char data[256] = {};
  KoSET_TAGVALUE(line, 1);
  KoGET_TAGVALUE(line);
  KoSET_FTAGSTR(line, "text");
  KoGET_FTAGSTR(line, data);
  KoSET_EXBUF(line, data);
  KoGET_EXBUF(line, data);
  KoSET_EXTTAGVALUE(line, 8, 7);
  EXPECT_EQ(KoGET_EXTTAGVALUE(line, 8), 7);
  KoGET_EXTRDATA(line, 1, data);
  KoDDE_NEWADD(line, "key", "value");
  // Changes entry 0, the one just added. Reading it back and searching by key must both give the
  // new value, so these checks have to stand before KoDDE_DELDATA.
  KoDDE_UPDATEDATA(line, 0, "key", "other");
  char key[30];
  KoDDE_READDATA(line, 0, key, data);
  EXPECT_STREQ(data, "other");
  // The search returns a mark the caller has to free; the Mark around it does so at the end of the
  // statement.
  EXPECT_NE(Mark(KoSERCH_TAGSTR("key", "other")), nullptr);
  KoDDE_GETNUM(line);
  KoDDE_DELDATA(line);
  KoDEL_ELEMENT(circle, 0);
}

void WorkMarksAndGroups() {
  // Sets every bit of the mask, so that the search below leaves out no element because of its
  // type. It relies on the elements WorkElements left in the drawing.
  const PX_SEARCH everything = SearchFor(0xFFFFFFFF);
  KoSET_SERCHMASK(&everything);
  EXPECT_EQ(KoGET_SYSTEMMARK(), nullptr);
  Mark all(KoSERCH_EW(nullptr));
  EXPECT_NE(all, nullptr);
  PX_NODE* const first = KoGET_MARKEXTR(all.get(), nullptr);
  EXPECT_EQ(KoGET_MARKINDEX(all.get(), nullptr), first);
  const int count = KoCOUNT_MARKINDEX(all.get());
  // Takes the first element out and puts it back: the count must fall by one in between, and the
  // check must follow both steps. The element stays in the drawing throughout.
  KoDEL_MARKEXTR(all.get(), first);
  KoDEL_MARKINDEX(all.get(), first);
  EXPECT_EQ(KoMARK_CHECK(all.get(), first), 0);
  EXPECT_EQ(KoCOUNT_MARKINDEX(all.get()), count - 1);
  KoSET_MARKEXTR(all.get(), first);
  // The check exists under two spellings, and both have to be served.
  EXPECT_NE(KoMARK_CEHCK(all.get(), first), 0);
  // The copying calls get the mark with get() and leave it to its owner. The moving calls get it
  // with release(), as they take it over and return the one to keep. Mixing these up would free a
  // mark twice or leave one behind, which AreServed finds when it counts the marks.
  Mark copies(KoCOPY_ELMS(all.get()));
  copies = Mark(KoMOVE_ELMS(copies.release()));
  copies = Mark(KoLAYCOPY_ELMS(copies.get(), 2));
  copies = Mark(KoLAYMOVE_ELMS(copies.release(), 3));
  copies = Mark(KoPAGECOPY_ELMS(copies.get(), -1, 0, 0));
  copies = Mark(KoPAGEMOVE_ELMS(copies.release(), -1, 0, 0));
  KoTRANS_ELMS(copies.get(), KoGET_NOWDB());
  PX_NODE* const group = KoMAKE_GRP(copies.get());
  EXPECT_NE(group, nullptr);
  PX_NODE* const member = KoGET_FIRSTMEMBER(group);
  EXPECT_EQ(KoGET_OWNER(member), group);
  EXPECT_EQ(KoGET_GHEADINDEX(member), group);
  // Holds for a group of whatever size: there is a next member exactly when the group has more
  // than one.
  EXPECT_EQ(KoGET_NEXTMEMBER(member) != nullptr, KoGET_MEMBERCOUNT(group) > 1);
  // An element that is no group answers -1, not 0.
  EXPECT_EQ(KoGET_MEMBERCOUNT(member), -1);
  VtLibCopyMyGroup(group, nullptr, nullptr);
  KoRESV_GGRP(group);
  PX_ELEMENT header{};
  header.type = PX_TYPE_FIGURE_GROUP;
  const Mark some(KoMARK_MAKE());
  KoSET_MARKINDEX(some.get(), KoAPD_LINE({}, {1, 0, 0}));
  PX_NODE* const figure = KoMAKE_FGRP(some.get(), &header);
  // The second line is made only after the figure exists, so it can get into it only through
  // KoAPD_FGRPMEMBER.
  KoSET_MARKINDEX(some.get(), KoAPD_LINE({}, {2, 0, 0}));
  EXPECT_EQ(KoAPD_FGRPMEMBER(some.get(), figure), 1);
  PX_NODE* const symbol = KoPUT_FGRP(figure, {}, 1, 0);
  EXPECT_NE(KoGET_FGRPMEMBER(KoGET_FGRPHEADER(symbol)), nullptr);
  PX_ELEMENT record{};
  KoGET_ELEMENT(symbol, 0, &record);
  EXPECT_NE(KoAPD_SYMBOL(figure, &record), nullptr);
  EXPECT_EQ(KoRESV_FGRP(symbol), 1);
  KoDEL_ELMS(all.get());
}

void WorkTheDrawing() {
  PX_DBHEAD head;
  PX_LAYERINFO layers;
  PX_BITS<kLayers> used{};
  DRECT area{};
  std::int32_t digits = 0;
  PX_ELEMENT record{};
  // The pairs of get and set here write back what was just read, so the calls are made without
  // changing the settings for the functions that follow.
  KoGET_DB_HEAD(&head);
  KoSET_DB_HEAD(&head);
  KoGET_DB_LAY(&layers);
  KoSET_DB_LAY(&layers);
  KoSetLayName(1, "layer", "L");
  EXPECT_STREQ(KoLayNamePtr(1), "layer");
  KoLAYER_CHK(&used);
  // Asks for each state twice in a row. A call that merely toggled the tiles would fail on the
  // second 1.
  for (const int on : {1, 1, 0, 0}) {
    KoLayerSplit(on);
    // Without a drawing there is no view; the null test turns that into a failed check instead of
    // a crash.
    const CCadwinView* const view = GetCurrentCadWnd();
    EXPECT_TRUE(view != nullptr && view->ShowsTiles() == (on != 0));
  }
  char name[257];
  KoGetLayName(1, name, name);
  KoLayerMoveFg(0);
  KO_SYS_ATR attributes;
  KoGET_SYS_ATR(&attributes);
  KoSET_SYS_ATR(&attributes);
  double number = 0;
  KoGetEPS(&number);
  KoSetEPS(number);
  KoGetEPSANGLE(&number);
  KoSetEPSANGLE(number);
  KoGetMaxVal(&number);
  KoSetMaxVal(number);
  PX_SEARCH mask;
  KoGET_SERCHMASK(&mask);
  KoSET_SERCHMASK_EX(100, 1);
  // Starts at 0, so the 1 expected below can only come from the call.
  std::int32_t mode = 0;
  KoGET_SERCHMASK_EX(100, &mode);
  EXPECT_EQ(mode, 1);
  KoGetClipRect(&area);
  KoGetDigit(&digits);
  KoSetDigit(digits);
  KoSetZero(KoGetZero());
  KoSetZumenFg(1);
  // Stopping and starting, sleeping and waking, locking and unlocking come in pairs, so that undo
  // and the drawing are left usable.
  KoSTOP_UNDO();
  KoSTART_UNDO();
  KoSLEEP_UNDO();
  KoWAKEUP_UNDO();
  KoBREAK_UNDO();
  KoUNDOKEY(1);
  KoCLEAR_UNDO(nullptr);
  KoCKEAR_UNDO(nullptr);
  KoLOCK_DB();
  KoUNLOCK_DB();
  KoGET_NUM();
  KoInputScaleModeOff();
  KoCalcElmInputScaleInp2DbByWnd(KoGetActiveCadWnd(), &record);
  KoCalcElmInputScaleDb2InpByWnd(KoGetActiveCadWnd(), &record);
  KoEnableDrawScale(0);
  // WorkThePages goes on with the current drawing, so handing it to KoDEL_DB must still leave one
  // to work on.
  KoDEL_DB(KoGET_NOWDB());
  std::uint32_t colours[kColours];
  KoGetSysColor(colours);
  EXPECT_EQ(KoGetAtSysColor(5), colours[5]);
  KoGetDrawColor(colours);
  KoLanguage();
}

void WorkThePages() {
  PX_DBHEAD head;
  PX_LAYERINFO layers;
  PX_BITS<kLayers> used{};
  DPOINT corner{};
  DPOINT opposite{};
  double scale = 1;
  double angle = 0;
  PX_NODE* viewport = nullptr;
  const Mark mark(KoMARK_MAKE());
  EXPECT_EQ(KoAddPage(7, 0), 1);
  KoUsePage(7);
  KoGetPageLv(7);
  KoGetNextPageID(0);
  KoGetDownNextPage(0, 0);
  KoGetUpPageID(7);
  KoSetCurrentPage(7);
  EXPECT_EQ(KoGetCurrentPage(), 7);
  // Back to page 0 before the rest, so that later functions do not draw on page 7.
  KoSetCurrentPage(0);
  KoGET_DB_PAGELAY(7, &layers);
  EXPECT_EQ(KoSET_DB_PAGELAY(7, &layers), 1);
  // Page 8 was never added, so the call must refuse it with 0, though the layers it gets are valid
  // ones read from page 7.
  EXPECT_EQ(KoSET_DB_PAGELAY(8, &layers), 0);
  KoGET_DB_PAGEHEAD(7, &head);
  KoSET_DB_PAGEHEAD(7, &head);
  KoGetPageTrans(7, &corner, &scale, &angle);
  KoSetPageTrans(7, corner, &scale, &angle);
  KoSetPageDspBit(7, 0);
  KoSetPageDetBit(7, 0);
  EXPECT_EQ(KoGetPageDspBit(7) + KoGetPageDetBit(7), 0);
  KoSET_MARKPAGE(mark.get(), 7);
  KoLAYER_PAGECHK(7, &used);
  KoGetPageSpace(7);
  KoChkExtrZumenPage(7);
  KoDspPaper();
  EXPECT_EQ(KoGetSpace(), 1);
  KoDspModel();
  // No viewport was made, so the count is 0 and the pointer handed to KoDspView is null.
  EXPECT_EQ(KoCountViewPort(&viewport), 0);
  KoDspView(viewport);
  KoSetCurrentWnd(0);
  KoSetTransFg(1);
  KoSetDspRect(0, &corner, &opposite);
  KoGetDspRect(0, &corner, &opposite);
  KoPageManual();
  KoPageAuto();
  KoSpaceManual();
  KoSpaceAuto();
}

void ChangeTheScale() {
  PX_ELEMENT record{};
  DPOINT point{10, 0, 0};
  KoInputScaleModeOn();
  KoInputScaleModeSleep();
  KoInputScaleModeWakeup();
  KoInputScaleModeChk();
  KoGetInputScaleInp2Db();
  KoGetInputScaleDb2Inp();
  // There and back again must give the 10 it started from, whatever the scale is; the tolerance is
  // for rounding.
  KoCalcPosInputScaleInp2Db(&point);
  KoCalcPosInputScaleDb2Inp(&point);
  EXPECT_NEAR(point.x, 10, 1e-9);
  KoCalcElmInputScaleInp2Db(&record);
  KoCalcElmInputScaleDb2Inp(&record);
  // Switches the mode off again, or the drawing calls of the next functions would run with it on.
  KoInputScaleModeOff();
}

void ShowTheDrawing() {
  QImage picture(100, 100, QImage::Format_RGB32);
  // Declared after the picture it paints on, and so destroyed before it.
  platform::Canvas canvas(picture);
  DRECT area{0, 10, 10, 0};
  PX_NODE* const line = KoAPD_LINE({}, {10, 0, 0});
  const Mark mark(KoMARK_MAKE());
  KoSET_MARKINDEX(mark.get(), line);
  KoDSP_ONE(line, 0);
  KoDSP_ONECOL(line, 3);
  KoDSP_MARKCOL(mark.get(), 3);
  KoDSP_ALL();
  KoSET_HILIGHT_COL(5, 1);
  EXPECT_EQ(KoGET_HILIGHT_COLOR(), 5);
  KoSET_HILIGHT_BLINK(0);
  KoDSP_HILIGHT_ON(line);
  KoDSP_HILIGHT_OFF(line);
  KoDSP_HILIGHT_MON(mark.get());
  KoDSP_HILIGHT_MOFF(mark.get());
  KoDSP_HILIGHT_CLEAR();
  KoDSP_RECT({}, {100, 100, 0});
  KoTransRectByDRect(0, &area);
  KoEXTRDSP_HDC(&canvas, nullptr, area, 0, 0, 100, 100);
  KoEXTRDSPONE_HDC(&canvas, nullptr, line, area, 0, 0, 100, 100);
  KoEXTRDSPRST_HDC(&canvas, nullptr, area, 0, 0, 100, 100);
  KoMoveWakuRub({}, {10, 0, 0}, 0, 1, 0, mark.get());
  KoMoveWakuRub({}, {10, 0, 0}, 0, 1, 1, mark.get());
}

void AskTheUser() {
  KoDSP_MSG("text");
  KoYN("yes?", 0, 0);
  KoYNC("yes?", 0, 0);
  EXPECT_STRNE(KoGetMsgDB(5516), "");
  // The loop ends on 0, and that is what the call with 2 must give back.
  for (const int on : {1, 0}) KoDispLayout(on);
  EXPECT_EQ(KoDispLayout(2), 0);
}

void WorkRasters() {
  PX_ELEMENT raster{};
  DPOINT corner{};
  DPOINT opposite{100, 100, 0};
  std::int32_t error = 0;
  // Sixteen words of 16 bits are 256 bits, enough for the square from 0 to 15 both ways at one bit
  // a pixel.
  std::uint16_t pixels[16] = {};
  // The raster made here is there until VtRst_DELRSTR; the check before and after shows both
  // states, 1 and 0. The calls between them need it.
  EXPECT_EQ(VtRst_MAKE(100), 1);
  EXPECT_EQ(VtRst_CHKRSTR(), 1);
  VtRst_DSPRATR();
  VtRst_SYSINFO(&raster);
  VtRst_ExpandRstrData(&raster);
  VtRst_CompressRstrData(raster.node, &error);
  VtDrawToRstr(&corner);
  VtRstrToDraw(&corner);
  VtGetActualRstrRange(&corner, &opposite);
  VtRst_GETDATA(nullptr, 0, 0, 15, 15, 0, pixels, 0, 0);
  VtRst_GETDATAEXT(0, 0, 15, 15, 0, 0, 16, 16, pixels, 0, 1, pixels, 1, 1);
  // A file that does not exist gives 0 and must not stop the calls after it.
  EXPECT_EQ(VtRst_ADDRSTR("no file", 7, 0), 0);
  VtRst_DELRSTR(nullptr);
  EXPECT_EQ(VtRst_CHKRSTR(), 0);
}

void WorkTemporaryElements() {
  PX_ELEMENT record{};
  record.type = PX_TYPE_LINE;
  // The temporary store has to exist before an element can be added, and it is destroyed last.
  EXPECT_EQ(VtTempDBCreate(), 1);
  PX_NODE* const line = VtTempAddElement(&record);
  // Reading from null with step 0 gives the first element, here the only one.
  EXPECT_EQ(VtTempReadElement(nullptr, 0, &record), line);
  EXPECT_EQ(VtTempChgElement(line, 0, &record), 1);
  EXPECT_NE(Mark(VtTempMakeMark()), nullptr);
  VtTempDisplay();
  VtTempDispCol(3);
  VtTempDispOne(line, 3);
  VtTempDelElement(line);
  VtTempDelAll();
  VtTempDBDestroy();
}

void DrawTheRubberBand() {
  PX_ELEMENT record{};
  record.type = PX_TYPE_LINE;
  record.line.end.x = 10;
  // A braced list is evaluated from left to right, so the bands are made in the order written, and
  // the two adding calls find bands already there.
  const std::intptr_t bands[] = {KoRUB_LINE({}, {10, 0, 0}),
                                 KoRUB_INFLINE({}, {10, 0, 0}, 5),
                                 KoRUB_LINEATTR({}, {10, 0, 0}, 0x01010202),
                                 KoRUB_LINEADD(0, {}, {10, 0, 0}),
                                 KoRUB_CIRC({}, 5),
                                 KoRUB_ARC({}, 5, 0, 1),
                                 KoRUB_CHAR({}, "A", 0, 0, 0, 3, 1, 0, 3),
                                 KoRUB_ELEM(&record),
                                 KoRUB_ADDELEM(0, &record)};
  for (const std::intptr_t band : bands) EXPECT_NE(band, 0);
  KoRUB_DSPALL(0);
}

void AskTheProgram() {
  char text[257];
  KoUSE3D(0);
  KoGetCadTitle(0, text);
  KoSetActiveFileName("plan.kcf");
  KoGetActiveFileName(text);
  EXPECT_STREQ(text, "plan.kcf");
  EXPECT_GT(KoGetCursorArea(), 0);
  KoLog(1, "%d", 1);
  KoLogBox(1, "%d", 1);
  KoSetSysIni("SYSTEM", "TEST", "1");
  KoGetSysIniKey("SYSTEM", text);
  KoGetConfigPath("DIM", text);
  EXPECT_STRNE(text, "");
  KoCmdParaSet("TEST", "KEY", "1");
  KoCmdParaSave();
  Kolib_PnlSetPaperSelect();
}

void TalkToOtherPrograms() {
  // The calls must return even when no partner answers, so no result is checked. The connections
  // are opened and closed between KoDDE_CINIT and KoDDE_CEXIT.
  KoDDE_CINIT("NOBODY");
  KoDDE_CONNECT();
  KoDDE_EXECUTE("text");
  KoDDE_DISCONNECT();
  KoDDE_T_CONNECT("topic");
  KoDDE_T_EXEC("text");
  KoDDE_T_DISCONNECT();
  KoDDE_CEXIT();
}

}  // namespace

class AllCalls : public RunningProgram {
 protected:
  // The order matters: WorkElements fills the drawing that WorkMarksAndGroups searches and then
  // empties of what it marked. KoDEL_ALL comes last to clear what the other functions drew.
  static void MakeThem() {
    WorkElements();
    WorkMarksAndGroups();
    WorkTheDrawing();
    WorkThePages();
    ChangeTheScale();
    ShowTheDrawing();
    AskTheUser();
    WorkTemporaryElements();
    DrawTheRubberBand();
    AskTheProgram();
    TalkToOtherPrograms();
    WorkRasters();
    KoDEL_ALL();
  }

  // What the calls promise does not hold then. They must come back all the same.
  void MakeThemInVain() {
    testing::TestPartResultArray broken;
    command = [&](const std::string&) {
      // Catches failed checks of this thread while the command runs, and no longer. The checks
      // after the command count as usual again.
      const testing::ScopedFakeTestPartResultReporter quiet(&broken);
      MakeThem();
    };
    platform::Send(GetMainFrameWnd(), {KOMSG_RUN_SYSCMD, kCommand});
    // At least one check must have failed. None at all would mean that the command did not run, or
    // that the calls worked where they should not.
    EXPECT_GT(broken.size(), 0);
    // A box with this text says that a command is still running; it must not turn up among those
    // shown.
    for (const std::string& said : boxes) EXPECT_EQ(said.find("コマンドの動作中"_sj), said.npos);
  }
};

TEST_F(AllCalls, AreServed) {
  // Set before the log is opened, so that the calls are written to it from the first one on.
  GetCadSystem().config.LOG = 3;
  OpenSystemLog();
  command = [](const std::string&) {
    MakeThem();
    EXPECT_NE(KoINIT_DB(KoMAKE_DB()), 0);
  };
  Run({});
  // A mark that some call made and nobody freed would still be counted here.
  EXPECT_EQ(PXioCountMarks(GetCurrentCadDb()), 0);
  std::string log;
  for (const auto& file : std::filesystem::recursive_directory_iterator(UserFolder())) {
    if (file.path().extension() == ".LOG") log += platform::ReadFile(file.path()).value_or("");
  }
  // Without this the next check would pass on a missing log as well, since an empty text never
  // holds the message.
  EXPECT_FALSE(log.empty());
  EXPECT_EQ(log.find("is not served"), std::string::npos) << platform::ToUtf8(log);
}

TEST_F(AllCalls, ChangeNothingOnAPageThatMayNotBeEdited) {
  // Closes page 0, the current one, to editing. Elements the functions try to add must then be
  // turned away, so the read from the start of the drawing finds nothing.
  GetCurrentCadDb()->pages.detect.Set(0, false);
  MakeThemInVain();
  EXPECT_EQ(PXioReadElement(nullptr, 0, nullptr, GetCurrentCadDb()), nullptr);
  EXPECT_EQ(PXioCountMarks(GetCurrentCadDb()), 0);
}

TEST_F(AllCalls, ComeBackWithoutADrawing) {
  PostCommand(4005);
  // The command is only posted, so it has to be worked off before the window is looked at. If a
  // drawing were still open, the test would stop at the ASSERT and not run under the wrong
  // condition.
  SettleDown();
  ASSERT_EQ(GetCurrentCadWnd(), nullptr);
  MakeThemInVain();
}
