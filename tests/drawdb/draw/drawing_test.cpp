/*
 * Draws small drawings into a picture of 201 by 201 pixels and checks single pixels, rows or the
 * extent of what is lit. Records are built and coloured, appended to a Drawing, and sent by a Draw
 * helper through PXioDraw to a canvas over the picture. One unit is one pixel and y is turned
 * upside down, so the expected pixels can be worked out by hand. Later tests build filled areas
 * with AddArea and go on to rasters, viewports, clipping and the style tables, which outlive a
 * single drawing and have to be put back.
 */
#include <numbers>

#include "../../picture.h"
#include "../db/drawing.h"
#include "platform/canvas.h"

namespace {

constexpr double kPi = std::numbers::pi;
constexpr std::uint32_t kRed = 0xFF0000;
constexpr std::uint32_t kWhite = 0xFFFFFF;

// The point (x, y) of a drawing near its origin falls on the pixel (x, 200 - y).
PX_DRAWPARAM View() {
  PX_DRAWPARAM param{};
  param.zoom = 1;
  param.centreY = 200;
  param.visible = {0, 200, 200, 0};
  return param;
}

Picture Draw(PX_DB& drawing, const PX_DRAWPARAM& param = View()) {
  // One more than 200, so that the coordinates 0 and 200 both have a pixel.
  Picture picture(201, 201);
  platform::Canvas canvas(picture);
  EXPECT_EQ(PXioDraw(&drawing, &param, &canvas), 1);
  return picture;
}

Picture Draw(const PX_ELEMENT& element) {
  Drawing drawing;
  PXioAppendElement(&element, &drawing);
  return Draw(drawing);
}

PX_ELEMENT Coloured(PX_ELEMENT element, int colour = 7) {
  (element.type == PX_TYPE_TEXT ? element.text.colour : element.colour) = static_cast<std::uint16_t>(colour);
  return element;
}

}  // namespace

TEST(Drawing, ArcsLieOnTheirSide) {
  struct Case {
    double start, end;
    int reversed;
    const char* quarters;  // which of the four are drawn, from the right upper one on
  };
  // Arcs run counterclockwise unless reversed, and whole turns do not count: 41 pi is pi, so the
  // fourth case runs from the left through the lower half up to the top and misses only the upper
  // left quarter. Equal angles give the full circle.
  for (const Case& c : {Case{0, kPi / 2, 0, "#..."}, Case{0, kPi / 2, 1, ".###"}, Case{-kPi / 2, kPi / 2, 0, "#..#"},
                        Case{40 * kPi + kPi, kPi / 2, 0, "#.##"}, Case{1, 1, 0, "####"}}) {
    PX_ELEMENT arc = Coloured(Empty(PX_TYPE_ARC));
    arc.arc = {.centre = {100, 100, 0}, .radius = 50, .startAngle = c.start, .endAngle = c.end};
    arc.arc.reversed = static_cast<std::uint16_t>(c.reversed);
    PX_ELEMENT elliptic = Coloured(Empty(PX_TYPE_ELLIPTIC_ARC));
    elliptic.ellipse.centre = {100, 100, 0};
    // The major axis points up and is 80 long, the other one 40. The angles still count from the
    // right, or the expected quarters would be shifted by one.
    elliptic.ellipse.majorEnd = {100, 180, 0};
    elliptic.ellipse.ratio = 0.5;
    elliptic.ellipse.startAngle = c.start;
    elliptic.ellipse.endAngle = c.end;
    elliptic.ellipse.reversed = arc.arc.reversed;
    const Picture arcs = Draw(arc);
    const Picture ellipses = Draw(elliptic);
    for (int quarter = 0; quarter < 4; ++quarter) {
      // The middle of a quarter, 45 degrees for the first, keeps the probe well away from the ends
      // of the arc.
      const double middle = (quarter + 0.5) * kPi / 2;
      const bool drawn = c.quarters[quarter] == '#';
      EXPECT_EQ(arcs.IsLitNear(100 + 50 * std::cos(middle), 100 - 50 * std::sin(middle)), drawn)
          << c.start << c.quarters;
      EXPECT_EQ(ellipses.IsLitNear(100 + 40 * std::cos(middle), 100 - 80 * std::sin(middle)), drawn)
          << c.start << c.quarters;
    }
  }
}

