#include "drawing.h"

namespace {

std::vector<double> Xs(const PX_DB& db) {
  std::vector<double> xs;
  PX_ELEMENT element;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, &db); node != nullptr;
       node = PXioReadElement(node, 1, &element, &db)) {
    xs.push_back(element.line.start.x);
  }
  return xs;
}

using testing::ElementsAre;

TEST(Elements, StandInTheOrderInWhichTheyWereAppendedAndInserted) {
  Drawing db;
  const PX_ELEMENT lines[] = {Line(1, 0, 0, 0), Line(2, 0, 0, 0), Line(3, 0, 0, 0), Line(4, 0, 0, 0)};
  PX_NODE* one = PXioAppendElement(&lines[0], &db);
  PXioAppendElement(&lines[1], &db);
  PXioInsertElement(one, &lines[2], &db);
  PXioInsertElement(nullptr, &lines[3], &db);
  EXPECT_THAT(Xs(db), ElementsAre(4, 1, 3, 2));
  EXPECT_EQ(PXioDeleteElement(one, &db), 1);
  EXPECT_THAT(Xs(db), ElementsAre(4, 3, 2));
  EXPECT_EQ(PXioGetElmNum(&db), 3);
}

TEST(Undo, TakesBackAndRepeatsStepByStep) {
  Drawing db;
  PXioUndoFgSet(&db, 1);
  const PX_ELEMENT lines[] = {Line(1, 0, 0, 0), Line(2, 0, 0, 0), Line(3, 0, 0, 0)};
  PX_NODE* one = PXioAppendElement(&lines[0], &db);
  PXioAppendElement(&lines[1], &db);
  PXioMakUndoPass(&db);
  PXioChangeElement(one, &lines[2], &db);
  PXioMakUndoPass(&db);
  PXioDeleteElement(one, &db);
  EXPECT_THAT(Xs(db), ElementsAre(2));
  EXPECT_EQ(PXioUndoStep(&db), 1);
  EXPECT_THAT(Xs(db), ElementsAre(3, 2));
  EXPECT_EQ(PXioUndoStep(&db), 1);
  EXPECT_THAT(Xs(db), ElementsAre(1, 2));
  EXPECT_EQ(PXioUndoStep(&db), 1);
  EXPECT_THAT(Xs(db), ElementsAre());
  EXPECT_EQ(PXioUndoStep(&db), 0);
  while (PXioRedoStep(&db) != 0) {
  }
  EXPECT_THAT(Xs(db), ElementsAre(2));
}

}  // namespace
