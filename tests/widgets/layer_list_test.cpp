#include "lib/widgets/layer_list.h"

#include <gmock/gmock.h>

#include "lib/drawdb/drawdb.h"
#include "platform/text.h"

using testing::ElementsAre;

namespace {

class Layers : public testing::Test {
 protected:
  Layers() { PXioCreateDB(&drawing); }
  ~Layers() override { PXioDeleteDB(&drawing); }

  void AddLine(int layer) {
    PX_ELEMENT line{};
    line.type = PX_TYPE_LINE;
    line.layer = static_cast<std::uint16_t>(layer);
    line.line.end.x = 1;
    PXioAppendElement(&line, &drawing);
  }

  PX_DB drawing;
};

std::vector<std::string> Outline(const LayerPage& page) {
  std::vector<std::string> outline;
  for (const LayerGroup& group : page.groups) {
    std::string line = group.name + ":";
    for (const LayerEntry& layer : group.layers) line += " " + std::to_string(layer.number) + layer.name;
    outline.push_back(line);
  }
  return outline;
}

}  // namespace

TEST_F(Layers, StayInOrderWhateverIsPutAndRemoved) {
  LayerPage page;
  for (const auto& [group, number] : {std::pair("B", 9), {"A", 4}, {"A", 2}, {"", 3}, {"B", 1}}) {
    PutLayer(page, group, {.number = number, .name = "x"});
  }
  EXPECT_THAT(Outline(page), ElementsAre("B: 1x 9x", "A: 2x 4x", ": 3x"));
  PutLayer(page, "", page.groups[0].layers[0]);  // out of the page itself
  EXPECT_THAT(Outline(page), ElementsAre(": 1x 3x", "A: 2x 4x", "B: 9x"));
  RemoveLayer(page, 9);
  RemoveLayer(page, 100);
  EXPECT_THAT(Outline(page), ElementsAre(": 1x 3x", "A: 2x 4x"));
}

TEST_F(Layers, AreWrittenWithTheirFlagsAndTakeTheirElementsAlong) {
  PXioSetLayerName(0, 4, "冷水管"_sj, &drawing);
  PXioSetLayerName(0, 7, "温水管"_sj, &drawing);
  for (const int layer : {0, 4, 7, 8}) AddLine(layer);
  LayerList list = LayersOf(drawing);
  RemoveLayer(list.pages[0], 4);
  RemoveLayer(list.pages[0], 8);  // never had a name: its line stays
  PutLayer(list.pages[0], "空調配管系"_sj,
           {.number = 7, .name = "温水"_sj, .isUsed = true, .detect = false, .lock = true});
  list.layer = 7;
  WriteLayers(list, drawing);
  EXPECT_EQ(PXioGetElmNum(&drawing), 3);
  RemoveLayer(list.pages[0], 8);
  LayerList now = LayersOf(drawing);
  ASSERT_NE(LayerIn(now.pages[0], 8), nullptr);
  RemoveLayer(now.pages[0], 8);
  EXPECT_EQ(now, list);
}

TEST_F(Layers, ChangeTogetherOnPagesThatAreAlike) {
  LayerList list;
  for (const int id : {0, 1, 2, 3}) {
    list.pages.push_back({.id = id, .isTitled = id == 2});
    PutLayer(list.pages.back(), "", {.number = 5});
  }
  const auto changed = [&](std::size_t page) {
    std::vector<int> ids;
    for (const LayerPage* const one : PagesChangedWith(list.pages[page], list)) ids.push_back(one->id);
    return ids;
  };
  EXPECT_THAT(changed(0), ElementsAre(0, 1, 3));
  EXPECT_THAT(changed(2), ElementsAre(2));
  PutLayer(list.pages[3], "", {.number = 6});
  EXPECT_THAT(changed(0), ElementsAre(0));
}
