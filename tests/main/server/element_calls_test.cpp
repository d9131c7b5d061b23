// What commands do with elements, groups and marks, told by the drawing before and after.
#include "lib/shared/elements.h"
#include "main/server/link_data.h"
#include "running_program.h"
#include "tools/element_text/element_text.h"

class ElementCalls : public RunningProgram {
 protected:
  // Runs the command on these elements and tells what the drawing then holds, which an undo takes back.
  std::string After(const std::string& given, std::function<void()> act) {
    PX_DB* const db = GetCurrentCadDb();
    PXioAllDeleteElement(db);
    std::string error;
    EXPECT_TRUE(element_text::ReadElements(given, *db, error)) << error;
    BreakUndoStep();
    const std::string before = element_text::TextOf(*db);
    command = [&](const std::string&) { act(); };
    Run({});
    EXPECT_EQ(PXioCountMarks(db), 0);
    const std::string after = element_text::TextOf(*db);
    if (after != before) {
      UndoLastStep();
      EXPECT_EQ(element_text::TextOf(*db), before);
    }
    return after;
  }

  static PX_NODE* Element(int index) {
    PX_NODE* node = KoGET_ELEMENT(nullptr, 0, &record);
    for (; index > 0; --index) node = KoGET_ELEMENT(node, 1, &record);
    return node;
  }
  static inline PX_ELEMENT record;

  static Mark All() { return Mark(KoSERCH_EW(nullptr)); }
};

namespace {

void FindEverything() {
  const PX_SEARCH everything = SearchFor(0xFFFFFFFF);
  KoSET_SERCHMASK(&everything);
}

constexpr double kRight = 1.5707963267948966;

}  // namespace

TEST_F(ElementCalls, PlaceAllThatIsMarked) {
  constexpr char kGiven[] =
      "figure \"pump\"\n"
      "  line 0,0 10,0\n"
      "line 0,0 10,0 layer=3\n"
      "group\n"
      "  circle 5,0 2\n"
      "symbol 10,0 1 0 \"pump\"\n";
  struct Case {
    const char* name;
    std::function<PX_MARK*(PX_MARK*)> act;
    const char* expected;
  };
  const Case cases[] = {
      {"copy", KoCOPY_ELMS,
       "figure \"pump\"\n  line 0,0 10,0\n"
       "line 0,0 10,0 layer=3\ngroup\n  circle 5,0 2\nsymbol 10,0 1 0 \"pump\"\n"
       "line 100,0 100,20 layer=3\ngroup\n  circle 100,10 4\nsymbol 100,20 2 90 \"pump\"\n"},
      {"move", KoMOVE_ELMS,
       "figure \"pump\"\n  line 0,0 10,0\n"
       "line 100,0 100,20 layer=3\ngroup\n  circle 100,10 4\nsymbol 100,20 2 90 \"pump\"\n"},
      {"to a layer", [](PX_MARK* mark) { return KoLAYMOVE_ELMS(mark, 7); },
       "figure \"pump\"\n  line 0,0 10,0\n"
       "line 100,0 100,20 layer=7\ngroup layer=7\n  circle 100,10 4 layer=7\nsymbol 100,20 2 90 \"pump\" layer=7\n"},
      {"into paper space", [](PX_MARK* mark) { return KoPAGEMOVE_ELMS(mark, -1, 0, 1); },
       "figure \"pump\"\n  line 0,0 10,0\n"
       "line 100,0 100,20 layer=3 space=1\ngroup space=1\n  circle 100,10 4 space=1\nsymbol 100,20 2 90 \"pump\" "
       "space=1\n"},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.name);
    EXPECT_EQ(After(kGiven,
                    [&] {
                      FindEverything();
                      Mark mark = All();
                      KoSET_COPYPARA(2, kRight, {0, 0, 0}, {100, 0, 0});
                      const bool copies = std::string(one.name) == "copy";
                      const Mark result(one.act(copies ? mark.get() : mark.release()));
                      EXPECT_EQ(result.Count(), 3);
                    }),
              one.expected);
  }
}

