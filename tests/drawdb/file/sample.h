// A drawing that holds a bit of everything that a file keeps.
#pragma once

#include <cstring>
#include <string>
#include <vector>

#include "../db/drawing.h"
#include "lib/drawdb/db/store.h"
#include "platform/text.h"

inline PX_ELEMENT Styled(PX_ELEMENT element) {
  element.layer = 3;
  // Elements with members get no colour, only the layer.
  if (!HasMembers(element.type)) element.colour = 5;
  return element;
}

// Gives one element of each kind without members, with values that differ from the defaults where
// possible. The older file tests pick elements by their position and remove the viewport, so new
// kinds belong at the end.
inline std::vector<PX_ELEMENT> PlainElements() {
  PX_ELEMENT line = Styled(Line(0, 0, 100, 50));
  line.line.start.z = 7;
  line.lineType = 2;
  line.lineWidth = 4;
  line.startMark = 1;
  line.startMarkSize = 1.5;
  PX_ELEMENT point = Styled(Empty(PX_TYPE_POINT));
  point.point = {{1, 2, 0}, 3, 0.5, 2};
  PX_ELEMENT circle = Styled(Empty(PX_TYPE_CIRCLE));
  circle.circle = {{10, 20, 0}, 30, {}};
  PX_ELEMENT arc = Styled(Empty(PX_TYPE_ARC));
  arc.arc = {{10, 20, 0}, 30, 0.25, 1.5, 1, {}, 1};
  PX_ELEMENT ellipse = Styled(Empty(PX_TYPE_ELLIPSE));
  ellipse.ellipse.centre = {5, 5, 0};
  ellipse.ellipse.majorEnd = {25, 5, 0};
  ellipse.ellipse.ratio = 0.5;
  // Starts as a copy of the ellipse, so centre, axis, ratio, layer and colour are the same and
  // only the type and the arc's own fields are added.
  PX_ELEMENT ellipticArc = ellipse;
  ellipticArc.type = PX_TYPE_ELLIPTIC_ARC;
  ellipticArc.ellipse.startAngle = 0.125;
  ellipticArc.ellipse.endAngle = 3;
  ellipticArc.ellipse.lineTypeFromEnd = 1;
  PX_ELEMENT text = Styled(Text(40, 50, "電灯コンセント設備図"_sj));
  text.text.alignment = 5;
  text.text.height = 3.5;
  text.text.widthRatio = 0.8;
  text.text.style = PX_TEXT_BOLD;
  platform::CopyText(text.text.font, "ＭＳ 明朝"_sj);
  PX_ELEMENT viewport = Styled(Empty(PX_TYPE_VIEWPORT));
  viewport.viewport = {{0, 10, 0}, {10, 0, 0}};
  return {line, point, circle, arc, ellipse, ellipticArc, text, viewport};
}

// Makes a page with something in its head, info and tail. The caller has to add it under the same
// id, as the function touches no drawing.
inline PX_PAGE SamplePage(int id, int parent) {
  PX_PAGE page;
  page.head.id = id;
  page.head.parent = parent;
  page.info.scale = 0.01;
  platform::CopyText(page.info.styles.lineTypes[1].name, "破線"_sj);
  page.info.layers.display.SetAll();
  page.info.layerNames[7] = "天井伏"_sj;
  page.tail.transform.scale = 2;
  page.tail.transform.cosine = 1;
  page.tail.transform.base = {10, 0, 0};
  return page;
}

inline PX_NODE* AddMemberSymbol(PX_NODE* group, PX_NODE* figureGroup, PX_DB& db) {
  const PX_ELEMENT symbol = Styled(Symbol(3, 4));
  PX_NODE* node = PXioAppendMemberElement(group, &symbol, &db);
  // The link belongs to the node, so it can only be set after the append.
  node->figureGroup = figureGroup;
  return node;
}

// An element with a picture that files have to keep byte by byte.
inline void AddPicture(PX_TYPE type, const std::string& file, PX_DB& db) {
  // Both kinds share the making, appending and freeing of the picture and differ only in the
  // fields between.
  PX_PICTURE* picture = PXioCreatePicture(file.data(), file.size());
  PX_ELEMENT element = Styled(Empty(type));
  element.picture = picture;
  if (type == PX_TYPE_IMAGE) {
    element.image.corner = {0, 30, 0};
    element.image.oppositeCorner = {40, 0, 0};
    element.image.fileSize = static_cast<std::int32_t>(file.size());
  } else {
    // Takes back the layer and colour that Styled() has set.
    element.layer = element.colour = 0;
    element.raster.width = 400;
    element.raster.height = 300;
    element.raster.cosine = element.raster.scaleX = element.raster.scaleY = 1;
    // 4000 by 3000 pixels over 400 by 300 units are 10 pixels per unit in both directions.
    element.raster.pixelWidth = 4000;
    element.raster.rows = 3000;
    element.raster.rasterColour = 0xFFFFFF;
  }
  PXioAppendElementEx1(&element, &db);
  // Gives up the picture right after the append, so from here on the drawing has to keep it
  // without the caller.
  PXioFreePicture(picture);
}

