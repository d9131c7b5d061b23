// Files of symbols and parts, and of the older generations of drawings.
#include <cmath>
#include <functional>
#include <numbers>

#include "file_test.h"
#include "platform/riff.h"

namespace {

constexpr double kPi = std::numbers::pi;

// Runs each TEST_P below once for kVtu, kTvs and kGma, and GetParam() gives the kind to save and
// load with. What is true of a single kind is tested in SymbolFile and OldDrawing instead.
class OlderFile : public FileTest, public testing::WithParamInterface<FileKind> {};
INSTANTIATE_TEST_SUITE_P(, OlderFile, testing::Values(kVtu, kTvs, kGma),
                         [](const auto& kind) { return std::string(kind.param.name); });

// The kinds of elements that all of them hold, with everything set that their records keep.
std::vector<PX_ELEMENT> OldElements() {
  std::vector<PX_ELEMENT> elements = PlainElements();
  // Seven elements stay, in the order line, point, circle, arc, ellipse, elliptic arc, text. Tests
  // pick them by position, [0] for the line and [6] for the text, so a change of order in
  // PlainElements() reaches them too.
  std::erase_if(elements, [](const PX_ELEMENT& element) { return element.type == PX_TYPE_VIEWPORT; });
  for (PX_ELEMENT& element : elements) {
    element.layer = 700;
    element.colour = 200;
    if (element.type == PX_TYPE_TEXT) {
      element.text.normal = {0, 0, 1};
      continue;
    }
    element.startMarkSize = element.endMarkSize = 0;
    if (element.type == PX_TYPE_POINT) {  // the compact records keep nothing else of it
      element.point = {{1, 2, 0}, 0, 0, 0};
      continue;
    }
    element.lineType = 20;
    element.lineWidth = 12;
    if (element.type == PX_TYPE_CIRCLE) element.circle.normal = {0, 0, 1};
    if (element.type == PX_TYPE_ELLIPSE) element.ellipse.normal = {0, 0, 1};
    if (element.type == PX_TYPE_ARC) {
      element.arc.normal = {0, 0, 1};
      // PlainElements() sets this to 1 for both kinds of arc. It goes back to 0 here so that the
      // comparison after loading can ask for equality.
      element.arc.lineTypeFromEnd = 0;
    }
    if (element.type == PX_TYPE_ELLIPTIC_ARC) {
      element.ellipse.arcNormal = {0, 0, 1};
      element.ellipse.lineTypeFromEnd = 0;
    }
  }
  // The line starts at z 7 in PlainElements(), which is taken back to 0. The marks get two
  // different numbers, so that a mix-up of start and end would show.
  elements.front().line.start.z = 0;
  elements.front().startMark = 5;
  elements.front().endMark = 7;
  return elements;
}

// Fills the head, three figure groups, the plain elements, a placed figure group and a group
// within a group. Older kinds of files must give all of it back unchanged, so anything added here
// has to fit into the records of all three.
void FillOldSample(PX_DB& db) {
  platform::CopyText(db.info->texts[kTextDrawingName], "分電盤"_sj);
  db.info->drawingWidth = db.info->paperWidth = 420;
  db.info->drawingHeight = db.info->paperHeight = 297;
  db.info->scale = 0.02;
  db.info->layers.current = 700;
  db.info->layers.detect.Set(9, false);
  PXioSetLayerName(0, 1023, "下書き"_sj, &db);

  const PX_ELEMENT line = OldElements().front();
  PX_ELEMENT head = Empty(PX_TYPE_FIGURE_GROUP);
  head.figureGroup.baseX = 5;
  head.figureGroup.extent = {1, 2, 3, 4};
  // No symbol refers to this one. The inner group is reached only through a symbol in the outer
  // one, and the outer one through the symbol placed in the drawing.
  PX_NODE* unused = PXioCreateFgroupHead(&head, &db);
  PX_NODE* inner = PXioCreateFgroupHead(&head, &db);
  PX_NODE* outer = PXioCreateFgroupHead(&head, &db);
  PXioAppendMemberElement(unused, &line, &db);
  PXioAppendMemberElement(inner, &line, &db);
  PX_ELEMENT symbol = Symbol(7, 8);
  symbol.colour = 0xFFFF;
  symbol.lineType = symbol.lineWidth = 255;
  symbol.symbol.scale = symbol.symbol.scale2 = 2.5;
  symbol.symbol.angle = 0.3;
  // The figure group is a link of the node and not part of the PX_ELEMENT, so it is set on the
  // node that the append returns.
  PXioAppendMemberElement(outer, &symbol, &db)->figureGroup = inner;

  PX_ELEMENT group = Empty(PX_TYPE_GROUP);
  group.subType = 101;
  group.layer = 12;
  std::vector<PX_NODE*> nodes;
  for (const PX_ELEMENT& element : OldElements()) nodes.push_back(PXioAppendElementEx1(&element, &db));
  PXioAppendFgroup(outer, &symbol, &db);
  PX_NODE* area = PXioAppendElementEx1(&group, &db);
  PX_NODE* nested = PXioAppendMemberElement(area, &group, &db);
  for (const PX_ELEMENT& element : OldElements()) PXioAppendMemberElement(nested, &element, &db);
  // This line follows the nested group inside the area. It shows whether reading returns to the
  // right level once the seven inner members are done.
  PXioAppendMemberElement(area, &line, &db);
  PXioSetTag(nodes[0], 8, 42);
  PXioSetTag(nodes[0], 212, -1);
  PXioSetTagString(nodes[0], "幹線"_sj);
  // The call gets no length, so the buffer has the full 256 bytes.
  const std::vector<char> userData(256, 'u');
  PXioSet256UserData(nodes[4], userData.data());
}

std::string Chunk(const std::string& file, const char* id) {
  // A RIFF file begins with its id and a size of four bytes each, so the kind of form stands at
  // byte 8. Taking it from the file itself lets the same helper open all kinds. The form and the
  // chunk must exist, and the result is the content without id and size.
  platform::RiffReader chunks = *platform::RiffReader(file).Form(file.substr(8, 4));
  platform::RiffReader chunk = *chunks.Find(id);
  return std::string(chunk.Take(chunk.Left()));
}

// Takes the element by value, so the caller's one stays as it is and variants can be made inside a
// constant table.
PX_ELEMENT With(PX_ELEMENT element, const std::function<void(PX_ELEMENT&)>& change) {
  change(element);
  return element;
}

}  // namespace

