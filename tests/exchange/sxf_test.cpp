/*
 * Takes drawings through the SXF exchange: SFC or P21 text to Model, Model to PX_DB, and back. Put
 * and Take wrap the two conversions with a fresh profile, and Exchanged chains them through a
 * temporary drawing and expects an empty report. Describe turns a Model into lines of text that
 * can be compared in any order. The other tests build small models or drawings in code and check
 * places, visibility, hatching, picture names, nested figures and what Report tells.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "lib/curves/angles.h"
#include "lib/curves/element_curve.h"
#include "lib/exchange/convert.h"
#include "lib/exchange/element_maker.h"
#include "lib/exchange/pictures.h"
#include "lib/exchange/sxf/sfc_values.h"
#include "lib/exchange/sxf/sxf_file.h"
#include "lib/exchange/sxf/sxf_profile.h"
#include "platform/files.h"

using testing::Contains;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAreArray;

namespace {

using geometry::kDegree;

// Ties PXioCreateDB and PXioDeleteDB to a scope, so the drawing is released even when an ASSERT
// leaves the test early. Copying is forbidden because both copies would hand the same contents to
// PXioDeleteDB.
struct Drawing : PX_DB {
  Drawing() { PXioCreateDB(this); }
  ~Drawing() { PXioDeleteDB(this); }
  Drawing(const Drawing&) = delete;
  Drawing& operator=(const Drawing&) = delete;
};

std::string ReadTyped(const char* name) {
  return platform::ReadFile(std::filesystem::path(TEST_DATA_DIR) / "sxf" / name).value();
}

void Put(const Model& model, PX_DB& drawing, Report& report) {
  SxfProfile profile;
  PutIntoDrawing(model, profile, drawing, report);
}

Model Take(PX_DB& drawing) {
  Report report;
  SxfProfile profile;
  std::optional<Model> model = TakeFromDrawing(drawing, 0, profile, report);
  EXPECT_THAT(report.lines, IsEmpty());
  // A failed conversion becomes an empty Model, so the caller goes on and fails in its own
  // comparison.
  return model.value_or(Model{});
}

Model Exchanged(const Model& model) {
  Drawing drawing;
  Report report;
  Put(model, drawing, report);
  EXPECT_THAT(report.lines, IsEmpty());
  return Take(drawing);
}

// ---- what a model says, whatever the order of its outlines and figures ----

template <class T>
std::string ValuesOf(const T& record) {
  // Values are compared as the SFC writer prints them: 21000 becomes '21000.000000', so
  // differences behind the printed digits do not count.
  SfcText text;
  text.Put(record);
  return text.text;
}

// Declared ahead because the two overloads call each other: an item may have a border, whose
// outlines hold items again.
std::string Describe(const Items& items, const Model& model);

std::string Describe(const feature::Border& border, const Model& model) {
  std::vector<int> numbers{border.outer};
  numbers.insert(numbers.end(), border.holes.begin(), border.holes.end());
  std::string text;
  for (const int number : numbers) {
    // Borders count outlines from 1. A number of 0 or one past the end makes at() throw.
    const Outline& outline = model.outlines.at(static_cast<std::size_t>(number - 1));
    text += "\n    outline " + ValuesOf(outline) + Describe(outline.items, model);
  }
  return text;
}

std::string Describe(const Items& items, const Model& model) {
  std::string text;
  for (const Item& item : items) {
    Visit(
        [&]<class T>(T each) {
          std::string border;
          // Outline numbers may differ between models that say the same, so the border is taken
          // out of the copy before ValuesOf prints it, and the outlines themselves are described
          // in its place.
          if constexpr (requires { each.border; }) border = Describe(std::exchange(each.border, {}), model);
          text += std::string("\n  ") + T::kNames[0] + " " + ValuesOf(each) + border;
        },
        item.feature);
  }
  return text;
}

std::vector<std::string> Describe(const Model& model) {
  std::vector<std::string> lines;
  // A figure becomes one line with all its items, so their order counts. The sheet's items get a
  // line each, so theirs does not.
  for (const Figure& figure : model.figures) lines.push_back(ValuesOf(figure) + Describe(figure.items, model));
  for (const Item& item : model.sheet.items) lines.push_back(Describe(Items{item}, model));
  for (const Model::Layer& layer : model.layers) lines.push_back("layer " + ValuesOf(layer));
  for (const Model::Colour& colour : model.colours) lines.push_back("colour " + ValuesOf(colour));
  for (const Model::LineType& type : model.lineTypes) lines.push_back("line type " + ValuesOf(type));
  for (const double width : model.lineWidths) lines.push_back("line width " + ValuesOf(width));
  for (const std::string& font : model.fonts) lines.push_back("font " + font);
  lines.push_back("sheet " + ValuesOf(model.sheet));
  return lines;
}

// ---- files ----

TEST(SxfFile, ComesBackWithAllItsValues) {
  Report report;
  std::optional<Model> model = ReadSfc(ReadTyped("every_feature.sfc"), report);
  ASSERT_TRUE(model);
  EXPECT_THAT(report.lines, IsEmpty());
  std::set<std::size_t> kinds;
  for (const Item& item : model->sheet.items) kinds.insert(item.feature.index());
  // The typed file has to hold every alternative of Feature; a new one fails here until it is
  // added there.
  EXPECT_THAT(kinds, SizeIs(std::variant_size_v<Feature>));

  // Symbols of which nobody knows the shape cannot be shown; outlines have neither circles nor lines.
  std::erase_if(model->sheet.items,
                [](const Item& item) { return std::holds_alternative<feature::Symbol>(item.feature); });
  const feature::Style none{};
  for (Outline& outline : model->outlines) {
    Items& items = outline.items;
    if (const auto* const line = std::get_if<feature::Line>(&items[0].feature)) {
      items[0].feature = feature::Polyline{none, {line->start, line->end}};
    } else if (const auto* const found = std::get_if<feature::Circle>(&items[0].feature)) {
      const feature::Circle circle = *found;
      // Two half circles, 0 to 180 and 180 to 0 degrees, stand for the whole one, as a line
      // outline becomes a polyline of two points above.
      items = {{0, feature::Arc{none, circle.centre, circle.radius, 0, 0, 180}},
               {0, feature::Arc{none, circle.centre, circle.radius, 0, 180, 0}}};
    }
  }
  const Model again = Exchanged(*model);
  EXPECT_THAT(Describe(again), UnorderedElementsAreArray(Describe(*model)));

  const std::optional<Model> written = ReadSfc(SfcOf(again, ""), report);
  ASSERT_TRUE(written);
  EXPECT_THAT(Describe(*written), UnorderedElementsAreArray(Describe(again)));
}

// P21 files tell the name of their sheet nowhere, and tiles go only into the others.
TEST(SxfFile, SaysTheSameInBothForms) {
  Report report;
  std::optional<Model> sfc = ReadSfc(ReadTyped("every_feature.sfc"), report);
  std::optional<Model> p21 = ReadP21(ReadTyped("every_feature.p21"), report);
  ASSERT_TRUE(sfc && p21);
  EXPECT_THAT(report.lines, IsEmpty());
  EXPECT_EQ(p21->sheet.name, "一階平面図"_sj);
  p21->sheet.name = sfc->sheet.name;
  EXPECT_THAT(Describe(*p21), UnorderedElementsAreArray(Describe(*sfc)));

  std::optional<Model> written = ReadP21(P21Of(*sfc, "DATA;", report), report);
  // The report was empty until here, so this line comes from writing the P21 form or reading it
  // back. The tiles it lacks are then taken out of the expected model.
  EXPECT_THAT(report.lines, SizeIs(1));
  ASSERT_TRUE(written);
  std::erase_if(sfc->sheet.items,
                [](const Item& item) { return std::holds_alternative<feature::Tiles>(item.feature); });
  written->sheet.name = sfc->sheet.name;
  EXPECT_THAT(Describe(*written), UnorderedElementsAreArray(Describe(*sfc)));
}

TEST(SxfFile, CutAnywhereItStillAnswers) {
  const std::string p21 = ReadTyped("every_feature.p21");
  for (std::size_t size = 0; size < p21.find("END-ISO"); size += 97) {
    Report report;
    const bool isRead = ReadP21(std::string_view(p21).substr(0, size), report).has_value();
    // A cut file that is still read must leave a message, and one that is refused must leave none.
    EXPECT_EQ(isRead, !report.lines.empty()) << size;
  }
  const std::string whole = ReadTyped("every_feature.sfc");
  for (std::size_t size = 0; size < whole.find("END-ISO"); size += 7) {
    Report report;
    const std::optional<Model> model = ReadSfc(std::string_view(whole).substr(0, size), report);
    if (!model) continue;
    EXPECT_FALSE(report.lines.empty()) << size;
    Drawing drawing;
    // What was read from a cut file may lack things its items refer to; putting it into a drawing
    // has to cope with that.
    Put(*model, drawing, report);
  }
}

std::string Record(const char* text) { return std::string("/*SXF\n#10 = ") + text + "\nSXF*/\n"; }