TEST(Drawing, LooksTheSameFarFromTheOrigin) {
  const auto picture = [](double away) {
    Drawing drawing;
    for (int i = 0; i < 40; ++i) {
      PX_ELEMENT line = Coloured(Line(away + 3 * i, away, away + 100, away + 5 * i), i % 6 + 1);
      line.lineType = static_cast<std::uint8_t>(i % 4);
      PXioAppendElement(&line, &drawing);
      PX_ELEMENT circle = Coloured(Empty(PX_TYPE_CIRCLE));
      circle.circle = {.centre = {away + 100, away + 100, 0}, .radius = 2.0 * i};
      PXioAppendElement(&circle, &drawing);
    }
    PX_DRAWPARAM param = View();
    // The offset takes away off again, so both pictures should show the same pixels.
    param.offsetX = param.offsetY = -away;
    param.visible = {away, away + 200, away + 200, away};
    return Draw(drawing, param);
  };
  // From 2 to the 24th on, a float holds only even whole numbers. Coordinates narrowed before the
  // offset is added would therefore land on other pixels.
  EXPECT_EQ(picture(0), picture(1 << 24));
}

TEST(Drawing, TextsStandAtTheirAlignmentPoint) {
  for (int alignment = 1; alignment <= 9; ++alignment) {
    // Odd looks are turned by 90 degrees, and looks from 2 on use the second font.
    for (const int look : {0, 1, 2, 3}) {
      const bool turned = look % 2 == 1;
      PX_ELEMENT text = Coloured(Text(100, 100, "■■■"_sj));
      platform::CopyText(text.text.font, look < 2 ? "VectorFont" : "ＭＳ 明朝"_sj);
      text.text.height = 20;
      text.text.pitch = 10;
      text.text.alignment = static_cast<std::uint8_t>(alignment);
      text.text.angle = turned ? kPi / 2 : 0;
      // 80 wide and 20 high.
      const double left = -40.0 * ((alignment - 1) / 3);
      const double top = 10.0 * ((alignment - 1) % 3);
      const QRectF box =
          turned ? QRectF(100 - top, 100 - left - 80, 20, 80) : QRectF(100 + left, 80 + 20 - top, 80, 20);
      DRECT extent{};
      ASSERT_EQ(PXioElementRect(&text, &extent), 1);
      EXPECT_NEAR(extent.left, box.left(), 1e-9);
      // The box is in pixels and the extent in drawing units, so the top has to be mirrored at
      // 200.
      EXPECT_NEAR(200 - extent.top, box.top(), 1e-9);
      const QRectF ink = Draw(text).Ink();
      EXPECT_TRUE(box.adjusted(-1, -1, 1, 1).contains(ink)) << alignment << look;
      // Lying inside the box is not enough, as a text drawn far too small would too; the ink must
      // span 70 percent of its area.
      EXPECT_GT(ink.width() * ink.height(), 0.7 * 80 * 20) << alignment << look;
    }
  }
}

TEST(Drawing, BoldTextsAreThickInEverySize) {
  const auto thickness = [](double height, int style) {
    // This character is a single horizontal stroke, so the height of its ink is the thickness of
    // the stroke.
    PX_ELEMENT text = Coloured(Text(20, 20, "一"_sj));
    platform::CopyText(text.text.font, "ＭＳ 明朝"_sj);
    text.text.height = height;
    text.text.style = static_cast<std::uint8_t>(style);
    Picture picture(201, 201);
    {
      QPainter painter(&picture);  // as for pixels of scans, which lie turned
      platform::Canvas canvas(painter);
      Drawing drawing;
      PXioAppendElement(&text, &drawing);
      const PX_DRAWPARAM param = View();
      PXioDraw(&drawing, &param, &canvas);
    }
    // Both kinds of canvas must give the same thickness to within a pixel.
    EXPECT_NEAR(picture.Ink().height(), Draw(text).Ink().height(), 1);
    return picture.Ink().height();
  };
  for (const double height : {40, 80, 160}) {
    // The gain has to grow with the text: at least 1.3 pixels at height 40 and 5.3 at 160.
    EXPECT_GE(thickness(height, PX_TEXT_BOLD), thickness(height, 0) + height / 30) << height;
  }
}

