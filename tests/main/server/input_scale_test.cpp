#include <gtest/gtest.h>

#include "running_program.h"

namespace {

class InputScale : public RunningProgram {
 protected:
  InputScale() {
    GetCurrentCadDb()->info->scale = 0.01;
    platform::Send(GetMainFrameWnd(), {KOMSG_INPUT_SCALE, KO_SCALE_ENABLE, 1});  // whatever ran before
    ToggleInputScale();
    WorkInputScale(1001, "1/50");
  }

  void RunCommand(std::function<void()> work, std::vector<Step> steps = {}) {
    command = [&](const std::string&) { work(); };
    Run(std::move(steps));
  }

  double Factor() {
    double factor = 0;
    RunCommand([&] { factor = KoGetInputScaleInp2Db(); });
    return factor;
  }
};

}  // namespace

TEST_F(InputScale, CommandsSeeADetailAtItsOwnScale) {
  PX_ELEMENT text{};
  text.type = PX_TYPE_TEXT;
  text.text.position = {10, 20, 0};
  text.text.height = 3;
  text.text.angle = 0.5;
  PX_ELEMENT viewport{};
  viewport.type = PX_TYPE_VIEWPORT;
  viewport.viewport.end = {8, 6, 0};
  viewport.viewport.scale = 0.3;
  viewport.viewport.reference = {100, 50, 0};
  DPOINT clicked{};
  RunCommand(
      [&] {
        KoCalcElmInputScaleInp2Db(&text);
        KoCalcElmInputScaleDb2Inp(&viewport);
        Wait(PEV_GETPOS, &clicked);
      },
      {[&] {
        Click({400, 300, 0});
      }});
  EXPECT_EQ(text.text.position.x, 20);
  EXPECT_EQ(text.text.position.y, 40);
  EXPECT_EQ(text.text.height, 6);
  EXPECT_EQ(text.text.angle, 0.5);
  EXPECT_EQ(viewport.viewport.end.x, 4);
  EXPECT_EQ(viewport.viewport.scale, 0.3);
  EXPECT_EQ(viewport.viewport.reference.x, 50);
  EXPECT_NEAR(clicked.x, 200, 1e-6);
  EXPECT_NEAR(clicked.y, 150, 1e-6);
}

TEST_F(InputScale, IsForOneDrawingAndGoesWithItsWindow) {
  EXPECT_EQ(Factor(), 2);
  OpenNewCadWnd();
  EXPECT_EQ(Factor(), 1);
  SwitchToCadWnd(GetNextCadWnd(GetCurrentCadWnd()));
  EXPECT_EQ(Factor(), 2);
  ToggleInputScale();
  EXPECT_EQ(Factor(), 1);
  RunCommand([] {
    KoInputScaleModeSleep();
    KoInputScaleModeOn();
    EXPECT_EQ(KoInputScaleModeChk(), 0);
  });
  EXPECT_EQ(boxes.size(), 1);
}

TEST_F(InputScale, ElementsOfAnotherDrawingHangOnTheCursorAsLargeAsTheirCopiesWillBe) {
  PX_DB* const db = GetCurrentCadDb();
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.line = {{2000, 0, 0}, {12000, 0, 0}};
  PX_MARK* const mark = PXioCreateMark(db);
  PXioSetMark(PXioAppendElement(&line, db), mark);

  CCadwinView* const other = OpenNewCadWnd();
  const QImage before = other->grab().toImage();
  KO_DRAG_BLOCK drag{other->Id(), mark, {4000, 0, 0}, {0, 0, 0}, 0, 1};  // the source as this drawing has it
  platform::Send(GetMainFrameWnd(), {KOMSG_MOVE_WAKU_RUB, 0, reinterpret_cast<std::intptr_t>(&drag)});
  const QImage after = other->grab().toImage();
  int left = before.width();
  int right = 0;
  for (int x = 0; x < before.width(); ++x) {
    for (int y = 0; y < before.height(); ++y) {
      if (before.pixel(x, y) == after.pixel(x, y)) continue;
      left = std::min(left, x);
      right = std::max(right, x);
    }
  }
  const auto column = [&](double x) { return ToPixel(other, {x, 0, 0}).x(); };
  EXPECT_NEAR(left, column(-3000), 2);
  EXPECT_NEAR(right, column(2000), 2);
  UpdateTempDraw(other, 1);
  PXioDestroyMark(mark);
}