TEST(SxfFile, TellsWhatIsWrongAndReadsTheRest) {
  Report report;
  const std::string sheet = Record("drawing_sheet_feature(\\'s\\','3','1','0','0')");
  const std::string line = Record("line_feature('1','1','1','1','0.0','0.0','1.0','0.0')");
  // Three broken records come first: a coordinate that is no number, a polyline that announces
  // 999999999 points and gives one, and a clothoid with a single value. They must give three
  // messages and no item, and the good line behind them must still be read.
  const std::optional<Model> model =
      ReadSfc(Record("line_feature('1','1','1','1','0.0','nan','1.0','0.0')") +
                  Record("polyline_feature('1','1','1','1','999999999','(1.0)','(1.0)')") +
                  Record("clothoid_feature('1')") + line + sheet + "END-ISO-10303-21;",
              report);
  ASSERT_TRUE(model);
  EXPECT_THAT(model->sheet.items, SizeIs(1));
  EXPECT_THAT(report.lines, SizeIs(3));
}

// ---- what becomes of it ----

Model SheetWith(Items items) {
  Model model;
  model.layers = {{.name = "1"}};
  model.sheet.name = "sheet";
  model.sheet.paper = 3;
  model.sheet.items = std::move(items);
  return model;
}

constexpr feature::Style kPen{1, 2, 1, 1};