TEST(Drawing, LettersStayInTheirHalfCells) {
  PX_ELEMENT text = Coloured(Text(20, 20, "W"));
  platform::CopyText(text.text.font, "ＭＳ Ｐゴシック"_sj);
  text.text.height = 100;
  text.text.alignment = 3;  // lower left
  text.text.style = PX_TEXT_HALF_WIDTH;
  const QRect ink = Draw(text).Ink();
  // Half of a cell 100 wide is 50, and the text starts at 20, so the letter must end by 70.
  EXPECT_LE(ink.right(), 70);
  EXPECT_GT(ink.width(), 40);
}

TEST(Drawing, HigherElementsLieOverLaterOnes) {
  Drawing drawing;
  PX_ELEMENT high = Coloured(Line(0, 50, 100, 50), 2);
  // The line appended first lies higher, so its red wins at the crossing although the white one
  // comes later.
  high.line.start.z = 5;
  const PX_ELEMENT low = Coloured(Line(50, 0, 50, 100));
  PXioAppendElement(&high, &drawing);
  PXioAppendElement(&low, &drawing);
  EXPECT_EQ(Draw(drawing).At(50, 150), kRed);
}

TEST(Drawing, LayersAndHighlightsDecideWhatIsSeenAndHow) {
  Drawing drawing;
  PX_ELEMENT line = Coloured(Line(0, 50, 100, 50));
  line.layer = 3;
  PX_NODE* node = PXioAppendElement(&line, &drawing);
  const auto colour = [&] { return Draw(drawing).At(50, 150); };
  EXPECT_EQ(colour(), kWhite);
  // The last argument is a colour number: 2 is the red of the other tests.
  PXioSetDisplayState(node, 1, 2);
  EXPECT_EQ(colour(), kRed);
  // The highlight has to go first, so that the grey below can only come from the locked layer.
  PXioSetDisplayState(node, 0, 0);
  drawing.info->layers.lock.Set(3);
  EXPECT_EQ(colour(), 0x808080U);
  drawing.info->layers.display.Set(3, false);
  EXPECT_EQ(colour(), 0U);
}

TEST(Drawing, SymbolsShowTheirFigureTurnedAndScaled) {
  Drawing drawing;
  const PX_ELEMENT figure = Empty(PX_TYPE_FIGURE_GROUP);
  PX_NODE* head = PXioCreateFgroupHead(&figure, &drawing);
  const PX_ELEMENT line = Coloured(Line(0, 0, 20, 0), 2);
  ASSERT_NE(PXioAppendMemberElement(head, &line, &drawing), nullptr);
  PX_ELEMENT symbol = Coloured(Empty(PX_TYPE_SYMBOL), 0xFFFF);
  // With 255 here and 0xFFFF as its colour the symbol leaves the members their own look, so the
  // line stays red.
  symbol.lineType = symbol.lineWidth = 255;
  symbol.symbol = {.scale = 2, .scale2 = 2, .angle = kPi / 2, .position = {100, 100, 0}};
  symbol.layer = 5;
  ASSERT_NE(PXioAppendFgroup(head, &symbol, &drawing), nullptr);
  const Picture picture = Draw(drawing);
  // The line of 20 becomes 40 long and points up from (100, 100) to (100, 140), which is pixel
  // rows 60 to 100.
  EXPECT_EQ(picture.Ink(), QRect(100, 60, 1, 41));
  EXPECT_EQ(picture.At(100, 80), kRed);
  PX_DRAWPARAM onlyItsLayer = View();
  onlyItsLayer.layer = {1, 5};
  // The line was given no layer here, yet choosing the layer of its symbol must draw it.
  EXPECT_EQ(Draw(drawing, onlyItsLayer), picture);
}

TEST(Drawing, OpenMarksHideTheirLineAndOthersDoNot) {
  struct Case {
    int mark;
    bool lineInside;
  };
  for (const Case& c : {Case{3, false}, Case{6, false}, Case{7, true}, Case{12, false}, Case{11, true}}) {
    PX_ELEMENT line = Coloured(Line(100, 100, 180, 100));
    line.startMark = static_cast<std::uint8_t>(c.mark);
    line.startMarkSize = 10;  // 12.5 to each side
    const Picture picture = Draw(line);
    // This pixel is 6 from the start and so within the mark, while 178 lies far beyond it.
    EXPECT_EQ(picture.IsLit(106, 100), c.lineInside) << c.mark;
    EXPECT_TRUE(picture.IsLit(178, 100)) << c.mark;
  }
}

