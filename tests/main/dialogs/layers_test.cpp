/*
 * Works the layer window, and the layer list beside the program, on a drawing whose layers 0 and 4
 * have names, and checks what reaches the drawing, the undo steps, a saved file and the stored
 * patterns. Open queues a lambda that gets the tree while SetUpLayers holds the window open, and
 * Click turns a layer's name and a column into a mouse click. Work(1, "") presses OK and Work(2,
 * "") cancels. Sight switches act on the drawing at once, whereas locks wait for OK.
 */
#include <QHeaderView>
#include <QLabel>
#include <QTest>

#include <gmock/gmock.h>

#include "../server/running_program.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/dialogs/layer_patterns.h"
#include "main/dialogs/layer_tree.h"
#include "main/server/pages.h"
#include "platform/files.h"
#include "platform/ini.h"
#include "platform/modules.h"

using testing::ElementsAre;

namespace {

class LayerWindowTest : public RunningProgram {
 protected:
  LayerWindowTest() {
    PXioSetLayerName(0, 0, "通り芯"_sj, GetCurrentCadDb());
    PXioSetLayerName(0, 4, "冷水管"_sj, GetCurrentCadDb());
    // Naming the layers must not count: the tests ask whether the window itself has modified the
    // drawing.
    ClearDocumentModified();
  }

  // Opens the window; `user` works it and must close it.
  static void Open(const std::function<void(LayerTree& tree)>& user) {
    // Runs in the event loop of the modal window, which is why activeModalWidget finds it. The
    // captured references stay good, as SetUpLayers does not return before the window is closed.
    QTimer::singleShot(0, [&] {
      auto* const tree = QApplication::activeModalWidget()->findChild<LayerTree*>();
      user(*tree);
    });
    SetUpLayers();
  }

  static void Click(LayerTree& tree, const char* name, LayerTree::Column column, Qt::MouseButton button) {
    // Searches the first column at every depth, so the name has to be unique in the whole tree. If
    // it is not, the assertion leaves only this function and the test goes on without the click.
    const auto found = tree.findItems(platform::ToQt(name), Qt::MatchExactly | Qt::MatchRecursive);
    ASSERT_EQ(found.size(), 1);
    // The header gives the column and the item gives the row; 5 pixels in from the left edge is
    // inside the column.
    const QPoint place(tree.header()->sectionViewportPosition(column) + 5, tree.visualItemRect(found[0]).center().y());
    QTest::mouseClick(tree.viewport(), button, {}, place);
  }

  static bool IsShown(int layer) { return GetCurrentCadDb()->info->layers.display.Has(layer); }
  static bool IsDetected(int layer) { return GetCurrentCadDb()->info->layers.detect.Has(layer); }
  static bool IsModified() { return CadWndInfo(GetCurrentCadWnd())->modified; }
};

}  // namespace

TEST_F(LayerWindowTest, ShowsAtOnceWhatAClickSwitchesAndTakesItBack) {
  Open([](LayerTree& tree) {
    // The right button leaves the layer shown but not detected. The next left click brings
    // detection back, and only the one after that hides the layer.
    Click(tree, "冷水管"_sj, LayerTree::kSight, Qt::RightButton);
    EXPECT_TRUE(IsShown(4) && !IsDetected(4));
    Click(tree, "冷水管"_sj, LayerTree::kSight, Qt::LeftButton);
    EXPECT_TRUE(IsShown(4) && IsDetected(4));
    Click(tree, "冷水管"_sj, LayerTree::kSight, Qt::LeftButton);
    EXPECT_FALSE(IsShown(4));
    Dialog::Front()->Work(2, "");
  });
  // Cancelling restores both bits, and the drawing counts as unmodified although its bits had
  // changed in the meantime.
  EXPECT_TRUE(IsShown(4) && IsDetected(4));
  EXPECT_FALSE(IsModified());
}

TEST_F(LayerWindowTest, LeavesWhatIsSeenWhenItsTitleBarClosesIt) {
  Open([](LayerTree& tree) {
    Click(tree, "冷水管"_sj, LayerTree::kSight, Qt::LeftButton);
    Click(tree, "冷水管"_sj, LayerTree::kLock, Qt::LeftButton);
    tree.window()->close();
  });
  // Closing by the title bar is neither OK nor cancel: the switched sight stays and marks the
  // drawing as modified, but the pending lock is dropped.
  EXPECT_FALSE(IsShown(4));
  EXPECT_FALSE(GetCurrentCadDb()->info->layers.lock.Has(4));
  EXPECT_TRUE(IsModified());
}

