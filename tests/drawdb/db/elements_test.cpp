/*
 * Checks how elements get into a drawing, stand there and are read back: their order in the list,
 * the calls that are refused, the ownership of texts, the coordinates of pages, and groups and
 * figure groups. Most tests append through one call, keep the node it returns and use that node as
 * the place for later calls. Refusals are checked by comparing Contents before and after, so a
 * call that fails must leave no trace.
 */
#include "drawing.h"

namespace {

using testing::ElementsAre;

// Reads the records as lines, so it suits only drawings that hold nothing else.
std::vector<double> Xs(const PX_DB& db) {
  std::vector<double> xs;
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, &db); node != nullptr;
       node = PXioReadElement(node, 1, &element, &db)) {
    xs.push_back(double{element.line.start.x});
  }
  return xs;
}

TEST(Elements, StandInTheOrderInWhichTheyWereAppendedAndInserted) {
  Drawing db;
  const PX_ELEMENT lines[] = {Line(1, 0, 0, 0), Line(2, 0, 0, 0), Line(3, 0, 0, 0), Line(4, 0, 0, 0)};
  PX_NODE* one = PXioAppendElement(&lines[0], &db);
  PXioAppendElement(&lines[1], &db);
  // Inserting puts the new element behind the given node, and a null node means the front: 1 2
  // becomes 1 3 2 and then 4 1 3 2.
  PXioInsertElement(one, &lines[2], &db);
  PXioInsertElement(nullptr, &lines[3], &db);
  EXPECT_THAT(Xs(db), ElementsAre(4, 1, 3, 2));
  EXPECT_EQ(PXioDeleteElement(one, &db), 1);
  EXPECT_THAT(Xs(db), ElementsAre(4, 3, 2));
  EXPECT_EQ(PXioGetElmNum(&db), 3);

  PX_ELEMENT untouched = Line(7, 0, 0, 0);
  // Three elements have the places 0 to 2, so 3 is just past the end. The read must return null
  // and leave the caller's record as it was.
  EXPECT_EQ(PXioReadElement(nullptr, 3, &untouched, &db), nullptr);
  EXPECT_EQ(+untouched.line.start.x, 7);
}

TEST(Elements, AreRefusedWhereTheyWouldBreakTheDrawing) {
  Drawing db;
  Drawing other;
  const PX_ELEMENT line = Line(1, 2, 3, 4);
  const PX_ELEMENT group = Empty(PX_TYPE_GROUP);
  const PX_ELEMENT symbol = Symbol(0, 0);
  const PX_ELEMENT head = Empty(PX_TYPE_FIGURE_GROUP);
  PX_NODE* heldGroup = PXioAppendElement(&group, &db);
  PX_NODE* member = PXioAppendMemberElement(heldGroup, &line, &db);
  PX_NODE* foreign = PXioAppendElement(&line, &other);
  const auto before = Contents(db);

  // A symbol needs a figure group to refer to, and the head of a figure group has its own call, so
  // neither may be appended as a plain element.
  EXPECT_EQ(PXioAppendElement(&symbol, &db), nullptr);
  EXPECT_EQ(PXioAppendElement(&head, &db), nullptr);
  // The member lives in its group and not in the list, so it cannot serve as a place there; the
  // foreign node belongs to another drawing.
  EXPECT_EQ(PXioInsertElement(member, &line, &db), nullptr);
  EXPECT_EQ(PXioInsertElement(foreign, &line, &db), nullptr);
  EXPECT_EQ(PXioAppendMemberElement(member, &line, &db), nullptr);
  EXPECT_EQ(PXioChangeElement(heldGroup, &line, &db), nullptr) << "its member would be lost";
  EXPECT_EQ(PXioChangeElement(foreign, &line, &db), nullptr);
  EXPECT_EQ(PXioDeleteElement(member, &db), 0);
  EXPECT_EQ(PXioDeleteElement(foreign, &db), 0);
  // Not a number, infinite, and finite but too large. One such coordinate is enough for a refusal,
  // whichever call brings it.
  for (const double x : {std::nan(""), HUGE_VAL, 1e13}) {
    const PX_ELEMENT nowhere = Line(0, 0, x, 0);
    EXPECT_EQ(PXioAppendElement(&nowhere, &db), nullptr);
    EXPECT_EQ(PXioAppendElementEx1(&nowhere, &db), nullptr);
    EXPECT_EQ(PXioAppendElementEx2(1, &nowhere, nullptr, &db), 0);
    EXPECT_EQ(PXioChangeElement(member, &nowhere, &db), nullptr);
  }
  // Also shows that the change refused on the member has not touched its coordinates.
  EXPECT_EQ(Contents(db), before);
}

