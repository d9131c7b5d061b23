// Windows as commands write them: what they hold, and what depends on what.
#include <QTreeWidget>

#include "lib/drawdb/drawdb.h"
#include "lib/widgets/host.h"
#include "user.h"

using namespace rows;
using testing::ElementsAre;

namespace {

class Windows : public DialogTest {
 protected:
  Windows() {
    PXioCreateDB(&drawing);
    const auto addLayer = [this](int number, const char* group, const char* name) {
      PXioSetLayerName(0, number, name, &drawing);
      platform::CopyText(drawing.info->layers.shortTexts[number], group);
    };
    addLayer(4, "空調"_sj, "冷水管"_sj);
    addLayer(2, "", "通り芯"_sj);
    addLayer(3, "空調"_sj, "温水管"_sj);
    TheHost().drawing = [this] { return &drawing; };
  }

  ~Windows() override {
    TheHost() = {};
    PXioDeleteDB(&drawing);
  }

  PX_DB drawing;
};

}  // namespace

TEST_F(Windows, TextStyleRefusesWhatCannotBeDrawn) {
  int colour = 4;
  std::string font = "ＭＳ ゴシック"_sj;
  double height = 3, spacing = 0, ratio = 1;
  const auto above0 = [](const char* refusal) { return Limits{.least = 1e-8, .refusal = refusal}; };
  Dialog window(
      "文字スタイル"_sj,
      {Colour(1006, "色"_sj, colour), Choose(1011, "フォント"_sj, font, {"ＭＳ ゴシック"_sj, "VectorFont"}),
       Number(1004, "高さ"_sj, height, above0("「高さ」は、0より大きい値を入力してください。"_sj)),
       Number(1219, "間隔"_sj, spacing),
       Number(1220, "縦横比"_sj, ratio, above0("「縦横比」は、0より大きい値を入力してください。"_sj)), OkCancel()});
  Run(window, [&] {
    window.Work(1004, "0");
    window.Work(1219, "-2");
    window.Work(1, "");
    EXPECT_EQ(window.Focused(), 1004);
    window.Work(1004, "0.00000001");
    window.Work(1006, "256");
    EXPECT_FALSE(window.Work(1006, "257"));
    window.Work(1011, "VectorFont");
    window.Work(1, "");
  });
  EXPECT_THAT(boxes.said, ElementsAre("「高さ」は、0より大きい値を入力してください。"_sj));
  EXPECT_THAT((std::vector{height, spacing, ratio}), ElementsAre(1e-8, -2, 1));
  EXPECT_EQ(colour, 256);
  EXPECT_EQ(font, "VectorFont");
}

TEST_F(Windows, ColoursAreShownAsTheDrawingShowsThem) {
  TheHost().visible = [](std::uint32_t colour) { return colour ^ 0xFFFFFF; };
  drawing.info->styles.colours[16] = {.red = 255, .green = 0, .blue = 0};
  Form form({ColourSample(16)});
  const QImage picture = form.grab().toImage();
  EXPECT_EQ(picture.pixelColor(picture.rect().center()), QColor(Qt::cyan));
}

TEST_F(Windows, SymbolsAreChosenBesideTheProgram) {
  struct Symbol {
    std::string name;
    double radius;
  };
  const std::map<int, std::vector<Symbol>> master{{0, {{"弁"_sj, 1}, {"栓"_sj, 2}}}, {1, {{"桝"_sj, 3}}}};
  int system = 0, symbol = 0, isReversed = 0, hasColour = 0, colour = 300, hasLayer = 0, page = 0, layer = 4, drawn = 0;
  std::vector<std::string> placed;
  const auto symbols = [&] {
    std::vector<Thumbnail> pictures;
    for (const Symbol& one : master.at(system)) {
      pictures.push_back({one.name, [&](PX_DB& picture) {
                            PX_ELEMENT circle{};
                            circle.type = PX_TYPE_CIRCLE;
                            circle.circle.radius = one.radius;
                            PXioAppendElement(&circle, &picture);
                            ++drawn;
                          }});
    }
    if (isReversed != 0) std::ranges::reverse(pictures);
    return pictures;
  };
  const auto override = [](int id, const char* caption, int& isOn, Row picker) {
    return Beside({Check(id, caption, isOn), Enabled([&isOn] { return isOn != 0; }, std::move(picker))});
  };
  Dialog window(
      "部材スタイル"_sj,
      {Beside(
           {Gallery(1005, symbol, symbols),
            Box(nullptr, {List(1006, "系統"_sj, system, {"一般"_sj, "桝"_sj}),
                          Button(
                              1003, [&] { return isReversed != 0 ? "昇順"_sj : "逆順"_sj; }, [&] { isReversed ^= 1; }),
                          override(1015, "色"_sj, hasColour, Colour(1008, "", colour)),
                          override(1010, "レイヤ"_sj, hasLayer, Layer(1018, "", page, layer)),
                          Visible([&] { return system == 1; }, Box("桝規格設定"_sj, {Note("規格"_sj)}))})}),
       Button(2, "閉じる"_sj)});
  window.On(1005, [&] { placed.push_back(window.Shown(1005)); });
  window.Open();
  window.Work(1005, "栓"_sj);
  window.Work(1003, "");
  EXPECT_EQ(window.Shown(1003), "昇順"_sj);
  EXPECT_EQ(window.Shown(1005), "弁"_sj);
  window.Work(1006, "桝"_sj);
  window.Work(1005, "桝"_sj);
  EXPECT_FALSE(window.Work(1008, "5"));
  window.Work(1015, "on");
  EXPECT_EQ(window.Shown(1008), "256");  // a place beyond the list is shown as its last, and stays what it is
  EXPECT_EQ(colour, 300);
  window.Work(1010, "on");
  EXPECT_EQ(window.Shown(1018), "冷水管"_sj);
  EXPECT_TRUE(window.Work(1018, "通り芯"_sj));
  window.Work(2, "");
  EXPECT_EQ(Dialog::Front(), nullptr);
  EXPECT_EQ(layer, 2);
  EXPECT_THAT(placed, ElementsAre("栓"_sj, "桝"_sj));
  EXPECT_EQ(drawn, 0) << "pictures are drawn when they are seen";
}

TEST_F(Windows, LayersStandInATreeOfTheCallers) {
  const LayerList list = LayersOf(drawing);
  ASSERT_EQ(list.pages.size(), 1U);
  int page = 0, deleted = 0;
  QTreeWidget tree;
  const auto fill = [&] {
    tree.clear();
    for (const LayerGroup& group : list.pages[static_cast<std::size_t>(page)].groups) {
      auto* const item = new QTreeWidgetItem(&tree, {platform::ToQt(group.name)});
      for (const LayerEntry& layer : group.layers) new QTreeWidgetItem(item, {platform::ToQt(layer.name)});
    }
  };
  Dialog window(
      "レイヤ選択（指定後 [OK] ｸﾘｯｸしてください。）"_sj,
      {Beside({List(1136, "ページ名"_sj, page, {"図面"_sj}, 8), Own(1131, tree, fill),
               Box(nullptr, {Button(1, "OK"), Button(2, "ｷｬﾝｾﾙ"_sj), Button(1000, "削除"_sj, [&] { ++deleted; })})})});
  Run(window, [&] {
    // Groups stand in the order of their first layers.
    EXPECT_EQ(tree.topLevelItemCount(), 2);
    EXPECT_EQ(platform::FromQt(tree.topLevelItem(1)->child(0)->text(0)), "温水管"_sj);
    window.Work(1000, "");
    window.Work(1, "");
  });
  EXPECT_EQ(deleted, 1);
}