TEST_F(LayerWindowTest, WritesTheLayerForNewElementsAndLocksOnlyWithOk) {
  Open([](LayerTree& tree) {
    Click(tree, "冷水管"_sj, LayerTree::kInput, Qt::LeftButton);
    Click(tree, "冷水管"_sj, LayerTree::kLock, Qt::LeftButton);
    EXPECT_FALSE(GetCurrentCadDb()->info->layers.lock.Has(4));
    Dialog::Front()->Work(1, "");
  });
  // Layer numbers count from 0 here, while the lists that the user sees count from 1.
  EXPECT_EQ(CadWndInfo(GetCurrentCadWnd())->attributes.layer, 4);
  EXPECT_TRUE(GetCurrentCadDb()->info->layers.lock.Has(4));
  EXPECT_TRUE(IsModified());
}

TEST_F(LayerWindowTest, AnUntouchedOkChangesNoBit) {
  const PX_LAYER_TABLE before = GetCurrentCadDb()->info->layers;
  Open([](LayerTree&) { Dialog::Front()->Work(1, ""); });
  // Compares the whole table byte by byte, so a changed bit of a layer that has no name is noticed
  // too.
  EXPECT_EQ(std::memcmp(&before, &GetCurrentCadDb()->info->layers, sizeof before), 0);
  EXPECT_FALSE(IsModified());
}

TEST_F(LayerWindowTest, WhatItSetIsThereWhenTheDrawingIsOpenedAgain) {
  PX_DB* const db = GetCurrentCadDb();
  AddPage(1, 0, db);
  db->pages.display.Set(1);
  PXioSetLayerName(1, 7, "別"_sj, db);
  Open([&](LayerTree& tree) {
    Click(tree, "冷水管"_sj, LayerTree::kSight, Qt::RightButton);
    Click(tree, "冷水管"_sj, LayerTree::kLock, Qt::LeftButton);
    Click(tree, "冷水管"_sj, LayerTree::kInput, Qt::LeftButton);
    // Calls the tree's handler directly in place of typing a new name into the item.
    tree.onRename({LayerItem::Layer, 0}, "基準線"_sj);
    tree.onRename({LayerItem::Group, 0}, "建築"_sj);
    Dialog::Front()->Work(1, "");
  });
  // Layer 4 lost its detection to the right click and got its lock from the other one; fields left
  // out here keep their defaults.
  const LayerGroup expected{
      "建築"_sj,
      {{.number = 0, .name = "基準線"_sj}, {.number = 4, .name = "冷水管"_sj, .detect = false, .lock = true}}};
  const std::filesystem::path file = UserFolder() / "layers.kcf";
  ASSERT_EQ(PXioSaveFileOfVTX(file.c_str(), db, nullptr), 1);
  PX_DB reopened;
  PXioCreateDB(&reopened);
  ASSERT_EQ(PXioLoadFileOfVTX(file.c_str(), &reopened, nullptr), 1);
  const LayerList layers = LayersOf(reopened);
  EXPECT_EQ(layers, LayersOf(*db));
  // Checked against fixed values as well, since the comparison before would also pass if both
  // drawings were wrong in the same way.
  EXPECT_THAT(layers.pages[0].groups, ElementsAre(expected));
  EXPECT_EQ(layers.layer, 4);
  PXioDeleteDB(&reopened);
}

TEST_F(LayerWindowTest, UndoBringsADeletedLayerBackAsItWas) {
  PX_DB* const db = GetCurrentCadDb();
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.layer = 4;
  line.line.end.x = 1;
  PXioAppendElement(&line, db);
  // Ends the step that holds the new line. Otherwise the one undo below could take back the line
  // together with the deletion, and the count would not return to 1.
  BreakUndoStep();
  // Gives the layer a bit that differs from the usual one, so that undo has to restore the bits
  // and not just the name.
  db->info->layers.detect.Set(4, false);
  const auto count = [&] {
    for (const QLabel* const label : frame->findChildren<QLabel*>()) {
      if (const QString text = label->text(); text.startsWith(platform::ToQt("要素数"_sj)))
        return text.back().digitValue();
    }
    return -1;
  };
  const LayerList before = LayersOf(*db);
  answers = {platform::Answer::Ok};
  Open([&](LayerTree& tree) {
    // Hidden before it is deleted, in the same visit to the window: undo must bring it back shown,
    // as it was before the window opened.
    Click(tree, "冷水管"_sj, LayerTree::kSight, Qt::LeftButton);
    tree.Choose({LayerItem::Layer, 4});
    Dialog::Front()->Work(1000, "");  // deletes it
    Dialog::Front()->Work(1, "");
  });
  const LayerList after = LayersOf(*db);
  EXPECT_EQ(FindLayer(after, 0, 4).layer, nullptr);
  EXPECT_EQ(count(), 0);
  UndoLastStep();
  EXPECT_EQ(LayersOf(*db), before);
  EXPECT_EQ(count(), 1);
  RedoNextStep();
  EXPECT_EQ(LayersOf(*db), after);
  EXPECT_EQ(count(), 0);
}