TEST(Elements, KeepTheirOwnCopyOfATextCutAtAWholeCharacter) {
  Drawing db;
  std::string written = "a";
  while (written.size() < 300) written += "線"_sj;
  const PX_ELEMENT text = Text(0, 0, written.c_str());
  PX_NODE* node = PXioAppendElement(&text, &db);
  const std::string expected = written.substr(0, 255);
  // Overwrites the caller's characters, which would show in the drawing if the node still pointed
  // to them.
  std::ranges::fill(written, 'x');

  PX_ELEMENT read;
  PXioReadElement(node, 0, &read, &db);
  EXPECT_EQ(read.characters, expected);
  PXioChangeElement(node, &read, &db);  // the record still names the text that is being replaced
  PXioReadElement(node, 0, &read, &db);
  EXPECT_EQ(read.characters, expected);
}

// The transform holds the sine and cosine next to the angle, so all three have to be set together
// to agree.
PX_PAGE Page(double scale, double angle, DPOINT origin, DPOINT base, int parent = 0) {
  PX_PAGE page;
  page.head.parent = parent;
  page.tail.transform = {.scale = scale, .angle = angle, .origin = origin, .base = base};
  page.tail.transform.cosine = std::cos(angle);
  page.tail.transform.sine = std::sin(angle);
  return page;
}

TEST(Elements, TakeATextFromABlockThatIsThenGone) {
  Drawing db;
  PX_ELEMENT text = Text(0, 0, PXioGet256Mem());
  std::strcpy(const_cast<char*>(text.characters), "機械室"_sj);
  PX_NODE* first = PXioAppendElement(&text, &db);
  PX_ELEMENT copy = Text(1, 0, nullptr);
  EXPECT_EQ(PXioCopyString(first, &copy), 1);
  PXioReadElement(first, 0, &text, &db);
  // The copy must have characters of its own, or deleting the first element would take them away
  // from the second.
  EXPECT_NE(copy.characters, text.characters);
  PX_NODE* second = PXioAppendElement(&copy, &db);
  PXioDeleteElement(first, &db);
  PXioReadElement(second, 0, &text, &db);
  EXPECT_STREQ(text.characters, "機械室"_sj);
}

TEST(Elements, AreKeptInTheCoordinatesOfTheirPage) {
  Drawing db;
  // A point is kept as its distance from the base divided by the scale, plus the origin: 10
  // becomes (10 - 10) / 2 = 0 and 12 becomes (12 - 10) / 2 = 1.
  const PX_PAGE page = Page(2, 0, {0, 0, 0}, {10, 0, 0});
  ASSERT_EQ(PXioAddPage(3, &page, &db), 1);
  PX_ELEMENT line = Line(10, 0, 12, 0);
  line.page = 3;
  PX_NODE* node = PXioAppendElement(&line, &db);
  // With this off, reading gives the stored coordinates instead of turning them back. The switch
  // names no drawing, so it has to be set again for whatever reads next.
  PXioSetTransFg(0);
  PX_ELEMENT stored;
  PXioReadElement(node, 0, &stored, &db);
  PXioSetTransFg(1);
  EXPECT_EQ(+stored.line.start.x, 0);
  EXPECT_EQ(+stored.line.end.x, 1);
}

TEST(Elements, ComeBackAsTheyWereThroughTurnedAndScaledPages) {
  Drawing db;
  const PX_PAGE outer = Page(3, 0.7, {5, 6, 0}, {100, -20, 0});
  // Its parent is page 1, so an element on page 2 goes through both pages and the drawing's own
  // transform, and back again on reading.
  const PX_PAGE inner = Page(0.25, -1.9, {-7, 2, 0}, {40, 50, 0}, 1);
  PXioAddPage(1, &outer, &db);
  PXioAddPage(2, &inner, &db);
  db.transformOn = 1;
  db.transform = Page(10, 0.3, {1, 2, 0}, {3, 4, 0}).tail.transform;

  PX_ELEMENT arc = Empty(PX_TYPE_ELLIPTIC_ARC);
  arc.ellipse.centre = {11, 12, 0};
  arc.ellipse.majorEnd = {15, 13, 0};
  arc.ellipse.startAngle = 0.5;
  arc.ellipse.endAngle = 2;
  PX_ELEMENT circle = Empty(PX_TYPE_CIRCLE);
  circle.circle = {{8, 9, 0}, 4, {}};
  PX_ELEMENT image = Empty(PX_TYPE_IMAGE);
  image.image.corner = {1, 9, 0};
  image.image.oppositeCorner = {5, 2, 0};
  PX_ELEMENT text = Text(3, 4, "");
  text.text.pitch = 1.5;
  for (PX_ELEMENT element : {Line(1, 2, 30, 40), arc, circle, image, text}) {
    element.page = 2;
    PX_ELEMENT read{};
    PXioReadElement(PXioAppendElement(&element, &db), 0, &read, &db);
    read.characters = element.characters;
    const auto difference = [](double a, double b) { return std::abs(a - b); };
    // The kinds share their storage, so every element can be compared as if it were a line: a
    // circle's centre lies where the line starts, and its radius where the end's x is.
    EXPECT_LT(difference(read.line.start.x, element.line.start.x), 1e-9) << element.type;
    EXPECT_LT(difference(read.line.end.x, element.line.end.x), 1e-9) << element.type;  // also the radius
    EXPECT_LT(difference(read.line.end.y, element.line.end.y), 1e-9) << element.type;
    if (element.type == PX_TYPE_ELLIPTIC_ARC) {
      EXPECT_LT(difference(read.ellipse.endAngle, 2), 1e-9);
    }
    if (element.type == PX_TYPE_TEXT) {
      EXPECT_LT(difference(read.text.height, 3), 1e-9);
      EXPECT_LT(difference(read.text.pitch, 1.5), 1e-9);
      // A ratio of two lengths has no scale of its own and must come back exactly, unlike the
      // height and the pitch.
      EXPECT_EQ(+read.text.widthRatio, 1);
      EXPECT_LT(difference(read.text.position.y, 4), 1e-9);
    }
  }
}