// Goes from drawing to file to drawing and back to file. The first half compares what was loaded
// with the source, the second compares the bytes of both files.
TEST_P(OlderFile, KeepsEveryElementThatItsRecordsHold) {
  Drawing drawing;
  FillOldSample(drawing);
  platform::CopyText(drawing.info->fileName, path_);  // these files name themselves
  platform::CopyText(drawing.info->code, "kcf");
  const std::string bytes = Save(drawing, GetParam());

  Drawing again;
  std::int32_t status = 0;
  ASSERT_EQ(Load(bytes, again, status, GetParam()), 1);
  EXPECT_EQ(status, 0);
  ExpectSame(drawing.store->elements, again.store->elements);
  ExpectSame(drawing.store->figureGroups, again.store->figureGroups);
  EXPECT_STREQ(again.info->texts[kTextDrawingName], "分電盤"_sj);
  EXPECT_EQ(again.info->layerNames, drawing.info->layerNames);
  // Compares 42 bytes in one go from drawingWidth on, so it also covers the fields that lie behind
  // it. Moving or inserting fields there changes what is checked.
  EXPECT_EQ(std::memcmp(&again.info->drawingWidth, &drawing.info->drawingWidth, 42), 0);
  // The unary plus makes a copy of the value, so the macro does not bind to the member itself.
  EXPECT_EQ(+again.info->layers.current, 700);
  EXPECT_FALSE(again.info->layers.detect.Has(9));
  // Covers created and as many bytes again right behind it, the room of two dates.
  EXPECT_EQ(std::memcmp(&again.info->created, &drawing.info->created, 2 * sizeof(PX_DATE)), 0);

  // Finds losses that the comparisons above do not look at, since whatever the loaded drawing
  // lacks would be missing in its own file.
  EXPECT_TRUE(WithoutDate(Save(again, GetParam()), again, GetParam()) == WithoutDate(bytes, drawing, GetParam()));
}