TEST(Drawing, ALineWithoutLengthShowsItsMarks) {
  PX_ELEMENT line = Coloured(Line(100, 100, 100, 100));
  line.startMark = 7;
  line.startMarkSize = 10;
  // The mark alone is about 25 wide; the line itself would light hardly more than one pixel.
  EXPECT_GT(Draw(line).Ink().width(), 20);
}

TEST(Drawing, ASymbolGivesItsTextsOnlyItsColour) {
  const auto draw = [](int lineType, int lineWidth) {
    Drawing drawing;
    const PX_ELEMENT figure = Empty(PX_TYPE_FIGURE_GROUP);
    PX_NODE* head = PXioCreateFgroupHead(&figure, &drawing);
    PX_ELEMENT text = Coloured(Text(0, 0, "AB"));
    text.text.height = 50;
    PXioAppendMemberElement(head, &text, &drawing);
    PX_ELEMENT symbol = Coloured(Symbol(50, 50), 0xFFFF);
    symbol.lineType = static_cast<std::uint8_t>(lineType);
    symbol.lineWidth = static_cast<std::uint8_t>(lineWidth);
    PXioAppendFgroup(head, &symbol, &drawing);
    // Width 5 is made thick, so that a text which took the symbol's width would differ from the
    // one drawn with 255.
    drawing.info->styles.widths[5] = 4;
    return Draw(drawing);
  };
  EXPECT_EQ(draw(1, 5), draw(255, 255));
}

TEST(Drawing, AnEndlessLineRunsOnToTheEdgeOnItsOpenSideOnly) {
  PX_ELEMENT line = Coloured(Line(100, 100, 110, 100));
  line.endMark = 15;
  // The open end runs from 110 on to the edge at 200, and the other end stops at 100, which makes
  // 101 pixels.
  EXPECT_EQ(Draw(line).Ink(), QRect(100, 100, 101, 1));
}

TEST(Drawing, AHiddenMemberHidesOnlyItself) {
  Drawing drawing;
  const PX_ELEMENT figure = Empty(PX_TYPE_FIGURE_GROUP);
  PX_NODE* head = PXioCreateFgroupHead(&figure, &drawing);
  for (int i = 0; i < 3; ++i) {
    PX_ELEMENT line = Coloured(Line(0, 10 * i, 20, 10 * i));
    line.layer = static_cast<std::uint16_t>(i);
    PXioAppendMemberElement(head, &line, &drawing);
  }
  PX_ELEMENT symbol = Coloured(Symbol(50, 100), 0xFFFF);
  symbol.lineType = symbol.lineWidth = 255;
  PXioAppendFgroup(head, &symbol, &drawing);
  drawing.info->layers.display.Set(1, false);
  const Picture picture = Draw(drawing);
  // The members lie at y 100, 110 and 120, which are the rows 100, 90 and 80. Only the middle one
  // is on the hidden layer.
  EXPECT_TRUE(picture.IsLit(60, 100));
  EXPECT_FALSE(picture.IsLit(60, 90));
  EXPECT_TRUE(picture.IsLit(60, 80));

  PX_DRAWPARAM oneLayer = View();
  oneLayer.layer = {1, 2};
  // The choice of a layer goes by the member's own layer 2 here, not by that of the symbol.
  EXPECT_EQ(Draw(drawing, oneLayer).Ink(), QRect(50, 80, 21, 1));
}

TEST(Drawing, IsDrawnWithAllMarksInUse) {
  Drawing drawing;
  const PX_ELEMENT line = Coloured(Line(0, 50, 100, 50));
  PXioAppendElement(&line, &drawing);
  // Takes marks until none is left, so that drawing has to manage without one of its own.
  while (PXioCreateMark(&drawing) != nullptr) {
  }
  EXPECT_TRUE(Draw(drawing).IsLit(50, 150));
}

TEST(Drawing, TellsEachHundredthAndStopsWhenItIsTold) {
  Drawing drawing;
  for (int i = 0; i < 100; ++i) {
    const PX_ELEMENT line = Coloured(Line(0, i, 100, i));
    PXioAppendElement(&line, &drawing);
  }
  std::vector<int> told;
  PX_DRAWPARAM param = View();
  param.abortContext = &told;
  // The function captures nothing and reaches the list through the context pointer. A result other
  // than 0 stops the drawing.
  param.abort = [](void* context, int percent) {
    static_cast<std::vector<int>*>(context)->push_back(percent);
    return percent == 40 ? 1 : 0;
  };
  // With 100 lines one line is one percent, so the stop at 40 leaves 40 rows lit and 40 calls
  // made.
  EXPECT_EQ(Draw(drawing, param).Ink().height(), 40);
  EXPECT_EQ(told.size(), 40U);
  EXPECT_EQ(told.back(), 40);
}