TEST(Groups, GiveTheirMembersInOrderAtEveryDepth) {
  Drawing db;
  const PX_ELEMENT group = Empty(PX_TYPE_GROUP);
  const PX_ELEMENT line = Line(0, 0, 1, 1);
  PX_NODE* top = PXioAppendElement(&group, &db);
  PX_NODE* c = PXioAppendMemberElement(top, &line, &db);
  // A null place puts the member first, and the next call goes behind a, so the group holds a,
  // nested and c although c came first.
  PX_NODE* a = PXioAppendMemberElementExt(top, nullptr, &line, &db);
  PX_NODE* nested = PXioAppendMemberElementExt(top, a, &group, &db);
  PX_NODE* b = PXioAppendMemberElement(nested, &line, &db);
  // An element behind the group, to show that the walk over the members stops at the end of the
  // group.
  PXioAppendElement(&line, &db);

  std::vector<PX_NODE*> chain;
  for (PX_NODE* node = top; (node = PXioReadNextMember(node, nullptr, &db)) != nullptr;) chain.push_back(node);
  EXPECT_THAT(chain, ElementsAre(a, nested, b, c));
  // This call stays among the direct members: it steps over b inside nested, and gives null for b,
  // which is not a direct member of top.
  EXPECT_EQ(PXioReadNextMember2(top, nested, nullptr, &db), c);
  EXPECT_EQ(PXioReadNextMember2(top, b, nullptr, &db), nullptr);
  EXPECT_EQ(PXioGetMemberNum(top), 3);
  EXPECT_EQ(PXioGetOwner(b), nested);
}

TEST(FigureGroups, HaveTheirSymbolsWhereTheyWereInserted) {
  Drawing db;
  const PX_ELEMENT head = Empty(PX_TYPE_FIGURE_GROUP);
  const PX_ELEMENT symbol = Symbol(0, 0);
  const PX_ELEMENT line = Line(0, 0, 1, 1);
  PX_NODE* figure = PXioCreateFgroupHead(&head, &db);
  PX_NODE* a = PXioAppendElement(&line, &db);
  PX_NODE* b = PXioAppendElement(&line, &db);
  PX_NODE* between = PXioInsertFgroup(a, figure, &symbol, &db);
  PX_NODE* front = PXioInsertFgroup(nullptr, figure, &symbol, &db);
  // The head does not stand in the element list, so it cannot mark a place there.
  EXPECT_EQ(PXioInsertFgroup(figure, figure, &symbol, &db), nullptr);
  EXPECT_EQ(PXioReadElement(nullptr, 0, nullptr, &db), front);
  EXPECT_EQ(PXioReadElement(a, 1, nullptr, &db), between);
  EXPECT_EQ(PXioReadElement(between, 1, nullptr, &db), b);
  EXPECT_EQ(PXioGetFgroupHeaderIdx(between, &db), figure);
}

TEST(FigureGroups, NeverContainThemselves) {
  Drawing db;
  const PX_ELEMENT head = Empty(PX_TYPE_FIGURE_GROUP);
  const PX_ELEMENT symbol = Symbol(0, 0);
  PX_NODE* inner = PXioCreateFgroupHead(&head, &db);
  PX_NODE* outer = PXioCreateFgroupHead(&head, &db);
  PX_NODE* ofInner = PXioAppendFgroup(inner, &symbol, &db);
  PX_NODE* ofOuter = PXioAppendFgroup(outer, &symbol, &db);
  PX_NODE* inOuter = PXioAppendMemberElement(outer, &symbol, &db);
  PX_NODE* inInner = PXioAppendMemberElement(inner, &symbol, &db);
  // Copying the parameters also copies which figure a symbol stands for, so outer now contains
  // inner. The reverse copy below would close a circle and must be refused.
  EXPECT_EQ(PXioElementParamCopy(ofInner, inOuter), 1);
  EXPECT_EQ(PXioGetFgroupHeaderIdx(inOuter, &db), inner);
  EXPECT_EQ(PXioElementParamCopy(ofOuter, inInner), 0);
  EXPECT_EQ(PXioGetFgroupHeaderIdx(inInner, &db), nullptr);

  PXioDeleteElement(inner, &db);
  // The symbol outlives its figure but may no longer refer to the deleted head.
  EXPECT_EQ(PXioGetFgroupHeaderIdx(ofInner, &db), nullptr);
}

}  // namespace