// Pages without information of their own have the same layers; a page that gets another one goes its own way.
TEST_F(LayerWindowTest, ChangesPagesTogether) {
  PX_DB* const db = GetCurrentCadDb();
  for (const int page : {1, 2}) {
    AddPage(page, 0, db);
    db->pages.display.Set(page);
    db->pages.detect.Set(page);
    for (const int layer : {0, 4}) PXioSetLayerName(page, layer, "下図"_sj, db);
    // All three pages now have the same layer numbers and the same bits. Only the names differ,
    // page 0 having its own and the others 下図.
    PXioGetDbInfoPtr(page, db)->layers = db->info->layers;
  }
  const auto names = [&](int page) {
    std::string all;
    for (const auto& [number, name] : PXioGetDbInfoPtr(page, db)->layerNames) {
      all += platform::Format("%d%s ", number, name.c_str());
    }
    return all;
  };
  Open([&](LayerTree& tree) {
    Click(tree, "冷水管"_sj, LayerTree::kSight, Qt::LeftButton);
    tree.onRename({LayerItem::Layer, 4}, "排水"_sj);
    Dialog::Front()->Work(1, "");
  });
  for (const int page : {0, 1, 2}) EXPECT_FALSE(PXioGetDbInfoPtr(page, db)->layers.display.Has(4)) << page;
  // The new name of layer 4 went to the other pages as well, while layer 0 kept the name that each
  // page had for it.
  EXPECT_EQ(names(0), "0通り芯 4排水 "_sj);
  EXPECT_EQ(names(2), "0下図 4排水 "_sj);

  // Page 1 now has a layer that the others lack, so the pages no longer match and the deletion on
  // page 0 must leave page 2 as it is.
  PXioSetLayerName(1, 9, "別"_sj, db);
  Open([&](LayerTree& tree) {
    const auto found = tree.findItems(platform::ToQt("排水"_sj), Qt::MatchExactly | Qt::MatchRecursive);
    // The name may now be found more than once; the first one belongs to page 0, as the names
    // checked below show.
    tree.setCurrentItem(found[0]);
    Dialog::Front()->Work(1000, "");  // deletes it
    // After the deletion the selection moves to a layer that is left.
    EXPECT_EQ(platform::FromQt(tree.currentItem()->text(0)), "通り芯"_sj);
    Dialog::Front()->Work(1, "");
  });
  EXPECT_EQ(names(0), "0通り芯 "_sj);
  EXPECT_EQ(names(2), "0下図 4排水 "_sj);
}

TEST_F(LayerWindowTest, TheListBesideTheProgramIsThatOfTheDrawingInFront) {
  ShowCurrentLayers();
  Dialog& list = *Dialog::Front();
  EXPECT_EQ(list.Shown(1136), "1    通り芯"_sj);
  OpenNewCadWnd();
  PXioSetLayerName(0, 6, "別"_sj, GetCurrentCadDb());
  SettleDown();
  // Work answers false for an entry that the list does not offer, so the layers of the drawing
  // behind must be gone from it.
  EXPECT_FALSE(list.Work(1136, "5    冷水管"_sj));
  // Entry 7 is layer 6, because the list counts from 1.
  EXPECT_TRUE(list.Work(1136, "7    別"_sj));
  EXPECT_EQ(CadWndInfo(GetCurrentCadWnd())->attributes.layer, 6);
  list.Work(2, "");
}