TEST_P(OlderFile, SaysWhatItCannotHold) {
  const PX_ELEMENT line = OldElements()[0];
  const PX_ELEMENT text = OldElements()[6];
  const struct {
    const char* what;
    PX_ELEMENT element;
    bool isLeftOut;
  } cases[] = {
      {"a viewport", Empty(PX_TYPE_VIEWPORT), true},
      {"an element on a page", With(line, [](PX_ELEMENT& e) { e.page = 2; }), false},
      {"the size of a mark", With(line, [](PX_ELEMENT& e) { e.startMarkSize = 2; }), false},
      {"the slant of a text", With(text, [](PX_ELEMENT& e) { e.text.slant = 0.2; }), false},
  };
  // The plain line comes first in each drawing and has to survive. A viewport is dropped as a
  // whole, which leaves 1 element, while the other cases lose only a detail and leave 2.
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Drawing drawing;
    PXioAppendElementEx1(&line, &drawing);
    PX_NODE* group = PXioAppendElementEx1(&cases[0].element, &drawing);
    PXioDeleteElement(group, &drawing);
    PXioAppendElementEx1(&c.element, &drawing);
    Drawing again;
    std::int32_t status = 0;
    ASSERT_EQ(Load(Save(drawing, GetParam(), PX_FILE_LEFT_OUT), again, status, GetParam()), 1);
    EXPECT_EQ(PXioGetElmNum(&again), c.isLeftOut ? 1 : 2);
  }
  // A group keeps the members that can be held, and their number is right.
  Drawing drawing;
  const PX_ELEMENT group = Empty(PX_TYPE_GROUP2);  // these files know one kind of group
  PX_NODE* node = PXioAppendElementEx1(&group, &drawing);
  // The viewport stands between two lines, so it has to vanish from the middle and three members
  // become two.
  for (const PX_ELEMENT& member : {line, cases[0].element, line}) PXioAppendMemberElement(node, &member, &drawing);
  // Stands behind the group to reveal a wrong member count: with three still written, a reader
  // could take this line for the third member. The total of 2 is the group and this line, as
  // members are not counted.
  PXioAppendElementEx1(&line, &drawing);
  Drawing again;
  std::int32_t status = 0;
  ASSERT_EQ(Load(Save(drawing, GetParam(), PX_FILE_LEFT_OUT), again, status, GetParam()), 1);
  EXPECT_EQ(PXioGetElmNum(&again), 2);
  EXPECT_EQ(again.store->elements.first->members.count, 2);
  EXPECT_EQ(again.store->elements.first->record.type, PX_TYPE_GROUP);
}

TEST_P(OlderFile, SaysWhatItsHeadCannotHold) {
  const std::function<void(PX_DB&)> changes[] = {
      [](PX_DB& db) { db.info->layers.lock.Set(1000); },
      [](PX_DB& db) { platform::CopyText(db.info->texts[0], "工事名"_sj); },
      [](PX_DB& db) {
        const PX_PAGE page = SamplePage(5, 0);
        PXioAddPage(5, &page, &db);
      },
  };
  for (const auto& change : changes) {
    Drawing drawing;
    // The untouched drawing is saved first without PX_FILE_LEFT_OUT, so the difference afterwards
    // comes from the one change alone.
    Save(drawing, GetParam());
    change(drawing);
    Save(drawing, GetParam(), PX_FILE_LEFT_OUT);
  }
}

