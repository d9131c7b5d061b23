/*
 * Hands elements to MayTakeAttributes and checks its answer, what it makes of the layer flag, and
 * the box it shows. Line builds the elements with the attributes in question.
 */
#include "main/dialogs/dialogs.h"

#include <gmock/gmock.h>

#include "../server/running_program.h"
#include "main/system/user_ini.h"

using testing::ElementsAre;
using testing::HasSubstr;

class TakingAttributes : public RunningProgram {
 protected:
  // The casts cut silently to 16 bits for layer and colour and 8 for type and width; the values
  // used here all fit, the refused ones included.
  static PX_ELEMENT Line(int layer, int colour, int type, int width) {
    PX_ELEMENT line{};
    line.type = PX_TYPE_LINE;
    line.layer = static_cast<std::uint16_t>(layer);
    line.colour = static_cast<std::uint16_t>(colour);
    line.lineType = static_cast<std::uint8_t>(type);
    line.lineWidth = static_cast<std::uint8_t>(width);
    return line;
  }
};

TEST_F(TakingAttributes, RefusesWhatNoDrawingCanHold) {
  bool withLayer = true;
  EXPECT_TRUE(MayTakeAttributes(Line(1023, 256, 31, 15), withLayer));
  EXPECT_FALSE(withLayer) << "the usual setting leaves the layer";
  PX_ELEMENT text{};
  text.type = PX_TYPE_TEXT;
  text.text.colour = 1;
  text.text.offsetX = 0.1;  // whose bytes stand where a line has its width
  EXPECT_TRUE(MayTakeAttributes(text, withLayer));
  EXPECT_TRUE(boxes.empty());
  // Layer, type and width are each one above the values accepted before.
  EXPECT_FALSE(MayTakeAttributes(Line(1024, 0, 32, 16), withLayer));
  EXPECT_THAT(boxes, ElementsAre(HasSubstr("属性値(レイヤ:1024 色:0 線種:32 線幅:16)が異常で取り込めません。"_sj)));
}

TEST_F(TakingAttributes, ShowsTheElementWhenTheUserWantsToSeeIt) {
  UserIni("LocalSettings.ini", kBaseData).Set("AttrSettings", "ViewDialog", "1");
  PXioSetLayerName(0, 4, "冷水管"_sj, GetCurrentCadDb());
  bool withLayer = false;
  EXPECT_TRUE(MayTakeAttributes(Line(4, 3, 6, 2), withLayer));
  EXPECT_TRUE(withLayer);
  // The box counts layers from 1, so layer 4 appears as 5.
  EXPECT_THAT(boxes, ElementsAre(HasSubstr("5  冷水管"_sj)));
}