TEST(SxfArc, ThatRunsClockwiseStaysWhereItIs) {
  Model model = SheetWith({{1, feature::Arc{kPen, {}, 10, 1, 30, 300}}});
  // Several rounds let a direction that flips, or a small drift, show itself.
  for (int i = 0; i < 3; ++i) model = Exchanged(model);
  Drawing drawing;
  Report report;
  Put(model, drawing, report);
  PX_ELEMENT element;
  ASSERT_NE(PXioReadElement(nullptr, 0, &element, &drawing), nullptr);
  const geometry::ElementCurve curve = geometry::CurveOf(element);
  const DPOINT start = curve.At(curve.start), end = curve.At(curve.start + curve.sweep);
  // Clockwise from 30 to 300 degrees is the same arc as the other way from 300 to 30. So the
  // drawing starts at 10 cos 300 = 5 and 10 sin 300 = -8.660254, and ends where the model's arc
  // starts.
  EXPECT_NEAR(start.x, 5, 1e-6);
  EXPECT_NEAR(start.y, -8.660254, 1e-6);
  EXPECT_NEAR(end.x, 8.660254, 1e-6);
  EXPECT_NEAR(end.y, 5, 1e-6);
}

TEST(SxfView, HoldsADrawingThatHasAScale) {
  Drawing drawing;
  drawing.info->scale = 0.01;
  drawing.info->paperCode = 19;
  drawing.info->paperWidth = 420, drawing.info->paperHeight = 297;
  drawing.info->drawingWidth = 42000, drawing.info->drawingHeight = 29700;
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.colour = 2;
  line.endMark = 1;
  line.endMarkSize = 1;
  line.line.end = {10000, 0, 0};
  PXioAppendElement(&line, &drawing);
  const Model model = Take(drawing);
  ASSERT_THAT(model.figures, SizeIs(1));
  const auto& placement = std::get<feature::Placement>(model.sheet.items.at(0).feature);
  EXPECT_DOUBLE_EQ(placement.ratioX, 0.01);
  ASSERT_THAT(model.figures[0].items, SizeIs(3));
  const auto lineAt = [&](std::size_t i) { return std::get<feature::Line>(model.figures[0].items[i].feature); };
  // The origin moves from the middle of the drawing to its lower left corner, by half of 42000 and
  // 29700: x runs from 0 + 21000 to 10000 + 21000, and y becomes 14850.
  EXPECT_EQ(ValuesOf(lineAt(0).start) + ValuesOf(lineAt(0).end),
            "'21000.000000','14850.000000''31000.000000','14850.000000'");
  // The end mark becomes two strokes, each 7.5 long on paper and so 750 at a scale of 0.01, 15
  // degrees off the line: 31000 - 750 cos 15 = 30275.556 and 750 sin 15 = 194.114. The last check
  // mirrors them about the line.
  EXPECT_NEAR(lineAt(1).end.x, 30275.556, 1e-3);
  EXPECT_NEAR(std::fabs(lineAt(1).end.y - 14850), 194.114, 1e-3);
  EXPECT_NEAR(lineAt(1).end.y + lineAt(2).end.y, 2 * 14850, 1e-6);
}