// Guards the layout of the files against changes of the structures behind it. Each drawing has a
// single element, so the size of its chunk gives the size of one record. A line in a VTU file
// takes 2 + 2 + 4 + 2 = 10 bytes around a record of 60, which makes 70.
TEST_P(OlderFile, HasRecordsOfTheSizesThatOtherProgramsExpect) {
  // Has to match the length of "abc" below. A text then adds 2 + 3 + 1 = 6 bytes to its record, so
  // in a VTU file the chunk has 10 + 151 + 6 = 167.
  constexpr int kText = 3;
  const struct {
    PX_TYPE type;
    std::size_t vtu, tvs, gma;
  } sizes[] = {
      {PX_TYPE_LINE, 60, 44, 68},           {PX_TYPE_POINT, 36, 24, 50},
      {PX_TYPE_CIRCLE, 68, 34, 60},         {PX_TYPE_ARC, 86, 70, 92},
      {PX_TYPE_TEXT, 151, 208, 224},        {PX_TYPE_ELLIPSE, 92, 62, 78},
      {PX_TYPE_ELLIPTIC_ARC, 110, 94, 110}, {PX_TYPE_SYMBOL, 52, 58, 74},
  };
  for (const auto& row : sizes) {
    Drawing drawing;
    PX_ELEMENT element = Empty(row.type);
    // Set for all types, though only a text may grow by it.
    element.characters = "abc";
    PXioAppendElementEx1(&element, &drawing);
    const std::string file = Save(drawing, GetParam());
    const bool vtu = file.substr(8, 4) == "VTU ";
    const std::size_t record = vtu ? row.vtu : file.substr(8, 4) == "TVS " ? row.tvs : row.gma;
    const std::size_t around = 2 + (vtu ? 2 : 4) + 4 + 2;  // counts before it, and the end behind it
    const std::size_t text = row.type == PX_TYPE_TEXT ? 2 + kText + 1 : 0;
    EXPECT_EQ(Chunk(file, "elem").size(), around + record + text) << row.type;
    // The head has the same size in all three kinds.
    EXPECT_EQ(Chunk(file, "head").size(), 38131U);
  }
}

// A line without length and a circle without radius are valid and come back with status 0. A
// coordinate that is not a number costs its element, yet loading still returns 1 and reports the
// loss in the status.
TEST_P(OlderFile, KeepsDegenerateElementsAndDropsOnlyWhatIsNotFinite) {
  Drawing drawing;
  PX_ELEMENT line = Line(5, 5, 5, 5);
  PX_ELEMENT circle = Empty(PX_TYPE_CIRCLE);
  circle.circle.normal = {0, 0, 1};
  PXioAppendElementEx1(&line, &drawing);
  PXioAppendElementEx1(&circle, &drawing);
  Drawing again;
  std::int32_t status = 0;
  ASSERT_EQ(Load(Save(drawing, GetParam()), again, status, GetParam()), 1);
  EXPECT_EQ(status, 0);
  ExpectSame(drawing.store->elements, again.store->elements);

  // Written into the stored node after the append, so the value is in the drawing whatever the
  // append does with its input.
  PXioAppendElementEx1(&line, &drawing)->record.line.start.x = std::nan("");
  Drawing third;
  kVtx.save(path_.c_str(), &drawing, nullptr);
  // Writes over the same path, so the load below reads the file of the tested kind.
  GetParam().save(path_.c_str(), &drawing, nullptr);
  EXPECT_EQ(GetParam().load(path_.c_str(), &third, &status), 1);
  EXPECT_EQ(status, PX_FILE_DROPPED);
  EXPECT_EQ(PXioGetElmNum(&third), 2);
}

TEST_P(OlderFile, TellsWhyItFails) {
  Drawing drawing;
  FillOldSample(drawing);
  const std::string good = Save(drawing, GetParam());
  // Overwrites bytes in a copy of the good file, counted from the first place where the chunk's id
  // occurs. The length stays the same, so all chunk sizes remain right and only the changed id is
  // at fault. Ids are compared by case, which is why "HEAD" hides the head.
  const auto with = [&](const char* chunk, std::size_t at, const std::string& change) {
    std::string bytes = good;
    return bytes.replace(bytes.find(chunk) + at, change.size(), change);
  };
  const struct {
    const char* what;
    std::string bytes;
    std::int32_t status;
  } cases[] = {
      {"another kind of file", with("RIFF", 8, "WAVE"), PX_FILE_FORM},
      {"a drawing in a lost coding", with("RIFF", 8, "VT2 "), PX_FILE_UNKNOWN},
      {"without a head", with("head", 0, "HEAD"), PX_FILE_HEAD},
      {"without figure groups", with("fgrp", 0, "FGRP"), PX_FILE_GROUPS},
      {"without elements", with("elem", 0, "ELEM"), PX_FILE_ELEMENTS},
      {"cut short", good.substr(0, good.size() - 100), PX_FILE_ELEMENTS},
  };
  for (const auto& c : cases) {
    Drawing again;
    std::int32_t status = 0;
    EXPECT_EQ(Load(c.bytes, again, status, GetParam()), 0) << c.what;
    EXPECT_EQ(status, c.status) << c.what;
  }
}