TEST_F(LayerWindowTest, PatternsComeBackAsTheyWereKept) {
  // Blanks at the ends, a closing bracket, an equals sign and a semicolon are what plain INI text
  // would trim or misread; a name of digits only and a group without a name must survive too.
  const LayerPattern kept{
      {"空調"_sj, {{.number = 1, .name = " 冷水]管 "_sj, .detect = false}, {.number = 9, .name = "9"}}},
      {"", {{.number = 3, .name = "=;"}}}};
  const std::size_t count = ListLayerPatterns().size();
  // Saved empty first, so that the second call has to replace a pattern of the same name; the
  // count may grow by one only.
  ASSERT_TRUE(SaveLayerPattern("事務所"_sj, {}));
  ASSERT_TRUE(SaveLayerPattern("事務所"_sj, kept));
  EXPECT_EQ(ReadLayerPattern("事務所"_sj), kept);
  EXPECT_EQ(ListLayerPatterns().size(), count + 1);
  ASSERT_TRUE(DeleteLayerPattern("事務所"_sj));
  EXPECT_EQ(ListLayerPatterns().size(), count);
  EXPECT_TRUE(ReadLayerPattern("事務所"_sj).empty());
}

TEST_F(LayerWindowTest, PatternsNameLayersAsTheCommandsDo) {
  std::map<int, std::string> names;  // by number, from 1 on
  for (const char* const file : {"DENKID/d_layer.ini", "PMST/player.ini"}) {
    const auto list = platform::IniFile(platform::ProgramFolder() / file).Read("LAYER");
    // The entries are numbered without a gap from 001 on; the first one whose number is missing or
    // 0 ends the list.
    for (int i = 1; list.GetInt(platform::Format("LAYERNO_%03d", i), 0) != 0; ++i) {
      names[list.GetInt(platform::Format("LAYERNO_%03d", i), 0)] = list.Get(platform::Format("LAYNAME_%03d", i));
    }
  }
  const platform::IniFile architecture(platform::ProgramFolder() / "SETTEI/keds.ini");
  for (const auto& [section, member] : {std::pair("TOURI", "通り芯"_sj),
                                        {"TOURI", "寸法"_sj},
                                        {"HOJO", "補助線"_sj},
                                        {"HASIRA", "柱"_sj},
                                        {"KABE", "壁"_sj},
                                        {"MADO", "窓"_sj},
                                        {"WARI", "天井"_sj},
                                        {"KAIDAN", "階段"_sj}}) {
    const std::string layer = member + std::string("レイヤ"_sj);
    // For TOURI and 通り芯 the keys are 通り芯レイヤ番号 and 通り芯レイヤ名称. A missing number would land at 0,
    // which the assertion below rules out.
    names[architecture.GetInt(section, layer + "番号"_sj, 0)] = architecture.Get(section, layer + "名称"_sj);
  }
  // With few or no names read, the patterns below would pass without being compared to anything.
  ASSERT_GT(names.size(), 40U);
  ASSERT_FALSE(names.contains(0));
  for (const std::string& pattern : ListLayerPatterns()) {
    std::set<std::string> seen;
    for (const LayerGroup& group : ReadLayerPattern(pattern)) {
      for (const LayerEntry& layer : group.layers) {
        // Patterns count layers from 0 and the commands from 1: number 4 of a pattern is looked up
        // as 5. A layer that no command uses may have any name.
        const auto name = names.find(layer.number + 1);
        EXPECT_TRUE(name == names.end() || name->second == layer.name) << pattern << ' ' << layer.name;
        EXPECT_TRUE(seen.insert(layer.name).second) << pattern << ' ' << layer.name;
      }
    }
  }
}

TEST_F(LayerWindowTest, ReadsPatternsFromEarlierDays) {
  const std::filesystem::path file = UserFolder() / "old.PTN";
  const std::string text =
      "[PLISTNAME]\r\n0=古い\r\n[古い]\r\n0=000211空調      -冷水管\r\n1=000010通り芯\r\n2=200011外\r\n"_sj;
  platform::FileWriter writer(file);
  ASSERT_TRUE(writer.Write(text.data(), text.size()) && writer.Commit());
  ASSERT_TRUE(ImportLayerPatterns(file));
  EXPECT_THAT(ListLayerPatterns(), ElementsAre("古い"_sj));
  // The layer without a group comes first although it is second in the file, its digits ending in
  // 0 where detection is off. 外 is expected to be left out.
  const LayerPattern expected{{"", {{.number = 0, .name = "通り芯"_sj, .detect = false}}},
                              {"空調"_sj, {{.number = 2, .name = "冷水管"_sj}}}};
  EXPECT_EQ(ReadLayerPattern("古い"_sj), expected);
  EXPECT_FALSE(ImportLayerPatterns(UserFolder() / "commands.def"));
}