inline void FillSample(PX_DB& db) {
  platform::CopyText(db.info->texts[kTextDrawingName], "１階平面図"_sj);
  db.info->drawingWidth = 420;
  db.info->drawingHeight = 297;
  db.info->scale = 0.02;
  db.info->layers.lock.Set(9);
  platform::CopyText(db.info->layers.shortTexts[2], "壁"_sj);
  PXioSetLayerName(0, 3, "通り芯"_sj, &db);
  PXioSetLayerName(0, 1023, "下書き"_sj, &db);
  // Page 2 has page 5 as its parent, so the parent is added first although its id is higher.
  // Sorting by id would put the child in front.
  for (const PX_PAGE& page : {SamplePage(5, 0), SamplePage(2, 5)}) PXioAddPage(page.head.id, &page, &db);
  db.pages.display.Set(0);
  db.pages.display.Set(2, false);
  // The length of 3 leaves out the zero that ends the literal.
  const PX_LINK data{.kind = 5, .subId = 9, .length = 3, .payload = "abc"};
  PXioDbAddData(&db, &data);

  // A figure group used only by another one that is used, one without members, and one that nobody uses.
  const PX_ELEMENT head = Styled(Empty(PX_TYPE_FIGURE_GROUP));
  const PX_ELEMENT line = Styled(Line(0, 0, 1, 1));
  PX_NODE* unused = PXioCreateFgroupHead(&head, &db);
  // Created before the inner group that it refers to, so the link points forward in the order of
  // creation.
  PX_NODE* outer = PXioCreateFgroupHead(&head, &db);
  PX_NODE* inner = PXioCreateFgroupHead(&head, &db);
  PX_NODE* empty = PXioCreateFgroupHead(&head, &db);
  PXioAppendMemberElement(unused, &line, &db);
  PXioAppendMemberElement(inner, &line, &db);
  PXioSetTagString(inner, "照明"_sj);
  AddMemberSymbol(outer, inner, db);

  const PX_ELEMENT symbol = Styled(Symbol(7, 8));
  const PX_ELEMENT area{{.type = PX_TYPE_GROUP, .subType = 101, .layer = 3}, nullptr, nullptr};
  const PX_ELEMENT second = Styled(Empty(PX_TYPE_GROUP2));
  const PX_ELEMENT drawn = Styled(Empty(PX_TYPE_DRAW_GROUP));
  std::vector<PX_NODE*> nodes;
  for (const PX_ELEMENT& element : PlainElements()) nodes.push_back(PXioAppendElementEx1(&element, &db));
  PXioAppendFgroup(outer, &symbol, &db);
  PXioAppendFgroup(empty, &symbol, &db);
  // The extra data is spread over the first three elements: tags on the line, user data on the
  // point and numbered data on the circle.
  PXioSetTag(nodes[0], 8, 42);
  PXioSetTagString(nodes[0], "幹線"_sj);
  const std::vector<char> userData(256, 'u');
  PXioSet256UserData(nodes[1], userData.data());
  PXioSetExtrData(nodes[2], 39, userData.data());

  PX_NODE* group = PXioAppendElementEx1(&area, &db);
  for (const PX_ELEMENT& element : PlainElements()) PXioAppendMemberElement(group, &element, &db);
  PX_NODE* nested = PXioAppendMemberElement(group, &second, &db);
  // The area is used a second time, now as a member, and gets nothing appended here.
  PXioAppendMemberElement(nested, &area, &db);  // a group without members in a group
  AddMemberSymbol(nested, inner, db);
  PX_NODE* drawGroup = PXioAppendDrawGroup(&drawn, &db);
  // Has both a link to a figure group and a member of its own, so files must keep the two side by
  // side.
  drawGroup->figureGroup = outer;
  PXioAppendMemberElement(drawGroup, &line, &db);
  AddPicture(PX_TYPE_IMAGE, "a bitmap", db);
  // The length is given because the text has a zero as its fourth byte and would otherwise end
  // after "II*". These four bytes are how a little-endian TIFF file begins.
  AddPicture(PX_TYPE_RASTER, std::string("II*\0 scanned", 12), db);
}