TEST_F(ElementCalls, TakeFiguresAlongIntoAnotherDrawing) {
  std::string copied;
  After("figure \"pump\"\n  line 0,0 10,0\ngroup\n  symbol 10,0 1 0 \"pump\"\nsymbol 20,0 1 0 \"pump\"\n", [&] {
    FindEverything();
    const Mark mark = All();
    OpenNewCadWnd();
    KoSET_COPYPARA(1, 0, {0, 0, 0}, {0, 0, 0});
    const Mark copies(KoCOPY_ELMS(mark.get()));
    copied = element_text::TextOf(*GetCurrentCadDb());
    KoSetActiveCadWnd(GetNextCadWnd(GetCurrentCadWnd())->Id());
  });
  EXPECT_EQ(copied, "figure \"pump\"\n  line 0,0 10,0\ngroup\n  symbol 10,0 1 0 \"pump\"\nsymbol 20,0 1 0 \"pump\"\n");
}

TEST_F(ElementCalls, DeleteUpToAPageThatMayNotBeEdited) {
  GetCurrentCadDb()->pages.detect.Set(3, false);
  EXPECT_EQ(After("line 0,0 1,0\nline 0,0 2,0 page=3\nline 0,0 3,0\n",
                  [] {
                    FindEverything();
                    Mark all(KoMARK_MAKE());
                    for (int i = 0; i < 3; ++i) KoSET_MARKINDEX(all.get(), Element(i));
                    EXPECT_EQ(KoDEL_ELMS(all.get()), 0);
                  }),
            "line 0,0 2,0 page=3\nline 0,0 3,0\n");
  EXPECT_EQ(boxes.size(), 1U);
}

TEST_F(ElementCalls, MakeGroupsAndDissolveThem) {
  PX_NODE* group = nullptr;
  EXPECT_EQ(After("line 0,0 1,0 layer=4 tag8=5\ncircle 0,0 2\n",
                  [&] {
                    FindEverything();
                    EXPECT_EQ(KoMAKE_GRP(Mark(KoMARK_MAKE()).get()), nullptr);
                    group = KoMAKE_GRP(All().get());
                    EXPECT_EQ(KoGET_MEMBERCOUNT(group), 2);
                    int members = 0;
                    for (PX_NODE* member : MembersOf(group)) {
                      EXPECT_EQ(KoGET_GHEADINDEX(member), group);
                      EXPECT_EQ(KoGET_MEMBERCOUNT(member), -1);
                      ++members;
                    }
                    EXPECT_EQ(members, 2);
                  }),
            "group layer=4\n  line 0,0 1,0 layer=4 tag8=5\n  circle 0,0 2\n");
  // Only the outer group opens: what lies in it stays what it is. A lamp that is chosen itself comes apart, without its
  // helping points of no colour.
  const std::string lamp = "group data=\"3:KO_WIRX;14:400100000001\"\n  point 0,0 colour=0\n  circle 0,0 2\n";
  const auto dissolve = [] { EXPECT_EQ(KoRESV_GGRP(Element(0)), 1); };
  EXPECT_EQ(After("group\n  line 0,0 1,0 colour=256\n  group\n    circle 0,0 2\n  fill\n    circle 0,0 3\n", dissolve),
            "line 0,0 1,0 colour=256\ngroup\n  circle 0,0 2\nfill\n  circle 0,0 3\n");
  EXPECT_EQ(After(lamp, dissolve), "circle 0,0 2\n");
}

TEST_F(ElementCalls, CopyAGroupWithAnotherMember) {
  EXPECT_EQ(After("group mode=905\n  line 0,0 1,0 tag8=5\n  group\n    circle 0,0 2\n",
                  [] {
                    PX_NODE* const group = Element(0);
                    PX_NODE* const line = KoGET_FIRSTMEMBER(group);
                    PX_ELEMENT other{};
                    KoGET_ELEMENT(line, 0, &other);
                    other.line.end.x = 9;
                    EXPECT_NE(VtLibCopyMyGroup(group, line, &other), nullptr);
                    EXPECT_EQ(VtLibCopyMyGroup(line, line, &other), nullptr);
                  }),
            "group mode=905\n  line 0,0 1,0 tag8=5\n  group\n    circle 0,0 2\n"
            "group mode=905\n  line 0,0 9,0 tag8=5\n  group\n    circle 0,0 2\n");
}

