#include <gtest/gtest.h>

#include "running_program.h"

namespace {

class InputScale : public RunningProgram {
 protected:
  InputScale() {
    GetCurrentCadDb()->info->scale = 0.01;
    KoInputScaleModeOn();
    WorkInputScale(1001, "1/50");
  }
};

}  // namespace

TEST_F(InputScale, CommandsSeeADetailAtItsOwnScale) {
  PX_ELEMENT text{};
  text.type = PX_TYPE_TEXT;
  text.text.position = {10, 20, 0};
  text.text.height = 3;
  text.text.angle = 0.5;
  KoCalcElmInputScaleInp2Db(&text);
  EXPECT_EQ(text.text.position.x, 20);
  EXPECT_EQ(text.text.position.y, 40);
  EXPECT_EQ(text.text.height, 6);
  EXPECT_EQ(text.text.angle, 0.5);

  PX_ELEMENT viewport{};
  viewport.type = PX_TYPE_VIEWPORT;
  viewport.viewport.end = {8, 6, 0};
  viewport.viewport.scale = 0.3;
  viewport.viewport.reference = {100, 50, 0};
  KoCalcElmInputScaleDb2Inp(&viewport);
  EXPECT_EQ(viewport.viewport.end.x, 4);
  EXPECT_EQ(viewport.viewport.scale, 0.3);
  EXPECT_EQ(viewport.viewport.reference.x, 50);

  DPOINT clicked{};
  DPOINT expected{};
  command = [&](const std::string&) { Wait(PEV_GETPOS, &clicked); };
  Run({[&] {
    Click({400, 300, 0});
    GetCursorWorldPoint(expected);
  }});
  EXPECT_DOUBLE_EQ(clicked.x, expected.x / 2);
  EXPECT_DOUBLE_EQ(clicked.y, expected.y / 2);
}

TEST_F(InputScale, IsForOneDrawingAndGoesWithItsWindow) {
  OpenNewCadWnd();
  EXPECT_EQ(KoGetInputScaleInp2Db(), 1);
  SwitchToCadWnd(GetNextCadWnd(GetCurrentCadWnd()));
  EXPECT_EQ(KoGetInputScaleInp2Db(), 2);
  KoInputScaleModeOff();
  EXPECT_EQ(KoGetInputScaleInp2Db(), 1);
  KoInputScaleModeSleep();
  KoInputScaleModeOn();
  EXPECT_EQ(KoInputScaleModeChk(), 0);
  EXPECT_EQ(boxes.size(), 1);
  KoInputScaleModeWakeup();
}
