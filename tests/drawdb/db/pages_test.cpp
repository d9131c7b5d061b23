/*
 * Checks the pages of a drawing: their numbers and tree, the mode found for their transform, the
 * names of their layers, and whether an element on them is shown or found. ChildOf makes a page
 * with all its layers on and Add puts it in under a number, where 1 means done and 0 refused. Page
 * number 0 stands for the drawing itself throughout.
 */
#include "drawing.h"

namespace {

PX_PAGE ChildOf(int parent) {
  PX_PAGE page;
  page.head.parent = parent;
  page.tail.transform.scale = 1;
  page.info.layers.display.SetAll();
  page.info.layers.detect.SetAll();
  return page;
}

int Add(int number, const PX_PAGE& page, PX_DB& db) { return PXioAddPage(number, &page, &db); }

TEST(Pages, StandInATreeUnderTheDrawing) {
  Drawing db;
  EXPECT_EQ(Add(5, ChildOf(0), db), 1);
  EXPECT_EQ(Add(2, ChildOf(5), db), 1);
  EXPECT_EQ(Add(9, ChildOf(5), db), 1);
  // A number in use is refused, and so are 0 and 266, which lie outside the range for added pages.
  EXPECT_EQ(Add(5, ChildOf(0), db), 0);
  EXPECT_EQ(Add(0, ChildOf(0), db), 0);
  EXPECT_EQ(Add(266, ChildOf(0), db), 0);
  // Pages come by number, not in the order they were added: 5, 2, 9 are walked as 2, 5, 9, and 0
  // ends the walk.
  EXPECT_EQ(PXioGetNextPage(0, nullptr, &db), 2);
  EXPECT_EQ(PXioGetNextPage(2, nullptr, &db), 5);
  EXPECT_EQ(PXioGetNextPage(9, nullptr, &db), 0);
  EXPECT_EQ(PXioGetDownNextPage(5, 0, &db), 2);
  EXPECT_EQ(PXioGetDownNextPage(5, 2, &db), 9);
  EXPECT_EQ(PXioGetDownNextPage(5, 9, &db), 0);
  EXPECT_EQ(PXioGetPageLv(0, &db), 1);
  // The drawing is level 1, page 5 is 2 and page 9 within it is 3; a page that does not exist has
  // 0.
  EXPECT_EQ(PXioGetPageLv(9, &db), 3);
  EXPECT_EQ(PXioGetPageLv(7, &db), 0);
  std::uint32_t words[49];
  PXioGetPageUseBit(words, &db);
  EXPECT_EQ(words[0], 0U);
  EXPECT_EQ(words[1], 1U | 1U << 2 | 1U << 5 | 1U << 9);
}

TEST(Pages, AreNeverTheirOwnAncestors) {
  Drawing db;
  EXPECT_EQ(Add(1, ChildOf(1), db), 0);
  EXPECT_EQ(Add(1, ChildOf(2), db), 1);  // its parent may come later
  EXPECT_EQ(Add(2, ChildOf(1), db), 0);
  EXPECT_EQ(Add(2, ChildOf(0), db), 1);
  // Page 1 already stands under 2, so moving 2 under 1 would close a ring. The refused change must
  // leave the levels as they were.
  const PX_PAGE page = ChildOf(1);
  EXPECT_EQ(PXioChgPage(2, &page, &db), 0);
  EXPECT_EQ(PXioGetPageLv(1, &db), 3);
}

TEST(Pages, MapNoMoreThanTheirTransformNeeds) {
  Drawing db;
  const struct {
    PX_TRANSFORM transform;
    int mode;
  } cases[] = {
      {{.scale = 1, .angle = 0.1}, 0}, {{.scale = 2}, 1}, {{.scale = 1, .origin = {0, 4, 0}}, 2}, {{.scale = 1}, 3}};
  int number = 0;
  for (const auto& each : cases) {
    PX_PAGE page = ChildOf(0);
    page.tail.transform = each.transform;
    Add(++number, page, db);
    EXPECT_EQ(+PXioGetPtPage(number, &db)->tail.transform.mode, each.mode);
  }
}

TEST(Layers, KeepTheirNamesAndGiveThemCut) {
  Drawing db;
  Add(1, ChildOf(0), db);
  char name[256];
  const std::string single(40, 'a');
  std::string wide;
  while (wide.size() < 40) wide += "層"_sj;
  for (const int page : {0, 1}) {
    PXioSetLayerName(page, 7, single.c_str(), &db);
    PXioSetLayerName(page, 1023, wide.c_str(), &db);
    PXioGetLayerName(page, 7, 0, name, &db);
    EXPECT_EQ(name, single);
    PXioGetLayerName(page, 7, 1, name, &db);
    EXPECT_EQ(name, single.substr(0, 31));
    PXioGetLayerName(page, 1023, 1, name, &db);
    // A character of wide takes two bytes. A cut at 31 would split the sixteenth, so only 15 whole
    // ones, 30 bytes, remain.
    EXPECT_EQ(name, wide.substr(0, 30));
    PXioSetLayerName(page, 7, nullptr, &db);
    PXioGetLayerName(page, 7, 0, name, &db);
    EXPECT_STREQ(name, "");
  }
  EXPECT_EQ(PXioSetLayerName(0, 1024, "a", &db), 0);
  EXPECT_EQ(PXioSetLayerName(2, 0, "a", &db), 0);

  PX_LAYERINFO layers;
  PXioGetLayerInfo(0, &layers, &db);
  EXPECT_EQ(PXioSetLayerInfo(1, &layers, &db), 1);
  PXioSetLayerName(0, 1023, nullptr, &db);
  PXioGetLayerName(1, 1023, 0, name, &db);
  EXPECT_EQ(name, wide);
}

TEST(Visibility, GoesByPageLayerAndSpace) {
  Drawing db;
  Add(1, ChildOf(0), db);
  PX_PAGE paper = ChildOf(0);
  paper.head.spaceKind = 1;
  Add(2, paper, db);
  Add(3, ChildOf(0), db);
  // The display bits decide what is shown and the detect bits what is found, so layer 5 is found
  // unseen and layer 6 is seen but not found.
  PXioGetDbInfoPtr(1, &db)->layers.display.Set(5, false);
  PXioGetDbInfoPtr(1, &db)->layers.detect.Set(6, false);
  db.pages.detect.Set(3, false);
  const struct {
    int page, layer, paperSpace, spaceMode, shown, found;
  } cases[] = {
      {0, 0, 0, 0, 1, 1}, {0, 0, 1, 0, 0, 0}, {0, 0, 0, 1, 0, 0},    {0, 0, 1, 1, 1, 1},  // the drawing itself
      {1, 5, 0, 0, 0, 1}, {1, 6, 0, 0, 1, 0}, {1, 1024, 0, 0, 1, 1}, {1, 0, 1, 0, 0, 0},  // its layers
      {1, 0, 0, 1, 0, 0}, {2, 0, 0, 1, 1, 1}, {2, 0, 0, 0, 0, 0},    {2, 0, 1, 1, 0, 0},  // its space
      {3, 0, 0, 0, 1, 0}, {4, 0, 0, 0, 0, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << "page " << c.page << " layer " << c.layer << " paper " << c.paperSpace);
    EXPECT_EQ(PXioChkDspElement(c.page, c.layer, c.paperSpace, c.spaceMode, &db), c.shown);
    EXPECT_EQ(PXioChkFindElement(c.page, c.layer, c.paperSpace, c.spaceMode, &db), c.found);
  }
}

}  // namespace