TEST(Drawing, LineTypesWithoutLengthAreSolid) {
  Drawing drawing;
  drawing.info->styles.lineTypes[5].count = 4;
  // Dashes that add up to 0 never advance along the line, so stepping through them would not reach
  // its end.
  std::fill_n(drawing.info->styles.lineTypes[5].dash, 4, 0.0);
  PX_ELEMENT line = Coloured(Line(10, 50, 30, 50));
  line.lineType = 5;
  PXioAppendElement(&line, &drawing);
  // The row is read from 8 up to but not including 33: two dark pixels, the 21 from 10 to 30, and
  // two dark ones.
  EXPECT_EQ(Draw(drawing).Row(150, 8, 33), "..#####################..");
}

// ---- filled areas ----

namespace {

PX_NODE* AddArea(PX_DB& drawing, int kind, std::initializer_list<QRectF> outlines, bool areGroups = false) {
  PX_ELEMENT group = Empty(PX_TYPE_GROUP);
  group.subType = static_cast<std::uint16_t>(kind);
  PX_NODE* area = PXioAppendElement(&group, &drawing);
  for (const QRectF& r : outlines) {
    PX_ELEMENT sides[] = {Line(r.left(), r.top(), r.right(), r.top()), Line(r.right(), r.bottom(), r.right(), r.top()),
                          Line(r.right(), r.bottom(), r.left(), r.bottom()),
                          Line(r.left(), r.top(), r.left(), r.bottom())};  // every other one runs back
    const PX_ELEMENT plain = Empty(PX_TYPE_GROUP);
    PX_NODE* const outline = areGroups ? PXioAppendMemberElement(area, &plain, &drawing) : area;
    // Laid flat, the sides of all outlines follow each other in one group, and 104 on the first
    // side sets each outline apart. Groups of their own do that without it.
    sides[0].subType = areGroups ? 0 : 104;
    for (PX_ELEMENT& side : sides) {
      side.colour = 2;
      PXioAppendMemberElement(outline, &side, &drawing);
    }
  }
  return area;
}

// At namespace scope the array behind the list lives as long as the list, so the tests can share
// it.
const std::initializer_list<QRectF> kRing = {QRectF(20, 20, 160, 160), QRectF(60, 60, 80, 80)};

}  // namespace

TEST(FilledArea, FillsWhatLiesBetweenItsOutlines) {
  for (const int kind : {100, 101}) {
    Drawing drawing;
    AddArea(drawing, kind, kRing);
    const Picture picture = Draw(drawing);
    EXPECT_EQ(picture.At(40, 100), kRed) << kind;
    // The centre lies within both outlines: kind 100 leaves it open as a hole, and 101 fills it
    // too.
    EXPECT_EQ(picture.At(100, 100), kind == 100 ? 0 : kRed) << kind;
    EXPECT_FALSE(picture.IsLit(10, 100)) << kind;
  }
}

TEST(FilledArea, TakesEachGroupWithinForAnOutline) {
  Drawing drawing;
  AddArea(drawing, 100, kRing, true);
  const Picture picture = Draw(drawing);
  EXPECT_EQ(picture.At(40, 100), kRed);
  EXPECT_EQ(picture.At(100, 100), 0U);
}

TEST(FilledArea, ClearOnesLetThroughWhatLiesBelowOnAnyGround) {
  for (const std::uint32_t ground : {0x000000U, 0xFFFFFFU}) {
    Drawing drawing;
    AddArea(drawing, 102, kRing);
    Picture picture(201, 201);
    // The Draw helpers start from a fresh picture, so this test paints its ground and draws on its
    // own canvas.
    picture.fill(ground);
    {
      const PX_DRAWPARAM param = View();
      platform::Canvas canvas(picture);
      PXioDraw(&drawing, &param, &canvas);
    }
    // Half of the red is mixed with half of the ground: over black red falls to 128, over white it
    // stays 255 and green drops to 127.
    EXPECT_NEAR(qRed(picture.pixel(40, 100)), ground != 0 ? 255 : 128, 1);
    EXPECT_NEAR(qGreen(picture.pixel(40, 100)), ground != 0 ? 127 : 0, 1);
  }
}