TEST(SxfFile, HidesNoLayerButItsOwn) {
  Model model = SheetWith({{1, feature::Line{kPen, {}, {10, 0, 0}}}});
  model.layers.push_back({.name = "2", .isShown = 0});
  Drawing drawing;
  Report report;
  Put(model, drawing, report);
  const auto& shown = drawing.info->layers.display;
  // The model's first layer is number 0 here, and its hidden second is 1. Layer 16, of which the
  // model says nothing, must stay shown.
  EXPECT_EQ((std::vector<bool>{shown.Has(0), shown.Has(1), shown.Has(16)}), (std::vector<bool>{true, false, true}));
}

// The file would show it: who saves has to know.
TEST(SxfFile, LacksThatAPageIsHidden) {
  Drawing drawing;
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.colour = 2;
  line.line.end = {10, 0, 0};
  PXioAppendElement(&line, &drawing);
  for (const bool isShown : {true, false}) {
    drawing.pages.display.Set(0, isShown);
    Report report;
    SxfProfile profile;
    EXPECT_TRUE(TakeFromDrawing(drawing, 0, profile, report));
    EXPECT_EQ(report.leavesOut, !isShown);
  }
}

TEST(Pictures, AreNamedOnceWhereAnotherOneStays) {
  const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "pictures";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "plan.tif") << "another";
  int questions = 0;
  for (int saved = 0; saved < 2; ++saved) {
    // The callback counts the questions and answers false each time, as the count is already 1 at
    // the first comparison. So plan.tif is kept and a new name found. In the second round
    // plan01.tif already holds "scan" and is named again without a question.
    EXPECT_EQ(NameBeside(folder / "plan.sfc", "plan.tif", "scan", [&] { return ++questions == 0; }), "plan01.tif");
    std::ofstream(folder / "plan01.tif") << "scan";
  }
  EXPECT_EQ(questions, 1);
  std::filesystem::remove_all(folder);
}

feature::Polyline Box(double left, double bottom, double right, double top) {
  // The first corner comes again at the end to close the outline.
  return {{}, {{left, bottom, 0}, {right, bottom, 0}, {right, top, 0}, {left, top, 0}, {left, bottom, 0}}};
}

TEST(SxfHatching, LeavesOutHoles) {
  Model model = SheetWith({});
  model.outlines = {{1, 1, 1, 1, {{1, Box(0, 0, 100, 50)}}}, {1, 1, 1, 1, {{2, Box(40, 12, 60, 38)}}}};
  const SxfProfile profile;
  Report report;
  ElementMaker maker(model, profile, report);
  const auto lengthOf = [&](double spacing) {
    std::pair<int, double> sum;
    const ElementTree area = maker.Make(feature::Hatching{1, {{1, 1, 1, {0, 5, 0}, spacing, 0}}, {1, {2}}});
    for (const ElementTree& member : area.members) {
      if (member.element.type != PX_TYPE_LINE) continue;
      ++sum.first;
      sum.second += geometry::Distance(member.element.line.start, member.element.line.end);
    }
    return sum;
  };
  // Lines run at y = 5, 15, 25, 35 and 45. The hole from y = 12 to 38 splits the middle three,
  // which makes 2 + 3 * 2 = 8 pieces, and takes 20 from each of them: 2 * 100 + 3 * 80 = 440.
  EXPECT_THAT(lengthOf(10), testing::Pair(8, DoubleNear(440, 1e-6)));
  EXPECT_THAT(report.lines, IsEmpty());
  EXPECT_EQ(lengthOf(1e-4).first, 0);  // millions of lines: only its outline
  EXPECT_THAT(report.lines, SizeIs(1));
}