TEST_F(ElementCalls, MakeSymbolsAndDissolveThem) {
  EXPECT_EQ(After("line 10,0 20,0\n",
                  [] {
                    FindEverything();
                    PX_ELEMENT header{};
                    header.type = PX_TYPE_FIGURE_GROUP;
                    header.figureGroup.baseX = 10;
                    PX_NODE* const head = KoMAKE_FGRP(All().get(), &header);
                    PX_NODE* const symbol = KoPUT_FGRP(head, {100, 100, 0}, 2, kRight);
                    EXPECT_EQ(KoGET_FGRPHEADER(symbol), head);
                    DRECT extent;
                    EXPECT_EQ(KoCalcElemRectIdx(&extent, symbol), 1);
                    EXPECT_NEAR(extent.top, 120, 1e-9);
                    // A figure that would show itself is refused, and nothing of it remains.
                    EXPECT_EQ(KoAPD_FGRPMEMBER(All().get(), head), 0);
                  }),
            "figure 1\n  line 10,0 20,0\nsymbol 100,100 2 90 1\n");
  EXPECT_EQ(After("figure \"pump\"\n  ellipse 0,0 10,0 0.5\nsymbol 100,0 2 90 \"pump\" page=0 layer=3\n",
                  [] { EXPECT_EQ(KoRESV_FGRP(Element(0)), 1); }),
            "figure \"pump\"\n  ellipse 0,0 10,0 0.5\nellipse 100,0 100,20 0.5\n");
}

TEST_F(ElementCalls, FindLinksToOtherPrograms) {
  After("line 0,0 1,0\nline 0,0 2,0\n", [] {
    PX_NODE* const line = Element(0);
    char key[30] = "untouched";
    char value[30] = "";
    EXPECT_EQ(KoDDE_READDATA(line, 0, key, value), 1);
    EXPECT_STREQ(key, "untouched");

    EXPECT_EQ(KoDDE_NEWADD(line, "ID", "1234"), 1);
    char text[256];
    KoGET_FTAGSTR(line, text);
    EXPECT_STREQ(text, "TOVIK21000ID      1234            ");
    EXPECT_EQ(KoDDE_NEWADD(line, "LONG", "12345678901234567890"), 1);
    EXPECT_EQ(KoDDE_READDATA(line, 1, key, value), 1);
    EXPECT_STREQ(value, "1234567890123456");
    EXPECT_EQ(KoDDE_UPDATEDATA(line, 1, "SHORT", "1"), 1);
    EXPECT_EQ(KoDDE_UPDATEDATA(line, 2, "SHORT", "1"), 0);
    EXPECT_EQ(KoDDE_GETNUM(line), 2);

    EXPECT_EQ(Mark(KoSERCH_TAGSTR(nullptr, nullptr)).Count(), 1);
    EXPECT_EQ(Mark(KoSERCH_TAGSTR("SHORT", "1")).Count(), 1);
    EXPECT_EQ(KoSERCH_TAGSTR("SHORT", "2"), nullptr);
    for (int i = 2; i < 9; ++i) EXPECT_EQ(KoDDE_NEWADD(line, "K", "V"), 1);
    EXPECT_EQ(KoDDE_NEWADD(line, "K", "V"), 0);
    EXPECT_FALSE(LinkClickAtPoint(GetCurrentCadWnd(), {0, 0, 0}));
    EXPECT_EQ(KoDDE_DELDATA(line), 1);
    EXPECT_EQ(KoDDE_NEWADD(line, "Z01LINK", "OPEN_FN:a drawing with a long name.kcf"), 1);
    EXPECT_TRUE(LinkClickAtPoint(GetCurrentCadWnd(), {0, 0, 0}));
    EXPECT_EQ(KoDDE_DELDATA(line), 1);
    EXPECT_EQ(KoDDE_GETNUM(line), 0);
  });
}