TEST(FilledArea, TakesItsOwnColoursAndIsHiddenAsAWhole) {
  Drawing drawing;
  PX_NODE* area = AddArea(drawing, 100, kRing);
  PXioSetTag(area, 212, 0xFF8040);
  PXioSetTag(area, 213, 7);
  // The tag has red in its lowest byte and the pixel has it in the highest, so FF8040 is seen as
  // 4080FF.
  EXPECT_EQ(Draw(drawing).At(40, 100), 0x4080FFU);
  EXPECT_EQ(Draw(drawing).At(20, 100), kWhite);  // an outline
  PX_ELEMENT last;
  PX_NODE* member = PXioReadNextMember(PXioReadFirstMember(area, nullptr, &drawing), &last, &drawing);
  // Only one side moves to the hidden layer, but the whole area vanishes. A symbol would lose just
  // that member.
  last.layer = 9;
  PXioChangeElement(member, &last, &drawing);
  drawing.info->layers.display.Set(9, false);
  EXPECT_TRUE(Draw(drawing).Ink().isNull());
}

TEST(FilledArea, HoversFilled) {
  PX_ELEMENT area = Empty(PX_TYPE_GROUP);
  area.subType = 100;
  area.colour = 2;
  PX_ELEMENT circle = Coloured(Empty(PX_TYPE_CIRCLE));
  circle.circle = {.centre = {60, 100, 0}, .radius = 30};
  PX_ELEMENT other = circle;
  other.circle.centre.x = 140;
  // The records lie flat in one array without nodes. The first circle is filled in the red of its
  // area, while the second keeps only its own white outline.
  const PX_ELEMENT records[] = {area, circle, area, other};
  PX_DRAWPARAM param = View();
  param.what = PX_DRAW_RECORDS;
  param.records = records;
  param.count = std::size(records);
  // The drawing stays empty, so whatever is lit comes from the records in param.
  Drawing drawing;
  const Picture picture = Draw(drawing, param);
  EXPECT_EQ(picture.At(60, 100), kRed);
  EXPECT_FALSE(picture.IsLit(140, 100));  // no part of it
  EXPECT_EQ(picture.At(110, 100), kWhite);
}

// ---- pictures ----

TEST(Pictures, RastersShowTheirBlackInTheirColourTurnedAndScaled) {
  Drawing drawing;
  // Each row of the raster takes two bytes, so 0x80 is the first pixel of the upper row.
  PX_PICTURE* bits = PXioCreateRaster(2, 2, {0x80, 0, 0, 0});  // the upper left one is black
  PX_ELEMENT raster = Empty(PX_TYPE_RASTER);
  raster.picture = bits;
  raster.raster.centre = {100, 100, 0};
  raster.raster.width = raster.raster.height = 40;
  raster.raster.scaleX = raster.raster.scaleY = 1;
  raster.raster.rasterColour = 0x0000FF;
  drawing.info->scale = 1;
  PX_NODE* node = PXioAppendElement(&raster, &drawing);
  // Two pixels across a width of 40 are 20 each, and the frame starts at 80.
  EXPECT_EQ(Draw(drawing).Ink(), QRect(80, 80, 20, 20));
  EXPECT_EQ(Draw(drawing).At(90, 90), kRed);
  raster.raster.angle = kPi / 2;
  PXioChangeElement(node, &raster, &drawing);
  // A quarter turn counterclockwise takes the upper left pixel to the lower left.
  EXPECT_EQ(Draw(drawing).Ink(), QRect(80, 100, 20, 20));
  // This gives up only the creator's hold; the record in the drawing still has its own.
  PXioFreePicture(bits);
}

// ---- views ----