Model WithPart() {
  Model model = SheetWith({{1, feature::Placement{1, "part", {100, 50, 0}, 90, 2, 2}}});
  model.figures = {{"part", Figure::kPart, {{2, feature::Line{kPen, {}, {10, 0, 0}}}}}};
  LinkPlacements(model);
  return model;
}

TEST(SxfPart, IsTurnedAndStretchedWhereItStands) {
  Drawing drawing;
  Report report;
  Put(WithPart(), drawing, report);
  PX_ELEMENT part, line;
  PX_NODE* const node = PXioReadElement(nullptr, 0, &part, &drawing);
  ASSERT_NE(node, nullptr);
  // Steps over members that hold members themselves until the first plain element is in line.
  for (PX_NODE* next = PXioReadNextMember(node, &line, &drawing); next != nullptr && HasMembers(line.type);) {
    next = PXioReadNextMember(next, &line, &drawing);
  }
  // A turn of 90 degrees and a stretch of 2 make the line from 0 to 10 point upwards with a length
  // of 20, starting at the placement's (100, 50).
  EXPECT_EQ(ValuesOf(DPOINT(line.line.start)) + ValuesOf(DPOINT(line.line.end)),
            "'100.000000','50.000000''100.000000','70.000000'");
}

// Who saves hears why nothing came of it.
TEST(SxfFile, ThatCannotBeWrittenIsReportedWithTheReason) {
  const auto reasons = [](const std::filesystem::path& file) {
    Report report;
    EXPECT_FALSE(WriteSxf(file, {}, "", report));
    return report.lines;
  };
  const std::filesystem::path folder = testing::TempDir();
  // A name of 304 bytes is over the usual limit of 255, although its folder exists. The next path
  // has a short name in a folder that does not exist, and each must give its own reason.
  EXPECT_THAT(reasons(folder / (std::string(300, 'a') + ".sfc")), Contains(HasSubstr("長すぎ"_sj)));
  EXPECT_THAT(reasons(folder / "no such folder" / "plan.sfc"), Contains(HasSubstr("書き込めません"_sj)));
}

TEST(SxfFigures, ThatHoldThemselvesOrMillionsAreToldOf) {
  Model model = SheetWith({{1, feature::Placement{0, "a", {}, 0, 1, 1}}});
  model.figures = {{"a", Figure::kGroup, {{2, feature::Placement{0, "a", {}, 0, 1, 1}}}}};
  LinkPlacements(model);
  Drawing drawing;
  Report report;
  Put(model, drawing, report);
  EXPECT_FALSE(report.lines.empty());

  model.figures.clear();
  // No figure here holds itself, so looking for circles is not enough: the line in figure 40 would
  // be drawn 2^40 times, about a million million. Groups and parts take turns, so neither kind may
  // escape the limit.
  for (int i = 0; i < 40; ++i) {  // each holds the next one twice
    const feature::Placement next{0, std::to_string(i + 1), {}, 0, 1, 1};
    model.figures.push_back({std::to_string(i), i % 2 == 0 ? Figure::kGroup : Figure::kPart, {{i, next}, {i, next}}});
  }
  model.figures.push_back({"40", Figure::kGroup, {{41, feature::Line{kPen, {}, {1, 0, 0}}}}});
  model.sheet.items = {{1, feature::Placement{0, "0", {}, 0, 1, 1}}};
  LinkPlacements(model);
  // Without this, the message about the first model would satisfy the check below.
  report.lines.clear();
  Put(model, drawing, report);
  EXPECT_FALSE(report.lines.empty());
}

}  // namespace
