/*
 * Checks what a drawing keeps besides the shapes of its elements: the values in its head, data
 * records attached by kind, and the tags, strings and user data of single nodes. Each test builds
 * its own drawing, writes through one call and reads back through another, often after changing
 * the source to show that a copy was kept.
 */
#include "drawing.h"

namespace {

TEST(NewDrawing, IsAnEmptySheetWithEverythingVisible) {
  // The tolerances take effect when a drawing is created. They are changed again right after, and
  // the drawing must still show the first pair.
  PXioSetDBInfoEpsValue(1e-3, 1e-2);
  Drawing db;
  PXioSetDBInfoEpsValue(1e-6, 1e-4);
  PX_DBHEAD info;
  ASSERT_EQ(PXioGetDBInfo(&info, &db), 1);
  // The plus passes a value to the macro, which would otherwise bind a reference to the field
  // itself.
  EXPECT_EQ(+info.version, 101);
  EXPECT_EQ(+info.paperWidth, 1189);
  EXPECT_EQ(+info.scale, 1);
  EXPECT_EQ(+info.tolerance, 1e-3);
  EXPECT_EQ(+info.angleToleranceSine, std::sin(1e-2));
  EXPECT_GT(+info.created.year, 2000);
  EXPECT_EQ(PXioGetElmNum(&db), 0);
  EXPECT_EQ(PXioChkFindElement(0, 1023, 0, 0, &db), 1);
}

TEST(DrawingData, IsFoundByKindAndCopied) {
  Drawing db;
  std::string written = "written";
  const auto link = [&](int kind, int value) {
    // The length counts the closing zero: seven letters and one more.
    return PX_LINK{.kind = kind, .length = 8, .value = value, .payload = written.c_str()};
  };
  for (const PX_LINK& each : {link(5, 1), link(6, 2), link(5, 3)}) PXioDbAddData(&db, &each);
  written = "changed";
  PX_LINK found;
  const PX_LINK* first = PXioDbGetData(&db, 5, nullptr, &found);
  EXPECT_EQ(found.value, 1);
  EXPECT_STREQ(static_cast<const char*>(found.payload), "written");
  // Passing the record found last continues the search behind it, so the record of kind 6 in
  // between is skipped.
  PXioDbGetData(&db, 5, first, &found);
  EXPECT_EQ(found.value, 3);
  EXPECT_EQ(PXioDbDelData(&db, first), 1);
  // Kind 0 matches any record; with the first one deleted, that is the one with value 2.
  PXioDbGetData(&db, 0, nullptr, &found);
  EXPECT_EQ(found.value, 2);
  EXPECT_EQ(PXioDbGetData(&db, 7, nullptr, &found), nullptr);
  EXPECT_EQ(found.payload, nullptr);
}

TEST(ElementData, KeepsItsKindsApart) {
  Drawing db;
  const PX_ELEMENT line = Line(0, 0, 1, 1);
  PX_NODE* node = PXioAppendElement(&line, &db);
  PX_NODE* copy = PXioAppendElement(&line, &db);
  char user[256] = "user";
  char read[256];
  EXPECT_EQ(PXioSetTag(node, 210, 5), 1);
  EXPECT_EQ(PXioSetTagString(node, "名前"_sj), 1);
  // One character too many. The call must leave the earlier string in place, which is read back
  // below.
  EXPECT_EQ(PXioSetTagString(node, std::string(256, 'a').c_str()), 0);
  EXPECT_EQ(PXioSet256UserData(node, user), 1);
  EXPECT_EQ(PXioSetTag(node, 37, 1), 0) << "the number of the user's data";
  EXPECT_EQ(PXioSetExtrData(node, 99, user), 0);
  // Copied before the tag and the user data are taken from the first node, so the copy must still
  // have both at the end.
  EXPECT_EQ(PXioElementParamCopy(node, copy), 1);
  EXPECT_EQ(PXioSetTag(node, 210, 0), 1);
  EXPECT_EQ(PXioSetExtrData(node, 37, nullptr), 1);

  EXPECT_EQ(PXioGetTag(node, 210), 0);
  EXPECT_EQ(PXioGet256UserData(node, read), 0);
  EXPECT_EQ(PXioGetTagString(node, read), 1);
  EXPECT_STREQ(read, "名前"_sj);
  EXPECT_EQ(PXioGetTag(copy, 0), 5);
  EXPECT_EQ(PXioGet256UserData(copy, read), 1);
  EXPECT_STREQ(read, "user");
}

TEST(ElementData, IsFoundByItsTag) {
  Drawing db;
  const PX_ELEMENT line = Line(0, 0, 1, 1);
  const PX_ELEMENT head = Empty(PX_TYPE_FIGURE_GROUP);
  PX_NODE* nodes[5];
  for (PX_NODE*& node : nodes) node = PXioAppendElement(&line, &db);
  EXPECT_EQ(PXioFFTagElement(nullptr, &db), nullptr);
  for (const int i : {0, 3}) PXioSetTag(nodes[i], 8, 1);
  // A tag under another number, which the search has to pass over on its way from node 0 to node
  // 3.
  PXioSetTag(nodes[1], 210, 1);
  EXPECT_EQ(PXioFFTagElement(nullptr, &db), nodes[0]);
  EXPECT_EQ(PXioFFTagElement(nodes[0], &db), nodes[3]);
  EXPECT_EQ(PXioFFTagElement(nodes[3], &db), nullptr);

  EXPECT_EQ(PXioFFTagFasHeader(nullptr, &db), nullptr);
  PXioCreateFgroupHead(&head, &db);
  PX_NODE* figure = PXioCreateFgroupHead(&head, &db);
  PXioSetTag(figure, 8, 2);
  EXPECT_EQ(PXioFFTagFasHeader(nullptr, &db), figure);
}

}  // namespace
