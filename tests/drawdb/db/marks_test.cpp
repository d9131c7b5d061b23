/*
 * Checks the marks of a drawing against a plain recount. One test makes 5000 random edits and
 * after each reads the drawing element by element and member by member, asks PXioChkMark about
 * each node, and compares the outcome with what the mark walks and the count return. The other
 * test looks at how many marks a drawing gives out and at what a destroyed one leaves behind.
 */
#include <random>

#include "drawing.h"

namespace {

using Nodes = std::vector<PX_NODE*>;

template <class Next>
Nodes Walk(Next next, const PX_MARK* mark) {
  Nodes found;
  for (PX_NODE* node = nullptr; (node = next(node, mark)) != nullptr;) found.push_back(node);
  return found;
}

TEST(Marks, AreWalkedInDrawingOrderWhateverIsMarkedAndDeleted) {
  Drawing db;
  std::mt19937 random(7);
  const PX_ELEMENT line = Line(0, 0, 1, 1);
  const PX_ELEMENT group = Empty(PX_TYPE_GROUP);
  PX_MARK* mark = PXioCreateMark(&db);
  for (int i = 0; i < 5000; ++i) {
    Nodes all;
    for (PX_NODE* node = nullptr; (node = PXioReadElement(node, node != nullptr, nullptr, &db)) != nullptr;) {
      all.push_back(node);
    }
    // An empty drawing gives null here, so the calls below are also made without a node.
    PX_NODE* any = all.empty() ? nullptr : all[random() % all.size()];
    switch (random() % 8) {
      case 0: PXioInsertElement(any, random() % 4 == 0 ? &group : &line, &db); break;
      case 1: PXioDeleteElement(any, &db); break;
      case 2: PXioDelMark(any, mark); break;
      case 3: PXioSetMark(PXioAppendMemberElement(any, &line, &db), mark); break;
      case 4: Walk(PXioGetNextMark, mark); break;
      case 5: PXioGetBackMark(nullptr, mark); break;
      case 6:
        if (random() % 50 == 0) PXioAllMarkClear(mark);
        break;
      default: PXioSetMark(any, mark);
    }
    Nodes expected;
    Nodes withMembers;
    for (PX_NODE* node = nullptr; (node = PXioReadElement(node, node != nullptr, nullptr, &db)) != nullptr;) {
      if (PXioChkMark(node, mark) != 0) expected.push_back(node);
      // The walk starts at the element itself, so a marked element comes before its marked
      // members.
      for (PX_NODE* each = node; each != nullptr; each = PXioReadNextMember(each, nullptr, &db)) {
        if (PXioChkMark(each, mark) != 0) withMembers.push_back(each);
      }
    }
    ASSERT_EQ(Walk(PXioGetExtNextMark, mark), withMembers);
    ASSERT_EQ(PXioGetMarkNum(mark), static_cast<int>(withMembers.size()));
    if (random() % 2 == 0) continue;  // what a walk has learnt must not be all that keeps the next one right
    ASSERT_EQ(Walk(PXioGetNextMark, mark), expected);
    std::ranges::reverse(expected);
    ASSERT_EQ(Walk(PXioGetBackMark, mark), expected);
  }
}

TEST(Marks, AreThirtyTwoForEachDrawing) {
  Drawing db;
  std::vector<PX_MARK*> marks;
  while (PX_MARK* mark = PXioCreateMark(&db)) marks.push_back(mark);
  EXPECT_EQ(marks.size(), 32U);
  const PX_ELEMENT line = Line(0, 0, 1, 1);
  PX_NODE* node = PXioAppendElement(&line, &db);
  PXioSetMark(node, marks[31]);
  // With all 32 in use this frees the only place, so the mark created next has to start with the
  // node unmarked.
  PXioDestroyMark(marks[31]);
  EXPECT_EQ(PXioCountMarks(&db), 31);
  EXPECT_EQ(PXioChkMark(node, PXioCreateMark(&db)), 0);
}

}  // namespace
