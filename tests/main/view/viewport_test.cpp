// What one sees through a viewport lies on the paper as the sheet shows it in its frame.
#include "../server/running_program.h"
#include "lib/plot/sheet.h"
#include "main/server/pages.h"
#include "main/view/view_commands.h"

namespace {

using ThroughAViewport = RunningProgram;

constexpr int kSize = 800;

QImage Printed(int space) {
  PX_DB& drawing = *GetCurrentCadDb();
  const PX_DBHEAD& info = *drawing.info;
  QImage picture;
  EXPECT_EQ(plot::DrawPreview(drawing, {.space = space}, {info.paperWidth, info.paperHeight}, {}, kSize, picture),
            plot::Result::Done);
  return picture;
}

// A dashed, wide line with marks at its ends, a circle around it and a text.
void DrawDetail(PX_DB& drawing) {
  PX_ELEMENT element{};
  element.type = PX_TYPE_LINE;
  element.colour = 1;
  element.lineType = 2;
  element.lineWidth = 5;
  element.startMark = element.endMark = 1;
  element.startMarkSize = element.endMarkSize = 2;
  element.line = {{-400, 0, 0}, {400, 0, 0}};
  PXioAppendElement(&element, &drawing);
  element.type = PX_TYPE_CIRCLE;
  element.circle = {.centre = {0, 0, 0}, .radius = 500};
  PXioAppendElement(&element, &drawing);
  element = {};
  element.type = PX_TYPE_TEXT;
  element.characters = "1200";
  element.text = {.colour = 1, .alignment = 1, .height = 150, .widthRatio = 1, .font = "VectorFont"};
  element.text.position = {-300, 200, 0};
  PXioAppendElement(&element, &drawing);
}

TEST_F(ThroughAViewport, PrintsAsTheSheetDoes) {
  PX_DB& drawing = *GetCurrentCadDb();
  CCadwinView* const view = GetCurrentCadWnd();
  DrawDetail(drawing);
  const double sheet = drawing.info->drawingWidth;
  struct Case {
    const char* name;
    double scale, angle, x;  // where its middle lies, in parts of the sheet
  };
  for (const Case& c : {Case{"a detail", 5, 0, -0.25}, Case{"a turned one", 2.5, 0.5, 0.2},
                        Case{"a small one", 0.5, 0, 0.1}, Case{"at the sheet's own scale", 1, 0, 0}}) {
    PX_ELEMENT frame{};
    frame.type = PX_TYPE_VIEWPORT;
    frame.paperSpace = 1;
    const double half = 600 * c.scale;
    frame.viewport = {.start = {c.x * sheet - half, half, 0},
                      .end = {c.x * sheet + half, -half, 0},
                      .scale = c.scale,
                      .angle = c.angle};
    PX_NODE* const node = PXioAppendElement(&frame, &drawing);
    ShowSpace(view, kPaperSpace);
    const QImage expected = Printed(kPaperSpace);
    ASSERT_TRUE(ShowViewOfElement(view, node));
    const QImage found = Printed(kViewportSpace);
    int ink = 0;
    int differences = 0;
    for (int y = 0; y < found.height(); ++y) {
      for (int x = 0; x < found.width(); ++x) {
        ink += qGray(expected.pixel(x, y)) < 200;
        differences += std::abs(qGray(expected.pixel(x, y)) - qGray(found.pixel(x, y))) > 100;
      }
    }
    EXPECT_GT(ink, 50) << c.name;
    EXPECT_LT(differences, 5) << c.name;
    ShowSpace(view, kModelSpace);
    PXioDeleteElement(node, &drawing);
  }
}

}  // namespace