// Tests for kVtu alone.
class SymbolFile : public FileTest {};

TEST_F(SymbolFile, KeepsImagesAndOneRaster) {
  Drawing drawing;
  AddPicture(PX_TYPE_IMAGE, "a bitmap", drawing);
  AddPicture(PX_TYPE_RASTER, "scanned", drawing);
  Drawing again;
  std::int32_t status = 0;
  ASSERT_EQ(Load(Save(drawing, kVtu), again, status, kVtu), 1);
  ExpectSame(drawing.store->elements, again.store->elements);
  // One raster fits into the file, so the second one makes the save differ from the one above.
  AddPicture(PX_TYPE_RASTER, "another", drawing);
  Save(drawing, kVtu, PX_FILE_LEFT_OUT);
}

TEST_F(SymbolFile, KeepsLayerCodesBesideTheNames) {
  Drawing drawing;
  platform::CopyText(drawing.info->layers.shortTexts[2], "E-1"_sj);
  platform::CopyText(drawing.info->layers.shortTexts[3], "E-2"_sj);
  PXioSetLayerName(0, 2, "照明器具"_sj, &drawing);
  PXioSetLayerName(0, 4, "幹線"_sj, &drawing);
  const std::string file = Save(drawing, kVtu);
  // Each layer has 32 bytes, so layer 2 begins 64 bytes into the table. The code is filled up with
  // spaces to 10 bytes, then come a hyphen, the name in 8 bytes and a zero, together 20.
  EXPECT_EQ(Chunk(file, "head").substr(3752 + 2 * 32, 20), "E-1       -照明器具"_sj + std::string(1, '\0'));
  Drawing again;
  std::int32_t status = 0;
  ASSERT_EQ(Load(file, again, status, kVtu), 1);
  EXPECT_EQ(again.info->layerNames, drawing.info->layerNames);
  EXPECT_STREQ(again.info->layers.shortTexts[2], "E-1");
  EXPECT_STREQ(again.info->layers.shortTexts[3], "E-2");
  // Layer 4 has a name but no code, and loading must not make a code out of the name. Layer 3 is
  // the opposite, with a code only.
  EXPECT_STREQ(again.info->layers.shortTexts[4], "");

  // Thirteen characters of two bytes each make 26 bytes.
  PXioSetLayerName(0, 4, "二十バイトを超える長い名前"_sj, &drawing);
  Save(drawing, kVtu, PX_FILE_LEFT_OUT);
}

TEST_F(SymbolFile, IsFlatInVersion100) {
  Drawing drawing;
  const PX_ELEMENT line = With(Line(1, 2, 3, 4), [](PX_ELEMENT& e) { e.line.end.z = 9; });
  PXioAppendElementEx1(&line, &drawing);
  std::string file = Save(drawing, kVtu);
  for (const double z : {9.0, 0.0}) {
    Drawing again;
    std::int32_t status = 0;
    ASSERT_EQ(Load(file, again, status, kVtu), 1);
    EXPECT_TRUE(again.store->elements.first->record.line.end.z == z);
    // The version is the first byte of the head's content, behind four bytes of id and four of
    // size. The change counts from the next pass on: the first reads the file as saved and finds z
    // 9, the second reads version 100 and finds 0.
    file[file.find("head") + 8] = 100;
  }
  file[file.find("head") + 8] = 111;
  Drawing newer;
  std::int32_t status = 0;
  EXPECT_EQ(Load(file, newer, status, kVtu), 0);
  EXPECT_EQ(status, PX_FILE_NEWER);
  // The status is also an input. It still holds PX_FILE_NEWER from the refused load, and with that
  // the same file is accepted.
  EXPECT_EQ(Load(file, newer, status, kVtu), 1);  // now it is asked for
}

// Tests for the kinds kTvs and kGma and for the drawings of PXioLoadFileOfCAD.
class OldDrawing : public FileTest {};