TEST(Viewport, ShowsTheModelTurnedAndScaledInItsFrame) {
  Drawing drawing;
  const PX_ELEMENT model = Coloured(Line(1000, 1000, 1060, 1000), 2);
  PXioAppendElement(&model, &drawing);
  PX_ELEMENT viewport = Coloured(Empty(PX_TYPE_VIEWPORT), 7);
  viewport.paperSpace = 1;
  viewport.viewport = {.start = {50, 150, 0}, .end = {150, 50, 0}, .scale = 2, .angle = kPi / 2};
  // The reference falls on the middle of the frame, (100, 100). From there the line of 60, doubled
  // to 120 and turned, runs up past the frame's edge 50 away and must be cut there.
  viewport.viewport.reference = {-1000, 1000, 0};  // the model's point (1000, 1000), turned
  PXioAppendElement(&viewport, &drawing);
  PX_DRAWPARAM param = View();
  // Space 1 draws the paper, so the model line can only appear through the viewport.
  param.space = 1;
  const Picture picture = Draw(drawing, param);
  EXPECT_EQ(picture.Ink(), QRect(50, 50, 101, 101));  // the line is longer than the frame
  EXPECT_EQ(picture.At(100, 75), kRed);
  EXPECT_EQ(picture.At(100, 99), kRed);
  EXPECT_FALSE(picture.IsLit(100, 110));
  EXPECT_EQ(picture.At(50, 100), kWhite);
}

// What is left out because it lies outside must not be missed inside.
TEST(Drawing, APartLooksLikeThatPartOfTheWhole) {
  Drawing drawing;
  std::uint32_t seed = 1;
  // The fixed seed gives the same elements on each run. The unsigned product wraps, and the shift
  // keeps the result from being negative.
  const auto random = [&](int most) { return static_cast<int>((seed = seed * 1103515245 + 12345) >> 16) % most; };
  for (int i = 0; i < 3000; ++i) {
    const double x = random(4000) - 2000;
    const double y = random(4000) - 2000;
    PX_ELEMENT element = Coloured(Line(x, y, x + random(200), y - random(200)), 1 + random(6));
    if (i % 7 == 1) element = Coloured(Empty(PX_TYPE_ARC), 3);
    if (i % 7 == 1) element.arc = {.centre = {x, y, 0}, .radius = random(300) + 1.0, .startAngle = 1, .endAngle = 4};
    if (i % 7 == 2) element = Coloured(Text(x, y, "図面"_sj), 2);
    if (i % 7 == 2) element.text.height = 20;
    if (element.type != PX_TYPE_TEXT) element.startMark = static_cast<std::uint8_t>(i % 5 == 0 ? 1 + random(13) : 0);
    // An endless line can cross the view although both its points lie outside, so it must not be
    // left out by its ends.
    if (i % 1000 == 0) element.endMark = 15;
    // Different heights make the order of drawing matter, so leaving elements out must not change
    // which one lies on top.
    if (element.type == PX_TYPE_LINE) element.line.start.z = random(3);
    PXioAppendElement(&element, &drawing);
  }
  // The area covers the whole view while none of its sides comes near it.
  AddArea(drawing, 100, {QRectF(-1500, -1500, 3000, 3000)});  // its outlines lie far outside
  drawing.info->drawingWidth = drawing.info->drawingHeight = 4000;
  PX_DRAWPARAM param = View();
  const Picture part = Draw(drawing, param);
  param.visible = {};
  EXPECT_EQ(part, Draw(drawing, param));
  // Two blank pictures would be equal as well, so this makes sure that the view is well filled.
  EXPECT_GT(part.Ink().width(), 190);
}

TEST(Styles, NewDrawingsTakeTheTablesAsTheyAreThen) {
  const auto colours = std::make_unique<std::array<PX_COLOUR, kColours>>();
  ASSERT_EQ(PxioStyleGet(colours->data(), nullptr, nullptr), 1);
  for (const PX_COLOUR& colour : *colours) EXPECT_NE(colour.name[0], 0);
  Drawing before;
  auto changed = *colours;
  changed[7] = {"?", 1, 2, 3};
  // The null arguments leave the other tables alone, which the line type read from the later
  // drawing confirms.
  PxioStyleInit(changed.data(), nullptr, nullptr);
  Drawing after;
  // Drawings made later take these tables, so the old colours go back before the checks.
  PxioStyleInit(colours->data(), nullptr, nullptr);
  // The earlier drawing has its own copy and keeps its blue of 255, whereas the later one got the
  // 3.
  EXPECT_EQ(+before.info->styles.colours[7].blue, 255);
  EXPECT_EQ(+after.info->styles.colours[7].blue, 3);
  EXPECT_STREQ(after.info->styles.lineTypes[6].name, "一点鎖線"_sj);
  EXPECT_EQ(+after.info->styles.lineTypes[6].dash[2], 3.5);
}