TEST_F(OldDrawing, KeepsAnglesAsTheyWere) {
  Drawing drawing;
  std::vector<double> angles{0, kPi / 2, -kPi / 2, kPi, 1e-9, -3, 3 * kPi / 2};
  for (int i = 0; i < 2000; ++i) angles.push_back(std::remainder(i * 0.777, 2 * kPi));
  for (const double angle : angles) {
    PX_ELEMENT arc = Empty(PX_TYPE_ARC);
    arc.arc = {{}, 1, angle, 1, 0, {0, 0, 1}, 0};
    PXioAppendElementEx1(&arc, &drawing);
  }
  Drawing again;
  std::int32_t status = 0;
  ASSERT_EQ(Load(Save(drawing, kTvs), again, status, kTvs), 1);
  auto angle = angles.begin();
  for (const PX_NODE& node : again.store->elements) {
    const double found = node.record.arc.startAngle;
    // Compared without tolerance, so no conversion on the way may cost even the last bit. Angles
    // come back between -pi and pi: 3 pi / 2 becomes -pi / 2, while pi itself stays pi. The
    // iterator relies on the elements keeping their order.
    EXPECT_TRUE(found == std::remainder(*angle, 2 * kPi)) << *angle;
    ++angle;
  }
}

TEST_F(OldDrawing, BringsLayersToOneScaleWhenAsked) {
  Drawing drawing;
  for (const std::uint16_t layer : {0, 16}) {
    const PX_ELEMENT line = With(Line(1, 2, 3, 4), [&](PX_ELEMENT& e) { e.layer = layer; });
    PXioAppendElementEx1(&line, &drawing);
  }
  std::string file = Save(drawing, kGma);
  const double scales[] = {0.01, 0.05};
  // Puts two scales into the head of the finished file, 0.01 for layer 0 and 0.05 for layer 16.
  std::memcpy(file.data() + file.find("head") + 8 + 36520, scales, sizeof scales);
  for (std::int32_t wish : {0, 4}) {
    Drawing again;
    // Worked out before the load, since wish goes in as the status and may be overwritten there.
    // With 4 the second line is brought to the first scale, 0.05 / 0.01 = 5, so its x of 3 becomes
    // 15. With 0 both lines stay as they are.
    const double factor = wish == 4 ? 5 : 1;
    ASSERT_EQ(Load(file, again, wish, kGma), 1);
    EXPECT_TRUE(again.store->elements.first->record.line.end.x == 3);
    EXPECT_NEAR(again.store->elements.last->record.line.end.x, 3 * factor, 1e-12);
  }
}

TEST_F(OldDrawing, OfThePreviousProgramIsReadAsFarAsItIsKnown) {
  // These drawings have a head of 239 bytes, and a file with nothing behind it loads as an empty
  // but valid drawing.
  std::string file(239, '\0');
  file.replace(50, 8, "plan 3\x03 ");
  // Comes back as paper of 420 by 297, the size of A3.
  file[171] = 3;
  Drawing drawing;
  std::int32_t status = 99;
  const auto load = [&] {
    // The stream is a temporary, so the file is closed before the next statement reads it. The
    // lambda holds file by reference and writes its current state at each call.
    std::ofstream(path_, std::ios::binary) << file;
    return PXioLoadFileOfCAD(path_.c_str(), &drawing, &status);
  };
  EXPECT_EQ(load(), 1);
  EXPECT_EQ(status, 0);
  EXPECT_STREQ(drawing.info->texts[kTextDrawingName], "plan 3φ "_sj);
  EXPECT_TRUE(drawing.info->paperWidth == 420 && drawing.info->paperHeight == 297);
  file += "elements";
  EXPECT_EQ(load(), 0);
  EXPECT_EQ(status, PX_FILE_UNKNOWN);
  // The bytes behind the head are still there, so this check comes before the one for unknown
  // content. The length comes before both, as the file cut to 200 bytes reports the head although
  // byte 6 is still 1.
  file[6] = 1;
  EXPECT_EQ(load(), 0);
  EXPECT_EQ(status, PX_FILE_FORM);
  file.resize(200);
  EXPECT_EQ(load(), 0);
  EXPECT_EQ(status, PX_FILE_HEAD);
}
